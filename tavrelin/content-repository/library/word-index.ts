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

export class WordIndex<Entry> {
  /** By first letter, so that the beginning of a word is looked for among few. */
  private readonly words = new Map<string, Map<string, number[]>>();
  private readonly entries: (Entry | undefined)[] = [];
  /** In words. */
  private readonly lengths: number[] = [];
  private totalLength = 0;
  private size = 0;
  /** Places of removed texts, whose words are still in the lists. */
  private left: number[] = [];
  private free: number[] = [];

  /** Gives the place, by which it can be removed. */
  add(entry: Entry, text: string): number {
    const words = wordsOf(text);
    const place = this.free.pop() ?? this.entries.length;
    const counts = new Map<string, number>();
    for (const word of words) counts.set(word, (counts.get(word) ?? 0) + 1);
    for (const [word, count] of counts) this.listOf(word).push((place << COUNT_BITS) | Math.min(count, MOST_COUNTED));
    this.entries[place] = entry;
    this.lengths[place] = words.length;
    this.totalLength += words.length;
    this.size++;
    return place;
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
    for (const group of this.words.values())
      for (const [word, list] of group) {
        const kept = list.filter((item) => !gone.has(item >> COUNT_BITS));
        if (kept.length) group.set(word, kept);
        else group.delete(word);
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
      for (const [word, list] of this.words.get(beginning[0]!) ?? []) {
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
    const group = this.words.get(word[0]!) ?? new Map<string, number[]>();
    if (!group.size) this.words.set(word[0]!, group);
    const list = group.get(word) ?? [];
    if (!list.length) group.set(word, list);
    return list;
  }
}

/** Sorting a hundred thousand places to show a thousand would take most of the search. */
function best(places: readonly number[], scores: Float32Array, limit: number): number[] {
  const lowest = places.length > limit ? Float32Array.from(places, (place) => scores[place]!).sort()[places.length - limit]! : 0;
  const shown = places.filter((place) => scores[place]! >= lowest);
  return shown.sort((one, other) => scores[other]! - scores[one]! || one - other).slice(0, limit);
}
