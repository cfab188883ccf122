import { expect, test } from 'vitest';
import type { RichTextEditor } from '../create-editor.ts';
import { makeEditor } from '../testing/make-editor.ts';
import { ann, me } from '../testing/memory-collaboration.ts';
import { select, show } from '../testing/notation.ts';
import { checkSettles } from '../testing/settle.ts';
import { offering, taggable } from '../testing/text-taggable.ts';
import { actAs, press, type } from '../testing/user.ts';
import { RevertMarkup } from './revert-markup.ts';

const options = { features: 'claim', ...offering([taggable('two five', { tagValue: 'w' })], { claimAmending: true }) } as const;

const tag = '<span data-role="tag" id="t" data-type="term" data-value="w">two five</span>';

async function amend(html: string): Promise<RichTextEditor> {
  const editor = await makeEditor(html, options);
  editor.execute('trackChanges');
  return editor;
}

test.each([
  ['superscript', '<p>foo</p>', 'fo^o^', 'fo{o}[o]', '<p>fo<sup>o</sup></p>'],
  ['superscript', '<p>one</p><p>two</p>', '^one|^', '{one}[one]|two', '<p><sup>one</sup></p><p>two</p>'],
  ['superscript', `<p>one ${tag}</p>`, 'on^e two ^', 'on{e two }[e two ]five', '<p>on<sup>e two </sup>five</p>'],
  ['superscript', `<p>one ${tag}</p>`, '^two five^', 'one {two five}[two five]', '<p>one <sup>two five</sup></p>'],
  ['numberedList', '<p>one</p><p>two</p><p>three</p>', '^two', 'one{|two}[|two]|three', '<p>one</p><ol><li>two</li></ol><p>three</p>'],
  ['bulletedList', '<p>one</p><p>two</p><p>x</p>', 'one|two', '{one|two[|}one|two]|x', '<ul><li>one</li><li>two</li></ul><p>x</p>'],
  [
    'numberedList',
    '<ul><li>a</li></ul><figure class="table"><table><tbody><tr><td>t</td></tr></tbody></table></figure><p>b</p>',
    'a<t>|b',
    '{a[|}a]<t>|{b[|}b]',
    '<ol><li>a</li></ol><figure class="table"><table><tbody><tr><td>t</td></tr></tbody></table></figure><ol><li>b</li></ol>',
  ],
  [
    'numberedList',
    '<ol><li>a<ol><li>m</li></ol></li></ol>',
    'a',
    '{a[|}a]|m',
    '<p>a</p><ol><li style="list-style-type:none;"><ol><li>m</li></ol></li></ol>',
  ],
] as const)('%s on %s', async (command, html, at, result, accepted) => {
  const editor = await amend(html);
  select(editor, at);
  editor.execute(command);
  expect(show(editor)).toBe(result);
  await checkSettles(editor, { accepted, discarded: html }, options);
});

test('deleted text does not come back in a list item', async () => {
  const editor = await amend('<p>one</p><p>two three</p>');
  select(editor, 'two ');
  editor.execute('delete');
  select(editor, 'three^');
  type(editor, 'x');
  editor.execute('numberedList');
  expect(show(editor)).toBe('one{|two three}[|threex]');
  await checkSettles(editor, { accepted: '<p>one</p><ol><li>threex</li></ol>', discarded: '<p>one</p><p>two three</p>' }, options);
});

test('a new block among tables that becomes a list item is still one change', async () => {
  const table = '<table><tr><td>a</td></tr></table>';
  const editor = await amend(table + table);
  const original = editor.getData();
  editor.model.insertContent(editor.data.parse('<p>foo</p>') as never, editor.model.document.getRoot()!, 1);
  select(editor, 'foo');
  editor.execute('bulletedList');
  expect(show(editor)).toBe('<a>[|{|}foo]<a>');
  await checkSettles(editor, { discarded: original }, options);
  select(editor, 'foo');
  editor.execute('delete');
  await checkSettles(editor, { discarded: original }, options);
});

test('a list item takes the place of a first paragraph whose words another author deleted in part', async () => {
  const editor = await amend('<p>one two</p>');
  actAs(editor, ann);
  select(editor, 'one');
  editor.execute('delete');
  actAs(editor, me);
  select(editor, ' two');
  editor.execute('bulletedList');
  expect(show(editor)).toBe('{one}{ two[|} two]');
  await checkSettles(editor, { accepted: '<ul><li>&nbsp;two</li></ul>', discarded: '<p>one two</p>' }, options);
});

test('a tag torn in two comes back when its copy in a list item is discarded', async () => {
  const html = `<p>one ${tag}</p>`;
  const editor = await amend(html);
  select(editor, 'fiv^e');
  editor.execute('enter');
  select(editor, 'one');
  editor.execute('bulletedList');
  select(editor, 'fiv^|^e');
  editor.execute('delete');
  expect(show(editor)).toBe('{one two fiv[|}one two fiv]e');
  await checkSettles(editor, { discarded: html }, options);
});

test('text in a deleted table stays deleted', async () => {
  const editor = await amend('<table><tr><td>cde</td></tr></table><p>y</p>');
  for (const [author, part] of [
    [ann, 'd'],
    [me, '<cde>'],
  ] as const) {
    actAs(editor, author);
    select(editor, part);
    editor.execute('delete');
  }
  select(editor, 'cde');
  editor.execute('numberedList');
  expect(show(editor)).toBe('{<c{d}e>}|y');
});

test.each([
  ['<p>12345</p>', '^12345^', true],
  ['<p>123456</p>', '^123456^', false],
  ['<p>ab</p><p>c</p>', 'a^b|c^', false],
  ['<p>a<img src="x.png">b</p>', '^a*^', false],
])('%s deleted at %s is short: %s', async (html, at, isShort) => {
  const editor = await amend(html);
  select(editor, at);
  editor.execute('delete');
  expect(!!editor.sourceElement.querySelector('.claim-short-deletion-marker')).toBe(isShort);
});

test('a click on a change reverses it, or all of the claim', async () => {
  const editor = await amend('<p>one two</p>');
  const fired: string[] = [];
  const revert = editor.plugins.get(RevertMarkup);
  for (const name of ['onAmendmentRevert', 'onClaimRevert']) revert.on(name, () => void fired.push(name));
  select(editor, 'one^');
  await press(editor, 'x');
  select(editor, 'two^');
  await press(editor, 'y{Backspace}{Backspace}');
  const down = (element: Element | null) => element!.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }));
  const balloon = () => document.querySelector('.revert-markup-balloon:popover-open');
  const button = (label: string) => [...balloon()!.querySelectorAll('button')].find(({ textContent }) => textContent === label)!;
  down(editor.sourceElement.querySelector('.suggestion-insertion'));
  down(button('Reverse Edit'));
  expect([show(editor), balloon()]).toEqual(['one tw{o}', null]);
  down(editor.sourceElement.querySelector('.suggestion-deletion'));
  down(button('Reverse Claim'));
  expect([show(editor), fired]).toEqual(['one two', ['onAmendmentRevert', 'onClaimRevert']]);
});

test('a struck clause does not become a list item', async () => {
  const editor = await makeEditor('<p>A valve:</p><p>a seal.</p>', options);
  const before = editor.getData();
  editor.execute('trackChanges');
  select(editor, 'a seal.');
  editor.execute('delete');
  select(editor, 'se^al');
  editor.execute('listStyle', { type: 'upper-roman' });
  editor.execute('discardAllSuggestions');
  expect(editor.getData()).toBe(before);
});
