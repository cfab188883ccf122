/**
 * Which rows of a long list are near its view. The browser looks through all that is drawn at every frame, and Ember at
 * every change: hundreds of rows out of sight would slow each key that is typed beside them.
 */
import { tracked } from '@glimmer/tracking';
import { modifier } from 'ember-modifier';

/** Rows come and go together, and so many more stay ready above and below. */
const STEP = 8;

export class NearRows {
  @tracked private from = 0;
  /** Begins with what a window shows. */
  @tracked private to = 8 * STEP;

  isNear = (index: number): boolean => index >= this.from && index < this.to;

  /** On the list, whose rows have one height. */
  watch = modifier((list: HTMLElement, _items: [readonly unknown[]]) => {
    const read = (): void => {
      const { top, height } = list.getBoundingClientRect();
      if (!height) return;
      const rowAt = (y: number) => ((y - top) / height) * list.childElementCount;
      const from = (Math.floor(rowAt(0) / STEP) - 1) * STEP;
      const to = (Math.ceil(rowAt(innerHeight) / STEP) + 1) * STEP;
      if (from !== this.from) this.from = from;
      if (to !== this.to) this.to = to;
    };
    const frame = requestAnimationFrame(read);
    addEventListener('resize', read);
    document.addEventListener('scroll', read, { capture: true, passive: true });
    return () => {
      cancelAnimationFrame(frame);
      removeEventListener('resize', read);
      document.removeEventListener('scroll', read, { capture: true });
    };
  });
}
