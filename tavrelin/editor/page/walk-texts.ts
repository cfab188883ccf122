/**
 * Lets the caret walk over all texts of a page as over one. A selection within one text is the editor's; beyond its border
 * whole texts are selected (`selected-texts`).
 */
import { modifier } from 'ember-modifier';
import { findScroller } from '../../../lib/pavanne/place-menu.ts';
import { copyOfData } from '../../common/files/copy-of-data.ts';
import { nextTurn } from '../../common/in-steps.ts';
import type { RichTextEditor } from '../create-editor.ts';
import { bottomOf, caretBox, isAtEdge, isAtSoftBreak, isOnEdgeLine, moveByLine, type Way } from './caret-place.ts';
import { copyTexts } from './copy-texts.ts';
import { enter, enterAtPoint, extendToPoint, neighbour, SURFACE } from './enter-text.ts';
import { SelectedTexts, type SelectionListeners } from './selected-texts.ts';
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
/** Part of the visible height that a Page key moves. */
const PAGE_STEP = 0.9;

interface Signature {
  Element: HTMLElement;
  Args: { Named: SelectionListeners };
}

/** `<article tabindex="-1" {{walkTexts}}>`, around every `TextSurface`. */
export const walkTexts = modifier<Signature>((page, _positional, { onSelect, onDelete }) => {
  const selected = new SelectedTexts(page, { onSelect, onDelete });
  /** The button is down on a text that slept. It has the caret, or gets it in a moment. */
  let isEntered = false;
  /** The text in which Ctrl+A was pressed last, as it was then. */
  let selectedAll: { readonly editor: RichTextEditor; readonly version: number } | undefined;

  const onFocusOut = ({ target, relatedTarget }: FocusEvent) => {
    if (page.contains(relatedTarget as Node | null)) selected.tellNone();
    selected.select(undefined);
    if (relatedTarget || !document.hasFocus()) return;
    // a text that moves in its list leaves the page for a moment, and the next letters would be lost
    queueMicrotask(() => {
      if (document.activeElement === document.body) editorOf(target)?.editing.view.focus();
    });
  };

  /** Pressed again with all of a text selected, it selects all texts. An undo can select all of a text too. */
  const onSelectAll = (event: KeyboardEvent) => {
    const editor = editorOf(event.target);
    if (event.key !== 'a' || !(event.ctrlKey || event.metaKey) || !(editor || selected.ends)) return;
    if (editor) {
      const { selection, version } = editor.model.document;
      const isAgain = selectedAll?.editor === editor && selectedAll.version === version;
      selectedAll = { editor, version };
      if (!isAgain || !isAtEdge(editor, -1) || !isAtEdge(editor, 1)) return;
      if (selection.isCollapsed) return; // in an empty text, where the next letters would be lost
    }
    const { surfaces } = selected;
    selected.select([surfaces[0]!, surfaces.at(-1)!]);
    takeOver(event);
  };

  const onKeydown = (event: KeyboardEvent) => {
    const { key, shiftKey, altKey } = event;
    const isControl = event.ctrlKey || event.metaKey;
    const way = ways[key];
    const surface = (event.target as Element).closest(SURFACE);
    if (event.defaultPrevented || altKey) return;
    if (!surface) {
      const { ends } = selected;
      if (!ends) return;
      if (key.length === 1 && !isControl) return selected.typeOver(event);
      if (key === 'Delete' || key === 'Backspace') selected.delete();
      else if (!way) return;
      else if (shiftKey) selected.extend(ends[0], neighbour(ends[1], way) ?? ends[1]);
      else void enter(selected.all.at(way < 0 ? 0 : -1)!, way < 0 ? 'start' : 'end');
      event.preventDefault();
      return;
    }
    const editor = editorOf(surface);
    if (!editor || !way) return;
    if (key.startsWith('Page')) turnPage(page, way);
    else if (key === 'Home' || key === 'End') {
      if (!isControl || shiftKey) return;
      void enter(selected.surfaces.at(way < 0 ? 0 : -1)!, way < 0 ? 'start' : 'end');
    } else {
      const isVertical = key === 'ArrowUp' || key === 'ArrowDown';
      const next = neighbour(surface, way);
      if (isControl || !next) return;
      const isPlain = !shiftKey && editor.model.document.selection.isCollapsed;
      if (isVertical && isPlain && isAtSoftBreak()) {
        if (moveByLine(way)) return event.preventDefault();
      } else if (!(isVertical ? isOnEdgeLine(editor, way) : isAtEdge(editor, way))) return;
      if (shiftKey) selected.extend(surface, next);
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
    const from = event.shiftKey ? (selected.ends?.[0] ?? document.activeElement!.closest(SURFACE)) : null;
    if (from && from !== first) {
      selected.select([from, first]);
      return event.preventDefault();
    }
    if (!editorOf(first)) {
      isEntered = true;
      event.preventDefault(); // browsers would put the focus into the page first
      selected.tellNone(); // the page has the focus, so that nothing else does
      selected.mark(undefined);
      void enterAtPoint(first, event.clientX, event.clientY);
    }
    const drag = new AbortController();
    const onMousemove = ({ target, clientX, clientY }: MouseEvent) => {
      const last = target instanceof Element && page.contains(target) && target.closest(SURFACE);
      if (last && last !== (selected.ends?.[1] ?? first)) selected.mark(last === first ? undefined : [first, last]);
      if (isEntered && last === first) extendToPoint(clientX, clientY);
    };
    const onMouseup = () => {
      drag.abort();
      selected.select(selected.ends); // with the focus, which the browser would take back during the drag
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
    if (surface && !selected.ends) void enterAtPoint(surface, clientX, clientY);
  };

  /** Only a text that is awake has a menu, and only where it stands. */
  const onContextmenu = (event: MouseEvent) => {
    const { target, clientX, clientY } = event;
    const hit = (target as Element).closest(SURFACE);
    const surface = hit ?? textBeside(target as Element, clientY);
    if (!surface || (hit ? editorOf(hit) || hit.hasAttribute('data-selected') : selected.ends)) return;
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
    const copied = selected.all;
    if (!copied.length) return;
    copyTexts(event, copied);
    takeOver(event);
    if (event.type === 'cut') selected.delete();
  };
  const onPaste = (event: ClipboardEvent) => {
    if (!selected.ends) return;
    takeOver(event);
    const clipboardData = copyOfData(event.clipboardData!);
    void selected
      .empty()
      .then(({ sourceElement }) =>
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

/** The text that is nearest above or below the place that was pressed. */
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

function takeOver(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}
