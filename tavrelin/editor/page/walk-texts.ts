/**
 * Lets the caret walk over all texts of a page as over one. A selection within one text is the editor's; beyond its border
 * whole texts are selected, to be copied, deleted or written over: browsers cannot select parts of two editable elements.
 */
import { renderSettled } from '@ember/renderer';
import { modifier } from 'ember-modifier';
import { findScroller } from '../../../lib/pavanne/place-menu.ts';
import { bringCaret } from '../../common/caret-on-its-way.ts';
import { nextTurn } from '../../common/in-steps.ts';
import type { RichTextEditor } from '../create-editor.ts';
import { copyTexts } from './copy-texts.ts';
import { emptyTexts } from './empty-texts.ts';
import { textOf } from './wake-in-view.ts';

type Way = -1 | 1;

const ways: Readonly<Record<string, Way>> = {
  ArrowUp: -1,
  ArrowLeft: -1,
  PageUp: -1,
  Home: -1,
  ArrowDown: 1,
  ArrowRight: 1,
  PageDown: 1,
  End: 1,
};
const SURFACE = '[data-text]';
/** The editor adds the element that stands for a selected table or picture. */
const LAST_BLOCK = '.ck-content > :nth-last-child(1 of :not(.ck-fake-selection-container))';
/** Some lines. Whoever presses further from any text means none. */
const MOST_BLANK = 60;
/** Of the visible height. */
const PAGE_STEP = 0.9;

interface Signature {
  Element: HTMLElement;
  Args: {
    Named: {
      /** Whole texts, or none any more. */
      onSelect?: (texts: readonly Element[]) => unknown;
      /** Selected texts are to be deleted. True when more than their words went. */
      onDelete?: () => boolean;
    };
  };
}

