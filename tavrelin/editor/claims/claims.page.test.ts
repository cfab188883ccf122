import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import type { RichTextEditor } from '../create-editor.ts';
import { makeEditor } from '../testing/make-editor.ts';
import { select, show } from '../testing/notation.ts';
import { undoAll } from '../testing/settle.ts';
import { press, type } from '../testing/user.ts';

const events = ['addClaim', 'deleteClaim', 'navToPrevClaim', 'navToNextClaim'] as const;

async function makeClaim(html: string, claimAmending = true): Promise<{ editor: RichTextEditor; asked: string[] }> {
  const editor = await makeEditor(html, { features: 'claim', config: { claimAmending } });
  const asked: string[] = [];
  for (const name of events) editor.plugins.get('ClaimsEditing').on(name, () => void asked.push(name));
  return { editor, asked };
}

test.each<[html: string, at: string, keys: string, asked: string, result?: string]>([
  ['<p>a:</p><p>b.</p>', 'b.^', '{Enter}', 'addClaim'],
  ['<p>a:</p><p>b;</p><p> </p><p></p>', 'b;|^', '{Enter}', 'addClaim', 'a:|b;'],
  ['<p>a:</p><p>b;</p>', 'b;^', '{Enter}', '', 'a:|b;|'],
  ['<p>a.</p><p>b.</p>', 'a.^', '{Enter}', '', 'a.||b.'],
  ['<p>a:</p><table><tr><td></td></tr></table><p></p>', '>|^', '{Enter}', 'addClaim', 'a:<>'],
  ['<p>a:</p>', '^a', '{Control>}{Enter}{/Control}', 'addClaim'],
  ['<p> </p>', '^', '{Backspace}', 'deleteClaim'],
  ['<p><img src="x.png"></p>', '^*', '{Backspace}', ''],
  ['<p>ab</p>', '^ab', '{ArrowUp}', 'navToPrevClaim'],
  ['<p>ab</p>', 'a^b', '{ArrowLeft}', ''],
  ['<p>a</p><p>b</p>', 'b^', '{ArrowRight}', 'navToNextClaim'],
  ['<p>a</p><p>bc</p>', 'b^c', '{Tab}', 'navToNextClaim'],
  ['<p>a</p><p>bc</p>', '^a', '{Shift>}{Tab}{/Shift}', 'navToPrevClaim'],
])('%s at %s: %s asks for "%s"', async (html, at, keys, expected, result) => {
  const { editor, asked } = await makeClaim(html, false);
  const before = show(editor);
  select(editor, at);
  await press(editor, keys);
  expect([asked.join(), show(editor)]).toEqual([expected, result ?? before]);
});

test('Tab changes the level of clauses, and lists take it over', async () => {
  const { editor, asked } = await makeClaim('<p>a:</p><p>b</p><p>c</p><p>d</p>', false);
  for (const [at, keys] of [
    ['^b', '{Tab}'],
    ['^c', '{Tab}{Tab}'],
    ['^d', '{Tab}{Tab}{Shift>}{Tab}{/Shift}'],
  ] as const) {
    select(editor, at);
    await press(editor, keys);
  }
  const levels = '<p>a:</p><p class="claim-level-2">b</p><p class="claim-level-3">c</p><p class="claim-level-2">d</p>';
  expect([editor.getData(), asked]).toEqual([levels, []]);
  select(editor, 'b|c|d');
  editor.execute('numberedList');
  const list = '<p>a:</p><ol class="claim-level-2"><li>b<ol><li>c</li></ol></li><li>d</li></ol>';
  expect(editor.getData()).toBe(list);
  editor.execute('numberedList');
  expect(editor.getData()).toBe(levels);
  editor.execute('numberedList');
  expect((await makeClaim(list)).editor.getData()).toBe(list);
  editor.execute('bulletedList');
  expect(editor.getData()).toBe(list.replaceAll('ol', 'ul'));
  editor.execute('numberedList');
  select(editor, '^b');
  await press(editor, '{Tab}');
  expect(editor.getData()).toBe(list.replace('level-2', 'level-3'));
});

