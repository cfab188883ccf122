/** Work on sheets that can wait: one piece in each idle moment, since together they would hold up the window. */
import { captureException } from '../common/report.ts';

let last: Promise<unknown> = Promise.resolve();

export function drawWhenIdle(draw: () => unknown): void {
  last = last
    .then(() => new Promise((next) => requestIdleCallback(next)))
    .then(draw)
    .catch(captureException);
}
