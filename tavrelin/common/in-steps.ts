/** Long work over many things, after each piece of which the page gets its turn. */
const STEP_MS = 30;

export async function inSteps<Item>(items: Iterable<Item>, work: (item: Item) => void): Promise<void> {
  let end = performance.now() + STEP_MS;
  for (const item of items) {
    work(item);
    if (performance.now() < end) continue;
    await nextTurn();
    end = performance.now() + STEP_MS;
  }
}

let lastPause = 0;

/** For the loops of long work that is asynchronous anyway. Now and then it waits for the page. */
export async function pause(): Promise<void> {
  if (performance.now() < lastPause + STEP_MS) return;
  await scheduler.yield(); // it goes on before what others have put off
  lastPause = performance.now();
}

/** After the page has answered what waits. */
export const nextTurn = (): Promise<void> => new Promise((next) => setTimeout(next));

/** A window that nobody sees draws no frames. */
const HIDDEN_MS = 500;

/** After the page has been drawn. */
export const nextFrame = (): Promise<void> =>
  new Promise((drawn) => {
    requestAnimationFrame(() => setTimeout(drawn));
    setTimeout(drawn, HIDDEN_MS);
  });

/** What a window's session puts in place of it waits until the window may write. */
export const atOnce = async <Result>(change: () => Result | Promise<Result>): Promise<Result> => change();
