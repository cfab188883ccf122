import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { makeEditor } from '../testing/make-editor.ts';
import { select, show } from '../testing/notation.ts';
import { checkSettles } from '../testing/settle.ts';
import { clipboard } from '../testing/user.ts';

const clauses = '<p>A set:</p><p>a housing;</p><p>a motor; and</p><p>a seal.</p>';

test.each([
  ['a clause', 'claim', clauses, 2, '^a housing', 'A set:|a motor; and|a housing;|a seal.'],
  ['the last paragraph', 'detailedDescription', clauses, 3, '^a housing', 'A set:|a seal.|a housing;|a motor; and'],
  ['a list item', 'detailedDescription', '<ul><li>one</li><li>two</li><li>three</li></ul>', 2, '^one', 'three|one|two'],
] as const)('%s that is cut and pasted elsewhere stays one', async (_what, features, html, index, place, expected) => {
  for (const isTracked of [false, true]) {
    const editor = await makeEditor(html, { features });
    const discarded = editor.getData();
    if (isTracked) editor.execute('trackChanges');
    await userEvent.tripleClick(editor.sourceElement.querySelectorAll('p, li')[index]!);
    const carried = clipboard(editor, 'cut').getData('text/html');
    select(editor, place);
    clipboard(editor, 'paste', carried);
    if (isTracked) await checkSettles(editor, { discarded }, { features });
    if (isTracked) editor.execute('acceptAllSuggestions');
    expect(show(editor)).toBe(expected);
    editor.execute('undo');
    editor.execute('undo');
    if (isTracked) editor.execute('undo');
    expect(editor.getData()).toBe(discarded);
  }
});

test('words of a paragraph are cut as words, and a copied paragraph can be put into a sentence', async () => {
  const editor = await makeEditor('<p>one</p><p>two three</p>');
  select(editor, '^one^');
  clipboard(editor, 'cut');
  expect(show(editor, { caret: true })).toBe('^|two three');
  await userEvent.tripleClick(editor.sourceElement.children[1]!);
  const copied = clipboard(editor, 'copy').getData('text/html');
  select(editor, 'two^ three');
  clipboard(editor, 'paste', copied);
  expect(show(editor)).toBe('|two two three three');
});
