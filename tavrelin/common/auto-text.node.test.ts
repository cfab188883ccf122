import { expect, test } from 'vitest';
import { buildAutoTextDefinitions } from './auto-text-definitions.ts';
import { defaultShortcuts, migrateShortcuts } from './auto-text-shortcuts.ts';

const rules = buildAutoTextDefinitions(defaultShortcuts);

/** What the text before the caret becomes. */
function typed(text: string): string {
  for (const { from, to } of rules) {
    const match = from.exec(text);
    if (!match) continue;
    const [, ...groups] = match as unknown as string[];
    const replaced = typeof to === 'function' ? to(groups) : to;
    return text.slice(0, match.index) + groups.map((group, index) => replaced[index] ?? group).join('');
  }
  return text;
}

test('typed text is expanded, capitalised and quoted', () => {
  const cases = {
    'ioe ': 'in one embodiment, ',
    'And Ioe ': 'And In one embodiment, ',
    'IOE ': 'IOE ',
    'see seq12 ': 'see SEQ ID NO: 12 ',
    'xseq12 ': 'xseq12 ',
    'a --- ': 'a — ',
    'a-- ': 'a-- ',
    '(r) ': '® ',
    'Done. a': 'Done. A',
    'say "a b"': 'say “a b”',
    "'a'": '‘a’',
    "it's 'a": "it's 'a",
  };
  expect(Object.fromEntries(Object.keys(cases).map((text) => [text, typed(text)]))).toEqual(cases);
});

test('a stored list gains later defaults once', () => {
  const own = { shortcut: 'x', phrase: 'Own' };
  const old = { shortcut: 'ioe', phrase: 'In one embodiment,' };
  const migrated = migrateShortcuts([own, old], {});
  expect(migrated.slice(0, 2)).toEqual([own, { shortcut: 'ioe', phrase: 'in one embodiment,' }]);
  expect(migrated.slice(2).map(({ shortcut }) => shortcut)).toEqual(['seq{#}', 'examappr', 'oastates', 'apps', 'apprs', 'apprt']);
  expect(migrateShortcuts([old], { case: true, defaultsVersion: 3 })).toEqual([old]);
});
