/** Hands the one-way events of pages to the parts of the shell that listen for them. What nobody listens to is dropped. */
import type { PageSender } from '../../runtime/page-services.ts';
import { reportError } from '../crash-reports.ts';
import type { PageEvents } from './events.ts';

type Listener = (sender: PageSender, ...args: any[]) => unknown;

export class PageEventHub {
  readonly #listeners = new Map<string, Set<Listener>>();

  /** Answers the function that ends the subscription. */
  on<Channel extends keyof PageEvents>(
    channel: Channel,
    listener: (sender: PageSender, ...args: PageEvents[Channel]) => unknown,
  ): () => void {
    const listeners = this.#listeners.get(channel) ?? new Set();
    this.#listeners.set(channel, listeners.add(listener as Listener));
    return () => listeners.delete(listener as Listener);
  }

  /** The arguments of the next such event. */
  next<Channel extends keyof PageEvents>(channel: Channel): Promise<PageEvents[Channel]> {
    return new Promise((arrived) => {
      const stop = this.on(channel, (_, ...args) => {
        stop();
        arrived(args);
      });
    });
  }

  /** A failing listener is reported; the others still hear the event. */
  readonly emit = (sender: PageSender, channel: string, ...args: readonly unknown[]): void => {
    for (const listener of [...(this.#listeners.get(channel) ?? [])])
      void (async () => listener(sender, ...args))().catch((error: unknown) => reportError(error));
  };
}
