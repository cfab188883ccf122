/** The plain way to be an `Emitter`. Handlers run at once, in the order they came. */
import type { Emitter } from './emitter.ts';

export class EventEmitter<Events extends { [Name in keyof Events]: readonly unknown[] }> implements Emitter<Events> {
  readonly #handlers = new Map<keyof Events, Set<(...args: never) => void>>();

  on<Name extends keyof Events>(name: Name, handler: (...args: Events[Name]) => void): void {
    const handlers = this.#handlers.get(name);
    if (handlers) handlers.add(handler);
    else this.#handlers.set(name, new Set([handler]));
  }

  off<Name extends keyof Events>(name: Name, handler: (...args: Events[Name]) => void): void {
    this.#handlers.get(name)?.delete(handler);
  }

  /** A handler added or removed meanwhile counts from the next time on. */
  fire<Name extends keyof Events>(name: Name, ...args: Events[Name]): void {
    for (const handler of [...(this.#handlers.get(name) ?? [])]) (handler as (...args: Events[Name]) => void)(...args);
  }
}
