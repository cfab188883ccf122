/**
 * Input that was held back happens again: copies of its events go to the page, and this file does what the browser would have done
 * after them.
 */
import { findScroller } from '../../../lib/pavanne/place-menu.ts';
import { copyOfData } from '../../common/files/copy-of-data.ts';

const FOCUSABLE = 'a[href], button:enabled, input:enabled, select:enabled, textarea:enabled, [contenteditable="true"], [tabindex]';

const CARET_KEYS: Readonly<Record<string, readonly [direction: string, by: string, withControl: string]>> = {
  ArrowLeft: ['left', 'character', 'word'],
  ArrowRight: ['right', 'character', 'word'],
  ArrowUp: ['backward', 'line', 'paragraph'],
  ArrowDown: ['forward', 'line', 'paragraph'],
  Home: ['backward', 'lineboundary', 'documentboundary'],
  End: ['forward', 'lineboundary', 'documentboundary'],
};
const KEY_EDITS: Readonly<Record<string, string>> = {
  Enter: 'insertParagraph',
  Backspace: 'deleteContentBackward',
  Delete: 'deleteContentForward',
};
/** The browser's commands, for fields without an editor. */
const FIELD_COMMANDS: Readonly<Record<string, string>> = {
  insertText: 'insertText',
  insertLineBreak: 'insertLineBreak',
  deleteContentBackward: 'delete',
  deleteContentForward: 'forwardDelete',
  historyUndo: 'undo',
  historyRedo: 'redo',
};

/** What was pressed or changed, and where it stood then: the page may have moved under the pointer since. */
const targets = new WeakMap<Event, { readonly element: Element; readonly box: DOMRect; readonly text: Place | undefined }>();

/** A text that wakes has other elements inside. */
interface Place {
  readonly element: HTMLElement;
  readonly box: DOMRect;
}

/** An event has all that is needed to make one like it, but its clipboard is empty later. */
export function copyOf(event: Event): Event {
  if (event instanceof ClipboardEvent) return event.type === 'cut' ? new Event('cut') : pasteOf(copyOfData(event.clipboardData!));
  const copy = new (event.constructor as typeof Event)(event.type, event);
  if (event instanceof DragEvent) Object.defineProperty(copy, 'dataTransfer', { value: copyOfData(event.dataTransfer!), enumerable: true });
  const element = event.target as Element;
  if (event instanceof MouseEvent || event.type === 'change') {
    const text = element.closest?.<HTMLElement>('[data-text]');
    const box = element.getBoundingClientRect();
    targets.set(copy, { element, box, text: text ? { element: text, box: text.getBoundingClientRect() } : undefined });
  }
  return copy;
}

export const pasteOf = (clipboardData: DataTransfer): ClipboardEvent =>
  new ClipboardEvent('paste', { bubbles: true, cancelable: true, composed: true, clipboardData });

/** A key tells what it writes only in a field; the one that was pressed before has no focus yet. */
export function editOf({ key, ctrlKey, altKey, metaKey }: KeyboardEvent): InputEvent | undefined {
  const inputType = key.length === 1 ? 'insertText' : KEY_EDITS[key];
  if (!inputType || ctrlKey || altKey || metaKey || isField(focused())) return undefined;
  return new InputEvent('beforeinput', { inputType, data: inputType === 'insertText' ? key : null });
}

/** Done by the browser at once, it would have the letters before it replace the whole text. */
const isSelectAll = ({ key, ctrlKey, metaKey }: KeyboardEvent): boolean => key === 'a' && (ctrlKey || metaKey);

const isField = (element: HTMLElement): boolean => element.matches(':read-write');

const focused = (): HTMLElement => (document.activeElement ?? document.body) as HTMLElement;

/** The browser does nothing more with them: `pressAgain` does. */
export const isOwnKey = (event: KeyboardEvent): boolean => event.key === 'Tab' || event.key in CARET_KEYS || isSelectAll(event);

/** False when the page used the key itself. */
export function pressAgain(event: KeyboardEvent): boolean {
  const isFree = focused().dispatchEvent(event);
  const [direction, by, withControl] = CARET_KEYS[event.key] ?? [];
  if (isFree && direction) getSelection()?.modify(event.shiftKey ? 'extend' : 'move', direction, event.ctrlKey ? withControl : by);
  if (isFree && isSelectAll(event)) document.execCommand('selectAll');
  if (isFree && event.key === 'Tab') goToNextField(event.shiftKey ? -1 : 1);
  return isFree;
}

function goToNextField(direction: 1 | -1): void {
  const all = [...document.querySelectorAll<HTMLElement>(FOCUSABLE)].filter((each) => each.tabIndex >= 0 && each.checkVisibility());
  const next = all.at((all.indexOf(focused()) + direction) % all.length);
  next?.focus();
  if (next instanceof HTMLInputElement) next.select();
}

export function pointAgain(held: MouseEvent): void {
  const pressed = targets.get(held)!;
  const text = pressed.text?.element;
  const { element, box } = pressed.element.isConnected || !pressed.text ? pressed : pressed.text;
  const findPoint = () => {
    const { left, top } = element.isConnected ? element.getBoundingClientRect() : box;
    return [held.clientX + left - box.left, held.clientY + top - box.top] as const;
  };
  let [x, y] = findPoint();
  if (text?.isConnected && !text.contains(document.elementFromPoint(x, y))) {
    // the page has followed what was typed elsewhere before
    findScroller(text)?.scrollBy({ left: x - held.clientX, top: y - held.clientY, behavior: 'instant' });
    [x, y] = findPoint();
  }
  const event = movedTo(held, x, y);
  const target = pressed.element.isConnected ? element : (document.elementFromPoint(x, y) ?? element);
  if (!target?.dispatchEvent(event) || event.type !== 'mousedown') return;
  const field = target.closest<HTMLElement>(FOCUSABLE);
  if (!field) return focused().blur();
  field.focus({ preventScroll: true });
  const place = document.caretPositionFromPoint(x, y);
  if (place && field.isContentEditable) getSelection()?.collapse(place.offsetNode, place.offset);
}

export const changeAgain = (event: Event): void => void targets.get(event)!.element.dispatchEvent(event);

function movedTo(event: MouseEvent, clientX: number, clientY: number): MouseEvent {
  const all: Record<string, unknown> = {};
  for (const name in event) all[name] = event[name as keyof MouseEvent];
  return new (event.constructor as typeof MouseEvent)(event.type, { ...all, clientX, clientY });
}

export function editAgain(event: Event): void {
  const field = focused();
  const { inputType, data, dataTransfer } = event as InputEvent;
  if (event.type === 'cut') document.execCommand('cut');
  else if (event instanceof ClipboardEvent) {
    if (field.dispatchEvent(event)) document.execCommand('insertText', false, event.clipboardData!.getData('text/plain'));
  } else if (field.isContentEditable) {
    const targetRanges = [new StaticRange(getSelection()!.getRangeAt(0))];
    const copy = new InputEvent('beforeinput', {
      bubbles: true,
      cancelable: true,
      composed: true,
      inputType,
      data,
      dataTransfer,
      targetRanges,
    });
    copy.preventDefault(); // else the editor waits for the browser to write
    field.dispatchEvent(copy);
  } else if (!isField(field)) {
    const pressed = data === ' ' ? 'button, a, input' : inputType === 'insertParagraph' && 'button, a';
    if (pressed && field.matches(pressed)) field.click();
  } else if (inputType in FIELD_COMMANDS) document.execCommand(FIELD_COMMANDS[inputType]!, false, data ?? undefined);
}
