/** Finds a text again near the place where it is expected, also when the white space has changed. */
export interface FoundText {
  readonly start: number;
  readonly end: number;
  /** Absent for an empty text, which is found anywhere. */
  readonly match?: string;
}

/** Nothing when the text is not there. Of two places at equal distance the earlier one counts. */
export function fuzzyFind(
  needle: string,
  haystack: string,
  { start, end }: { readonly start: number; readonly end: number },
  { wholeWords = true, caseSensitive = true }: { readonly wholeWords?: boolean; readonly caseSensitive?: boolean } = {},
): FoundText | undefined {
  if (!needle) return { start, end };
  if (haystack.slice(start, end) === needle) return { start, end, match: needle };
  const words = needle.split(/\s+/).map((word) => word.replace(/[\\^$.*+?()[\]{}|/-]/g, '\\$&'));
  const before = wholeWords && /^\w/.test(needle) ? '\\b' : '';
  const after = wholeWords && /\w$/.test(needle) ? '\\b' : '';
  const pattern = new RegExp(before + words.join('\\s+') + after, caseSensitive ? 'g' : 'gi');
  let nearest: RegExpMatchArray | undefined;
  for (const match of haystack.matchAll(pattern)) {
    if (!nearest || Math.abs(match.index - start) < Math.abs(nearest.index! - start)) nearest = match;
  }
  return nearest && { start: nearest.index!, end: nearest.index! + nearest[0].length, match: nearest[0] };
}
