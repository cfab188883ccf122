/*
 * Checks that steps are reworded inside a real paragraph element, with the formatting around the
 * words kept.
 */
import { expect, test } from 'vitest';
import { rewordSteps, type StepTense } from './reword-steps.ts';

// Without a preface only the verbs change. With one, it goes behind "(b)" or "and" and before an
// introduction such as "in response to it". The last row has no step after "wherein", so even the
// preface is left out.
test.each<[string, StepTense, string, string]>([
  ['receiving a <b>signal</b>; and', 'infinitive', '', 'receive a <b>signal</b>; and'],
  ['<i>receiving</i> a signal; filtering and storing it.', 'infinitive', '', '<i>receive</i> a signal; filter and store it.'],
  ['receiving a signal; and storing it.', 'gerund', 'means for', 'means for receiving a signal; and means for storing it.'],
  ['(b) automatically closing the valve', 'gerund', 'means for', '(b) means for automatically closing the valve'],
  ['and, in response to it, closing a valve', 'gerund', 'means for', 'and means for, in response to it, closing a valve'],
  [', further comprising the step of storing it', 'infinitive', '', ', further comprising store it'],
  ['wherein storing it comprises coding it', 'infinitive', 'means for', 'wherein storing it comprises coding it'],
])('%s in the %s, with the preface "%s"', (html, tense, preface, expected) => {
  const paragraph = document.createElement('p');
  paragraph.innerHTML = html;
  rewordSteps(paragraph, tense, preface);
  expect(paragraph.innerHTML).toBe(expected);
});
