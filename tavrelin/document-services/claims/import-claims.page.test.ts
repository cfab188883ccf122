/*
 * Runs claim listings given as HTML through parsing, extraction and import, then checks what the
 * claims service holds afterwards. The first test looks at texts, references, statuses and
 * renumbering after a move. The second checks the flowchart items that a dependent claim yields.
 * Both compare only after `tagsAreRight` has been awaited.
 */
import { expect, test } from 'vitest';
import { openClaims, tagsAreRight } from '../session/testing/open-claims.ts';
import { claimToDrawingItems } from './claim-to-drawing-items.ts';
import { extractDataFromClaims, importClaimsIntoServices, parseClaimsFromHtml } from './import-claims.ts';

const importHtml = async (paragraphs: readonly string[]) => {
  // The document starts with a claim of its own, so a listing that was added to it instead of
  // replacing it would show in the results.
  const opened = await openClaims(['Old.']);
  const html = paragraphs.map((text) => `<p>${text}</p>`).join('');
  await importClaimsIntoServices(opened.services, extractDataFromClaims(await parseClaimsFromHtml(html)));
  await tagsAreRight();
  return opened;
};

test('a listing takes the place of the claims, and its references follow in the words of the user', async () => {
  const { claims, show } = await importHtml([
    '1. (Original) A valve comprising a lid.',
    '2. (Original) The valve of claim 1, open.',
    '3. (New) The valve of claim 1 or claim 2, wherein the lid of claim 1 is round.',
    '4. (New) The valve of claims 2 or 3, closed.',
    '5-6. (Canceled)',
    '7. (New) The valve of any of claims 1, 2 or 3, as heavy as that of claim 12.',
    '8. (New) The valve of any one of the preceding claims, light.',
    '9. (New) The valve of claims 1, 2, 3 or 7, dear.',
  ]);
  // After "<" stand the claims referred to, each once: claim 3 names claim 1 twice and shows
  // "1,2". The range "5-6." gives two claims without text, and "the preceding claims" in claim 8
  // passes over both. No claim 12 exists, so its mention adds no number.
  expect(show()).toEqual([
    '1 < : A valve comprising a lid.',
    '2 < 1: The valve of claim 1, open.',
    '3 < 1,2: The valve of claim 1 or claim 2, wherein the lid of claim 1 is round.',
    '4 < 2,3: The valve of claims 2 or 3, closed.',
    '5 < : ',
    '6 < : ',
    '7 < 1,2,3: The valve of any of claims 1, 2 or 3, as heavy as that of claim 12.',
    '8 < 1,2,3,4,7: The valve of any one of the preceding claims, light.',
    '9 < 1,2,3,7: The valve of claims 1, 2, 3 or 7, dear.',
  ]);
  expect(claims.claims.map(({ amendingState }) => amendingState.status).join()).toBe(
    'original,original,new,new,canceled,canceled,new,new,new',
  );
  // Claims 2 and 3 become 1 and 2 when the first claim moves behind them, so the words "claims 2
  // or 3" in claim 4 have to change with them.
  claims.moveClaim(claims.claims[0]!, claims.claims[2]);
  await tagsAreRight();
  expect(show()[3]).toBe('4 < 1,2: The valve of claims 1 or 2, closed.');
});

test('a flowchart has the steps of the claims above first', async () => {
  const { claims } = await importHtml([
    '1. A method for closing a valve, comprising:',
    'receiving a signal; and',
    'turning the valve.',
    '2. The method of claim 1, further comprising sending a report.',
  ]);
  // Claim 2 states neither the purpose nor the first two steps itself; they come from claim 1.
  const { purpose, items } = claimToDrawingItems(claims.claims[1]!)!;
  expect(purpose).toBe('for closing a valve');
  expect(items.map(({ $label, outgoing }) => [$label.textContent, outgoing!.map(({ end }) => end).join()])).toEqual([
    ['Receive a signal', '1'],
    ['Turn the valve', '2'],
    ['Send a report', ''],
  ]);
});