/** `<article tabindex="-1" {{walkTexts}}>`, around every `TextSurface`. */
export const walkTexts = modifier<Signature>((page, _positional, { onSelect, onDelete }) => {
  /** The first and the last of the selected texts, in the order they were selected. */
  let selected: [Element, Element] | undefined;
  /** The button is down on a text that slept. It has the caret, or gets it in a moment. */
  let isEntered = false;
  /** By Ctrl+A. */
  let selectedAll: { readonly editor: RichTextEditor; readonly version: number } | undefined;
  const surfaces = () => [...page.querySelectorAll(SURFACE)];

  const selectedSurfaces = () => {
    if (!selected) return [];
    const all = surfaces();
    const [first, last] = inOrder(all, selected);
    return all.slice(all.indexOf(first), all.indexOf(last) + 1);
  };
  /** By an attribute, since browsers do not draw a selection over several editable elements. */
  const mark = (texts: typeof selected) => {
    for (const surface of selectedSurfaces()) surface.removeAttribute('data-selected');
    selected = texts;
    for (const surface of selectedSurfaces()) surface.setAttribute('data-selected', '');
  };
  const select = (texts: typeof selected) => {
    if (texts) {
      choiceCount++;
      page.focus({ preventScroll: true });
    }
    mark(texts);
    if (texts) onSelect?.(selectedSurfaces());
  };
  const extendTo = (from: Element, to: Element) => {
    select([from, to]);
    to.scrollIntoView({ block: 'nearest' });
  };
  /** The caret is then in the first of them, at once if that is possible: the letter that was typed follows. */
  const emptySelected = async (): Promise<RichTextEditor> => {
    const texts = selectedSurfaces();
    const editor = textOf(texts[0]!).editor ?? (await awake(texts[0]!));
    emptyTexts(texts.map(textOf));
    editor.editing.view.focus();
    editor.editing.view.scrollToTheSelection();
    return editor;
  };
  const typeOver = (event: KeyboardEvent) => {
    if (textOf(selectedSurfaces()[0]!).editor) return void emptySelected(); // it has the focus now, and with it the letter
    event.preventDefault();
    void bringCaret(async () => (await emptySelected()).execute('insertText', { text: event.key }));
  };
  const deleteSelected = () => {
    if (!onDelete?.()) void bringCaret(emptySelected);
  };

  const onFocusOut = ({ target, relatedTarget }: FocusEvent) => {
    if (selected && page.contains(relatedTarget as Node | null)) onSelect?.([]); // a menu still means them
    select(undefined);
    if (relatedTarget || !document.hasFocus()) return;
    // a text that moves in its list leaves the page for a moment, and the next letters would be lost
    queueMicrotask(() => {
      if (document.activeElement === document.body) editorOf(target)?.editing.view.focus();
    });
  };

  /** Pressed again with all of a text selected, it selects all texts. An undo can select all of a text too. */
  const onSelectAll = (event: KeyboardEvent) => {
    const editor = editorOf(event.target);
    if (event.key !== 'a' || !(event.ctrlKey || event.metaKey) || !(editor || selected)) return;
    if (editor) {
      const { selection, version } = editor.model.document;
      const isAgain = selectedAll?.editor === editor && selectedAll.version === version;
      selectedAll = { editor, version };
      if (!isAgain || !isAtEdge(editor, -1) || !isAtEdge(editor, 1)) return;
      if (selection.isCollapsed) return; // in an empty text, where the next letters would be lost
    }
    select([surfaces()[0]!, surfaces().at(-1)!]);
    takeOver(event);
  };

  const onKeydown = (event: KeyboardEvent) => {
    const { key, shiftKey, altKey } = event;
    const isControl = event.ctrlKey || event.metaKey;
    const way = ways[key];
    const surface = (event.target as Element).closest(SURFACE);
    if (event.defaultPrevented || altKey) return;
    if (!surface) {
      if (!selected) return;
      if (key.length === 1 && !isControl) return typeOver(event);
      if (key === 'Delete' || key === 'Backspace') deleteSelected();
      else if (!way) return;
      else if (shiftKey) extendTo(selected[0], neighbour(selected[1], way) ?? selected[1]);
      else void enter(inOrder(surfaces(), selected)[way < 0 ? 0 : 1], way < 0 ? 'start' : 'end');
      event.preventDefault();
      return;
    }
    const editor = editorOf(surface);
    if (!editor || !way) return;
    if (key.startsWith('Page')) turnPage(page, way);
    else if (key === 'Home' || key === 'End') {
      if (!isControl || shiftKey) return;
      void enter(surfaces().at(way < 0 ? 0 : -1)!, way < 0 ? 'start' : 'end');
    } else {
      const isVertical = key === 'ArrowUp' || key === 'ArrowDown';
      const next = neighbour(surface, way);
      if (isControl || !next || !(isVertical ? isOnEdgeLine(editor, way) : isAtEdge(editor, way))) return;
      if (shiftKey) extendTo(surface, next);
      else if (!editor.model.document.selection.isCollapsed) return;
      else void enter(next, way < 0 ? 'end' : 'start', isVertical ? caretBox().left : undefined);
    }
    event.preventDefault();
  };

  /** Drags from one text into another, or clicks there with Shift. */
  const onMousedown = (event: MouseEvent) => {
    const first = (event.target as Element).closest(SURFACE);
    isEntered = false;
    if (event.button === 2 && first?.hasAttribute('data-selected')) event.preventDefault(); // the menu is for all of them
    if (event.button || event.defaultPrevented || !first) return;
    const from = event.shiftKey ? (selected?.[0] ?? document.activeElement!.closest(SURFACE)) : null;
    if (from && from !== first) {
      select([from, first]);
      return event.preventDefault();
    }
    if (!editorOf(first)) {
      isEntered = true;
      event.preventDefault(); // browsers would put the focus into the page first
      if (selected) onSelect?.([]); // the page has the focus, so that nothing else tells
      mark(undefined);
      void enterAtPoint(first, event.clientX, event.clientY);
    }
    const drag = new AbortController();
    const onMousemove = ({ target, clientX, clientY }: MouseEvent) => {
      const last = target instanceof Element && page.contains(target) && target.closest(SURFACE);
      if (last && last !== (selected?.[1] ?? first)) mark(last === first ? undefined : [first, last]);
      if (isEntered && last === first) extendToPoint(clientX, clientY);
    };
    const onMouseup = () => {
      drag.abort();
      select(selected); // with the focus, which the browser would take back during the drag
      setTimeout(() => (isEntered = false)); // after the click, which may come to the page alone
    };
    document.addEventListener('mousemove', onMousemove, drag);
    document.addEventListener('mouseup', onMouseup, drag);
    document.addEventListener('dragstart', () => drag.abort(), drag);
  };

  /** One beside a text means that text. */
  const onClick = ({ target, clientX, clientY }: MouseEvent) => {
    const hit = (target as Element).closest(SURFACE);
    const surface = isEntered || (hit && editorOf(hit)) ? undefined : (hit ?? textBeside(target as Element, clientY));
    if (surface && !selected) void enterAtPoint(surface, clientX, clientY);
  };

  /** Only a text that is awake has a menu, and only where it stands. */
  const onContextmenu = (event: MouseEvent) => {
    const { target, clientX, clientY } = event;
    const hit = (target as Element).closest(SURFACE);
    const surface = hit ?? textBeside(target as Element, clientY);
    if (!surface || (hit ? editorOf(hit) || hit.hasAttribute('data-selected') : selected)) return;
    event.preventDefault();
    void enterAtPoint(surface, clientX, clientY).then(async () => {
      await nextTurn(); // this event is still on its way
      const { activeElement } = document;
      const under = document.elementFromPoint(clientX, clientY);
      const menu = new MouseEvent('contextmenu', { bubbles: true, cancelable: true, clientX, clientY });
      if (surface.contains(activeElement)) (surface.contains(under) ? under! : activeElement!).dispatchEvent(menu);
    });
  };

  const onCopy = (event: ClipboardEvent) => {
    const copied = selectedSurfaces();
    if (!copied.length) return;
    copyTexts(event, copied);
    takeOver(event);
    if (event.type === 'cut') deleteSelected();
  };
  const onPaste = (event: ClipboardEvent) => {
    if (!selected) return;
    takeOver(event);
    const clipboardData = copyOf(event.clipboardData!);
    void emptySelected().then(({ sourceElement }) =>
      sourceElement.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true })),
    );
  };

  const life = new AbortController();
  // before the text that the browser still holds for selected
  const early = { capture: true, signal: life.signal };
  page.addEventListener('focusout', onFocusOut, life);
  page.addEventListener('keydown', onSelectAll, early);
  page.addEventListener('keydown', onKeydown, life);
  page.addEventListener('mousedown', onMousedown, life);
  page.addEventListener('click', onClick, life);
  page.addEventListener('contextmenu', onContextmenu, life);
  page.addEventListener('copy', onCopy, early);
  page.addEventListener('cut', onCopy, early);
  page.addEventListener('paste', onPaste, early);
  return () => life.abort();
});

