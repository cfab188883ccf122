/**
 * Long regular expressions, written over several lines with comments: regex`/ claims? \s+ (\d+)  // its number
 *   ${ending} /gi`. Whitespace counts only when escaped. The flag E escapes inserted texts, so that they match themselves.
 */
const FLAGS = /\/([gimsuyE]*)$/;
/** An escaped character that stays, or whitespace with the comment behind it. */
const CLEANED = /(\\\\|\\\/|\\\s)|\s+(?:\/\/.*)?/g;

export function regex({ raw }: TemplateStringsArray, ...values: readonly unknown[]): RegExp {
  const parts = [...raw];
  let flags = '';
  if (parts[0]!.startsWith('/') && FLAGS.test(parts.length > 1 ? parts.at(-1)! : parts[0]!.slice(1))) {
    parts[0] = parts[0]!.slice(1);
    const last = parts.length - 1;
    flags = FLAGS.exec(parts[last]!)![1]!;
    parts[last] = parts[last]!.replace(FLAGS, '');
  }
  const isEscaping = flags.includes('E');
  flags = flags.replaceAll('E', '');
  if (!flags.includes('u') && values.some((value) => value instanceof RegExp && value.unicode)) flags += 'u';
  const isUnicode = flags.includes('u');

  const insert = (value: unknown): string => {
    if (value instanceof RegExp) return value.source;
    const text = value || value === 0 ? String(value) : '';
    return isEscaping ? escapeText(text, isUnicode) : text;
  };
  // a u expression refuses an escaped space
  const clean = (part: string) => part.replace(CLEANED, (_, kept = '') => (isUnicode && /\s$/.test(kept) ? kept.slice(1) : kept));
  return new RegExp(parts.map((part, index) => clean(part) + (index < values.length ? insert(values[index]) : '')).join(''), flags);
}

function escapeText(text: string, isUnicode: boolean): string {
  // a u expression refuses an escaped hyphen outside of brackets
  return text.replace(/[-[\]/{}()*+?.\\^$|]/g, (character) => (isUnicode && character === '-' ? '\\x2d' : `\\${character}`));
}
