/**
 * `{{clickOutside this.close event="mousedown"}}`: calls the handler for every click, or other press, whose target lies outside the element.
 * It hears them before anything else does.
 */
import { modifier } from 'ember-modifier';

interface Signature {
  Element: Element;
  Args: {
    Positional: [handler: (event: MouseEvent) => void];
    Named: { event?: 'click' | 'mousedown' | 'mouseup' | undefined };
  };
}

export const clickOutside = modifier<Signature>((element, [handler], { event: type = 'click' }) => {
  const listener = (event: MouseEvent) => {
    if (!event.composedPath().includes(element)) handler(event);
  };
  document.addEventListener(type, listener, true);
  return () => document.removeEventListener(type, listener, true);
});
