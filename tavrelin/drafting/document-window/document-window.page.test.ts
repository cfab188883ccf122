/*
 * Drives the authoring page for a document in a real browser and checks what the person at the
 * keyboard would see. A test first fills a fake document, a set of paths with their file contents,
 * then visits the route, so that the page finds its files when it loads. Clicks and keys go to the
 * DOM, while menu commands come in through the fake shell, which also records what the page sends
 * out. The page answers partly at once and partly later, so many checks are retried with
 * `vi.waitFor`, and small functions query the DOM afresh, as elements may be replaced between two
 * looks.
 */
import { click, find, findAll, waitFor } from '@ember/test-helpers';
import type { Editor } from 'ckeditor5';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { fakeShell } from '../../../tests/fake-bridge.ts';
import { fakeDocument } from '../../../tests/fake-document.ts';
import { setupWindow, visit } from '../../../tests/page.ts';
import shellBridge from '../../common/shell-bridge.ts';

setupWindow();
// One test shrinks the window to 1000 by 700. Setting the size before each test keeps that from
// reaching the next one, where a narrow window would leave room for one side pane only.
beforeEach(() => page.viewport(1440, 900));

/**
 * An entry for the list in `spec/index.json`. The path has to match the key under which a test
 * stores the text: `section('a')` points to `spec/a.html` and is shown under the title "a".
 */
const section = (name: string) => ({ path: `spec/${name}.html`, featureConfigName: 'description', title: name, options: {} });
const migrations = { editableHeadings: true, paragraphNumbers: true, abstractPartNumbers: true, blockLevelFigureCaptions: true };

/**
 * Reads the live `value` of the inputs, since what an input holds is not part of `textContent`.
 * The order is that of the page, so one comparison covers which sections exist and how they are
 * arranged.
 */
const titles = () => findAll('.zq-section h2 input').map((input) => (input as HTMLInputElement).value);

/**
 * The common start of many tests. The two texts differ on purpose: "a" has only a paragraph, while
 * "b" begins with a heading of its own, so a test can tell whether the caret lands in the heading
 * or below it.
 */
async function openTwoSections() {
  fakeDocument({
    'spec/index.json': JSON.stringify({ sections: [section('a'), section('b')], migrations }),
    'spec/a.html': '<p>One.</p>',
    'spec/b.html': '<h1>B</h1><p>Two.</p>',
    'title.html': '<p>Seal</p>',
  });
  await visit('/application/authoring/invention/document');
  // Returning only when both titles are there lets the callers query sections without waiting
  // themselves.
  await vi.waitFor(() => expect(titles()).toEqual(['a', 'b']));
}

/**
 * Works on section "a" alone, whose options button it opens. The items are sought in the whole
 * page, while `findAll` stays within the root element of the test. The label has to match exactly
 * after trimming; if none does, `click` gets undefined and the test fails there.
 */
async function choose(label: string) {
  await click('[aria-label="a: Options"]');
  const items = [...document.querySelectorAll<HTMLElement>('[role="menuitem"]')];
  await click(items.find(({ textContent }) => textContent.trim() === label)!);
}

test('a document that opens has the focus, so that keys scroll it', async () => {
  await openTwoSections();
  expect(document.activeElement).toBe(find('.zq-page'));
});

test('header and footer are written in a dialog, and the first page can have its own', async () => {
  await openTwoSections();
  await choose('Page Header and Footer...');
  // Runs of white space become one blank, so that line breaks in the markup of a banner do not
  // matter to the comparison.
  const banners = () => findAll('dialog [data-text]').map(({ textContent }) => textContent.replaceAll(/\s+/g, ' ').trim());
  expect(banners()).toEqual(['Docket No. [Docket Number]', '[Page Number]']);
  await click('dialog input[type="checkbox"]');
  // The checkbox adds a second pair, so the two banners become four. Waiting for
  // `contenteditable="true"` means that all four editors are ready, not merely drawn.
  await vi.waitFor(() => expect(findAll('dialog .ck-editor__editable[contenteditable="true"]')).toHaveLength(4));
  expect(banners()).toHaveLength(4);
});

