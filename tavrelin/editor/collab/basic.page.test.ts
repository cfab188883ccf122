import { expect, test } from 'vitest';
import { makeEditor, show, select, type, data } from './harness.ts';

const cases: [string, string, (e: any) => void, string][] = [
  [
    'typing',
    '<p>foo</p>',
    (e) => {
      select(e, [0, 1]);
      type(e, 'XY');
    },
    'f[XY]^oo',
  ],
  [
    'typing over a selection',
    '<p>foo bar</p>',
    (e) => {
      select(e, [0, 0], [0, 3]);
      type(e, 'XY');
    },
    '[XY]^{foo} bar',
  ],
  [
    'Backspace twice',
    '<p>foo</p>',
    (e) => {
      select(e, [0, 3]);
      e.execute('delete');
      e.execute('delete');
    },
    'f^{oo}',
  ],
  [
    'Delete twice',
    '<p>foo</p>',
    (e) => {
      select(e, [0, 0]);
      e.execute('deleteForward');
      e.execute('deleteForward');
    },
    '{fo}^o',
  ],
  [
    'Backspace on own text',
    '<p>foo</p>',
    (e) => {
      select(e, [0, 3]);
      type(e, 'XY');
      e.execute('delete');
    },
    'foo[X]^',
  ],
  [
    'Backspace past own text',
    '<p>foo</p>',
    (e) => {
      select(e, [0, 3]);
      type(e, 'X');
      e.execute('delete');
      e.execute('delete');
    },
    'fo^{o}',
  ],
  [
    'Enter',
    '<p>foo</p>',
    (e) => {
      select(e, [0, 1]);
      e.execute('enter');
    },
    'f[|]^oo',
  ],
  [
    'Enter then text',
    '<p>foo</p>',
    (e) => {
      select(e, [0, 3]);
      e.execute('enter');
      type(e, 'X');
    },
    'foo[|X]^',
  ],
  [
    'Enter undone by Backspace',
    '<p>foo</p>',
    (e) => {
      select(e, [0, 1]);
      e.execute('enter');
      e.execute('delete');
    },
    'f^oo',
  ],
  [
    'Backspace at paragraph start',
    '<p>foo</p><p>bar</p>',
    (e) => {
      select(e, [1, 0]);
      e.execute('delete');
      e.execute('delete');
    },
    'fo^{o|}bar',
  ],
  [
    'selection over paragraphs',
    '<p>foo</p><p>bar</p>',
    (e) => {
      select(e, [0, 1], [1, 1]);
      e.execute('delete');
    },
    'f^{oo|b}ar',
  ],
  [
    'typing inside a deletion',
    '<p>foo bar</p>',
    (e) => {
      select(e, [0, 0], [0, 7]);
      e.execute('delete');
      select(e, [0, 3]);
      type(e, 'X');
    },
    '{foo}[X]^{ bar}',
  ],
  [
    'Enter on a selection',
    '<p>foo</p>',
    (e) => {
      select(e, [0, 1], [0, 2]);
      e.execute('enter');
    },
    'f{o}[|]^o',
  ],
  [
    'Enter over two paragraphs',
    '<p>foo</p><p>bar</p>',
    (e) => {
      select(e, [0, 1], [1, 1]);
      e.execute('enter');
    },
    'f{oo|b}[|]^ar',
  ],
];
test.each(cases)('%s', async (_name, html, edit, expected) => {
  const e = await makeEditor(html);
  const before = data(e);
  e.execute('trackChanges');
  edit(e);
  expect(show(e, true)).toBe(expected);
  const after = data(e);
  const model = show(e);
  while (e.commands.get('undo')!.isEnabled) e.execute('undo');
  expect(data(e)).toBe(before);
  while (e.commands.get('redo')!.isEnabled) e.execute('redo');
  expect(show(e)).toBe(model);
  expect(data(e)).toBe(after);
  const copy = await makeEditor(after);
  expect(show(copy)).toBe(model);
  e.execute('discardAllSuggestions');
  expect(data(e)).toBe(before);
  if (/[[{]/.test(model)) {
    e.execute('undo');
    expect(show(e)).toBe(model);
  }
  await e.destroy();
  await copy.destroy();
});
