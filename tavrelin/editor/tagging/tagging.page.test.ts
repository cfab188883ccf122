/*
 * Puts small documents into a running editor, tags, types, pastes and undoes in them, and compares
 * the outcome as a short string. Saved text is read through tags(), tracked changes through
 * show(), where {old} is struck out and [new] is put in; a ^ given to select() is the caret. The
 * taggables are live objects: a test changes their text and then runs updateTags, for the tags
 * follow on that command and not on the assignment. Many tests run a command twice, since a second
 * run must find nothing to do. The last test needs no editor and checks the span for a page alone.
 */
import { expect, test, vi } from 'vitest';
import type { RichTextEditor } from '../create-editor.ts';
import { createTagSpan } from '../tag-data.ts';
import { TaggableSet, type Taggable } from '../taggable.ts';
import { makeEditor } from '../testing/make-editor.ts';
import { select, show } from '../testing/notation.ts';
import { offering, taggable } from '../testing/text-taggable.ts';
import { clipboard, press, type } from '../testing/user.ts';

/** Saved HTML in which a tag reads (text), a broken one (!text). */
function tags(editor: RichTextEditor): string {
  // Only the outermost paragraph is taken off, so a text split in two still shows "</p><p>" in the
  // middle. Formats inside a tag stay as HTML within the brackets.
  return editor
    .getData()
    .replace(
      /<span data-role="tag"([^>]*)>(.*?)<\/span>/g,
      (_, attributes, text) => `(${/data-broken/.test(attributes) ? '!' : ''}${text})`,
    )
    .replaceAll('&nbsp;', ' ')
    .replace(/^<p>(.*)<\/p>$/, '$1');
}

function tagAll(editor: RichTextEditor, taggables: readonly Taggable[]): void {
  editor.execute('findAndTag', editor.model.createRangeIn(editor.model.document.getRoot()!), TaggableSet.fromTaggables(taggables));
}

// The rows pin down what a whole name is: an underscore or "ä" beside it continues the word, a
// hyphen or bracket does not. The longest name wins, two blanks count as one, and "led" is
// rewritten to "LED" while "WIDGET" keeps its capitals. "H2O" without its subscript is another
// name, and "a.*c" is not read as a pattern.
test.each([
  ['The widget', ['widget'], 'The (widget)'],
  ['widgets subwidget widget_1 widgetä', ['widget'], 'widgets subwidget widget_1 widgetä'],
  ['widget-like (widget)', ['widget'], '(widget)-like ((widget))'],
  ['WIDGET, Widget assembly', ['widget', 'widget assembly'], '(WIDGET), (Widget assembly)'],
  ['The device.&nbsp; The widget&nbsp; Assembly', ['the', 'widget assembly'], '(The) device.  (The) (widget Assembly)'],
  ['H2O H<sub>2</sub>O', ['H_2O'], 'H2O (H<sub>2</sub>O)'],
  ['an LED led', ['LED', 'an'], '(an) (LED) (LED)'],
  ['wid<strong>get</strong>', ['widget'], '(wid<strong>get</strong>)'],
  ['a.*c abc', ['a.*c'], '(a.*c) abc'],
])('%s with %s is tagged as %s', async (html, names, expected) => {
  const taggables = names.map((name) => taggable(name));
  const editor = await makeEditor(`<p>${html}</p>`, offering(taggables));
  tagAll(editor, taggables);
  expect(tags(editor)).toBe(expected);
  // Searching again must neither nest tags nor change the text.
  tagAll(editor, taggables);
  expect(tags(editor)).toBe(expected);
});

test('the spell checker leaves names alone, and the saved text knows nothing of it', async () => {
  const group = taggable('R2');
  const editor = await makeEditor('<p>R2</p>', offering([group]));
  tagAll(editor, [group]);
  // The attribute is written for the editing view only; getData goes through the data conversion,
  // which leaves it out.
  expect([editor.sourceElement.querySelector<HTMLElement>('[data-role="tag"]')!.spellcheck, /spellcheck/.test(editor.getData())]).toEqual([
    false,
    false,
  ]);
});

