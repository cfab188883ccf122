/** Whether two texts differ only in blanks behind an opening or before a closing tag, as the engine writes them. */
export const isSameHtml = (a: string, b: string): boolean => a === b || withoutEdgeBlanks(a) === withoutEdgeBlanks(b);

/** Each run of blanks is read once, however long it is. */
const withoutEdgeBlanks = (html: string): string =>
  html.replace(/(>?)(?:\s|&nbsp;)+(<\/)?/g, (blanks, before: string, after = '') => (before || after ? before + after : blanks));
