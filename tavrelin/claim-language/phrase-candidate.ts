/** The words gathered so far for one place where a query may occur. */
import type { Token } from './claim-token.ts';

const LARGEST_GAP = 15;

export class PhraseCandidate<T extends Token> {
  readonly tokens: T[] = [];
  /** How often each stem is still missing. */
  readonly #missing = new Map<string, number>();

  constructor(stems: readonly string[]) {
    for (const stem of stems) this.#missing.set(stem, (this.#missing.get(stem) ?? 0) + 1);
  }

  /** Gives false when the token shows that this is no place for the query: a stem too many, or too far away. */
  push(token: T): boolean {
    const last = this.tokens.at(-1);
    const left = (this.#missing.get(token.stem) ?? 0) - 1;
    if (left < 0 || (last && token.wordIdx - last.wordIdx > LARGEST_GAP)) return false;
    if (left) this.#missing.set(token.stem, left);
    else this.#missing.delete(token.stem);
    this.tokens.push(token);
    return true;
  }

  get isComplete(): boolean {
    return !this.#missing.size;
  }
}