test('who clicks a section in the list and types writes below its heading', async () => {
  await openTwoSections();
  const row = findAll('[role="treeitem"]').find(({ textContent }) => textContent.trim() === 'b')!;
  await userEvent.click(row);
  await userEvent.keyboard('Now t');
  // "Now t" directly before "Two." shows that the caret stood at the start of the paragraph, and
  // the "B" ahead of it that the heading was left alone. The flag `s` lets the dot run across line
  // breaks between them.
  await vi.waitFor(() => expect(find('.zq-section:last-of-type .ck-content')!.textContent).toMatch(/B.*Now tTwo/s));
});

// Each row holds the menu item, the title expected and the text expected after typing "Pumps
// leak.". "Background" comes with a title, so the words go into its text, behind the heading
// there. "Other Section" has none, so the same words become the title and the text stays empty.
test.each([
  ['Background', 'Background', 'BackgroundPumps leak.'],
  ['Other Section', 'Pumps leak.', ''],
])('who adds the section "%s" goes on with what it lacks', async (name, title, text) => {
  await openTwoSections();
  await click('[aria-label="Add Section"]');
  await click(findAll('[role="menuitem"]').find(({ textContent }) => textContent.trim() === name)!);
  await userEvent.keyboard('Pumps leak.');
  // The new section is found by its title, which in the second case is complete only after the
  // last key. Until then the lookup gives undefined, the comparison below fails and is tried
  // again.
  const added = () => findAll('.zq-section').find((section) => section.querySelector('input')?.value === title);
  await vi.waitFor(() => expect(added()?.querySelector('[data-text]')!.textContent.replaceAll('\u2060', '').trim()).toBe(text));
});

test('a window that becomes narrow keeps one side, so that the page has room', async () => {
  await openTwoSections();
  // Opens the side panel, so that a pane stands on either side of the page before the window
  // shrinks.
  await click('.zq-side-panel [role="tab"]');
  const sides = () => findAll('.zq-document-panes .zq-pane').length;
  expect(sides()).toBe(2);
  expect(find('.zq-page')!.currentCSSZoom).toBe(1); // both leave the text its size
  await page.viewport(1000, 700);
  await vi.waitFor(() => expect(sides()).toBe(1));
});

test('the lines of a page that is wider than the window can be read from their beginning', async () => {
  await openTwoSections();
  for (let step = 0; step < 6; step++) fakeShell.fire('app-menu:click', 'pageZoomIn');
  const left = (selector: string) => find(selector)!.getBoundingClientRect().left;
  // The viewport is 1440 wide, so a scroll width above 1500 proves that the six zoom steps have
  // made the content wider than the window. Without this the next check could pass on a page that
  // still fits.
  await vi.waitFor(() => expect(find('.zq-desk')!.scrollWidth).toBeGreaterThan(1500));
  // Scrolling cannot go further left than the start of the container. A page that is centred
  // although it is too wide would stick out there, and the beginnings of its lines would be out of
  // reach.
  expect(left('.zq-page')).toBeGreaterThanOrEqual(left('.zq-desk'));
});

test('the caret goes on behind a deleted section, which comes back by its message', async () => {
  await openTwoSections();
  await choose('Delete');
  expect(titles()).toEqual(['b']);
  // After the deletion "b" is the last section, and the focus has to move into it. That happens
  // later than the change of the titles, hence the wait.
  await vi.waitFor(() => expect(find('.zq-section:last-of-type')!.contains(document.activeElement)).toBe(true));
  await click('.zq-toast-message-link');
  expect(titles()).toEqual(['a', 'b']);
  // `nth-of-type` counts siblings by element name, not by class. Section "a" is the second of them
  // here, so finding "One." there shows that it came back in its old place with its text.
  expect(find('.zq-section:nth-of-type(2)')!.textContent).toContain('One.');
});

test('an undo where the caret goes on brings a deleted section back', async () => {
  await openTwoSections();
  await choose('Delete');
  await vi.waitFor(() => expect(find('.zq-section:last-of-type')!.contains(document.activeElement)).toBe(true));
  // Undo, redo and undo again, pressed with the focus in the section that remained. Each step
  // waits for its titles before the next keys go out, so a step that does nothing is noticed at
  // once.
  for (const [keys, left] of [
    ['{Control>}z{/Control}', ['a', 'b']],
    ['{Control>}y{/Control}', ['b']],
    ['{Control>}z{/Control}', ['a', 'b']],
  ] as const) {
    await userEvent.keyboard(keys);
    await vi.waitFor(() => expect(titles()).toEqual(left));
  }
});

