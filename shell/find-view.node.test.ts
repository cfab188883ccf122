/*
 * Plays the page of the find bar against a fake desktop. A command goes in through the event
 * handler that the bar gave its child view, and the answers are read from what was sent to that
 * view or from the list of searches run in the window. The number of matches is set before the bar
 * is made.
 */
import { expect, test } from 'vitest';
import { FakeDesktop } from '../runtime/testing/fake-desktop.ts';
import { FindView } from './find-view.ts';

async function open(matches: number) {
  const window = await new FakeDesktop().openWindow({ page: '/webapp/x', title: 'x' });
  window.matches = matches;
  const bar = new FindView(window);
  const { options, sent } = window.childViews[0]!;
  const type = async (...command: unknown[]) => {
    options.onEvent('find-view-command', ...command);
    // The handler hands back no promise, so one turn of the event loop lets the search settle.
    await new Promise(setImmediate);
  };
  return { bar, type, sent, searches: window.searches };
}

test('a search tells its place among the matches, also after a step', async () => {
  const { bar, type, sent } = await open(14);
  bar.open('valve');
  await type('input', 'valve');
  await type('next');
  await type('prev');
  // Stepping back from match 1 wraps round to 14.
  await type('prev');
  expect(sent).toEqual([
    ['focus-input', 'valve'],
    ['find-result', 1, 14],
    ['find-result', 2, 14],
    ['find-result', 1, 14],
    ['find-result', 14, 14],
  ]);
});

test('only the newest search is answered, and none after the text was emptied', async () => {
  const { type, sent } = await open(3);
  void type('input', 'va');
  await type('input', 'val');
  // This step is still unanswered when the text is emptied; stopping raises the request number, so
  // its result is dropped.
  void type('next');
  await type('input', '');
  expect(sent).toEqual([['find-result', 1, 3]]);
});

test('closing keeps the match selected, emptying does not', async () => {
  const { bar, type, searches } = await open(1);
  bar.open();
  await type('input', '');
  await type('close');
  expect([searches, bar.isFinding]).toEqual([
    [
      ['stop', false],
      ['stop', true],
    ],
    false,
  ]);
});
