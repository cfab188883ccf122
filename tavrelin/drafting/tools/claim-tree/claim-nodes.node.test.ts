import { expect, test } from 'vitest';
import { claimTrees, type ClaimNode, type TreeClaim } from './claim-nodes.ts';

/** "1, 2<1, 3<1+2" : claim 3 depends on 1 and 2. */
function trees(notation: string, texts: Readonly<Record<number, string>> = {}): string {
  const claims: { id: string; number: number; text: string; parents: TreeClaim[] }[] = [];
  const entries = notation.split(', ').map((entry) => entry.split('<'));
  for (const [number] of entries)
    claims.push({ id: number!, number: Number(number), text: texts[Number(number)] ?? 'A valve.', parents: [] });
  for (const [index, [, parents]] of entries.entries())
    claims[index]!.parents = (parents?.split('+') ?? []).map((number) => claims[Number(number) - 1]!);
  const write = ({ claim, children, otherParents, isBroken }: ClaimNode): string =>
    `${claim.number}${isBroken ? '!' : ''}${otherParents && ` also ${otherParents}`}${children.length ? `(${children.map(write).join(' ')})` : ''}`;
  return claimTrees(claims).map(write).join(' ');
}

test.each([
  ['1, 2<1, 3<2, 4<1, 5', '1(2(3) 4) 5'],
  ['1, 2<1, 3<1, 4<1+2+3', '1(2 3 4 also 2–3)'],
  ['1, 2<3, 3<2', '1 2!(3)'],
])('%s is drawn as %s', (notation, tree) => expect(trees(notation)).toBe(tree));

test('a claim that refers to no claim of the document is marked', () => {
  expect(trees('1, 2', { 2: 'The valve of claim 14, wherein the lid is round.' })).toBe('1 2!');
});
