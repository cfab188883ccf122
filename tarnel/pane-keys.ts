/** F6 goes from one part of a window to the next, Shift+F6 back: bars, rails, panes, the work between them, the active note and the message. */
import { FOCUS_RETURN } from './keep-focus.ts';

const FRAMES = '.zq-toolbar, .zq-step-bar, .zq-rail, .zq-pane, main, .zq-step-footer';
const PARTS = `${FRAMES}, .zq-note.is-active, .zq-toast-message`;
/** Rows and links, not what is ticked in a form. */
const CURRENT = '[aria-selected="true"], [aria-current]:not([aria-current="false"])';
const CONTROLS = 'button, a[href], input, select, textarea, [tabindex], [contenteditable="true"]';

/** Where the focus was in each part, and the row that was selected there. */
const lastFocused = new WeakMap<Element, { readonly control: HTMLElement; readonly selected: Element | null }>();

/** For the page's `keydown`. */
export function movePane(event: KeyboardEvent): void {
  if (event.key !== 'F6' || event.defaultPrevented || document.querySelector('dialog:modal')) return;
  const all = [...document.querySelectorAll<HTMLElement>(PARTS)].filter((part) => part.checkVisibility() && !part.querySelector(FRAMES));
  const focused = document.activeElement as HTMLElement | null;
  const current = all.findLastIndex((part) => part.contains(focused)); // a note stands in the work
  if (current >= 0) lastFocused.set(all[current]!, { control: focused!, selected: all[current]!.querySelector(CURRENT) });
  const parts = event.shiftKey ? all.toReversed() : all;
  const start = current < 0 ? 0 : parts.indexOf(all[current]!) + 1;
  for (const part of [...parts.slice(start), ...parts.slice(0, start)]) {
    const target = entryOf(part);
    if (!target) continue;
    event.preventDefault();
    if (target.dispatchEvent(new Event(FOCUS_RETURN, { cancelable: true }))) target.focus();
    return;
  }
}

function entryOf(part: HTMLElement): HTMLElement | undefined {
  const last = lastFocused.get(part);
  const selected = part.querySelector<HTMLElement>(CURRENT);
  const isEntry = (control: HTMLElement) =>
    (control.tabIndex >= 0 || control.isContentEditable) && !control.matches(':disabled') && control.checkVisibility();
  if (last && isEntry(last.control) && last.selected === selected) return last.control;
  const entries = [...part.querySelectorAll<HTMLElement>(CONTROLS)].filter(isEntry);
  if (selected && entries.includes(selected)) return selected;
  const seen = entries.filter((control) => isInView(control, part));
  return seen.find((control) => control.isContentEditable) ?? seen[0] ?? entries[0] ?? (part.hasAttribute('tabindex') ? part : undefined);
}

/** A long page stays where the user has scrolled it. */
function isInView(control: HTMLElement, part: HTMLElement): boolean {
  const [box, view] = [control.getBoundingClientRect(), part.getBoundingClientRect()];
  return box.bottom > view.top && box.top < view.bottom;
}
