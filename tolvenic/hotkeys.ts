/**
 * `{{on "keydown" (hotkeys (array "ctrl-shift-z" this.redo) (array "delete" this.remove))}}`: a handler of key presses.
 * Keys typed into a field or an editor are left alone.
 */
import { pressedKey } from '../tarnel/keys.ts';
import { addBreadcrumb } from './reporting.ts';

type Hotkey = readonly [keys: string, handler: (event: KeyboardEvent) => void];

/** What letters are written into, also while its editor is still on the way. */
export const EDITABLE = 'input, select, textarea, [role="textbox"], [contenteditable]:not([contenteditable="false"])';

export function hotkeys(...bindings: readonly Hotkey[]): (event: KeyboardEvent) => void {
  return (event) => {
    if (event.target instanceof Element && event.target.closest(EDITABLE)) return;
    const keys = hotkeyText(event);
    const binding = bindings.find(([text]) => text === keys);
    if (!binding) return;
    addBreadcrumb('ui.hotkey', keys);
    binding[1](event);
  };
}

/** "ctrl-alt-shift-arrowup"; Cmd counts as Ctrl. Of "?" and the like, Shift is part of the key. */
export function hotkeyText(event: KeyboardEvent): string {
  const { ctrlKey, metaKey, altKey, shiftKey } = event;
  const key = pressedKey(event);
  const isSign = key.length === 1 && !/[a-z\s]/.test(key);
  return [(ctrlKey || metaKey) && 'ctrl', altKey && 'alt', shiftKey && !isSign && 'shift', key].filter(Boolean).join('-');
}