test('an undo takes back where claims and sections were moved to, each step in its turn', async () => {
  fakeDocument({
    'spec/index.json': JSON.stringify({
      sections: [section('a'), section('b'), { proxyType: 'claims', id: 'c', title: 'Claims', options: {} }],
      migrations,
    }),
    'claims/index.json': JSON.stringify({ claims: ['a', 'b', 'c'].map((name) => ({ filename: `${name}.html` })), numIndependent: 3 }),
    'claims/a.html': '<p>A lever.</p>',
    'claims/b.html': '<p>A valve.</p>',
    'claims/c.html': '<p>A seal.</p>',
  });
  await visit('/application/authoring/invention/document');
  // Claims are compared without their numbers, which change whenever a claim moves: "2. A valve."
  // becomes "A valve.". The first replacement drops everything but word characters, blanks and
  // dots; the second takes off a number of one digit, enough for three claims.
  const texts = () =>
    findAll('.zq-claim p').map(({ textContent }) =>
      textContent
        .replaceAll(/[^\w .]/g, '')
        .replace(/^\d\. /, '')
        .trim(),
    );
  await vi.waitFor(() => expect(texts()).toEqual(['A lever.', 'A valve.', 'A seal.']));
  // Sends keys and waits for the result, so that the next step starts from a settled page. `read`
  // is `texts` unless the step moves sections, which are compared by `titles`.
  const press = async (keys: string, left: readonly string[], read = texts) => {
    await userEvent.keyboard(keys);
    await vi.waitFor(() => expect(read()).toEqual(left));
  };

  await userEvent.click(findAll('.zq-claim [data-text]')[1]!);
  // Keys go to whatever has the focus, so typing may begin only when the clicked claim has it.
  await vi.waitFor(() => expect(findAll('.zq-claim')[1]!.contains(document.activeElement)).toBe(true));
  await press('{End} Big', ['A lever.', 'A valve. Big', 'A seal.']);
  await press('{Alt>}{Shift>}{ArrowUp}{/Shift}{/Alt}', ['A valve. Big', 'A lever.', 'A seal.']);
  await press(' one', ['A valve. Big one', 'A lever.', 'A seal.']);

  // in the list of sections, where no text has the caret
  const rows = () => findAll('[role="treeitem"]');
  // The last row is the claim "A seal.", which Alt and the up arrow then lift above "A lever.".
  await userEvent.click(rows().at(-1)!);
  await press('{Alt>}{ArrowUp}{/Alt}', ['A valve. Big one', 'A seal.', 'A lever.']);
  // Row 1 is section "a". Moved down, it changes places with "b", and the claims section stays
  // last.
  await userEvent.click(rows()[1]!);
  await press('{Alt>}{ArrowDown}{/Alt}', ['b', 'a', 'Claims'], titles);
  // Four undos go back through the steps in reverse, whether made in the list or in a text: the
  // section move, the move of "A seal.", the typed " one", the move of "A valve.". The typed "
  // Big" is older and stays. One redo then repeats the first move.
  await press('{Control>}z{/Control}', ['a', 'b', 'Claims'], titles);
  await press('{Control>}z{/Control}', ['A valve. Big one', 'A lever.', 'A seal.']);
  await press('{Control>}z{/Control}', ['A valve. Big', 'A lever.', 'A seal.']);
  await press('{Control>}z{/Control}', ['A lever.', 'A valve. Big', 'A seal.']);
  await press('{Control>}y{/Control}', ['A valve. Big', 'A lever.', 'A seal.']);

  const title = find('.zq-section h2 input') as HTMLInputElement;
  await userEvent.type(title, 'b');
  // With the focus in a title, undo concerns that input alone: "b" typed there disappears, and the
  // claims keep the order that the redo gave them.
  fakeShell.fire('app-menu:click', 'undo');
  expect([title.value, texts()]).toEqual(['a', ['A valve. Big', 'A lever.', 'A seal.']]);
});

