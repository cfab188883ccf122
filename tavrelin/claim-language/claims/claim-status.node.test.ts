import { expect, test } from 'vitest';
import { claimStatusTable, statusKeyFromText, statusPredicates, statusTextFromKey } from './claim-status.ts';
import { applyStatusCase, detectStatusCase } from './status-case.ts';

test.each([
  ['original', ['Original claim', '(originally filed)', 'Orignal']],
  ['previously_presented', ['Previously presented claims', '(Previously Amended)']],
  ['new', ['(New claim)', '(New - amended)', 'newly added']],
  ['canceled', ['Cancelled', '(canceled without prejudice)', 'Deleted']],
  ['currently_amended', ['(Currently Amended)', '(presently amended herein)', 'curently ammended']],
  ['withdrawn', ['(Withdrawn)', 'withdrawn from consideration']],
  ['withdrawn_ca', ['Withdrawn - currently amended', 'Withdrawn & Currently Amended']],
  ['not_entered', ['(Not Entered)']],
  ['', ['', undefined, 'Amended', 'Allowed', '()', 'new '.repeat(300_000)]],
])('the status "%s" is read from %.80j', (key, texts) => {
  expect(texts.map(statusKeyFromText)).toEqual(texts.map(() => key));
});

test('a status moves on to the next response', () => {
  expect(claimStatusTable.map(({ key, nextKey }) => `${key}>${nextKey}`).join(' ')).toBe(
    '>original original>original previously_presented>previously_presented new>previously_presented canceled>canceled ' +
      'currently_amended>previously_presented withdrawn>withdrawn withdrawn_ca>withdrawn not_entered>not_entered',
  );
  expect(['', 'unknown', 'withdrawn_ca'].map(statusTextFromKey)).toEqual(['', '', 'withdrawn & currently amended']);
});

test('questions about a status', () => {
  const answers = Object.entries(statusPredicates).map(([name, holds]) => [
    name,
    claimStatusTable
      .map(({ key }) => key)
      .filter(holds)
      .join(),
  ]);
  expect(Object.fromEntries(answers)).toEqual({
    isPending: ',original,previously_presented,new,currently_amended,withdrawn,withdrawn_ca',
    isNew: 'new',
    isCanceled: 'canceled',
    isNotEntered: 'not_entered',
    isWithdrawn: 'withdrawn,withdrawn_ca',
    isCurrentlyAmended: 'currently_amended,withdrawn_ca',
    isArguable: ',original,previously_presented,new,currently_amended',
    isUnfiled: '',
  });
});

test.each([
  ['lower', []],
  ['lower', ['new', 'New']],
  ['sentence', ['Currently amended', 'New', 'canceled']],
  ['title', ['Currently Amended', 'Original']],
  ['upper', ['NEW', '']],
])('the case "%s" is detected in %j', (statusCase, texts) => {
  expect(detectStatusCase(texts)).toBe(statusCase);
});

test.each([
  ['title', 'withdrawn from consideration', 'Withdrawn From Consideration'],
  ['title', 'state of the art', 'State of the Art'],
  ['title', 'go to', 'Go To'],
  ['title', "an iPhone's USB port", "An iPhone's USB Port"],
  ['title', 'a CO2 sensor', 'A CO2 Sensor'],
  ['sentence', '(currently AMENDED)', '(Currently amended)'],
  ['sentence', 'a', 'a'],
  ['upper', 'new', 'NEW'],
  ['', 'nEw', 'nEw'],
] as const)('in the case "%s" "%s" becomes "%s"', (statusCase, text, expected) => {
  expect(applyStatusCase(text, statusCase)).toBe(expected);
});