/** For claims, whose editors ask for it at their ends. */
export function leaveText(way: Way): void {
  const next = neighbour(document.activeElement!.closest(SURFACE)!, way);
  if (next) void enter(next, way < 0 ? 'end' : 'start');
}

/** Presses and selections of whole texts. */
let choiceCount = 0;
document.addEventListener('pointerdown', () => choiceCount++, true);

/** The caret goes where a click would put it. */
export function enterAtPoint(surface: Element, x: number, y: number): Promise<void> {
  const before = choiceCount;
  return bringCaret(async () => {
    const { sourceElement } = await awake(surface);
    if (choiceCount !== before) return; // the user means another place by now
    const { left, right, top, bottom } = sourceElement.getBoundingClientRect();
    const place = document.caretPositionFromPoint(clamp(x, left + 1, right - 1), clamp(y, top + 1, bottom - 1));
    sourceElement.focus({ preventScroll: true });
    if (place && sourceElement.contains(place.offsetNode)) getSelection()!.collapse(place.offsetNode, place.offset);
  });
}

/** Of a press that browsers know nothing of, since its text slept. */
function extendToPoint(x: number, y: number): void {
  const place = document.caretPositionFromPoint(x, y);
  if (place && document.activeElement!.contains(place.offsetNode)) getSelection()!.extend(place.offsetNode, place.offset);
}

/** "body" is below the heading. With `x`, into the first or last line at that distance from the left, as in one text. */
export function enter(surface: Element, side: 'start' | 'end' | 'body', x?: number): Promise<void> {
  return bringCaret(async () => {
    const { editor } = textOf(surface);
    const { editing, model, sourceElement } = editor ?? (await awake(surface)); // at once if possible
    const root = model.document.getRoot()!;
    const body = side === 'body' && [...root.getChildren()].find((block) => block.is('element') && !block.name.startsWith('heading'));
    model.change((writer) => (body ? writer.setSelection(body, 0) : writer.setSelection(root, side === 'start' ? 0 : 'end')));
    editing.view.focus();
    editing.view.scrollToTheSelection();
    if (x === undefined) return;
    const { top, height } = caretBox();
    const place = document.caretPositionFromPoint(x, top + height / 2);
    if (place && sourceElement.contains(place.offsetNode)) getSelection()!.collapse(place.offsetNode, place.offset);
  });
}

