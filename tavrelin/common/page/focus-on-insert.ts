/**
 * Element modifier `{{focusOnInsert}}`: the element takes the focus as soon as it stands in the page. What it says is selected, to
 * be written over. With `preventScroll=true` the page stays where it is, for an element that gets its place later.
 */
import { modifier } from 'ember-modifier';

export const focusOnInsert = modifier((element: HTMLElement, _, { preventScroll }: { preventScroll?: boolean }) => {
  queueMicrotask(() => {
    if (element !== document.activeElement && element.contains(document.activeElement)) return; // something in it was quicker
    element.focus({ preventScroll });
    if (element instanceof HTMLInputElement) element.select();
  });
});
