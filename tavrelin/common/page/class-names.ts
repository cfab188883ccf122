/** Template function: the values that count as true, joined by spaces. */
export function classNames(...values: unknown[]): string {
  return values.filter(Boolean).join(' ');
}
