/** Hears the shell from the first moment. What comes before the listener is ready waits for it, in order. */
import type { ReceivedEvents } from '../../../shell/ipc/shell-bridge.ts';
import shellBridge from '../../common/shell-bridge.ts';

type Listeners<Channel extends keyof ReceivedEvents> = { readonly [Name in Channel]: (...args: ReceivedEvents[Name]) => void };

export class ShellEvents<Channel extends keyof ReceivedEvents> {
  readonly #waiting: ((listeners: Listeners<Channel>) => void)[] = [];
  readonly #stops: (() => void)[];
  #listeners: Listeners<Channel> | undefined;

  constructor(channels: readonly Channel[]) {
    this.#stops = channels.map((channel) =>
      shellBridge.addIpcEventListener(channel, (...args) => {
        const call = (listeners: Listeners<Channel>) => listeners[channel](...args);
        if (this.#listeners) call(this.#listeners);
        else this.#waiting.push(call);
      }),
    );
  }

  listen(listeners: Listeners<Channel>): void {
    this.#listeners = listeners;
    for (const call of this.#waiting.splice(0)) call(listeners);
  }

  stop(): void {
    for (const stop of this.#stops) stop();
  }
}
