/** F6 goes from one part of a window to the next, Shift+F6 back: bars, rails, panes and the work between them. */
const PARTS = '.zq-toolbar, .zq-rail, .zq-pane, main';
const CONTROLS = 'button, a[href], input, select, textarea, [tabindex], [contenteditable="true"]';

/** Where the focus was in each part. */
const lastFocused = new WeakMap<Element, HTMLElement>();

/** For the page's `keydown`. */
export function movePane(event: KeyboardEvent): void {
  if (event.key !== 'F6' || event.defaultPrevented || document.querySelector('dialog:modal')) return;
  const all = [...document.querySelectorAll<HTMLElement>(PARTS)].filter((part) => part.checkVisibility() && !part.querySelector(PARTS));
  const focused = document.activeElement as HTMLElement | null;
  const current = all.findIndex((part) => part.contains(focused));
  if (current >= 0) lastFocused.set(all[current]!, focused!);
  const parts = event.shiftKey ? all.toReversed() : all;
  const start = current < 0 ? 0 : parts.indexOf(all[current]!) + 1;
  for (const part of [...parts.slice(start), ...parts.slice(0, start)]) {
    const target = entryOf(part);
    if (!target) continue;
    event.preventDefault();
    target.focus();
    return;
  }
}

function entryOf(part: HTMLElement): HTMLElement | undefined {
  const last = lastFocused.get(part);
  if (last?.isConnected && last.checkVisibility()) return last;
  const isEntry = (control: HTMLElement) => control.tabIndex >= 0 && !control.matches(':disabled') && control.checkVisibility();
  const entries = [...part.querySelectorAll<HTMLElement>(CONTROLS)].filter(isEntry);
  return entries.find((control) => isInView(control, part)) ?? entries[0] ?? (part.hasAttribute('tabindex') ? part : undefined);
}

/** A long page stays where the user has scrolled it. */
function isInView(control: HTMLElement, part: HTMLElement): boolean {
  const [box, view] = [control.getBoundingClientRect(), part.getBoundingClientRect()];
  return box.bottom > view.top && box.top < view.bottom;
}
