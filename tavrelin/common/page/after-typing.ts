/**
 * For what is read from texts but need not follow each letter, such as menus and the names in a list: a function that answers
 * as it did before until the user pauses. Whatever draws its answer is left alone by the keys in between.
 */
import { tracked } from '@glimmer/tracking';
import { createCache, getValue } from '@glimmer/tracking/primitives/cache';

const PAUSE_MS = 200;

export function afterTyping<Answer>(read: () => Answer): () => Answer {
  const turn = new Turn();
  let answer: Answer;
  const cache = createCache(() => {
    if (turn.isDue(turn.latest)) answer = read();
    return answer;
  });
  return () => getValue(cache)!;
}

class Turn {
  @tracked latest = {};
  private last: object | undefined;

  /** The first time, and then once for each turn. Asked in between, it waits for the next one. */
  isDue(latest: object): boolean {
    const isDue = latest !== this.last;
    this.last = latest;
    if (!isDue) {
      waiting.add(this);
      waitForPause();
    }
    return isDue;
  }
}

/** They begin together, since the window is looked through each time. */
const waiting = new Set<Turn>();
let pause: ReturnType<typeof setTimeout> | undefined;

function waitForPause(): void {
  clearTimeout(pause);
  if (waiting.size) pause = setTimeout(beginTurns, PAUSE_MS);
}
document.addEventListener('beforeinput', waitForPause, { capture: true, passive: true });

function beginTurns(): void {
  for (const turn of waiting) turn.latest = {};
  waiting.clear();
}
