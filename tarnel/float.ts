/**
 * Shows its element above everything else in the window, beside the anchor, and lets Escape close it.
 * A dialog or menu without a name of its own is named by its anchor.
 */
import { uniqueId } from '@ember/helper';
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
  if (anchor && element.matches(':is([role="dialog"], [role="menu"]):not([aria-label], [aria-labelledby])')) {
    anchor.id ||= uniqueId();
    element.setAttribute('aria-labelledby', anchor.id);
  }
  element.showPopover(anchor && { source: anchor as HTMLElement });
  const stopListening = close && onEscape(close);
  return () => {
    stopListening?.();
    if (element.isConnected) element.hidePopover();
  };
});
