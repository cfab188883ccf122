/** Runs an expression in a page that nobody sees, such as for stored values of another origin. */
import { toPageAddresses } from './origins.ts';
import type { Pipe } from './pipe.ts';
import type { Target } from './targets.ts';

/**
 * Gives each hidden page of this process a starting address of its own.
 */
let count = 0;

export async function runInHiddenPage(
  cdp: Pipe,
  openTarget: (address: string, open: (address: string) => void) => Promise<Target>,
  address: string,
  expression: string,
): Promise<unknown> {
  const { id: targetId, session } = await openTarget(`about:blank#hidden-${++count}`, (url) =>
    cdp.call('Target.createTarget', { url, newWindow: true, background: true, windowState: 'minimized' }, undefined, () => {}),
  );
  try {
    // Listening starts before the navigation: a load event that fired earlier would be missed, and
    // the wait below would not end.
    const loaded = new Promise<void>((done) => {
      const stop = cdp.on('Page.loadEventFired', (_, from) => {
        // Other pages' load events arrive here too; only this session's counts.
        if (from !== session) return;
        stop();
        done();
      });
    });
    const { errorText } = await cdp.send('Page.navigate', { url: toPageAddresses(address) }, session);
    // A failed navigation is reported in the answer, so it is turned into an error before waiting
    // for a load.
    if (errorText) throw new Error(`${address}: ${errorText}`);
    await loaded;
    const { result, exceptionDetails } = await cdp.send(
      'Runtime.evaluate',
      { expression, returnByValue: true, awaitPromise: true },
      session,
    );
    // An exception in the page also arrives as data and is rethrown here.
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value;
  } finally {
    // Runs after failures too, and the result does not wait for the closing.
    cdp.call('Target.closeTarget', { targetId }, undefined, () => {});
  }
}