test('Backspace deletes an emptied claim, Delete those selected with Shift and arrows, and the message brings them back', async () => {
  fakeDocument({
    'spec/index.json': JSON.stringify({ sections: [{ proxyType: 'claims', id: 'c', title: 'Claims', options: {} }], migrations }),
    'claims/index.json': JSON.stringify({ claims: [{ filename: 'a.html' }, { filename: 'b.html' }], numIndependent: 2 }),
    'claims/a.html': '<p>A lever.</p>',
    'claims/b.html': '<p></p>',
  });
  await visit('/application/authoring/invention/document');
  const claims = () => findAll('.zq-claim [data-text]');
  await vi.waitFor(() => expect(claims()).toHaveLength(2));
  await userEvent.click(claims()[1]!);
  await vi.waitFor(() => expect(claims()[1]!.contains(document.activeElement)).toBe(true));
  // The second claim has an empty paragraph, so Backspace finds nothing to delete in it and
  // removes the claim itself.
  await userEvent.keyboard('{Backspace}');
  await vi.waitFor(() => expect(claims()).toHaveLength(1));
  await click('.zq-toast-message-link');
  await vi.waitFor(() => expect(claims()).toHaveLength(2));

  await userEvent.click(claims()[0]!);
  await vi.waitFor(() => expect(claims()[0]!.contains(document.activeElement)).toBe(true));
  // Shift and the down arrow extend the selection from the first claim to the second, so that
  // Delete takes both.
  await userEvent.keyboard('{Shift>}{ArrowDown}{/Shift}{Delete}');
  await vi.waitFor(() => expect(claims()).toHaveLength(0));
  // The message of the earlier deletion may still be there, so the last link is taken.
  await click(findAll('.zq-toast-message-link').at(-1)!);
  await vi.waitFor(() => expect(claims()).toHaveLength(2));

  await userEvent.click(claims()[1]!);
  await vi.waitFor(() => expect(claims()[1]!.contains(document.activeElement)).toBe(true));
  await userEvent.keyboard('{Backspace}{Control>}z{/Control}');
  await vi.waitFor(() => expect(claims()).toHaveLength(2));
});

test('the list counts the comments that stand in a text, and its selected claims are copied and deleted', async () => {
  const author = { uuid: 'x', firstName: 'A', lastName: 'B', email: 'a@b.test' };
  const comments = [{ guid: 'c', author, timestamp: '2026-01-01T00:00:00Z', content: 'Why?' }];
  // Both threads name `spec/a.html`, but the text has markers only for "here". The list therefore
  // has to say "1 comment", not two.
  const threads = ['here', 'gone'].map((guid) => ({ guid, locator: { path: 'spec/a.html' }, comments }));
  fakeDocument({
    'spec/index.json': JSON.stringify({
      sections: [section('a'), { proxyType: 'claims', id: 'c', title: 'Claims', options: {} }],
      migrations,
    }),
    'spec/a.html': '<p>A <comment-start name="here"></comment-start>lid<comment-end name="here"></comment-end>.</p>',
    'comments.json': JSON.stringify({ threads }),
    'claims/index.json': JSON.stringify({ claims: ['a', 'b', 'c'].map((name) => ({ filename: `${name}.html` })), numIndependent: 3 }),
    'claims/a.html': '<p>A lever.</p>',
    'claims/b.html': '<p>A valve.</p>',
    'claims/c.html': '<p>A seal.</p>',
  });
  await visit('/application/authoring/invention/document');
  const rows = () => findAll('[role="treeitem"]');
  // Section "a", the claims section and its three claims make five rows, and one more stands above
  // them. That puts "a" at index 1 and the claims at 3 to 5.
  await vi.waitFor(() => expect(rows()).toHaveLength(6));
  expect(rows()[1]!.textContent.replaceAll(/\s+/g, ' ').trim()).toBe('a 1 comment');

  await userEvent.click(rows()[3]!);
  await userEvent.click(rows()[4]!, { modifiers: ['Shift'] });
  // The event carries a `DataTransfer` made here, so what the page writes on copying can be read
  // back without the system clipboard.
  const clipboardData = new DataTransfer();
  document.activeElement!.dispatchEvent(new ClipboardEvent('copy', { clipboardData, bubbles: true, cancelable: true }));
  expect(clipboardData.getData('text/plain')).toBe('1. A lever.\n\n2. A valve.');
  await userEvent.keyboard('{Delete}');
  // Two of six rows are gone. The claim that is left takes the focus, and its number goes from 3
  // to 1.
  await vi.waitFor(() => expect(rows()).toHaveLength(4));
  expect(find('.zq-claim')!.contains(document.activeElement)).toBe(true);
  expect(find('.zq-claim p')!.textContent).toBe('1. A seal.');
});