test('a name that was emptied since the search began is found nowhere', async () => {
  const gear = taggable('gear');
  const editor = await makeEditor('<p>a - gear</p>', offering([gear]));
  // The order matters: the set is built while the name is still "gear" and the name is emptied
  // afterwards. An empty name would otherwise match at every place in the text.
  const search = TaggableSet.fromTaggables([gear]);
  gear.text = '';
  editor.execute('findAndTag', editor.model.createRangeIn(editor.model.document.getRoot()!), search);
  expect(tags(editor)).toBe('a - gear');
});

test('names are found on both sides of a citation', async () => {
  const gear = taggable('big gear');
  const citation = '<span class="js-cited-art">Smith</span>';
  // The first name is written with two blanks, the second with one; both must come out with one,
  // and the citation between them must stay as it was.
  const editor = await makeEditor(`<p>big&nbsp; gear ${citation} big gear</p>`, { features: 'issues', ...offering([gear]) });
  tagAll(editor, [gear]);
  expect(tags(editor)).toBe(`(big gear) ${citation} (big gear)`);
});

test('the article follows the tag', async () => {
  const [umbrella, apple] = [taggable('umbrella'), taggable('apple')];
  const editor = await makeEditor('<p>a umbrella. An apple</p>', offering([umbrella, apple]));
  select(editor, 'umbrella');
  // With applyGrammar the "a" before the selection becomes "an" at once. The second article
  // changes only with updateTags, when "apple" turns into "pear", and keeps its capital: "An"
  // becomes "A".
  editor.execute('insertTag', umbrella, { applyGrammar: true });
  tagAll(editor, [apple]);
  apple.text = 'pear';
  expect(editor.execute('updateTags')).toBe(true);
  expect(tags(editor)).toBe('an (umbrella). A (pear)');
  expect(editor.execute('updateTags')).toBe(false);
});

test('a tag takes the format and the place of the text it replaces', async () => {
  const editor = await makeEditor('<p>x <strong>wid</strong> y</p>');
  select(editor, 'wid^');
  // A given place wins over the selection: the caret is behind the bold "wid", but the tag goes to
  // the start of the paragraph and is plain like the "x" there.
  editor.execute('insertTag', taggable('H_2O'), editor.model.createRangeIn(editor.model.document.getRoot()!.getChild(0) as never).start);
  select(editor, 'wid');
  // Without a place the selected bold "wid" is replaced and the tag is bold as well. The "!" typed
  // next takes over the bold but not the tag.
  editor.execute('insertTag', taggable('widget'));
  type(editor, '!');
  expect(tags(editor)).toBe('(H<sub>2</sub>O)x (<strong>widget</strong>)<strong>!</strong> y');
});

test.each([
  ['a letter typed inside ends the tag', 'wid^get', 'x', 'a widxg<strong>et</strong> b'],
  ['also between plain and bold letters', 'widg^et', 'x', 'a widgx<strong>et</strong> b'],
  ['text typed at its edges stays outside', 'widget^ b', 'x', 'a (widg<strong>et</strong>)<strong>x</strong> b'],
  ['a torn tag is none', 'wid^get', '{Enter}', 'a wid</p><p>g<strong>et</strong> b'],
])('%s', async (_rule, place, keys, expected) => {
  const editor = await makeEditor('<p>a <span data-role="tag" data-type="term" data-value="w">widg<b>et</b></span> b</p>');
  // Read back from the editor and not taken from the HTML above, because <b> is saved as <strong>.
  const before = editor.getData();
  select(editor, place);
  await press(editor, keys);
  expect(tags(editor)).toBe(expected);
  // One undo must bring back both the letters and the tag, as the tag is taken off in the same
  // change as the typing.
  editor.execute('undo');
  expect(editor.getData()).toBe(before);
});

test('case and other formats leave a tag a tag; subscript does not', async () => {
  const editor = await makeEditor('<p>a widget b</p>', offering([taggable('widget')]));
  // The same word, but its value belongs to no object that this editor offers, so the search
  // passes it over.
  tagAll(editor, [taggable('widget', { tagValue: 'foreign' })]);
  expect(tags(editor)).toBe('a widget b'); // not one of the editor's own
  tagAll(editor, editor.config.get('tagging')!.getTaggables!());
  select(editor, 'a wid');
  // Bold on "wid" cuts the text of the tag in two nodes, which must still be read as one tag.
  editor.execute('bold');
  expect(tags(editor)).toBe('<strong>a </strong>(<strong>wid</strong>get) b');
  // Subscript on a single letter changes the structure of the name, so the whole tag goes,
  // including the "wid" that was not touched.
  select(editor, 'g');
  editor.execute('subscript');
  expect(tags(editor)).toBe('<strong>a wid</strong><sub>g</sub>et b');
});

