/** `{{scrollIntoView "#claim-3"}}`: shows the element inside that matches, now and whenever the selector changes. */
import { modifier } from 'ember-modifier';

export const scrollIntoView = modifier((element: Element, [selector]: [string | null | undefined]) => {
  if (selector) element.querySelector(selector)?.scrollIntoView({ block: 'nearest' });
});