test('claims typed while another window writes are all there, each in its own place', async () => {
  fakeDocument({
    'spec/index.json': JSON.stringify({ sections: [{ proxyType: 'claims', id: 'c', title: 'Claims', options: {} }], migrations }),
    'claims/index.json': JSON.stringify({ claims: [{ filename: 'a.html' }, { filename: 'b.html' }], numIndependent: 2 }),
    'claims/a.html': '<p>A lever.</p>',
    'claims/b.html': '<p>A bolt</p>',
  });
  await visit('/application/authoring/invention/document');
  const claims = () => findAll('.zq-claim [data-text]');
  await vi.waitFor(() => expect(claims()).toHaveLength(2));
  // From here until the writer is set to true, this window may not write. The full stop, two new
  // claims and their texts are all typed in between, and none of it may be lost or end up in
  // another claim.
  fakeShell.fire('file-view:set-writer', false);
  await userEvent.click(claims()[1]!);
  await userEvent.keyboard('{End}.{Enter}A nut.{Enter}A pin.');
  fakeShell.fire('file-view:set-writer', true);
  const texts = () => claims().map((claim) => claim.textContent.replaceAll(/[\s\u2060]+/g, ' ').trim());
  await vi.waitFor(() => expect(texts()).toEqual(['1. A lever.', '2. A bolt.', '3. A nut.', '4. A pin.']));

  const row = findAll('.zq-claim')[1]!;
  // The row is measured right afterwards, so the scrolling has to be instant; during a smooth one
  // the coordinates would already be out of date at the click.
  row.scrollIntoView({ block: 'center', behavior: 'instant' });
  const { right, bottom } = row.getBoundingClientRect();
  // The point lies 2 pixels above the lower edge of claim 2, beside its text. The "!" typed next
  // has to come out as "A bolt.!", so such a click puts the caret at the end of the claim above
  // the blank.
  row.dispatchEvent(new MouseEvent('click', { bubbles: true, clientX: right - 20, clientY: bottom - 2 })); // the blank between two claims
  await userEvent.keyboard('!');
  await vi.waitFor(() => expect(texts()).toEqual(['1. A lever.', '2. A bolt.!', '3. A nut.', '4. A pin.']));
});

test('in review mode, which adds no claims, Enter at the end of one begins a paragraph of it', async () => {
  fakeDocument({
    'casedata.json': JSON.stringify({ isInReviewMode: true }),
    'spec/index.json': JSON.stringify({ sections: [{ proxyType: 'claims', id: 'c', title: 'Claims', options: {} }], migrations }),
    'claims/index.json': JSON.stringify({ claims: [{ filename: 'a.html' }], numIndependent: 1 }),
    'claims/a.html': '<p>A lever.</p>',
  });
  await visit('/application/authoring/invention/document');
  await userEvent.click((await waitFor('.zq-claim [data-text]')) as Element);
  await userEvent.keyboard('{End}{Enter}A bolt.');
  // Two paragraphs are expected: the first ends with the mark "¶", and the second holds what was
  // typed after Enter.
  await vi.waitFor(() =>
    expect(findAll('.zq-claim p').map(({ lastElementChild }) => lastElementChild!.textContent)).toEqual(['¶', 'A bolt.']),
  );
});

test('the menu deletes no claim behind a dialog', async () => {
  fakeDocument({
    'spec/index.json': JSON.stringify({
      sections: [section('a'), { proxyType: 'claims', id: 'c', title: 'Claims', options: {} }],
      migrations,
    }),
    'spec/a.html': '<p>One.</p>',
    'claims/index.json': JSON.stringify({ claims: [{ filename: 'a.html' }, { filename: 'b.html' }], numIndependent: 2 }),
    'claims/a.html': '<p>A lever.</p>',
    'claims/b.html': '<p>A bolt.</p>',
  });
  await visit('/application/authoring/invention/document');
  await vi.waitFor(() => expect(findAll('.zq-claim')).toHaveLength(2));
  await click('[aria-label="Select claim 2"]');
  await choose('Page Header and Footer...');
  fakeShell.fire('app-menu:click', 'deleteClaims');
  await click('dialog footer button');
  expect(findAll('.zq-claim')).toHaveLength(2);
  // The same command again, now that the dialog is closed. It deletes one claim, which shows that
  // the selection outlasted the dialog and that the dialog alone held the command back before.
  fakeShell.fire('app-menu:click', 'deleteClaims');
  await vi.waitFor(() => expect(findAll('.zq-claim')).toHaveLength(1));
});

