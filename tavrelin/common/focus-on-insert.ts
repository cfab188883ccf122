/** Element modifier `{{focusOnInsert}}`: the element takes the focus as soon as it stands in the page. */
import { modifier } from 'ember-modifier';

export const focusOnInsert = modifier((element: HTMLElement) => {
  queueMicrotask(() => element.focus());
});
