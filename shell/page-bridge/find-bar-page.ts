/** Makes the object `FindBarBridge` in the find bar's page, which gets nothing else. Sent as text, so nothing from outside the function. */
import type { PageTransport } from '../../runtime/page/transport.ts';
import type { FindBarBridge } from '../ipc/find-bar.ts';

export function findBarPage({ send, listen }: PageTransport): void {
  let installed: (() => void)[] = [];
  const command = (...args: unknown[]) => send('find-view-command', ...args);
  const bridge: FindBarBridge = {
    init(onFocusInput, onResult) {
      for (const remove of installed) remove();
      installed = [listen('focus-input', onFocusInput), listen('find-result', onResult)];
    },
    onInput: (text) => command('input', text),
    prev: () => command('prev'),
    next: () => command('next'),
    close: () => command('close'),
  };
  Object.defineProperty(globalThis, 'FindBarBridge', { value: bridge });
}