test('the Insert menu has a table, the list of parts and what the document says of itself', async () => {
  await openTwoSections();
  await userEvent.click(find('.zq-section:nth-of-type(2) [data-text] p')!);
  await vi.waitFor(() => expect(document.activeElement!.matches('[contenteditable="true"]')).toBe(true));
  // Takes the text as a string before anything is inserted, so that the check below can compare
  // before and after.
  const { textContent } = document.activeElement!;
  fakeShell.fire('app-menu:click', 'insertDocketNumber');
  fakeShell.fire('app-menu:click', 'insertPartsList');
  expect([textContent, document.activeElement!.textContent]).toEqual(['One.', 'One.[Docket Number]Listing of Drawing Elements']);
  fakeShell.fire('app-menu:click', 'insertTable');
  const cells = findAll('[contenteditable="true"] td');
  // A new table has three rows of three cells.
  expect(cells).toHaveLength(9);
  // as wide as the text, with equal columns
  const width = find('.zq-section:nth-of-type(2) [data-text] p')!.getBoundingClientRect().width;
  // With a precision of 1, `toBeCloseTo` allows a difference of less than 0.05, so a cell may take
  // between about 28 and 38 percent of the width. That leaves room for borders.
  for (const cell of cells) expect(cell.getBoundingClientRect().width / width).toBeCloseTo(1 / 3, 1);
});

/**
 * Plays a right click and a choice from the native menu. The DOM event comes first, because it
 * tells which element is meant; the coordinates sent by the shell are the same for any element.
 * Then the shell reports the menu as open, and last the item chosen.
 */
function chooseAt(element: Element, itemId: string) {
  element.dispatchEvent(new MouseEvent('contextmenu', { bubbles: true }));
  const editFlags = { canCut: false, canCopy: false, canPaste: true };
  fakeShell.fire('context-menu:open', { x: 1, y: 2, misspelledWord: '', dictionarySuggestions: [], editFlags });
  fakeShell.fire('context-menu:click', itemId);
}

test('a right click in a table offers its rows and columns', async () => {
  fakeDocument({
    'spec/index.json': JSON.stringify({ sections: [section('a')], migrations }),
    'spec/a.html': '<table><tbody><tr><td>lid</td><td>10</td></tr><tr><td>seal</td><td>12</td></tr></tbody></table>',
  });
  await visit('/application/authoring/invention/document');
  const cells = () => findAll('[contenteditable="true"] td');
  await vi.waitFor(() => expect(cells()).toHaveLength(4));
  // CKEditor keeps its instance on the editable element, which gives the test access to the model.
  const { ckeditorInstance: editor } = cells()[0]!.closest<HTMLElement & { ckeditorInstance: Editor }>('.ck-editor__editable_inline')!;
  const { model } = editor;
  // The path leads through the model: table 0, row 0, cell 0, paragraph 0, offset 0. The caret is
  // thus before "lid", and removing the row leaves "seal" and "12".
  model.change((writer) => writer.setSelection(model.createPositionFromPath(model.document.getRoot()!, [0, 0, 0, 0, 0])));
  editor.editing.view.focus();
  chooseAt(cells()[0]!, 'removeTableRow');
  expect(cells().map(({ textContent }) => textContent.trim())).toEqual(['seal', '12']);
});

test('a right click on a reference to a part that the document does not have turns it into text', async () => {
  // The tag refers to the part "gone", for which the fake document has no file.
  const tag =
    '<span data-role="tag" id="id1" data-type="drawingObject" data-value="gone" data-rendering="default" data-broken="true">lid 10</span>';
  fakeDocument({ 'spec/index.json': JSON.stringify({ sections: [section('a')], migrations }), 'spec/a.html': `<p>The ${tag}.</p>` });
  await visit('/application/authoring/invention/document');
  const part = (await waitFor('[contenteditable="true"] [data-broken]')) as Element;
  // The paragraph is looked up beforehand, since the tag is no longer in it once it has become
  // text. The words "lid 10" have to remain while the element around them goes.
  const text = part.closest('p')!;
  chooseAt(part, 'untag');
  expect([text.textContent, text.querySelector('[data-role="tag"]')]).toEqual([expect.stringContaining('lid 10'), null]);
});

