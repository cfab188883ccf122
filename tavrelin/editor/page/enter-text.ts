/** Brings the caret into a text of the page, which may have to wake first. What is typed meanwhile waits for it. */
import { renderSettled } from '@ember/renderer';
import { bringCaret } from '../../common/page/caret-on-its-way.ts';
import type { RichTextEditor } from '../create-editor.ts';
import { caretBox, type Way } from './caret-place.ts';
import { textOf } from './wake-in-view.ts';

/** Where a text stands, awake or asleep. */
export const SURFACE = '[data-text]';

let choiceCount = 0;
/** The user means another place than the one to which the caret may be on its way. */
export const chooseAnotherPlace = (): void => void choiceCount++;
document.addEventListener('pointerdown', chooseAnotherPlace, true);

/** The caret goes where a click would put it. */
export function enterAtPoint(surface: Element, x: number, y: number): Promise<void> {
  const before = choiceCount;
  return bringCaret(async () => {
    const { sourceElement } = await awake(surface);
    if (choiceCount !== before) return;
    const { left, right, top, bottom } = sourceElement.getBoundingClientRect();
    const place = document.caretPositionFromPoint(clamp(x, left + 1, right - 1), clamp(y, top + 1, bottom - 1));
    sourceElement.focus({ preventScroll: true });
    if (place && sourceElement.contains(place.offsetNode)) getSelection()!.collapse(place.offsetNode, place.offset);
  });
}

/** Selects on from a press that browsers know nothing of, since its text slept. */
export function extendToPoint(x: number, y: number): void {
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

export async function awake(surface: Element): Promise<RichTextEditor> {
  const editor = await textOf(surface).wake();
  await renderSettled();
  return editor;
}

/** For claims, whose editors ask for it at their ends. */
export function leaveText(way: Way): void {
  const next = neighbour(document.activeElement!.closest(SURFACE)!, way);
  if (next) void enter(next, way < 0 ? 'end' : 'start');
}

export function neighbour(surface: Element, way: Way): Element | undefined {
  const all = [...surface.closest('[tabindex="-1"]')!.querySelectorAll(SURFACE)];
  return all[all.indexOf(surface) + way];
}

const clamp = (value: number, least: number, most: number): number => Math.min(Math.max(value, least), most);
