/** Remembers what had the focus before a dialog or menu took it. The returned function gives it back, unless the user has moved on. */

/** Fired on the element that gets it back. Texts take it in their own way: the browser would put the caret at their start. */
export const FOCUS_RETURN = 'focusreturn';

const before = new WeakMap<Element, Element | null>();
let lastOpen: Element | undefined;

export function keepFocus(layer: Element): () => void {
  const { activeElement, body } = document;
  // a dialog that makes way for this one has left the focus to the page
  before.set(layer, (activeElement === body && lastOpen && before.get(lastOpen)) || activeElement);
  lastOpen = layer;
  return () => {
    if (lastOpen === layer) lastOpen = undefined;
    const { activeElement } = document;
    if (activeElement && activeElement !== document.body && !layer.contains(activeElement)) return;
    let target = before.get(layer);
    // one dialog led to another: go back to where the first was opened
    while (target && !target.isConnected) {
      const gone = target.closest('dialog, [popover]')!;
      target = before.get(gone);
      before.delete(gone); // two that were opened from each other would lead round in a circle
    }
    if (target instanceof HTMLElement && target.dispatchEvent(new Event(FOCUS_RETURN, { cancelable: true })))
      target.focus({ preventScroll: true });
  };
}
