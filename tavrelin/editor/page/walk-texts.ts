/**
 * Lets the caret walk over all texts of a page as over one. A selection within one text is the editor's; beyond its border
 * whole texts are selected, to be copied, deleted or written over: browsers cannot select parts of two editable elements.
 */
import { modifier } from 'ember-modifier';
import { findScroller } from '../../../lib/pavanne/place-menu.ts';
import { bringCaret } from '../../common/page/caret-on-its-way.ts';
import { copyOfData } from '../../common/files/copy-of-data.ts';
import { nextTurn } from '../../common/in-steps.ts';
import type { RichTextEditor } from '../create-editor.ts';
import { bottomOf, caretBox, isAtEdge, isAtSoftBreak, isOnEdgeLine, moveByLine, type Way } from './caret-place.ts';
import { copyTexts } from './copy-texts.ts';
import { emptyTexts } from './empty-texts.ts';
import { awake, chooseAnotherPlace, enter, enterAtPoint, extendToPoint, neighbour, SURFACE } from './enter-text.ts';
import { textOf } from './wake-in-view.ts';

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
      chooseAnotherPlace();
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
      if (isControl || !next) return;
      const isPlain = !shiftKey && editor.model.document.selection.isCollapsed;
      if (isVertical && isPlain && isAtSoftBreak()) {
        if (moveByLine(way)) return event.preventDefault();
      } else if (!(isVertical ? isOnEdgeLine(editor, way) : isAtEdge(editor, way))) return;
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
    const clipboardData = copyOfData(event.clipboardData!);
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

function turnPage(page: HTMLElement, way: Way): void {
  const scroller = findScroller(page)!;
  const surfaces = [...page.querySelectorAll(SURFACE)];
  const { left, top, height } = caretBox();
  const before = scroller.scrollTop;
  scroller.scrollBy({ top: way * scroller.clientHeight * PAGE_STEP, behavior: 'instant' });
  const target =
    way < 0
      ? surfaces.findLast((surface) => surface.getBoundingClientRect().top < top + height)
      : surfaces.find((surface) => bottomOf(surface) > top);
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

function editorOf(target: EventTarget | null): RichTextEditor | undefined {
  const surface = (target as Element).closest(SURFACE);
  return surface ? textOf(surface).editor : undefined;
}

const inOrder = (all: readonly Element[], [from, to]: readonly [Element, Element]): [Element, Element] =>
  all.indexOf(from) <= all.indexOf(to) ? [from, to] : [to, from];
function takeOver(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}
