/**
 * Reads number lists back from text: "1-3, 5" names 1, 2, 3 and 5.
 * Only dashes make a range here; `findLabeledRanges` also reads "1 to 3".
 */

export interface LabeledRange {
  /** Offset in the searched text. */
  readonly index: number;
  /** As written, the label included. */
  readonly match: string;
  /** The word before the numbers, such as "claims" or "FIGS."; empty when there is none. */
  readonly label: string;
  /** Offsets count from the start of the match. */
  readonly items: readonly { readonly index: number; readonly item: string }[];
  /** Ascending, each number once. */
  readonly list: readonly number[];
}

const RANGE = /(\d+)(?:\.?\s*[-–—]\s*(\d+)\b)?/g;
/** A longer range is no list of claims or figures; writing it out would take all memory. */
const LONGEST_RANGE = 1_000_000;

/** Numbers of more than `maxDigits` digits are skipped: they belong to patents and applications. 0 takes all. */
export function expandNumberRanges(text: string, { maxDigits = 6 }: { readonly maxDigits?: number } = {}): number[] {
  const ranges = new IntRangeSet();
  for (const [, from, to] of text.matchAll(RANGE)) {
    const start = withoutLeadingZeros(from!);
    const end = to === undefined ? start : withoutLeadingZeros(start.slice(0, Math.max(0, start.length - to.length)) + to);
    if (maxDigits > 0 && Math.max(start.length, end.length) > maxDigits) continue;
    ranges.add(Number(start), Number(end));
  }
  return ranges.numbers();
}

const withoutLeadingZeros = (digits: string): string => digits.replace(/^0+(?=\d)/, '');

/** Ranges of whole numbers, those that overlap made one. */
class IntRangeSet {
  readonly #added: [start: number, end: number][] = [];

  /** The ends may come in either order. */
  add(one: number, other: number): void {
    if (Math.abs(one - other) < LONGEST_RANGE) this.#added.push([Math.min(one, other), Math.max(one, other)]);
  }

  numbers(): number[] {
    const numbers: number[] = [];
    let next = -Infinity;
    for (const [start, end] of this.#added.sort(([a], [b]) => a - b))
      for (next = Math.max(next, start); next <= end; next++) numbers.push(next);
    return numbers;
  }
}

const ITEM = /(?<!\d)\d+(?:\s*[-–—]\s*\d+)?\b/;
const CONJUNCTION = /AND[^\s/]*\/[^\s/]*OR|and\s*\/\s*or|&|AND|and|OR|or|TO|to|THRU|thru|THROUGH|through/y;
const LABEL = /\b[A-Za-z_]+(?:\(s\))?\.?$/;
/** No label is longer; looking further back would read the whole text again for every number. */
const LONGEST_LABEL = 80;

/** Finds lists such as "claims 1 to 3 and 5". `item` is the pattern of one list item. */
export function findLabeledRanges(text: string, { item = ITEM }: { readonly item?: RegExp } = {}): LabeledRange[] {
  const search = new RegExp(item.source, `${item.flags.replace(/[gy]/g, '')}g`);
  const next = new RegExp(search.source, search.flags.replace('g', 'y'));
  const found: LabeledRange[] = [];
  let searched = 0;
  for (let first = search.exec(text); first; first = search.exec(text)) {
    const items = [first];
    let end = first.index + first[0].length;
    for (let more = itemAfter(text, end, next); more; more = itemAfter(text, end, next)) {
      items.push(more);
      end = more.index + more[0].length;
    }
    let labelEnd = first.index;
    while (labelEnd > searched && /\s/.test(text[labelEnd - 1]!)) labelEnd--;
    const label = LABEL.exec(text.slice(Math.max(searched, labelEnd - LONGEST_LABEL), labelEnd))?.[0] ?? '';
    const index = label ? labelEnd - label.length : first.index;
    found.push({
      index,
      match: text.slice(index, end),
      label,
      items: items.map((match) => ({ index: match.index - index, item: match[0] })),
      list: expandNumberRanges(text.slice(first.index, end).replace(/(?<!\s)\s*(?:to|thru|through)\s*/gi, '-')),
    });
    search.lastIndex = searched = Math.max(end, first.index + 1);
  }
  return found;
}

/** The item that goes on the list ending at `end`, after blanks, commas and at most one conjunction. */
function itemAfter(text: string, end: number, item: RegExp): RegExpExecArray | null {
  let at = skip(text, end, /[\s,;]*/y);
  CONJUNCTION.lastIndex = at;
  if (CONJUNCTION.test(text)) at = skip(text, CONJUNCTION.lastIndex, /\s*/y);
  item.lastIndex = at;
  return at > end ? item.exec(text) : null;
}

function skip(text: string, from: number, blanks: RegExp): number {
  blanks.lastIndex = from;
  blanks.test(text);
  return blanks.lastIndex;
}
