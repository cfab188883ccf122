/** Which frame belongs to which window, what it shows, and which script contexts live in it. */
import type { Pipe } from './pipe.ts';

/** One loaded document of a frame; the browser names its origin, the page cannot. */
export interface FrameContext {
  readonly session: string;
  readonly id: number;
  readonly frame: string;
  readonly origin: string;
  readonly goneListeners: Set<() => void>;
}

export class Frames {
  /** By frame; main frames are missing. */
  readonly #parents = new Map<string, string>();
  readonly #addresses = new Map<string, string>();
  /** By session and id. */
  readonly #contexts = new Map<string, FrameContext>();

  constructor(cdp: Pipe, onContext: (context: FrameContext) => void) {
    cdp.on('Page.frameAttached', ({ frameId, parentFrameId }) => this.#parents.set(frameId, parentFrameId));
    cdp.on('Page.frameNavigated', ({ frame }) => this.#addresses.set(frame.id, frame.url));
    cdp.on('Page.navigatedWithinDocument', ({ frameId, url }) => this.#addresses.set(frameId, url));
    cdp.on('Page.frameDetached', ({ frameId, reason }) => {
      if (reason === 'swap') return; // it goes on in another process
      this.#parents.delete(frameId);
      this.#addresses.delete(frameId);
    });
    cdp.on('Runtime.executionContextCreated', ({ context }, session) => {
      if (!context.auxData?.isDefault) return;
      const made = {
        session,
        id: context.id,
        frame: context.auxData.frameId,
        origin: context.origin,
        goneListeners: new Set<() => void>(),
      };
      this.#contexts.set(`${session}:${context.id}`, made);
      onContext(made);
    });
    cdp.on('Runtime.executionContextDestroyed', ({ executionContextId }, session) => this.#end(`${session}:${executionContextId}`));
    cdp.on('Runtime.executionContextsCleared', (_, session) => this.endSession(session));
    cdp.on('Target.detachedFromTarget', ({ sessionId }) => this.endSession(sessionId));
  }

  context(session: string, id: number): FrameContext | undefined {
    return this.#contexts.get(`${session}:${id}`);
  }
  parent(frame: string): string | undefined {
    return this.#parents.get(frame);
  }
  /** The main frame of its window. */
  top(frame: string): string {
    for (let parent = this.#parents.get(frame); parent; parent = this.#parents.get(frame)) frame = parent;
    return frame;
  }
  /** undefined before its first document. */
  address(frame: string): string | undefined {
    return this.#addresses.get(frame);
  }

  endSession(session: string): void {
    for (const key of [...this.#contexts.keys()]) if (key.startsWith(`${session}:`)) this.#end(key);
  }
  #end(key: string): void {
    const context = this.#contexts.get(key);
    this.#contexts.delete(key);
    for (const listener of context?.goneListeners ?? []) listener();
  }
}
