/** The number or bullet of one paragraph: a text with placeholders, and the counters that fill it. */
import { eachLevel, getMarkerText, type MarkerTextArgs } from './counter-formats.ts';

export interface CounterData {
  readonly start: number;
  /**
   * Steps from `start` to the printed number: a start of 3 and an offset of 2 print 5.
   */
  readonly offset: number;
  /** 1 to 9. */
  readonly level: number;
  readonly format: string;
}

export class OoxmlMarkerData {
  readonly levelText: string;
  readonly counterData: readonly CounterData[];

  /** Lists in Word documents may begin at 0; elsewhere that is a mistake. */
  constructor(levelText = '', counterData: readonly CounterData[] = [], { lowestStart = 1 } = {}) {
    if (counterData.length > 9) throw new Error('Too many counter levels');
    const seen = new Set<number>();
    for (const { start, offset, level } of counterData) {
      if (seen.has(level)) throw new Error('Duplicate counter level');
      // Written as a negation so that NaN is refused too.
      if (!(level >= 1 && level <= 9)) throw new Error('Invalid counter level');
      if (offset < 0) throw new Error('Invalid counter offset');
      if (start < lowestStart) throw new Error('Invalid counter start');
      seen.add(level);
    }
    this.levelText = levelText;
    this.counterData = counterData;
  }

  /** Also true for the empty marker. */
  get isBullet(): boolean {
    // Decided by the counters, not by the text: fixed text without a counter also counts as a
    // bullet.
    return this.counterData.length === 0;
  }
  get counterValues(): MarkerTextArgs['counterValues'] {
    return this.#slots(({ start, offset }) => start + offset);
  }
  get formats(): MarkerTextArgs['counterFormats'] {
    return this.#slots(({ format }) => format);
  }
  get markerTextArgs(): MarkerTextArgs {
    return { levelText: this.levelText, counterValues: this.counterValues, counterFormats: this.formats };
  }
  /**
   * In the order of the text, repeats included: "%1.%1" gives 1 twice, although one counter fills
   * both places.
   */
  get levels(): readonly number[] {
    return Array.from(eachLevel(this.levelText), (match) => Number(match.groups!.level));
  }
  get markerLabelCount(): number {
    return this.levels.length;
  }
  /** The marker as printed. */
  toString(): string {
    return getMarkerText(this.markerTextArgs);
  }

  /**
   * Nine slots, one for each possible level, with level 1 at index 0. Counters for levels 1 and 3
   * fill slots 0 and 2 and leave the rest undefined, whatever order they came in.
   */
  #slots<Value>(read: (counter: CounterData) => Value): (Value | undefined)[] {
    const slots = Array<Value | undefined>(9).fill(undefined);
    for (const counter of this.counterData) slots[counter.level - 1] = read(counter);
    return slots;
  }
}
