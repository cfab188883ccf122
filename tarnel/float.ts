/** Shows its element above everything else in the window, beside the anchor, and lets Escape close it. */
import { modifier } from 'ember-modifier';
import { onEscape } from './escape.ts';
import type { Placement } from './placement.ts';

interface Signature {
  Element: HTMLElement;
  Args: {
    Positional: [anchor: Element | undefined];
    Named: {
      placement?: Placement | undefined;
      onEscape?: (() => void) | undefined;
    };
  };
}

export const float = modifier<Signature>((element, [anchor], { placement = 'bottom', onEscape: close }) => {
  element.popover = 'manual';
  element.dataset.placement = placement;
  element.showPopover(anchor && { source: anchor as HTMLElement });
  const stopListening = close && onEscape(close);
  return () => {
    stopListening?.();
    if (element.isConnected) element.hidePopover();
  };
});
