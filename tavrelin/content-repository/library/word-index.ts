/**
 * Finds texts by the beginnings of their words, the best first. A library has some hundred thousand texts in memory,
 * so each word of a text is one small number: its place, and how often the word stands in it.
 */
import { pause } from '../../common/in-steps.ts';
import { wordsOf } from './search-words.ts';

/** Bits of the number that count a word, up to 63 times. The place has the other 24 that a small integer leaves. */
const COUNT_BITS = 6;
const MOST_COUNTED = 2 ** COUNT_BITS - 1;

/** Weights of the usual ranking (BM25): how soon repeats stop to count, and how much long texts lose. */
const SATURATION = 1.2;
const LENGTH_WEIGHT = 0.75;

/** Below this, what is left of removed texts does no harm. */
const WORTH_SWEEPING = 1000;

/** The words of several texts, ready for the index. Cutting them takes ten times as long as taking them in, so they are kept in the cache. */
export interface IndexedTexts {
  /** Each once. */
  readonly words: readonly string[];
  /** For each word how many of the texts have it, then these: the number of the text, and in the last bits the count. */
  readonly postings: readonly number[];
  /** Of the texts, in words. */
  readonly lengths: readonly number[];
}

export class TextIndexer {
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

  finish(): IndexedTexts {
    const postings = Array.from(this.lists.values(), (list) => [list.length, ...list]).flat();
    return { words: [...this.lists.keys()], postings, lengths: this.lengths };
  }
}

export class WordIndex<Entry> {
  private readonly words = new Map<string, number[]>();
  private readonly entries: (Entry | undefined)[] = [];
  /** In words. */
  private readonly lengths: number[] = [];
  private totalLength = 0;
  private size = 0;
  /** Places of removed texts, whose words are still in the lists. */
  private left: number[] = [];
  private free: number[] = [];

  /** One entry for each text. Gives their places, by which they can be removed. */
  add(entries: readonly Entry[], { words, postings, lengths }: IndexedTexts): number[] {
    const places = entries.map((entry, number) => {
      const place = this.free.pop() ?? this.entries.length;
      this.entries[place] = entry;
      this.lengths[place] = lengths[number]!;
      this.totalLength += lengths[number]!;
      return place;
    });
    this.size += entries.length;
    let at = 0;
    for (const word of words) {
      const list = this.listOf(word);
      for (const end = at + postings[at]!; at < end;) {
        const item = postings[++at]!;
        list.push((places[item >> COUNT_BITS]! << COUNT_BITS) | (item & MOST_COUNTED));
      }
      at++;
    }
    return places;
  }

  remove(place: number): void {
    if (this.entries[place] === undefined) return;
    this.entries[place] = undefined;
    this.totalLength -= this.lengths[place]!;
    this.size--;
    this.left.push(place);
  }

  /** Takes removed texts out of the lists once they are many. Searches may go on meanwhile. */
  async sweep(): Promise<void> {
    if (this.left.length < Math.max(WORTH_SWEEPING, this.size / 2)) return;
    const gone = new Set(this.left);
    this.left = [];
    for (const [word, list] of this.words) {
      const kept = list.filter((item) => !gone.has(item >> COUNT_BITS));
      if (kept.length) this.words.set(word, kept);
      else this.words.delete(word);
      await pause();
    }
    this.free.push(...gone);
  }

  /** Texts that have, for each given word, one that begins with it. */
  search(beginnings: readonly string[], limit: number, accepts: (entry: Entry) => boolean = () => true): Entry[] {
    const { entries, lengths } = this;
    const scores = new Float32Array(entries.length);
    const counts = new Uint32Array(entries.length);
    /** How many of the words each text has. */
    const steps = new Uint16Array(entries.length);
    const averageLength = this.totalLength / this.size;
    let found: number[] = [];
    for (const [step, beginning] of [...new Set(beginnings)].entries()) {
      found = [];
      for (const [word, list] of this.words) {
        if (!word.startsWith(beginning)) continue;
        for (const item of list) {
          const place = item >> COUNT_BITS;
          if (steps[place] === step) {
            steps[place] = step + 1;
            found.push(place);
          } else if (steps[place] !== step + 1) continue;
          counts[place]! += item & MOST_COUNTED;
        }
      }
      const rarity = Math.log(1 + (this.size - found.length + 0.5) / (found.length + 0.5));
      for (const place of found) {
        const count = counts[place]!;
        const length = 1 - LENGTH_WEIGHT + (LENGTH_WEIGHT * lengths[place]!) / averageLength;
        scores[place]! += (Math.max(rarity, 0) * count * (SATURATION + 1)) / (count + SATURATION * length);
        counts[place] = 0;
      }
    }
    const accepted = found.filter((place) => entries[place] !== undefined && accepts(entries[place]));
    return best(accepted, scores, limit).map((place) => entries[place]!);
  }

  private listOf(word: string): number[] {
    let list = this.words.get(word);
    if (!list) this.words.set(word, (list = []));
    return list;
  }
}

/** Sorting a hundred thousand places to show a thousand would take most of the search. */
function best(places: readonly number[], scores: Float32Array, limit: number): number[] {
  const lowest = places.length > limit ? Float32Array.from(places, (place) => scores[place]!).sort()[places.length - limit]! : 0;
  const shown = places.filter((place) => scores[place]! >= lowest);
  return shown.sort((one, other) => scores[other]! - scores[one]! || one - other).slice(0, limit);
}
