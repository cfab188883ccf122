import { expect, test } from 'vitest';
import { changeToHtml } from './change-to-html.ts';
import { sectionFeatureConfigs } from '../feature-sets.ts';
import { makeEditor } from '../testing/make-editor.ts';
import { select, show } from '../testing/notation.ts';
import { redoAll, undoAll } from '../testing/settle.ts';
import { type } from '../testing/user.ts';

const mark = (kind: string, name: string, text: string) =>
  `<${kind}-start name="${name}"></${kind}-start>${text}<${kind}-end name="${name}"></${kind}-end>`;
const tag = (text: string) => `<span data-role="tag" id="x" data-type="term" data-value="w" data-rendering="default">${text}</span>`;
const table = (...cells: string[]) =>
  `<figure class="table"><table><tbody><tr>${cells.map((cell) => `<td>${cell}</td>`).join('')}</tr></tbody></table></figure>`;

test.each([
  ['typed elsewhere', '<p>one</p><p>tw^o</p>', '<p>one, more</p><p>two</p>', 'one, more|tw^o'],
  ['typed before the caret, in its word', '<p>le^ver</p>', '<p>a lever</p>', 'a le^ver'],
  ['typed on behind the caret', '<p>one^</p>', '<p>one two</p>', 'one two^'],
  ['split', '<p>one tw^o</p>', '<p>one</p><h2>two</h2>', 'one|tw^o'],
  ['joined', '<p>one</p><h2>tw^o</h2>', '<p>onetwo</p>', 'onetw^o'],
  ['a paragraph more, one less', '<p>one</p><p>two</p><p>thr^ee</p>', '<p>zero</p><p>one</p><p>three</p>', 'zero|one|thr^ee'],
  ['a table before the caret gone', `<p>one</p>${table('x')}<p>tw^o</p>`, '<p>one</p><p>two</p>', 'one|tw^o'],
  ['bold', '<p>one tw^o</p>', '<p>one <strong>two</strong></p>', 'one tw^o'],
  ['a tag', `<p>the ${tag('lever')} tu^rns</p>`, `<p>the ${tag('arm')} turns</p>`, 'the arm tu^rns'],
  ['lists', '<ul><li>one</li><li>tw^o</li></ul>', '<ol><li>one</li><li>new</li><li>two</li></ol>', 'one|new|tw^o'],
  ['a cell', `<p>x</p>${table('one', 'two')}`, `<p>xy</p>${table('one', 'two and more')}`, ''],
  [
    'comments and changes',
    `<p>one ${mark('comment', 'c1', 'two')}</p>`,
    `<p>${mark('suggestion', 'deletion:s1:ann', 'one')} two ${mark('comment', 'c1', 'three')}</p>`,
    '',
  ],
  ['nothing left', '<p>one</p><p>two</p>', '', ''],
])('%s', async (_what, before, after, shown) => {
  const editor = await makeEditor('', { features: sectionFeatureConfigs.description });
  const plain = (await makeEditor(after, { features: sectionFeatureConfigs.description })).getData();
  editor.setData(before.replace('^', ''));
  if (shown) {
    const text = before.split('^').map((part) => part.replace(/<[^>]+>/g, ''));
    select(editor, `${text[0]!.slice(-2)}^${text[1]!.slice(0, 1)}`);
  }
  const old = editor.getData();
  changeToHtml(editor, after);
  expect(editor.getData()).toBe(plain);
  if (shown) expect(show(editor, { caret: true })).toBe(shown);
  expect(editor.commands.get('undo')!.isEnabled).toBe(false);
  changeToHtml(editor, old);
  expect(editor.getData()).toBe(old);
});

test('own steps are undone and redone under what came from elsewhere', async () => {
  const editor = await makeEditor('<p>one</p><p>two</p>');
  select(editor, 'one^');
  type(editor, ' mine');
  changeToHtml(editor, '<p>one mine</p><p>two theirs</p><p>three</p>');
  select(editor, 'two^');
  type(editor, ' again');
  changeToHtml(editor, '<p>zero</p><p>one mi<strong>n</strong>e, theirs</p><p>two again theirs</p><p>three</p>');
  const end = editor.getData();
  undoAll(editor);
  expect(editor.getData()).toBe('<p>zero</p><p>one, theirs</p><p>two theirs</p><p>three</p>');
  redoAll(editor);
  expect(editor.getData()).toBe(end);
});
