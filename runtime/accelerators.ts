/** Keys of menu items: read from texts such as "CommandOrControl+Shift+S", compared with pressed keys, shown in menus. */

const MODIFIERS: Readonly<Record<string, string>> = {
  control: 'ctrl',
  ctrl: 'ctrl',
  alt: 'alt',
  option: 'alt',
  shift: 'shift',
  super: 'meta',
  meta: 'meta',
  command: 'meta',
  cmd: 'meta',
};
/** Names of keys as events give them, in lower case. */
const KEYS: Readonly<Record<string, string>> = {
  plus: '+',
  space: ' ',
  return: 'enter',
  esc: 'escape',
  up: 'arrowup',
  down: 'arrowdown',
  left: 'arrowleft',
  right: 'arrowright',
};
const ORDER = ['ctrl', 'alt', 'shift', 'meta'];
const SHOWN: Readonly<Record<string, string>> = { ctrl: 'Ctrl', alt: 'Alt', shift: 'Shift', meta: 'Super', ' ': 'Space', escape: 'Esc' };
const SHOWN_ON_MAC: Readonly<Record<string, string>> = { ctrl: '⌃', alt: '⌥', shift: '⇧', meta: '⌘' };

/** "ctrl+shift+s": modifiers in fixed order, then the key. undefined for a text that names no key. */
export function readAccelerator(text: string, platform: string = process.platform): string | undefined {
  const parts = text.toLowerCase().replace(/\+\+$/, '+plus').split('+');
  const key = parts.pop()?.trim();
  if (!key) return undefined;
  const main = platform === 'darwin' ? 'meta' : 'ctrl';
  const held = new Set<string | undefined>();
  for (const part of parts) held.add(/^(commandorcontrol|cmdorctrl)$/.test(part.trim()) ? main : MODIFIERS[part.trim()]);
  if (held.has(undefined)) return undefined;
  return [...ORDER.filter((modifier) => held.has(modifier)), KEYS[key] ?? key].join('+');
}

/** For a menu: "Ctrl+Shift+S", or "⇧⌘S". */
export function showAccelerator(read: string, platform: string = process.platform): string {
  const parts = read.endsWith('++') ? [...read.slice(0, -2).split('+'), '+'] : read.split('+');
  const isMac = platform === 'darwin';
  const name = (part: string) => part.replace('arrow', '').replace(/^./, (letter) => letter.toUpperCase());
  return parts.map((part) => (isMac && SHOWN_ON_MAC[part]) || SHOWN[part] || name(part)).join(isMac ? '' : '+');
}
