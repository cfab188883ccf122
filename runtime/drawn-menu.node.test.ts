/*
 * Checks how key texts are read and shown on two platforms, and how a menu becomes drawn items and
 * a table of keys. The first test feeds what the reader returns into the writer, so each row
 * covers both steps. The second draws one menu that mixes greyed, hidden and duplicate items, then
 * compares the keys that work with the items that are visible.
 */
import { expect, test } from 'vitest';
import { readAccelerator, showAccelerator } from './accelerators.ts';
import { drawMenu } from './drawn-menu.ts';

test.each([
  ['CommandOrControl+S', 'ctrl+s', 'Ctrl+S', 'meta+s', '⌘S'],
  ['Shift+Command+H', 'shift+meta+h', 'Shift+Super+H', 'shift+meta+h', '⇧⌘H'],
  ['Alt+=', 'alt+=', 'Alt+=', 'alt+=', '⌥='],
  ['CommandOrControl+Plus', 'ctrl++', 'Ctrl++', 'meta++', '⌘+'],
  ['CmdOrCtrl++', 'ctrl++', 'Ctrl++', 'meta++', '⌘+'],
  ['F11', 'f11', 'F11', 'f11', 'F11'],
  ['Control+Up', 'ctrl+arrowup', 'Ctrl+Up', 'ctrl+arrowup', '⌃Up'],
])('%s', (text, read, shown, readOnMac, shownOnMac) => {
  const both = (platform: string) => [readAccelerator(text, platform), showAccelerator(readAccelerator(text, platform)!, platform)];
  expect([...both('linux'), ...both('darwin')]).toEqual([read, shown, readOnMac, shownOnMac]);
});

test('keys work for items that can be chosen, also in a menu that hides them', () => {
  const item = (label: string, key: string, more = {}) => ({ label, accelerator: `Alt+${key}`, click() {}, ...more });
  const { keys, actions, items } = drawMenu([
    {
      label: 'File',
      submenu: [
        item('first', 'a'),
        item('same keys', 'a'),
        item('greyed && small', 'b', { enabled: false }),
        item('hidden', 'c', { visible: false }),
        item('only shown', 'd', { registerAccelerator: false }),
        { type: 'separator' },
        { role: 'copy' },
        { type: 'separator', visible: true },
        item('hidden for good', 'e', { visible: false, acceleratorWorksWhenHidden: false }),
      ],
    },
    { label: 'Greyed', enabled: false, submenu: [item('inside', 'f')] },
  ]);
  // Numbers are turned back into labels, so the test does not depend on how items are numbered.
  // The copy item is absent because its role is an editing command without a `click`; "inside" is
  // absent because its parent is greyed.
  expect(Object.entries(keys).map(([key, number]) => [key, actions[number]!.label])).toEqual([
    ['alt+a', 'first'],
    ['alt+c', 'hidden'],
  ]);
  const drawn = items[0]!.items!.map(({ kind, label, keys: shown }) => (kind === 'separator' ? '-' : `${label} ${shown}`));
  // The second separator disappears although it is visible itself: only a hidden item follows it.
  expect(drawn).toEqual(['first Alt+A', 'same keys Alt+A', 'greyed & small Alt+B', 'only shown Alt+D', '-', 'Copy Ctrl+C']);
});
