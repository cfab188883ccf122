/**
 * Commands and events between the shell and the pages of its windows. Only three kinds of frames are heard: a window's own page,
 * the application's page inside it, and the child views over that; every other frame, whatever its address, is refused.
 */
import { forgetBytes, keepBytes, pack, takeBytes, unpack } from './bytes.ts';
import type { FrameContext, Frames } from './frames.ts';
import type { AppResponse } from './page-services.ts';
import type { Pipe } from './pipe.ts';

/** Whoever answers the calls of one frame. */
export interface Receiver {
  call(context: FrameContext, name: string, args: unknown[]): unknown;
  callSync?(name: string, args: unknown[]): unknown;
  event(context: FrameContext, channel: string, args: unknown[]): void;
}
type FindReceiver = (frame: string, origin: string) => Receiver | undefined;
interface ChannelRequest {
  readonly path: string;
  readonly method: string;
  readonly origin: string | undefined;
  readonly body: Buffer;
  readonly frame: string;
}

const errorText = (error: any) =>
  JSON.stringify({ message: String(error?.message ?? error), name: error?.name ?? 'Error', code: error?.code });

export class PageChannel {
  readonly #cdp: Pipe;
  readonly #receiverOf: FindReceiver;

  constructor(cdp: Pipe, frames: Frames, receiverOf: FindReceiver) {
    this.#cdp = cdp;
    this.#receiverOf = receiverOf;
    cdp.on('Runtime.bindingCalled', ({ name, executionContextId, payload }, session) => {
      const context = frames.context(session, executionContextId);
      if (context && name === '__shell') void this.#receive(context, payload);
    });
  }

  send(context: FrameContext, channel: string, args: readonly unknown[]): void {
    this.#run(context, `__fromShell.receive(${JSON.stringify(channel)},${JSON.stringify(pack(args, context.frame))})`);
  }

  async #receive(context: FrameContext, payload: string): Promise<void> {
    const receiver = this.#receiverOf(context.frame, context.origin);
    const space = payload.indexOf(' ');
    const id = payload.slice(0, space);
    const answer = (isGood: boolean, text: string) =>
      this.#run(context, `globalThis.__fromShell?.settle(${Number(id)},${isGood},${JSON.stringify(text)})`);
    try {
      if (!receiver) throw new Error('Invalid sender');
      const [name, ...args] = unpack(payload.slice(space), context.frame);
      if (id === '0') receiver.event(context, name, args);
      else answer(true, pack([(await receiver.call(context, name, args)) ?? null], context.frame));
    } catch (error) {
      if (id !== '0') answer(false, errorText(error));
      else if (receiver) console.error(error);
    }
  }

  /** Answers the channel's own requests; undefined for all others. */
  async serve({ path, method, origin, body, frame }: ChannelRequest): Promise<AppResponse | undefined> {
    if (!path.startsWith('/__')) return undefined;
    if (method === 'POST') {
      // the browser writes this header; a sandboxed or foreign frame cannot pose as another origin
      const receiver = origin && this.#receiverOf(frame, origin);
      if (!receiver) return { status: 403 };
      if (path === '/__sync') {
        try {
          const [name, ...args] = unpack(body.toString(), frame);
          if (!receiver.callSync) throw new Error('Invalid sender');
          return { body: pack([(await receiver.callSync(name, args)) ?? null], frame, Infinity) };
        } catch (error) {
          return { status: 500, body: errorText(error) };
        }
      }
      keepBytes(path.slice('/__bytes/'.length), body, frame);
      return {};
    }
    const bytes = takeBytes(path.slice('/__bytes/'.length), frame);
    return bytes ? { body: bytes, headers: { 'Cache-Control': 'no-store' } } : { status: 404 };
  }

  /** Call for every new context. */
  watch(context: FrameContext): void {
    context.goneListeners.add(() => forgetBytes(context.frame));
  }

  #run(context: FrameContext, expression: string): void {
    this.#cdp.call('Runtime.evaluate', { expression, contextId: context.id }, context.session, () => {});
  }
}
