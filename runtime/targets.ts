/**
 * The browser's pages and inner frames: each is held at its start until the application's scripts are in it.
 * A page that nobody here asked for is closed at once, unless the rules let a page open it.
 */
import type { Browser } from './browser.ts';
import type { Frames } from './frames.ts';
import { toAppAddress } from './origins.ts';
import type { NetworkRules } from './page-services.ts';

export interface Target {
  readonly id: string;
  readonly session: string;
}
interface Options {
  /** Text of a script that runs in every frame before its own. */
  readonly preload: string;
  readonly rules: () => NetworkRules | undefined;
  readonly onGone: (target: Target) => void;
  readonly onCrash: (target: Target, status: string, code: number) => void;
}

const ATTACH = { autoAttach: true, waitForDebuggerOnStart: true, flatten: true };
const DOMAINS = ['Page', 'Runtime', 'DOM', 'Inspector', 'Log'];

/** Answers the functions that open pages. */
export function watchTargets(browser: Browser, frames: Frames, { preload, rules, onGone, onCrash }: Options) {
  const { cdp } = browser;
  const expected = new Map<string, PromiseWithResolvers<Target>>();
  const open = new Map<string, Target>();

  cdp.on('Target.attachedToTarget', ({ sessionId, targetInfo: { type, url, targetId, openerFrameId } }) => {
    const go = (method: string, params: object = {}) => cdp.call(method, params, sessionId, () => {});
    if (type === 'page' || type === 'iframe') {
      for (const domain of DOMAINS) go(`${domain}.enable`);
      go('Target.setAutoAttach', ATTACH);
    }
    // a frame of another site is a target of its own, and gets nothing
    if (type === 'page' || (type === 'iframe' && toAppAddress(url))) {
      go('Runtime.addBinding', { name: '__shell' });
      go('Page.addScriptToEvaluateOnNewDocument', { source: preload });
    }
    const ready = expected.get(url);
    expected.delete(url);
    const target = { id: targetId, session: sessionId };
    if (ready) open.set(sessionId, target);
    go('Runtime.runIfWaitingForDebugger'); // before closing: a popup that still waits freezes its opener
    if (ready) return ready.resolve(target);
    if (type !== 'page' || url.startsWith('devtools:') || open.values().some(({ id }) => id === targetId)) return;
    const opener = openerFrameId && frames.address(openerFrameId);
    if (!opener || !rules()?.mayOpenWindow(opener, url)) go('Target.closeTarget', { targetId });
  });
  // a page may refuse to close only after a gesture of the user
  cdp.on('Page.loadEventFired', (_, session) => cdp.call('Runtime.evaluate', { expression: '0', userGesture: true }, session, () => {}));
  cdp.on('Target.detachedFromTarget', ({ sessionId }) => {
    const target = open.get(sessionId);
    open.delete(sessionId);
    if (target) onGone(target);
  });
  cdp.on('Target.targetCrashed', ({ targetId, status, errorCode }) => {
    for (const target of open.values()) if (target.id === targetId) onCrash(target, status, errorCode);
  });
  const filter = [{ type: 'page' }];
  cdp.call('Target.setDiscoverTargets', { discover: true, filter }, undefined, () => {}); // else nothing tells why a page crashed
  cdp.call('Target.setAutoAttach', { ...ATTACH, filter }, undefined, () => {});

  cdp.onClosed(() => expected.values().forEach(({ reject }) => reject(new Error('The browser has ended.'))));

  return (address: string, openPage = browser.openPage): Promise<Target> => {
    const ready = Promise.withResolvers<Target>();
    expected.set(address, ready);
    openPage(address);
    return ready.promise;
  };
}
