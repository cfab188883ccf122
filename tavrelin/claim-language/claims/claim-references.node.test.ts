import { expect, test } from 'vitest';
import { findClaimReference, parseClaimReferences, textBehindReference } from './claim-references.ts';
import { dependencyKindOf, groupConsecutiveClaims } from './dependency-kind.ts';

test.each([
  ['The method of claim 1, wherein', 'claim 1', '1'],
  ['as in any one of claims 1 to 3 or 5', 'any one of claims 1 to 3 or 5', '1-3 and 5'],
  ['in claims 1, 2 and 3, wherein 4 lids', 'claims 1, 2 and 3', '1-3'],
  ['in claim 1 or 3', 'claim 1 or 3', '1 and 3'],
  ['claims 2, 4, 6', 'claims 2, 4, 6', '2, 4, and 6'],
  ['either claim 1 or claim 2', 'either claim 1 or claim 2', '1-2'],
  ['according to claim 2 or of claim 3', 'claim 2 or of claim 3', '2-3'],
  ['of claim 1 or any one of claims 4 to 7', 'claim 1 or any one of claims 4 to 7', '1 and 4-7'],
  ['claims 1 to 3 or 5 through 7', 'claims 1 to 3 or 5 through 7', '1-3 and 5-7'],
  ['of one of claims 1 - 3 and/or 5', 'one of claims 1 - 3 and/or 5', '1-3 and 5'],
  ['of the preceding claim, or claim 4', 'claim 4', '4'],
  ['of any of the preceding claims', 'any of the preceding claims', 'preceding'],
  ['the claim 12) step', '', ''],
])('"%s" refers to "%s"', (text, claimReference, parentString) => {
  expect(findClaimReference(text)).toEqual({ claimReference, parentString, index: Math.max(0, text.indexOf(claimReference)) });
});

test.each([
  ['A method according to claim 1, wherein the step of claim 2 is omitted', '1', ['2']],
  ['A method comprising: the steps of claim 2', undefined, ['2']],
  ['A lid of claim 3 for a pot of claim 4', '3', ['4']],
  ['Claim 1 is clear in view of claim 2', undefined, []],
])('the parent and the other references of "%s"', (text, parent, others) => {
  const { parent: found, references } = parseClaimReferences(text);
  expect([found?.parentString, references.map(({ parentString }) => parentString)]).toEqual([parent, others]);
});

test.each([
  ['The valve of claim 1 further comprising a lid.', 'further comprising a lid.'],
  ['The valve of one of the preceding claims, wherein it is open.', 'wherein it is open.'],
  ['The compound of claim 1, or a pharmaceutically acceptable salt thereof, wherein R1 is H.', 'wherein R1 is H.'],
  ['A nucleic acid for the antibody of claim 1.', 'A nucleic acid for the antibody of claim 1.'],
  ['A kit comprising the valve of claim 1 and a lid.', 'A kit comprising the valve of claim 1 and a lid.'],
])('what "%s" adds', (text, added) => expect(textBehindReference(text)).toBe(added));

test('parents stand together in different ways', () => {
  const claims = (...numbers: number[]) => numbers.map((number) => ({ number }));
  expect([claims(3), claims(1, 2), claims(1, 3), claims(1, 2, 3, 4), claims(1, 2, 3, 5)].map(dependencyKindOf)).toEqual([
    'single-parent',
    '2-contiguous-parents',
    '2-noncontiguous-parents',
    'many-contiguous-parents',
    'many-noncontiguous-parents',
  ]);
  expect(groupConsecutiveClaims(claims(1, 2, 3, 5))).toEqual([claims(1, 3), claims(5)]);
});
