/*
 * Runs the reference field commands in an editor on a page, against sources whose contents the
 * tests read and alter directly. In the notation "^" is the caret, and text without it is selected
 * as a whole. A copy is shown as its kind, id and text, with "!" in front once it is out of sync.
 * Each test makes its own sources and editor; the error reporter is shared, so the test that sets
 * it also resets it.
 */
import { expect, onTestFinished, test } from 'vitest';
import { setErrorReporter, type ErrorReporter } from '../../common/report.ts';
import { makeEditor } from '../testing/make-editor.ts';
import { select, show } from '../testing/notation.ts';
import { makeSources, showCopies } from '../testing/synced-sources.ts';
import { press, type } from '../testing/user.ts';

test('the balloon at edited text pushes it to its source, pulls the source, or leaves it be', async () => {
  const sources = await makeSources({ terms: { T: '<p>one</p>' } });
  const editor = await makeEditor('<p>foo bar</p>', sources);
  select(editor, 'foo^ bar');
  editor.execute('insertTermField', 'T', 'definition');
  const balloon = () => document.querySelector<HTMLElement>('.autosync-balloon');
  const choose = (label: string) => {
    const button = Array.from(balloon()!.querySelectorAll('button')).find(({ textContent }) => textContent === label)!;
    // The buttons are expected to act on mousedown; no click follows.
    button.dispatchEvent(new MouseEvent('mousedown', { bubbles: true, cancelable: true }));
  };
  select(editor, 'o^ne');
  await press(editor, 'x');
  expect(balloon()!.querySelector('.message > .text')!.textContent).toBe('The content is out of sync with the term');
  choose('Sync edits to Terms Manager');
  // The source has taken the edit, so the copy is in sync again and the balloon is gone.
  expect([sources.terms.T, showCopies(editor), balloon()]).toEqual(['<p>oxne</p>', ['term T: oxne'], null]);

  await press(editor, 'y');
  // At the very edge of an edited copy no balloon shows; one character further in it does.
  select(editor, '^oxyne');
  expect(balloon()).toBeNull();
  select(editor, 'o^xyne');
  expect(balloon()!.matches(':popover-open')).toBe(true);
  // Enabling the options again must bring the balloon back without a move of the caret, or the
  // next choice would find no button.
  editor.plugins.get('AutoSyncUI').setSyncOptionsDisabled(true);
  expect(balloon()).toBeNull();
  editor.plugins.get('AutoSyncUI').setSyncOptionsDisabled(false);
  choose('Re-sync from Terms Manager');
  // The source holds "oxne" since the earlier push, so pulling it drops only the "y".
  expect(show(editor)).toBe('foooxne bar');

  select(editor, 'o^xne');
  await press(editor, 'z');
  delete sources.terms.T;
  select(editor, 'oz^xne');
  editor.plugins.get('AutoSyncUI').refreshBalloon();
  expect(balloon()!.querySelector('.text')!.textContent).toBe('No term was found for this content');
  // The first two buttons need a source and are disabled without one; the other two still work.
  expect(Array.from(balloon()!.querySelectorAll('button'), ({ ariaDisabled }) => ariaDisabled === 'true')).toEqual([
    true,
    true,
    false,
    false,
  ]);
  // Ignoring takes away the marker and leaves the text, edits included.
  choose('Ignore sync');
  expect([show(editor), showCopies(editor), balloon()]).toEqual(['fooozxne bar', [], null]);
});

test('edits pushed to the source leave out paragraph numbers and struck text', async () => {
  const sources = await makeSources({ terms: { T: '<p>one two</p>', U: '<p>1</p>' } });
  const editor = await makeEditor('<p>foo bar</p>', sources);
  select(editor, 'foo^ bar');
  editor.execute('insertTermField', 'T', 'definition');
  select(editor, 'one^ two');
  editor.execute('insertTermField', 'U', 'definition');
  // From here on deleting only strikes text, so "two" is still in the model when the copy is
  // pushed.
  editor.execute('trackChanges');
  select(editor, 'two');
  editor.execute('delete');
  // The copy of U lies inside that of T, so the outermost marker is the one for T.
  const [marker] = editor.plugins.get('ReferenceFieldsEditing').markers;
  editor.execute('syncReferenceFieldToSource', marker!);
  // Marker names end in an id of 36 characters that differs from run to run, so it is cut out. The
  // nested copy goes along with its markers, while the struck "two" is missing.
  expect(sources.terms.T!.replace(/:[\w-]{36}/g, '')).toBe(
    '<p>one<auto-sync-start name="term:U:definition"></auto-sync-start>1<auto-sync-end name="term:U:definition"></auto-sync-end>&nbsp;</p>',
  );
});