test('a right click on a structure brings its R-groups into the document', async () => {
  // "R1" stands both in the paragraph and in the structure. The image names two media: "p" is the
  // picture shown, "c" the CDXML from which the group is read. The returned map is kept to see
  // which files the page adds.
  const files = fakeDocument({
    'spec/index.json': JSON.stringify({ sections: [section('a')], migrations }),
    'spec/a.html': '<p>With R1.</p><figure class="image"><img data-src-hash="p" data-chemdraw-src="c"></figure>',
    'media/p/index.json': '{"contentType":"image/svg+xml","filename":"a.svg"}',
    'media/p/original': '<svg xmlns="http://www.w3.org/2000/svg"/>',
    'media/c/index.json': '{"contentType":"application/xml","filename":"a.cdxml"}',
    'media/c/original': '<CDXML><page><fragment><n NodeType="GenericNickname"><t><s>R1</s></t></n></fragment></page></CDXML>',
  });
  await visit('/application/authoring/invention/document');
  const picture = (await waitFor('[contenteditable="true"] .ck-widget img')) as Element;
  await userEvent.click(picture);
  chooseAt(picture, 'importRGroups');
  await vi.waitFor(() => expect(find('[data-type="r-group"]')?.textContent).toBe('R1'));
  // The tag in the text is not enough: a file for the group has to be written under `r-group/`
  // too.
  await vi.waitFor(() => expect([...files.keys()].join()).toContain('r-group/'));
});

test('the panel "Tags" lists what the document has, names in their order, and a click inserts one', async () => {
  const named = (html: string) => JSON.stringify({ html });
  fakeDocument({
    'spec/index.json': JSON.stringify({ sections: [section('a')], migrations }),
    'spec/a.html': '<p>With </p>',
    'term/x.json': named('salt'),
    'term/y.json': named('alkyl'),
    'r-group/z.json': named('R<sup>1</sup>'),
    'compounds/index.json': '{"prefix":"compound","compounds":["compounds/c.json"]}',
    'compounds/c.json': '{"internalReference":"KV-12"}',
  });
  await visit('/application/authoring/invention/document');
  // The caret is put into the text first, because that is where the panel inserts later, although
  // the focus has moved to the panel by then.
  await userEvent.click((await waitFor('.zq-section:last-of-type [data-text] p')) as Element);
  await click('.zq-side-panel [role="tab"]');
  const textsOf = (selector: string) => findAll(`.zq-side-panel ${selector}`).map(({ textContent }) => textContent.trim());
  // Terms are shown first. The files give "salt" before "alkyl", so the list has to sort by name
  // to match.
  expect([textsOf('[role="radio"]'), textsOf('.zq-name')]).toEqual([
    ['Terms', 'Compounds', 'R-groups'],
    ['alkyl', 'salt'],
  ]);
  await click('.zq-side-panel [role="radio"]:nth-child(2)');
  // The entry is made of the prefix, the number of the compound and its internal reference.
  expect(textsOf('.zq-name')).toEqual(['compound 1 KV-12']);
  await click('.zq-side-panel [role="radio"]:last-child');
  await userEvent.dblClick(find('.zq-side-panel .zq-name')!);
  expect(find('.zq-section:last-of-type [data-type="r-group"] sup')?.textContent).toBe('1');
});

