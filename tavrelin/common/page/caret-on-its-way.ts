/** While the caret is on its way to a text that wakes or is only being made, what is typed waits for it: see `held-input`. */
export const CARET_ARRIVED = 'caret-arrived';
/** If it never arrives, the keyboard must not stay silent. */
const MOST_MS = 5000;

let count = 0;

export const isCaretOnItsWay = (): boolean => count > 0;

/** `run` ends when the caret is where the user wants to write. */
export async function bringCaret(run: () => Promise<unknown>): Promise<void> {
  let late = 0;
  count++;
  try {
    await Promise.race([run(), new Promise((done) => (late = window.setTimeout(done, MOST_MS)))]);
  } finally {
    clearTimeout(late);
    count--;
    dispatchEvent(new Event(CARET_ARRIVED));
  }
}