test('tags follow their objects, in the undo step of the edit', async () => {
  const [widget, gear] = [taggable('widget'), taggable('gear')];
  const offered: Taggable[] = [widget, gear];
  const editor = await makeEditor('<p>Widget, widget, gear</p>', offering(offered));
  tagAll(editor, offered);
  const heard = vi.fn();
  editor.plugins.get('TaggingEditing').on('change:tags', heard);
  select(editor, 'widget, gear');
  clipboard(editor, 'copy');
  select(editor, 'gear^');
  type(editor, '!');
  // Neither copying tags nor typing behind one touches a tag, so the event must not have fired up
  // to here.
  expect(heard).not.toHaveBeenCalled();
  widget.text = 'gadget';
  expect(editor.execute('updateTags')).toBe(true);
  expect(heard).toHaveBeenCalled();
  expect(tags(editor)).toBe('(Gadget), (gadget), (gear)!');
  // The update joined the undo step of the typed "!", so this one undo takes back the new names
  // and the "!" together.
  editor.execute('undo');
  expect(tags(editor)).toBe('(Widget), (widget), (gear)');
  editor.execute('updateTags');
  // Tags are chosen by value, which is still "widget" although the text now reads "gadget". The
  // words stay when the tags go.
  editor.execute('untagTags', ['widget']);
  expect(tags(editor)).toBe('Gadget, gadget, (gear)');
});

test('a tag without its object is broken until the object is back', async () => {
  const widget = taggable('widget');
  let offered: readonly Taggable[] = [widget];
  // The list is read through a function, so that assigning another one to offered reaches the
  // editor.
  const editor = await makeEditor('<p>a widget</p>', { config: { tagging: { getTaggables: () => offered } } });
  tagAll(editor, offered);
  offered = [];
  // The first run marks the tag as broken and reports a change; the second finds it marked
  // already.
  expect([editor.execute('updateTags'), editor.execute('updateTags')]).toEqual([true, false]);
  expect(tags(editor)).toBe('a (!widget)');
  offered = [widget];
  editor.execute('updateTags');
  expect(tags(editor)).toBe('a (widget)');
  // An object whose name is empty is not a missing one: the tag keeps its last words and is not
  // marked as broken.
  widget.text = '';
  expect(editor.execute('updateTags')).toBe(false);
  expect(tags(editor)).toBe('a (widget)');
});

// A broken term may be taken over by another object with the same words; a claim stays with the
// value it had, and stays broken.
test.each([
  ['term', '(widget)'],
  ['claim', '(!widget)'],
] as const)('the tag of a %s that is gone, searched for by its words, becomes %s', async (tagType, expected) => {
  const other = taggable('widget', { tagType, tagValue: 'other' });
  const lost = `<span data-role="tag" id="x" data-type="${tagType}" data-value="gone" data-broken="true">widget</span>`;
  const editor = await makeEditor(`<p>${lost}</p>`, offering([other]));
  tagAll(editor, [other]);
  expect(tags(editor)).toBe(expected);
});

test('tags move to other objects', async () => {
  const [a, b, c] = [taggable('a1'), taggable('b1'), taggable('c1')];
  const editor = await makeEditor('<p>a1 b1 c1</p>', offering([a, b, c]));
  tagAll(editor, [a, b, c]);
  const values = () => editor.plugins.get('TaggingEditing').tags.map(({ tagData }) => tagData.value);
  editor.execute('replaceTags', 'a1', 'b1', [b]);
  expect([tags(editor), values()]).toEqual(['(b1) (b1) (c1)', ['b1', 'b1', 'c1']]);
  // The first two tags both hold "b1" by now, so both move to "a1". No object in the list has the
  // value "gone": that tag takes the new value, keeps its words and is marked as broken.
  editor.execute('remapTags', editor.model.document.getRoot()!, { b1: 'a1', c1: 'gone' }, [a]);
  expect([tags(editor), values()]).toEqual(['(a1) (a1) (!c1)', ['a1', 'a1', 'gone']]);
});

