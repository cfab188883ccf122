/** Who answers the frames of a window: its own page, the application's page, and the child views. */
import type { AppWindow, PageContextMenu } from './app-window.ts';
import { listFolder, resolveTyped } from './folder-listing.ts';
import type { FrameContext, Frames } from './frames.ts';
import { originOf } from './origins.ts';
import type { Receiver } from './page-channel.ts';
import type { PageSender, PageServices } from './page-services.ts';
import type { Pipe } from './pipe.ts';
import type { Spelling } from './spelling.ts';

interface Surroundings {
  readonly cdp: Pipe;
  readonly frames: Frames;
  readonly spelling: Spelling;
  readonly windowOf: (frame: string) => AppWindow | undefined;
  readonly services: () => PageServices | undefined;
  /** Something in the window was pressed, or got or lost the focus. */
  readonly checkFocus: (window: AppWindow, isPress: boolean) => void;
}

const HOST = originOf('window');
const PAGE = originOf('renderer');
const refuse = () => {
  throw new Error('Invalid sender');
};

/** Only a frame that this window's own page made counts; the same address inside any other page is refused. */
export function receivers(all: Surroundings) {
  // The same context gets the same sender object each time, so a command can compare senders or
  // keep data by them. The weak map lets an entry go together with its context.
  const senders = new WeakMap<FrameContext, PageSender>();
  const senderOf = (window: AppWindow, context: FrameContext): PageSender => {
    const known = senders.get(context) ?? {
      window,
      send: (channel: string, ...args: readonly unknown[]) => window.sendTo(context, channel, args),
      onGone: (listener: () => void) => void context.goneListeners.add(listener),
    };
    senders.set(context, known);
    return known;
  };

  /** What every frame may tell: where keys, clicks and the focus go. */
  const input = (window: AppWindow, channel: string, [value]: unknown[]): boolean => {
    // The result tells the caller whether the event is used up. Any channel that begins with "$"
    // is, even an unknown one: "$other" gives true and goes no further, while "save" gives false
    // and is left to the caller.
    if (channel === '$focus') all.checkFocus(window, value === true);
    else if (channel === '$key') window.pressKeys(String(value));
    else if (channel === '$menuBar') window.focusMenuBar(value as string | undefined);
    else if (channel === '$menuKey') window.pressInMenu(String(value));
    else return channel.startsWith('$');
    return true;
  };

  const host = (window: AppWindow): Receiver => ({
    call(_, name, args) {
      // Arguments come from a page, so they are made text first. A missing one stays undefined
      // despite the "!" below.
      const [first, second] = args.map(String);
      if (name === 'listFolder') return listFolder(first!);
      if (name === 'resolveTyped') return resolveTyped(first!, second!);
      return refuse();
    },
    // Names without a branch here go to `input`, whose result is ignored: an event that it does
    // not know either is dropped.
    event(_, channel, args) {
      if (channel === 'ready') window.hostIsReady();
      else if (channel === 'menu') window.chooseInMenuBar(Number(args[0]));
      else if (channel === 'menuUse') window.setMenuInUse(!!args[0]);
      else if (channel === 'size')
        window.place.setBounds({ width: Number(args[0]), height: Number(args[1]) }).catch(() => {}); // it was closed
      else input(window, channel, args);
    },
  });

  const page = (window: AppWindow): Receiver => ({
    call(context, name, args) {
      // Services are asked for at each call, because they may not be there yet. Until then both
      // tables are empty and the call fails with "No command".
      const { commands = {}, lent = {} } = all.services() ?? {};
      // Commands come before lent functions of the same name, and only they learn who is calling.
      // `Object.hasOwn` keeps inherited names such as "constructor" from being called.
      if (Object.hasOwn(commands, name)) return commands[name]!(senderOf(window, context), ...args);
      if (Object.hasOwn(lent, name)) return lent[name]!(...args);
      throw new Error(`No command ${name}`);
    },
    // No context is passed here, so no sender can be made: commands cannot be reached this way,
    // only lent functions.
    callSync(name, args) {
      const { lent = {} } = all.services() ?? {};
      if (Object.hasOwn(lent, name)) return lent[name]!(...args);
      throw new Error(`No lent function ${name}`);
    },
    // The shell's own "$" channels are taken out first; what is left goes to the application with
    // its sender.
    event(context, channel, args) {
      if (channel === '$loaded') window.emit('loaded');
      else if (channel === '$contextMenu') void window.askForContextMenu(args[0] as PageContextMenu, all.spelling);
      else if (channel === '$files') void tellPaths(all.cdp, context, Number(args[0]), Number(args[1]));
      else if (!input(window, channel, args)) all.services()?.onEvent?.(senderOf(window, context), channel, ...args);
    },
  });

  const view = (window: AppWindow, origin: string): Receiver => ({
    call: refuse,
    event(_, channel, args) {
      if (channel === '$loaded') window.views.get(origin)!.loaded.resolve();
      else if (!input(window, channel, args)) window.views.get(origin)?.onEvent(channel, ...args);
    },
  });

  // Without a result the frame has no receiver. A frame without a parent must show the window's
  // own page; one with a parent is looked up by that parent, and its origin then decides between
  // the application's page and a child view.
  return (frame: string, origin: string): Receiver | undefined => {
    const parent = all.frames.parent(frame);
    const window = all.windowOf(parent ?? frame);
    if (!window) return undefined;
    if (!parent) return origin === HOST ? host(window) : undefined;
    if (origin === PAGE) return page(window);
    return window.views.has(origin) ? view(window, origin) : undefined;
  };
}

/** Answers the page's question for the paths of dropped or picked files, which only the browser knows. */
async function tellPaths(cdp: Pipe, { id, session }: FrameContext, held: number, count: number): Promise<void> {
  // `held` and `count` went through `Number` before, so no text of the page can become part of the
  // expression.
  const evaluate = (expression: string) => cdp.send('Runtime.evaluate', { expression, contextId: id }, session);
  // The paths keep the order of the files. If one question fails, the whole list becomes empty,
  // not just one entry.
  const paths = await Promise.all(
    Array.from({ length: count }, async (_, i) => {
      // The answer is a handle to the file object, not a copy of it: `DOM.getFileInfo` needs that
      // handle.
      const { result } = await evaluate(`__heldFiles.get(${held}).files[${i}]`);
      return (await cdp.send('DOM.getFileInfo', { objectId: result.objectId! }, session)).path;
    }),
  ).catch(() => []);
  // This also runs after a failure, with an empty list. `JSON.stringify` makes a literal of the
  // paths, so backslashes and quotes in them survive.
  await evaluate(`__heldFiles.get(${held}).release(${JSON.stringify(paths)})`).catch(() => {}); // the page was left
}
