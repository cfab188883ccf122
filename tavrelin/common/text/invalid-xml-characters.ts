/** Characters that no XML document can hold: most control characters, halves of surrogate pairs, U+FFFE and U+FFFF. */
const INVALID =
  /[\u0000-\u0008\u000B\u000C\u000E-\u001F\uFFFE\uFFFF]|[\uD800-\uDBFF](?![\uDC00-\uDFFF])|(?<![\uD800-\uDBFF])[\uDC00-\uDFFF]/g;

export function replaceInvalidXmlCharacters(value: unknown, replacement: string): string {
  return String(value).replace(INVALID, () => replacement);
}
