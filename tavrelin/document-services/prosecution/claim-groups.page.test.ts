/*
 * Checks how claims are grouped by status and how they are shown beside the claims once imported.
 * The first test groups live claims, then a mix with an entry that has no live claim. The second
 * takes a copy of the claims as the imported list, deletes one and adds another, and reads the
 * numbers from an open editor after each change.
 */
import { expect, test } from 'vitest';
import type { Claim } from '../claims/claim.ts';
import type { ClaimField } from '../spec/spec-section.ts';
import { openClaims } from '../session/testing/open-claims.ts';
import {
  fieldsWithImportedClaims,
  groupClaimsByStatus,
  importedClaimFor,
  showImportedClaimNumbers,
  type ClaimEntry,
} from './claim-groups.ts';

const numbers = (groups: readonly { readonly fields: readonly { readonly number: number }[] }[]) =>
  groups.map(({ fields }) => fields.map(({ number }) => number).join('+'));

test('canceled neighbours stand together', async () => {
  const { claims } = await openClaims(['', '', 'A lid.', 'A valve.'], 'original');
  for (const claim of claims.claims.slice(0, 3)) claim.amendingState.cancel();
  expect(numbers(groupClaimsByStatus(claims.claims))).toEqual(['1+2+3', '4']);
  // With this option claim 3, the canceled one that was opened with text, no longer joins the two
  // empty ones.
  expect(numbers(groupClaimsByStatus(claims.claims, { allowCanceledContent: true }))).toEqual(['1+2', '3', '4']);
  const [first, second] = claims.claims.map((claim) => ({ claim, number: claim.number }) as unknown as ClaimField & { number: number });
  const gone = { id: 'x', html: '<p>Old.</p>', number: 9 } as ClaimEntry & { number: number };
  // Claims 1 and 2 are both canceled, yet the entry between them, which has no claim, keeps them
  // apart.
  expect(numbers(groupClaimsByStatus([first!, gone, second!]))).toEqual(['1', '9', '2']);
});

test('claims show their old numbers, and deleted ones their old places', async () => {
  const { claims } = await openClaims(['a', 'b', 'c']);
  // Copied before the deletion, so the list still holds the second claim and its place.
  const importedClaimList = claims.claims.map(({ id, html }) => ({ id, html }));
  const [, second, third] = claims.claims as [Claim, Claim, Claim];
  const editor = await third.body.wake();
  claims.deleteClaim(second);
  showImportedClaimNumbers(claims.claims, { importedClaimList });
  const label = () =>
    ['claim-number', 'claim-number-old', 'claim-number-new'].map((key) => editor.execute('getClaimUIData', key as 'claim-number'));
  // The third claim was imported as 3 and is now 2, so the single number gives way to an old and a
  // new one.
  expect(label()).toEqual([null, '3', '2']);
  const fields = claims.claims.map((claim) => ({ claim })) as unknown as ClaimField[];
  const entries = fieldsWithImportedClaims({ fields }, importedClaimList);
  expect(entries.map((entry) => entry.claim?.number ?? `was ${(entry as { number: number }).number}`)).toEqual([1, 'was 2', 2]);
  await claims.addClaim({ index: 1 });
  showImportedClaimNumbers(claims.claims, { importedClaimList });
  // The claim added at index 1 moves the third back to 3. Old and new number agree again, so one
  // is shown, and the added claim has no imported counterpart.
  expect([...label(), importedClaimFor({ importedClaimList }, claims.claims[1]!)]).toEqual(['3', null, null, null]);
});
