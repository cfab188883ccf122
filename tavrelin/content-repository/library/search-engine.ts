/** Full-text search over all documents of the library. Every word must be found; words in quotation marks only as they stand. */
import { EventEmitter } from '../../common/event-emitter.ts';
import { createHighlighter, makeExactTermRegex, type Highlighted } from './highlight.ts';
import type { SearchBlock, SearchResult } from './search-blocks.ts';
import { wordsOf } from './search-words.ts';
import { WordIndex, type IndexedTexts } from './word-index.ts';

export interface SearchOptions {
  /** Only in these documents. */
  readonly metaPath?: readonly string[];
  /** Only in sections that share a word with one of these: "Detailed Description" takes the brief ones too. */
  readonly metaSection?: readonly string[];
  readonly limit?: number;
}

/** Fewer would make the numbers of files and hits wrong: a common word stands in most documents of a large library. */
const MOST_RESULTS = 20_000;

export class ContentRepoSearchEngine extends EventEmitter<{ searchIndexUpdated: [] }> {
  private readonly index = new WordIndex<SearchBlock>();

  /** Fire the event when all texts of a document are in. */
  insertDoc(texts: IndexedTexts<SearchBlock>): void {
    this.index.add(texts);
  }
  removeDoc(texts: IndexedTexts<SearchBlock>): void {
    this.index.remove(texts);
  }

  /** The best first. */
  search(query: string, { metaPath = [], metaSection = [], limit = MOST_RESULTS }: SearchOptions = {}): SearchResult[] {
    const { quoted, nonQuoted } = parseSearchTerm(query);
    const isInSection = sectionTest(metaSection);
    const phrases = quoted.map((phrase) => makeExactTermRegex([phrase], 'i'));
    const accepts = ({ locator, metaSection, textContent }: SearchBlock) =>
      (!metaPath.length || metaPath.includes(locator.filePath)) &&
      isInSection(metaSection) &&
      phrases.every((phrase) => phrase.test(textContent));
    const highlight = createHighlighter(quoted, nonQuoted);
    const found = this.index.search(wordsOf([...nonQuoted, ...quoted].join(' ')), limit, accepts);
    return found.map((block) => new Hit(block, highlight));
  }
}

/** Its marks are made when somebody looks at it: most hits are never drawn. */
class Hit implements SearchResult {
  readonly locator: SearchBlock['locator'];
  readonly textContent: string;
  readonly metaSection: string;
  readonly displayPrefix: string;
  readonly displaySortKey: number;
  private readonly highlight: (text: string) => Highlighted;
  private marked: Highlighted | undefined;

  constructor({ locator, textContent, metaSection, displayPrefix, displaySortKey }: SearchBlock, highlight: Hit['highlight']) {
    this.locator = locator;
    this.textContent = textContent;
    this.metaSection = metaSection;
    this.displayPrefix = displayPrefix;
    this.displaySortKey = displaySortKey;
    this.highlight = highlight;
  }

  get highlighted(): string {
    return this.marks.highlighted.join('<br>');
  }
  get occurrenceCount(): number {
    return this.marks.occurrenceCount;
  }
  private get marks(): Highlighted {
    return (this.marked ??= this.highlight(this.textContent));
  }
}

/** Thousands of texts have the same few labels. */
function sectionTest(sections: readonly string[]): (label: string) => boolean {
  const words = new Set(sections.flatMap(wordsOf));
  const known = new Map<string, boolean>();
  return (label) => {
    if (!words.size) return true;
    if (!known.has(label))
      known.set(
        label,
        wordsOf(label).some((word) => words.has(word)),
      );
    return known.get(label)!;
  };
}

/** A quotation mark behind a backslash is a character like others. One that is not closed holds all that follows. */
export function parseSearchTerm(query: string): { readonly quoted: readonly string[]; readonly nonQuoted: readonly string[] } {
  const pieces = query.split(/(?<!\\)"/).map((piece) => piece.trim());
  const select = (isQuoted: boolean) => pieces.filter((piece, index) => piece && index % 2 === Number(isQuoted));
  return { quoted: select(true), nonQuoted: select(false) };
}
