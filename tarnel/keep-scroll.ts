/**
 * `{{keepScroll this.scrollState "parts"}}`: stores where its element is scrolled to, and goes back there when it is shown again.
 * Instead of a position, a screen can store the selector of an element to show.
 */
import { modifier } from 'ember-modifier';

/** By the id of the pane. */
export type ScrollState = Record<string, number | string | undefined>;

interface Signature {
  Element: HTMLElement;
  Args: {
    Positional: [state: ScrollState | null | undefined, id: string];
    /** Gets the step that scrolls, to run it when the content is there. */
    Named: { restore?: ((restore: () => void) => void) | undefined };
  };
}

export const keepScroll = modifier<Signature>((element, [state, id], { restore: whenReady }) => {
  if (!state) return;
  const restore = (): void => {
    const stored = state[id];
    if (typeof stored === 'number') element.scrollTop = stored;
    else if (stored) element.querySelector(stored)?.scrollIntoView();
  };
  if (whenReady) whenReady(restore);
  else restore();
  const store = (): void => {
    state[id] = element.scrollTop;
  };
  element.addEventListener('scroll', store, { passive: true });
  return () => element.removeEventListener('scroll', store);
});
