/** What a key press means to shortcuts, dialogs and menus, whatever keyboard and script the user writes with. */

/**
 * The key as shortcuts name it: the sign that it writes. Only where that is no sign of theirs does the key's place tell:
 * "я" on a Russian keyboard is "z", "à" on a French one "0". But "z" on a French one must never be "w", which stands there on others.
 * The runtime sends this function to pages as text, so it uses nothing from outside.
 */
export function pressedKey({ key, code }: Pick<KeyboardEvent, 'key' | 'code'>): string {
  const isName = key.length > 1 && key !== 'Dead';
  if (isName || /^[ -~]$/.test(key)) return key.toLowerCase();
  const signs: Record<string, string> = { Equal: '=', Minus: '-', Comma: ',', Period: '.', Slash: '/' };
  const place = /^(?:Key|Digit)(.)$/.exec(code)?.[1] ?? signs[code] ?? key;
  return place.toLowerCase();
}

/**
 * The press belongs to the writing of a Chinese, Japanese or Korean word. The one that ends it can only be told by its code,
 * which a Mac also gives to keys that move and delete.
 */
export function isComposing({ key, keyCode, isComposing: isWriting }: KeyboardEvent): boolean {
  return isWriting || (keyCode === 229 && !/^(Arrow|Home|End|Page|Backspace|Delete)/.test(key));
}