test('pasted tags are tags of their own, and pasted names are tagged', async () => {
  const widget = taggable('widget', { tagValue: 'w' });
  const plural = taggable('widgets', { tagValue: 'w', name: 'plural' });
  // A pasted "number" is turned into "plural", so "12" comes out as "widgets". Nothing is given
  // for "none", so "13" keeps its text and is broken.
  const editor = await makeEditor('<p></p>', offering([widget, plural], { tagging: { renderingConversionOnPaste: { number: 'plural' } } }));
  const span = (rendering: string, text: string) =>
    `<span id="${rendering}" data-role="tag" data-type="term" data-value="w" data-rendering="${rendering}">${text}</span>`;
  clipboard(editor, 'paste', `${span('default', 'widget')}, widgets, ${span('number', '12')} ${span('none', '13')}`);
  clipboard(editor, 'paste', span('default', 'widget'));
  expect(tags(editor)).toBe('(widget), (widgets), (widgets) (!13) (widget)');
  const ids = editor.plugins.get('TaggingEditing').tags.map(({ id }) => id);
  // Five tags and the word "default" make six different strings only if no two tags share an id
  // and none kept the pasted id "default".
  expect(new Set([...ids, 'default']).size).toBe(6);
  // Pasting into the middle of a tagged word tears the tag: its two halves and the pasted name are
  // all left as plain text, set apart by blanks.
  select(editor, ', w^id');
  clipboard(editor, 'paste', 'widget');
  expect(tags(editor)).toContain(', w widget idgets');
});

test('a part of a tag is copied as text', async () => {
  const assembly = taggable('gear assembly');
  const editor = await makeEditor('<p>a gear assembly:</p>', offering([assembly]));
  tagAll(editor, [assembly]);
  // Both are pasted right behind the colon, so the second stands before the first in the result.
  // Only the whole name comes back as a tag.
  for (const part of ['gear', 'gear assembly']) {
    select(editor, part);
    const copied = clipboard(editor, 'copy').getData('text/html');
    select(editor, ':^');
    clipboard(editor, 'paste', copied);
  }
  // Were the copied "gear" still a tag, this would write it out as "gear assembly".
  editor.execute('updateTags');
  expect(tags(editor)).toBe('a (gear assembly): (gear assembly) gear');
});

test('names in a long pasted text are tagged once it is on the screen, also when it was undone meanwhile', async () => {
  const editor = await makeEditor('<p></p>', offering([taggable('widget')]));
  const tagged = () => editor.getData().match(/role="tag"/g)?.length ?? 0;
  // Each paragraph has about 18,000 characters and one name, so five of them are too long to be
  // searched in one go: two names are tagged at once, the others later.
  const paragraph = `<p>a widget ${'and more '.repeat(2000)}</p>`;
  clipboard(editor, 'paste', paragraph.repeat(5));
  expect(tagged()).toBe(2);
  editor.execute('undo');
  expect(editor.getData()).toBe('');
  editor.execute('redo');
  await vi.waitFor(() => expect(tagged()).toBeGreaterThan(2));
  type(editor, '!');
  await vi.waitFor(() => expect(tagged()).toBe(5));
  editor.execute('undo');
  await vi.waitFor(() => expect(tagged()).toBe(5));
  editor.execute('undo');
  // No waiting here: the tags added later belong to the step of the paste and must come back with
  // it at once.
  editor.execute('redo');
  expect(tagged()).toBe(5);
});

test('while changes are tracked', async () => {
  const [widget, led] = [taggable('widget'), taggable('LED')];
  const editor = await makeEditor('<p>a widget, a led</p>', offering([widget, led]));
  editor.execute('trackChanges');
  // "widget" already reads like its object and is tagged without a suggestion; "led" has to change
  // and shows as struck out and replaced. The second run must not suggest that again.
  tagAll(editor, [widget, led]);
  tagAll(editor, [widget, led]);
  expect(show(editor)).toBe('a widget, a {led}[LED]');
  widget.text = 'axle';
  editor.execute('updateTags');
  expect(show(editor)).toBe('a[n] {widget}[axle], a {led}[LED]');
  // The name changes a second time before anything is accepted: "arm" takes the place of the
  // suggested "axle" and does not pile up behind it.
  widget.text = 'arm';
  editor.execute('updateTags');
  expect(editor.execute('updateTags')).toBe(false);
  expect(show(editor)).toBe('a[n] {widget}[arm], a {led}[LED]');
  editor.execute('discardAllSuggestions');
  expect(show(editor)).toBe('a widget, a led');
});

