/** Escape closes what opened last: a menu first, then the dialog under it. Whoever handles the key before that prevents its default. */
import { isComposing } from './keys.ts';

const open: (() => void)[] = [];

/** Returns the function that ends it. */
export function onEscape(close: () => void): () => void {
  if (!open.length) document.addEventListener('keydown', closeLast);
  open.push(close);
  return () => {
    open.splice(open.indexOf(close), 1);
    if (!open.length) document.removeEventListener('keydown', closeLast);
  };
}

function closeLast(event: KeyboardEvent): void {
  if (event.key !== 'Escape' || event.defaultPrevented || isComposing(event)) return;
  event.preventDefault(); // else the browser closes a dialog too
  open.at(-1)?.();
}