test('copies of an object go over to the one that took its place; edited ones, and those without a counterpart, keep their text', async () => {
  const sources = await makeSources({ terms: { T: '<p>one</p>', U: '<p>two</p>' } });
  const editor = await makeEditor('<p>a b c</p>', sources);
  for (const caret of ['a^', 'b^']) {
    select(editor, caret);
    editor.execute('insertTermField', 'T', 'definition');
  }
  // Only the first copy is edited, which gives "oxne"; the second still equals its source.
  select(editor, 'o^ne b');
  type(editor, 'x');
  editor.execute('replaceReferenceFields', 'T', 'U');
  expect(showCopies(editor).sort()).toEqual(['!term U: oxne', 'term U: two']);
  // No term has this id, so both copies take the new target but keep their text and count as out
  // of sync.
  editor.execute('replaceReferenceFields', 'U', 'gone');
  expect(showCopies(editor).sort()).toEqual(['!term gone: oxne', '!term gone: two']);
  editor.execute('remapReferenceFields', 'gone', 'U');
  // The text "two" equals the content of U and is in sync again at once; "oxne" differs and stays
  // marked. Sorting keeps the order of the markers out of the comparison.
  expect(showCopies(editor).sort()).toEqual(['!term U: oxne', 'term U: two']);
  expect(show(editor)).toBe('aoxne btwo c');
});

test('a comment on a copy outlives its renewal', async () => {
  const sources = await makeSources({ terms: { T: '<p>one</p>' } });
  const editor = await makeEditor('<p>a</p>', sources);
  select(editor, 'a^');
  editor.execute('insertTermField', 'T', 'definition');
  select(editor, 'one');
  const id = editor.execute('addCommentThread');
  sources.terms.T = '<p>two</p>';
  editor.execute('updateReferenceFields', 'T', 'definition');
  const range = editor.model.markers.get(`comment:${id}`)!.getRange();
  // The comment was put on "one" and must now cover the text that replaced it.
  expect(Array.from(range.getItems(), (item) => item.is('$textProxy') && item.data)).toEqual(['two']);
});

test.each([
  ['a paragraph', '<p>one\u00a0two</p><p>x</p>', ['term T: one two']],
  ['the rest of a paragraph, where the format changes', '<p><strong>T:</strong>one two</p>', ['term T: one two']],
  ['several paragraphs', '<p>x</p><p>1</p><p>2</p><p>one two</p>', ['term T: one two', 'term U: 1|2']],
  ['not in the middle of a text', '<p>so one two</p>', []],
])('text that reads like a definition becomes a copy of it: %s', async (_what, html, expected) => {
  // The empty definition must match nothing, or copies of it would turn up in the expected lists.
  const sources = await makeSources({ terms: { T: '<p>one two</p>', U: '<p>1</p><p>2</p>', empty: '<p></p>' } });
  const editor = await makeEditor(html, sources);
  const fields = Object.keys(sources.terms).map((targetId) => ({ contentType: 'term', targetId, extra: 'definition' }) as const);
  const before = show(editor);
  const find = () => editor.execute('findAndSyncReferenceFields', editor.model.createRangeIn(editor.model.document.getRoot()!), fields);
  expect(find()).toHaveLength(expected.length);
  expect(showCopies(editor).sort()).toEqual(expected);
  // The text takes the form of its source: the no-break space becomes a plain one, and nothing
  // else changes.
  expect(show(editor)).toBe(before.replace('\u00a0', ' '));
  // Text that is already a copy is not found a second time.
  expect(find()).toEqual([]);
});

test('an unknown object or content is reported and changes nothing', async () => {
  const reports: string[] = [];
  setErrorReporter({
    // The action has to be run with a scope that has setExtras, or the report would not get as far
    // as captureException.
    withScope: (action) => action({ setExtras: () => {} }),
    captureException: (error) => void reports.push((error as Error).message),
  } as Partial<ErrorReporter> as ErrorReporter);
  onTestFinished(() => setErrorReporter(undefined));
  const editor = await makeEditor('<p>foo</p>', await makeSources({ terms: {}, info: {} }));
  expect(editor.execute('insertTermField', 'X', 'definition')).toBeUndefined();
  expect(editor.execute('insertDocInfo', 'title')).toBeUndefined();
  // Two commands fail but one message arrives: the missing title only gives undefined.
  expect([show(editor), reports]).toEqual(['foo', ['Cannot find object']]);
});
