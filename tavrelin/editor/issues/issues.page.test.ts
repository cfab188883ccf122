import { expect, test, vi } from 'vitest';
import { setErrorReporter } from '../../common/report.ts';
import type { RichTextEditor } from '../create-editor.ts';
import { makeEditor } from '../testing/make-editor.ts';
import { select, show } from '../testing/notation.ts';
import { press as typeKeys } from '../testing/user.ts';

/**
 * Shared by the tests of this file and not reset, so the check for exactly one call holds only
 * while no earlier test reaches it.
 */
const modifyIssue = vi.fn();
/**
 * 103 is the one category that counts as known; the test of reports relies on odd being refused.
 */
const options = {
  features: 'issues',
  config: { issues: { modifyIssue, isIssueCategory: (category: string) => category === '103' } },
} as const;
/**
 * The listeners act on mousedown, so a click event would not do. Bubbling carries it from a tag up
 * to the editor's root.
 */
const press = (element: Element) => element.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }));

/**
 * Also moves the editor's selection, besides giving the range to pass to a command.
 */
function selected(editor: RichTextEditor, text: string) {
  select(editor, text);
  return editor.model.document.selection.getFirstRange()!;
}

test('an issue is saved with its category, modified and removed', async () => {
  const editor = await makeEditor('<p>Claim 1 is rejected.</p>', options);
  editor.execute('highlightCandidateIssue', selected(editor, 'Claim 1'));
  expect(editor.sourceElement.querySelector('.oa-issue-candidate-highlighted')!.textContent).toBe('Claim 1');
  expect(editor.getData()).toBe('<p>Claim 1 is rejected.</p>');
  editor.execute('createIssue', selected(editor, 'Claim 1'), { id: 'a', issueCategory: '103' });
  const saved = '<p><issue-start name="a:103"></issue-start>Claim 1<issue-end name="a:103"></issue-end> is rejected.</p>';
  expect([editor.getData(), editor.sourceElement.querySelector('.oa-issue-candidate-highlighted')]).toEqual([saved, null]);
  editor.execute('undo');
  // The selector matches both the issue's class and the candidate's, so null shows that undo did
  // not bring the candidate back.
  expect([editor.sourceElement.innerText, editor.sourceElement.querySelector('[class^=oa-issue]')]).toEqual(['Claim 1 is rejected.', null]);
  // Puts the issue back, as modifyIssue and removeIssue below need its marker. Both find it by a,
  // though its name also carries 103.
  editor.execute('redo');
  expect((await makeEditor(saved, options)).getData()).toBe(saved);

  editor.execute('modifyIssue', 'a');
  expect(modifyIssue).toHaveBeenCalledExactlyOnceWith('a', '103');
  editor.execute('removeIssue', 'a');
  expect(editor.getData()).toBe('<p>Claim 1 is rejected.</p>');
});

test('what cannot be found or named is reported', async () => {
  const captureException = vi.fn();
  // withScope must run its callback, or a report made inside it would never reach the mock.
  setErrorReporter({ captureException, withScope: (run: (scope: object) => void) => run({ setExtras: () => {} }) } as never);
  const editor = await makeEditor('<p>a</p>', options);
  editor.execute('createIssue', selected(editor, 'a'), { id: 'x', issueCategory: 'odd' });
  // x exists but has an unknown category, y has no marker. With the removal of y that makes three
  // reports, in the order expected below.
  for (const id of ['x', 'y']) editor.execute('modifyIssue', id);
  editor.execute('removeIssue', 'y');
  // Taken out again so that later tests do not report to this mock.
  setErrorReporter(undefined);
  expect(captureException.mock.calls.map(([error]) => error.message)).toEqual([
    'Unrecognized issue category annotation',
    'Issue marker not found',
    'Issue marker not found',
  ]);
});