test('clauses are indented by their texts', async () => {
  const clauses = ['A machine comprising:', 'a frame comprising:', 'a first rail;', 'a second rail; and', 'a crossbar;', 'a motor.'];
  const { editor } = await makeClaim(clauses.map((clause) => `<p>${clause}</p>`).join(''));
  editor.execute('autoIndentClaim');
  expect(
    editor
      .getData()
      .match(/<p[^>]*/g)!
      .map((tag) => tag.slice(-2)),
  ).toEqual(['<p', '<p', '2"', '2"', '2"', '<p']);
});

test('the label stands in front of all text, outside it', async () => {
  const { editor } = await makeClaim('<p><strong>one</strong> two</p>');
  const label = () => editor.sourceElement.querySelector('[data-claim-ui-element]')!;
  select(editor, 'two^');
  type(editor, 'x');
  editor.execute('updateClaimUIData', 'claim-number', '3');
  editor.execute('updateClaimUIData', 'claim-status', 'Currently Amended');
  expect(label().textContent).toBe('3. (Currently Amended) ');
  expect([editor.execute('getClaimUIData', 'claim-status'), editor.execute('getClaimUIData', 'claim-number-old')]).toEqual([
    'Currently Amended',
    null,
  ]);
  select(editor, '^one');
  await press(editor, 'ab{Backspace}');
  expect(show(editor)).toBe('aone twox');
  expect(editor.sourceElement.firstElementChild!.firstChild).toBe(label());
  undoAll(editor);
  expect(editor.getData()).toBe('<p><strong>one</strong> two</p>');
  editor.setData('<p>new</p>');
  editor.execute('updateClaimUIData', 'claim-status', '');
  expect(editor.sourceElement.textContent).toBe('3. new');
  editor.execute('updateClaimUIData', 'claim-number', '');
  editor.execute('updateClaimUIData', 'claim-number-old', '3');
  editor.execute('updateClaimUIData', 'claim-number-new', '2');
  expect(label().textContent).toBe('32. ');
});

test('what was selected back to the label shrinks from there', async () => {
  const { editor } = await makeClaim('<p>one two</p>');
  editor.execute('updateClaimUIData', 'claim-number', '1');
  select(editor, 'one^');
  await press(editor, '{Shift>}{Home}{ArrowRight}{/Shift}x');
  expect(show(editor)).toBe('ox two');
});

test('a claim is written anew over its old text while changes are tracked', async () => {
  const { editor } = await makeClaim('<p>one</p>');
  editor.execute('updateClaimUIData', 'claim-number', '1');
  editor.execute('trackChanges');
  select(editor, 'one');
  await press(editor, 'two');
  expect(show(editor)).toBe('{one}[two]');
});

test('text typed before tracked changes and formats comes behind the label', async () => {
  const { editor } = await makeClaim('<p>one</p><p>two</p>');
  editor.execute('trackChanges');
  editor.execute('updateClaimUIData', 'claim-number', '1');
  select(editor, '^two');
  await press(editor, '{ArrowUp}{Home}B{Enter}{ArrowUp}{Home}C');
  expect(show(editor, { caret: true })).toBe('[C^B|]one|two');
  expect(editor.sourceElement.firstElementChild!.textContent).toBe('1. CB¶');
});

test('every clause has a button of its own', async () => {
  const { editor } = await makeClaim('<p>one two</p><p>three</p>');
  const buttons = () => {
    const blocks = [...editor.sourceElement.children];
    return blocks.map((block) => [
      block.getAttribute('data-clause-index'),
      block.lastElementChild!.id === block.getAttribute('data-clause-id'),
    ]);
  };
  editor.execute('trackChanges'); // draws a sign at the new break
  select(editor, 'one^');
  await press(editor, '{Enter}');
  expect(buttons()).toEqual([
    ['0', true],
    ['1', true],
    ['2', true],
  ]);
  await press(editor, '{Backspace}');
  expect([buttons().length, document.querySelectorAll('.similar-clause-btn').length]).toEqual([2, 2]);
  expect(editor.getData()).toBe('<p>one two</p><p>three</p>');
});

test('typing goes on after the selection has gone behind the last clause', async () => {
  const { editor } = await makeClaim('<p>A valve:</p><p>a seal.</p>');
  await userEvent.tripleClick(editor.sourceElement.children[1]!);
  await userEvent.keyboard('{Shift>}{ArrowRight}{/Shift}{ArrowDown}x');
  expect(show(editor)).toBe('A valve:|a seal.x');
});
