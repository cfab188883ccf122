/** "12 claims, 2 independent" */
export function describeClaims(claims: readonly { readonly isIndependent: boolean }[]): string {
  if (!claims.length) return 'No claims yet';
  const independent = claims.filter(({ isIndependent }) => isIndependent).length;
  return `${claims.length} ${claims.length === 1 ? 'claim' : 'claims'}, ${independent} independent`;
}
