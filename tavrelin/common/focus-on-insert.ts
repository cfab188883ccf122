/** Element modifier `{{focusOnInsert}}`: the element takes the focus as soon as it stands in the page. What it says is selected, to be written over. */
import { modifier } from 'ember-modifier';

export const focusOnInsert = modifier((element: HTMLElement) => {
  queueMicrotask(() => {
    element.focus();
    if (element instanceof HTMLInputElement) element.select();
  });
});
