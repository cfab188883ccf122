/**
 * Finds texts by the beginnings of their words, the best first. Each document keeps the list of words that was made when it was read,
 * and is searched by itself: to put the words of a thousand documents together would take most of a start.
 */
import { wordsOf } from './search-words.ts';

/** Bits of a posting that count a word, up to 63 times. The number of the text has the other 24 that a small integer leaves. */
const COUNT_BITS = 6;
const MOST_COUNTED = 2 ** COUNT_BITS - 1;

/** Weights of the usual ranking (BM25): how soon repeats stop to count, and how much long texts lose. */
const SATURATION = 1.2;
const LENGTH_WEIGHT = 0.75;

/** The words of a document's texts, as they lie in the cache. */
export interface WordList {
  /** Each once, sorted. */
  readonly words: readonly string[];
  /** For each word, where its postings end. */
  readonly ends: readonly number[];
  /** A text that has the word: its number and, in the last bits, how often. */
  readonly postings: readonly number[];
  /** How many words each text has. */
  readonly lengths: readonly number[];
}

export class WordLister {
  private readonly lists = new Map<string, number[]>();
  private readonly lengths: number[] = [];

  add(text: string): void {
    const words = wordsOf(text);
    const item = (this.lengths.push(words.length) - 1) << COUNT_BITS;
    for (const word of words) {
      const list = this.lists.get(word) ?? [];
      if (!list.length) this.lists.set(word, list);
      const last = list.length - 1;
      if (!(list[last]! >= item)) list.push(item + 1);
      else if (list[last]! < item + MOST_COUNTED) list[last]!++;
    }
  }

  finish(): WordList {
    const words = [...this.lists.keys()].sort();
    const lists = words.map((word) => this.lists.get(word)!);
    let end = 0;
    return { words, ends: lists.map(({ length }) => (end += length)), postings: lists.flat(), lengths: this.lengths };
  }
}

/** Texts of one document, with an entry for each. */
export interface IndexedTexts<Entry> extends WordList {
  readonly entries: readonly Entry[];
}

interface Match<Entry> {
  readonly entry: Entry;
  /** How often each word of the query stands in it. */
  readonly counts: readonly number[];
  readonly length: number;
}

export class WordIndex<Entry> {
  private readonly documents = new Set<IndexedTexts<Entry>>();

  add(texts: IndexedTexts<Entry>): void {
    this.documents.add(texts);
  }
  remove(texts: IndexedTexts<Entry>): void {
    this.documents.delete(texts);
  }

  /** Texts that have, for each given word, one that begins with it. */
  search(beginnings: readonly string[], limit: number, accepts: (entry: Entry) => boolean = () => true): Entry[] {
    const words = [...new Set(beginnings)];
    if (!words.length) return [];
    /** In how many texts each word stands. */
    const frequencies = words.map(() => 0);
    const matches: Match<Entry>[] = [];
    let size = 0;
    let totalLength = 0;
    for (const document of this.documents) {
      const { entries, lengths } = document;
      size += lengths.length;
      for (const length of lengths) totalLength += length;
      const found = words.map((word) => countWord(document, word));
      for (const [at, { frequency }] of found.entries()) frequencies[at]! += frequency;
      if (found.some(({ frequency }) => !frequency)) continue;
      for (let number = 0; number < lengths.length; number++) {
        if (!found.every(({ counts }) => counts[number]) || !accepts(entries[number]!)) continue;
        matches.push({ entry: entries[number]!, counts: found.map(({ counts }) => counts[number]!), length: lengths[number]! });
      }
    }
    const rarities = frequencies.map((frequency) => Math.log(1 + (size - frequency + 0.5) / (frequency + 0.5)));
    const scores = matches.map(({ counts, length }) => {
      const softening = SATURATION * (1 - LENGTH_WEIGHT + (LENGTH_WEIGHT * length * size) / totalLength);
      return counts.reduce((score, count, at) => score + (rarities[at]! * count * (SATURATION + 1)) / (count + softening), 0);
    });
    return best(scores, limit).map((place) => matches[place]!.entry);
  }
}

const NONE = { frequency: 0, counts: new Uint32Array() };

/** How often words with this beginning stand in each text, and in how many texts there is one. */
function countWord({ words, ends, postings, lengths }: WordList, beginning: string): typeof NONE {
  let word = firstFrom(words, beginning);
  if (!words[word]?.startsWith(beginning)) return NONE;
  const counts = new Uint32Array(lengths.length);
  let frequency = 0;
  let at = ends[word - 1] ?? 0;
  while (words[word]?.startsWith(beginning)) word++;
  for (const end = ends[word - 1]!; at < end; at++) {
    const number = postings[at]! >> COUNT_BITS;
    if (!counts[number]) frequency++;
    counts[number]! += postings[at]! & MOST_COUNTED;
  }
  return { frequency, counts };
}

/** The place of the first word that is not before the given one. */
function firstFrom(words: readonly string[], given: string): number {
  let [start, end] = [0, words.length];
  while (start < end) {
    const middle = (start + end) >> 1;
    if (words[middle]! < given) start = middle + 1;
    else end = middle;
  }
  return start;
}

/** Sorting a hundred thousand places to show some of them would take most of the search. */
function best(scores: readonly number[], limit: number): number[] {
  const lowest = scores.length > limit ? Float64Array.from(scores).sort()[scores.length - limit]! : 0;
  const shown = Array.from(scores.keys()).filter((place) => scores[place]! >= lowest);
  return shown.sort((one, other) => scores[other]! - scores[one]! || one - other).slice(0, limit);
}
