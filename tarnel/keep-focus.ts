/** Remembers what had the focus before a dialog or menu took it. The returned function gives it back, unless the user has moved on. */
const before = new WeakMap<Element, Element | null>();

export function keepFocus(layer: Element): () => void {
  before.set(layer, document.activeElement);
  return () => {
    const { activeElement } = document;
    if (activeElement && activeElement !== document.body && !layer.contains(activeElement)) return;
    let target = before.get(layer);
    // one dialog led to another: go back to where the first was opened
    while (target && !target.isConnected) target = before.get(target.closest('dialog, [popover]')!);
    if (target instanceof HTMLElement) target.focus({ preventScroll: true });
  };
}
