/** While the caret is on its way to a text that wakes or is only being made, what is typed waits for it: see `held-input`. */
export const CARET_ARRIVED = 'caret-arrived';
let count = 0;

export const isCaretOnItsWay = (): boolean => count > 0;

/** `run` ends when the caret is where the user wants to write. */
export async function bringCaret(run: () => Promise<unknown>): Promise<void> {
  count++;
  try {
    await run();
  } finally {
    count--;
    dispatchEvent(new Event(CARET_ARRIVED));
  }
}
