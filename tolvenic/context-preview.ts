/** A phrase with a little of the text around it, cut at words: "…closes the | flow path | when the…". */
export interface ContextPreview {
  readonly before: string;
  readonly text: string;
  readonly after: string;
}

/** `limit` counts the letters of all three; the phrase itself is never cut. */
export function contextPreview(text: string, preceding: string, following: string, limit: number): ContextPreview {
  const room = Math.max(limit - text.length, 0);
  // what one side leaves free, the other may use
  const half = Math.floor(room / 2);
  const before = shortenStart(preceding, Math.max(half, room - following.length));
  return { before, text, after: shortenEnd(following, room - before.length) };
}

function shortenEnd(text: string, length: number): string {
  if (text.length <= length) return text;
  const cut = text.slice(0, Math.max(length - 1, 0));
  return `${/\s/.test(text[cut.length]!) ? cut : cut.replace(/\S*$/, '')}`.trimEnd() + '…';
}

function shortenStart(text: string, length: number): string {
  if (text.length <= length) return text;
  const start = text.length - Math.max(length - 1, 0);
  const cut = text.slice(start);
  return '…' + (/\s/.test(text[start - 1]!) ? cut : cut.replace(/^\S*/, '')).trimStart();
}