// The caret starts between "wid" and "get". In the third row "y" lands before the "d" and Delete
// strikes that letter out; in the last, "yz" is typed behind the name and is discarded along with
// the "x".
test.each([
  ['x', 'a wid[x]get b'],
  ['{Enter}', 'a wid[|]get b'],
  ['x{ArrowLeft}{ArrowLeft}y{Delete}', 'a wi[y]{d}[x]get b'],
  ['x{ArrowRight}{ArrowRight}{ArrowRight}yz', 'a wid[x]get[yz] b'],
])('a tag edited by %s while changes are tracked comes back when that is discarded', async (keys, expected) => {
  const editor = await makeEditor('<p>a widget b</p>', offering([taggable('widget')]));
  tagAll(editor, [taggable('widget')]);
  const before = editor.getData();
  editor.execute('trackChanges');
  select(editor, 'wid^get');
  await press(editor, keys);
  expect([show(editor), editor.plugins.get('TaggingEditing').tags.length]).toEqual([expected, 0]);
  // A second editor opened from the saved text must also bring the tag back, so what the tag was
  // has to be kept in the saved data and not only in memory.
  const copy = await makeEditor(editor.getData());
  for (const one of [editor, copy]) {
    one.execute('discardAllSuggestions');
    expect(one.getData()).toBe(before);
  }
});

test('a tag edited into another name comes back too, and is forgotten when the edit is accepted', async () => {
  const offered = [taggable('arm'), taggable('alarm')];
  const editor = await makeEditor('<p>an arm b</p>', offering(offered));
  tagAll(editor, offered);
  const before = editor.getData();
  editor.execute('trackChanges');
  select(editor, 'a^rm');
  // "a" + "la" + "rm" makes "alarm", the name of the other object, so the search tags the edited
  // word anew. Discarding must bring back the old tag, not just drop the new one.
  type(editor, 'la');
  tagAll(editor, offered);
  expect(tags(editor)).toContain('(');
  editor.execute('discardAllSuggestions');
  expect(editor.getData()).toBe(before);
  // Takes back the discarding, so that the same edit can now be accepted instead.
  editor.execute('undo');
  editor.execute('acceptAllSuggestions');
  expect(tags(editor)).toBe('an (alarm) b');
});

test('a tag in deleted text waits until the deletion is discarded', async () => {
  const [widget, gear] = [taggable('widget'), taggable('gear')];
  const editor = await makeEditor('<p>a widget b</p>', offering([widget, gear]));
  tagAll(editor, [widget]);
  editor.execute('trackChanges');
  select(editor, 'a widget');
  editor.execute('delete');
  editor.execute('trackChanges');
  widget.text = 'gadget';
  // The only tag is in struck-out text, so the new name changes nothing yet. The tag catches up
  // when the deletion is discarded, and then goes straight to "gear" without ever reading
  // "gadget".
  expect(editor.execute('updateTags')).toBe(false);
  editor.execute('replaceTags', 'widget', 'gear', [gear]);
  expect(show(editor)).toBe('{a widget} b');
  editor.execute('discardAllSuggestions');
  expect(tags(editor)).toBe('a (gear) b');
});

// Bold keeps its letter but loses its element, the subscript loses its handler, and the comment
// and image vanish. A broken tag gets " (missing)" behind its words.
test('a tag for a page holds text, subscript and superscript only', () => {
  const options = { id: 'x', broken: true };
  expect(createTagSpan('term', 'w', '<b>H</b><sub onclick="x">2</sub><!-- a --><img src="x">O', options).outerHTML).toBe(
    '<span data-role="tag" id="x" data-type="term" data-value="w" data-rendering="default" data-broken="true">H<sub>2</sub>O (missing)</span>',
  );
});
