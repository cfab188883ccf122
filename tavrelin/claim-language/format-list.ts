/**
 * Writes lists into prose: "1–3, 5, and 7". Numbers and single letters are sorted, and runs of them become ranges.
 * Signs such as "12a" count as the number 12; callers that list signs pass a `mapper`.
 */

export interface ListItemMapper<Item> {
  /** The item's place in its sequence. */
  getIndex(item: Item): number;
  render(item: Item): string;
}

export interface FormatListOptions<Item = unknown> {
  readonly conjunction?: string;
  /** Stands between the ends of a range. */
  readonly rangeDelimiter?: string;
  /** Put before every item of a list that has no sequence. */
  readonly article?: string;
  readonly comma?: string;
  readonly serialComma?: boolean;
  /** Last place minus first place from which a run becomes a range; `Number.MAX_VALUE` for never. */
  readonly minRangeDelta?: number;
  readonly mapper?: ListItemMapper<Item>;
}

/** A text in place of the options is the conjunction. A single item is given as its own text, without article or mapper. */
export function formatList<Item>(
  items: readonly Item[],
  options: FormatListOptions<Item> | string = {},
  article?: string,
  comma?: string,
): string {
  if (items.length < 2) return items.join('');
  const settings: FormatListOptions<Item> = typeof options === 'string' ? { conjunction: options, article, comma } : options;
  const conjunction = padded(settings.conjunction ?? 'and', /\S/);
  const separator = settings.comma ?? ', ';

  const mapper = settings.mapper ?? sequenceOf(items);
  if (mapper) return join(rangeSegments(items, mapper, settings), conjunction, separator, settings.serialComma);

  const texts = items.map(String);
  const listSeparator = texts.some((text) => text.includes(',')) ? separator.replace(',', ';') : separator;
  const segments = settings.article ? texts.map((text) => `${settings.article} ${text}`) : texts;
  return join(segments, conjunction, listSeparator, settings.serialComma);
}

const padded = (text: string, word: RegExp): string => (word.test(text) ? ` ${text.trim()} ` : text);

function sequenceOf<Item>(items: readonly Item[]): ListItemMapper<Item> | undefined {
  const texts = items.map(String);
  if (texts.every((text) => parseInt(text, 10) === parseFloat(text)))
    return { getIndex: (item) => parseInt(String(item), 10), render: (item) => String(parseInt(String(item), 10)) };
  if (texts.every((text) => /^[A-Za-z]$/.test(text))) return { getIndex: (item) => String(item).charCodeAt(0), render: String };
  return undefined;
}

function rangeSegments<Item>(items: readonly Item[], mapper: ListItemMapper<Item>, options: FormatListOptions<Item>): string[] {
  const delimiter = padded(options.rangeDelimiter ?? '–', /[\w\p{L}]/u);
  const byIndex = new Map<number, Item>();
  for (const item of items) {
    const index = mapper.getIndex(item);
    if (!byIndex.has(index)) byIndex.set(index, item);
  }
  const runs: [index: number, item: Item][][] = [];
  for (const entry of [...byIndex].sort(([a], [b]) => a - b)) {
    const run = runs.at(-1);
    if (run && run.at(-1)![0] + 1 === entry[0]) run.push(entry);
    else runs.push([entry]);
  }
  return runs.flatMap((run) => {
    const texts = run.map(([, item]) => mapper.render(item));
    return run.length - 1 < (options.minRangeDelta || 1) ? texts : [`${texts[0]}${delimiter}${texts.at(-1)}`];
  });
}

function join(segments: readonly string[], conjunction: string, separator: string, serialComma = true): string {
  if (segments.length < 3) return segments.join(conjunction || separator);
  if (!conjunction.trim()) return segments.join(separator);
  const last = conjunction.trimStart() + segments.at(-1);
  const others = segments.slice(0, -1).join(separator);
  return others + (serialComma ? separator : ' ') + last;
}
