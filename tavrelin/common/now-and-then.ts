/**
 * For what is read from texts but need not follow each letter, such as menus and the names in a list: a function that answers
 * as it did before until the user had time to look. Whatever draws its answer is left alone by the keys in between.
 */
import { tracked } from '@glimmer/tracking';
import { createCache, getValue } from '@glimmer/tracking/primitives/cache';

const LOOK_MS = 300;

export function nowAndThen<Answer>(read: () => Answer): () => Answer {
  const turn = new Turn();
  let answer: Answer;
  const cache = createCache(() => {
    if (turn.isDue(turn.latest)) answer = read();
    return answer;
  });
  return () => getValue(cache)!;
}

/** All together, since the window is looked through each time. */
const waiting = new Set<Turn>();

class Turn {
  @tracked latest = {};
  private last: object | undefined;

  /** The first time, and then once for each turn. Asked in between, it begins the next one soon. */
  isDue(latest: object): boolean {
    const isDue = latest !== this.last;
    this.last = latest;
    if (isDue) return true;
    if (!waiting.size) setTimeout(beginTurns, LOOK_MS);
    waiting.add(this);
    return false;
  }
}

function beginTurns(): void {
  for (const turn of waiting) turn.latest = {};
  waiting.clear();
}