/** Typed where the focus is no text: it begins the body of this one. */
export function typeInto(surface: Element, event: KeyboardEvent): void {
  event.stopPropagation();
  if (textOf(surface).editor) return void enter(surface, 'body'); // it has the focus now, and with it the letter
  event.preventDefault();
  void bringCaret(async () => {
    await enter(surface, 'body');
    textOf(surface).editor?.execute('insertText', { text: event.key });
  });
}

async function awake(surface: Element): Promise<RichTextEditor> {
  const editor = await textOf(surface).wake();
  await renderSettled();
  return editor;
}

function turnPage(page: HTMLElement, way: Way): void {
  const scroller = findScroller(page)!;
  const surfaces = [...page.querySelectorAll(SURFACE)];
  const { left, top, height } = caretBox();
  const before = scroller.scrollTop;
  scroller.scrollBy({ top: way * scroller.clientHeight * PAGE_STEP, behavior: 'instant' });
  const target = surfaces.find((surface) => bottomOf(surface) > top);
  if (scroller.scrollTop === before) void enter(surfaces.at(way < 0 ? 0 : -1)!, way < 0 ? 'start' : 'end');
  else if (target) void enterAtPoint(target, left, top + height / 2);
}

/** Of what was pressed, the text that is nearest above or below. */
function textBeside(pressed: Element, y: number): Element | undefined {
  if (!pressed.querySelector(SURFACE)) return undefined;
  const { left, width } = pressed.getBoundingClientRect();
  for (let distance = 0; distance < MOST_BLANK; distance += 4)
    for (const place of [y + distance, y - distance]) {
      const text = document.elementFromPoint(left + width / 2, place)?.closest(SURFACE);
      if (text) return text;
    }
  return undefined;
}

function neighbour(surface: Element, way: Way): Element | undefined {
  const all = [...surface.closest('[tabindex="-1"]')!.querySelectorAll(SURFACE)];
  return all[all.indexOf(surface) + way];
}

function editorOf(target: EventTarget | null): RichTextEditor | undefined {
  const surface = (target as Element).closest(SURFACE);
  return surface ? textOf(surface).editor : undefined;
}

const clamp = (value: number, least: number, most: number): number => Math.min(Math.max(value, least), most);
const inOrder = (all: readonly Element[], [from, to]: readonly [Element, Element]): [Element, Element] =>
  all.indexOf(from) <= all.indexOf(to) ? [from, to] : [to, from];
function takeOver(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}
/** What is on the clipboard can be read only while its event lasts. */
function copyOf(data: DataTransfer): DataTransfer {
  const copy = new DataTransfer();
  for (const type of data.types) if (type !== 'Files') copy.setData(type, data.getData(type));
  for (const file of data.files) copy.items.add(file);
  return copy;
}

/** The selection reaches the very start or end of the text. */
function isAtEdge({ model }: RichTextEditor, way: Way): boolean {
  const range = model.document.selection.getFirstRange()!;
  const root = model.document.getRoot()!;
  return way < 0 ? range.start.isTouching(model.createPositionAt(root, 0)) : range.end.isTouching(model.createPositionAt(root, 'end'));
}

function isOnEdgeLine({ sourceElement }: RichTextEditor, way: Way): boolean {
  const caret = caretBox();
  return (way < 0 ? caret.top - sourceElement.getBoundingClientRect().top : bottomOf(sourceElement) - caret.bottom) < caret.height;
}

/** Of its words: a title page is as high as the sheet. */
function bottomOf(text: Element): number {
  return (text.querySelector(LAST_BLOCK) ?? text).getBoundingClientRect().bottom;
}

/** An empty paragraph has no place of its own for the caret. */
function caretBox(): DOMRect {
  const { focusNode, focusOffset } = getSelection()!;
  const range = document.createRange();
  const next = focusNode!.childNodes[focusOffset];
  if (next instanceof Text)
    range.setStart(next, 0); // behind a label that is no text
  else range.setStart(focusNode!, focusOffset);
  const element = focusNode instanceof Element ? (focusNode.childNodes[focusOffset] ?? focusNode) : focusNode!.parentElement!;
  return [...range.getClientRects()].at(-1) ?? (element instanceof Element ? element : focusNode!.parentElement!).getBoundingClientRect();
}