test('the bars work by keyboard for the text that was left', async () => {
  fakeDocument({
    'spec/index.json': JSON.stringify({ sections: [section('a')], migrations }),
    'spec/a.html': '<p>With </p>',
    'term/x.json': '{"html":"salt"}',
    'title.html': '<p>Seal</p>',
  });
  await visit('/application/authoring/invention/document');
  await userEvent.click((await waitFor('.zq-section:last-of-type [data-text] p')) as Element);
  await userEvent.keyboard('{F6}{Enter}{F6}'); // opens the panel "Tags", with the focus in its search field
  await userEvent.keyboard('salt');
  await vi.waitFor(() => expect(findAll('.zq-side-panel .zq-item')).toHaveLength(1));
  await userEvent.keyboard('{Tab}{Enter}');
  const text = () => find('.zq-section:last-of-type .ck-content p')!.innerHTML;
  await vi.waitFor(() => expect(text()).toContain('salt'));
  const bold = find('[aria-label="Bold"]') as HTMLButtonElement;
  bold.focus();
  // A disabled button ignores Enter, so the key has to wait until the bar has enabled it.
  await vi.waitFor(() => expect(bold.disabled).toBe(false));
  await userEvent.keyboard('{Enter}!');
  // The "!" typed after Enter has to be in the text and bold, so the button has handed the focus
  // back. The dot before the closing name stands for the slash of the end tag.
  await vi.waitFor(() => expect(text()).toMatch(/<(b|strong)>!<.(b|strong)>/));
  (find('.zq-toolbar [aria-label="Insert"]') as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await waitFor('[role="menuitem"]:focus');
  // Stands in for the file dialog of the shell and answers null, as if no image was chosen. It has
  // to be in place before Enter picks the first item of the menu.
  const openImageFromFilesystem = vi.fn(() => Promise.resolve(null));
  Object.assign(shellBridge, { openImageFromFilesystem });
  await userEvent.keyboard('{Enter}');
  await waitFor('.zq-section:last-of-type .ck-content:focus');
  expect(openImageFromFilesystem).toHaveBeenCalled();
  // The "a" goes into the search field. Back in the text, "?" has to follow "!" directly, which
  // shows that the caret kept its place and that the "a" did not land there.
  await userEvent.keyboard('{F6}{F6}a{Shift>}{F6}{F6}{/Shift}?'); // back from the search field
  await vi.waitFor(() => expect(text()).toContain('!?'));
});

test('the menu bar knows what the caret is at', async () => {
  fakeDocument({
    'spec/index.json': JSON.stringify({ sections: [section('a')], migrations }),
    'spec/a.html': '<p>With <span data-role="tag" data-type="term" data-value="z">salt</span></p>',
    'term/z.json': JSON.stringify({ html: 'salt' }),
  });
  await visit('/application/authoring/invention/document');
  await userEvent.click((await waitFor('.zq-section:last-of-type [data-text] p')) as Element);
  // Looks at the latest menu sent to the shell. The two alternatives allow `enabled` and `id` in
  // either order, and `[^{}]*` keeps both within the same menu item. Before any menu is sent the
  // answer is false.
  const isOffered = () => {
    const menus = JSON.stringify(fakeShell.events.findLast(([name]) => name === 'set-app-menu'));
    return /"enabled":true[^{}]*"id":"removeAsTerm"|"id":"removeAsTerm"[^{}]*"enabled":true/.test(menus);
  };
  await userEvent.keyboard('{Home}');
  await new Promise((settled) => setTimeout(settled, 700)); // a text that has just woken renews the menu by itself
  expect(isOffered()).toBe(false);
  // The tag ends the paragraph, so one step left from the end brings the caret to it.
  await userEvent.keyboard('{End}{ArrowLeft}');
  await vi.waitFor(() => expect(isOffered()).toBe(true));
});

test('a right click in the list of sections opens the place in another window', async () => {
  await openTwoSections();
  const row = findAll('[role="treeitem"]').find(({ textContent }) => textContent.trim() === 'b')!;
  chooseAt(row, 'viewInNewWindow');
  // Section "b" is the last on the page, so its id is the place to scroll to. The nested arrays
  // stand for one call with one argument.
  const shown = { type: 'document', onRenderedEvent: ['scroll-to', `#${findAll('.zq-section').at(-1)!.id}`] };
  await vi.waitFor(() => expect(fakeShell.callsOf('openWindow')).toEqual([[shown]]));
});

test('a new sheet is shown in the drawings window', async () => {
  await openTwoSections();
  // The command is fired only after the window has sent its menu to the shell.
  await vi.waitFor(() => expect(fakeShell.events.map(([name]) => name)).toContain('set-app-menu'));
  fakeShell.fire('app-menu:click', 'newSheet');
  const urlPath = expect.stringContaining('/drawings/sheet?figure=') as unknown;
  await vi.waitFor(() => expect(fakeShell.callsOf('openWindow')).toEqual([[{ type: 'drawings', urlPath }]]));
});