// An issue around a whole paragraph stays in attributes, while ends in text stay elements, even
// right beside a citation or in different paragraphs. The second case keeps an unlisted class,
// bold inside the citation and the plain blank at its end.
test.each([
  '<p>a</p><p data-issue-end-after="x" data-issue-start-before="x">b</p>',
  '<p>a <span class="js-cited-art odd" data-art-id="D1">D<strong>1</strong> </span>b</p>',
  '<p>a <issue-start name="x"></issue-start><span class="js-cited-art">D1</span><issue-end name="x"></issue-end> b</p>',
  '<p><issue-start name="x"></issue-start>a</p><p><span class="js-cited-art">D1</span><issue-end name="x"></issue-end></p>',
])('%s is kept', async (html) => expect((await makeEditor(html, options)).getData()).toBe(html));

const cited = '<p>a <span class="js-cited-art">Doe <span class="citation-short-ref">D1</span></span>b</p>';

// The inner citation ends where the outer one does, so the caret before b has two edges to its
// left. Three Backspaces there delete 1, D and the blank before them; the second empties the inner
// citation, which is then removed.
test.each([
  ['D^1', '{Enter}', 'a |Doe |D|^1b'],
  ['1^b', '{Enter}', 'a |Doe |D1|^b'],
  ['D1', '{Enter}', 'a |Doe |^b'],
  ['a^ ', '{Delete}{Delete}', 'a|^oe |D1b'],
  ['^b', '{Backspace}{Backspace}{Backspace}', 'a |Doe^b'],
  ['D1', 'x', 'a |Doe |x^b'],
])('keys in citations act as in other text: %s, then %s', async (at, keys, result) => {
  const editor = await makeEditor(cited, options);
  select(editor, at);
  await typeKeys(editor, keys);
  expect(show(editor, { caret: true })).toBe(result);
  // Undoing all steps must give the first HTML again, so splits and removals of citations have to
  // be undoable too.
  while (editor.commands.get('undo')!.isEnabled) editor.execute('undo');
  expect(editor.getData()).toBe(cited);
});

test('a citation lets go of the focus', async () => {
  const editor = await makeEditor(cited, options);
  const field = document.createElement('input');
  editor.sourceElement.after(field);
  select(editor, 'D^1');
  editor.editing.view.focus();
  expect(document.activeElement).toBe(editor.sourceElement);
  field.focus();
  // Moves the selection while the field has the focus; the editor must not take the focus back.
  select(editor, 'a^');
  expect(document.activeElement).toBe(field);
  field.remove();
});

test('the issue at the caret offers its balloon', async () => {
  const editor = await makeEditor('<p>one two</p>', options);
  editor.execute('createIssue', selected(editor, 'two'), { id: 'a' });
  editor.editing.view.focus();
  const balloon = () => document.querySelector('.edit-issues-ui-balloon:popover-open');
  // Closed and open take turns, so after the first row no poll can pass on the state left by the
  // row before. The last row leaves the balloon open for the press on Remove.
  for (const [at, isOpen] of [
    ['o^ne', false],
    ['t^wo', true],
    ['on^e', false],
    ['tw^o', true],
  ] as const) {
    select(editor, at);
    // Polls because the balloon follows only once the selection rests.
    await expect.poll(() => !!balloon()).toBe(isOpen);
  }
  press(balloon()!.querySelector('.edit-issue-remove')!);
  expect([editor.getData(), balloon()]).toEqual(['<p>one two</p>', null]);
});

test('the name of a cited document is styled as a whole', async () => {
  const tag = '<span data-role="tag" id="t" data-type="citedArt" data-value="1">Lindqvist</span>';
  const taggable = { tagType: 'citedArt', tagValue: '1', name: 'default', matchingText: 'Lindqvist', matches: () => true };
  const editor = await makeEditor(`<p>see ${tag} now</p>`, { config: { tagging: { getTaggables: () => [taggable as never] } } });
  press(editor.sourceElement.querySelector('#t')!);
  // Nothing was selected by hand: the press on the tag is enough for the style to cover the whole
  // name.
  press(document.querySelector('.cited-art-style-balloon:popover-open .cited-art-style-italic')!);
  expect(editor.getData()).toContain('<i>Lindqvist</i>');
  expect(document.querySelector('.cited-art-style-balloon:popover-open')).toBeNull();
});
