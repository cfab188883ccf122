/** A window of the browser. Its own page draws menu bar and dialogs, and holds the application's page in a frame. */
import type {
  ContextMenuInfo,
  ChildView,
  ChildViewOptions,
  PageWindow,
  PageWindowEvents,
  PageWindowOptions,
  Rectangle,
} from './desktop.ts';
import { DevTools } from './dev-tools.ts';
import type { MenuItem } from './dialog-options.ts';
import { drawMenu } from './drawn-menu.ts';
import { FindText } from './find-text.ts';
import type { FrameContext, Frames } from './frames.ts';
import { originOf, toPageAddresses } from './origins.ts';
import { takeHeapSnapshot } from './heap-snapshot.ts';
import type { PageChannel } from './page-channel.ts';
import type { Pipe } from './pipe.ts';
import type { Spelling } from './spelling.ts';
import type { Target } from './targets.ts';
import { WindowPlace } from './window-place.ts';

/** What the windows of one desktop share. */
export interface WindowOwner {
  readonly cdp: Pipe;
  readonly frames: Frames;
  readonly channel: PageChannel;
  focusedWindow: AppWindow | undefined;
  runRole(window: AppWindow, role: string): void;
}
/** Without a page the window shows a dialog and nothing else. */
export type AppWindowOptions = Omit<PageWindowOptions, 'page'> & { readonly page?: string };
/** What `page/input-hooks.ts` tells; `word` is empty outside texts that can be edited. */
export interface PageContextMenu extends Pick<ContextMenuInfo, 'x' | 'y' | 'editFlags'> {
  readonly word: string;
}
interface View extends ChildViewOptions {
  context?: FrameContext;
  /** It listens from then on. */
  readonly loaded: PromiseWithResolvers<void>;
}
type Listeners = { [Name in keyof PageWindowEvents]?: Set<(...args: PageWindowEvents[Name]) => void> };

const PAGE = originOf('renderer');

export class AppWindow implements PageWindow {
  readonly id: number;
  readonly target: Target;
  readonly options: AppWindowOptions;
  readonly find: FindText;
  readonly place: WindowPlace;
  /** By origin. */
  readonly views = new Map<string, View>();
  title: string;
  isOpen = true;
  isHanging = false;
  /** Where the shell itself sends the page's frame. */
  expectedAddress: string;
  /** The application's page, once its scripts may run. */
  pageContext: FrameContext | undefined;
  readonly #owner: WindowOwner;
  readonly #devTools: DevTools;
  readonly #listeners: Listeners = {};
  #host = Promise.withResolvers<void>();
  #isReady = false;
  readonly #kept = new Map<string, readonly unknown[]>();
  #gone = Promise.withResolvers<never>();
  #menu = drawMenu([]);
  /** Where the user last asked for a context menu. */
  #contextPoint = { x: 0, y: 0 };
  #isClosing = false;
  #question: Promise<unknown> | undefined;

  constructor(owner: WindowOwner, id: number, target: Target, options: AppWindowOptions) {
    this.#owner = owner;
    this.id = id;
    this.target = target;
    this.options = options;
    this.title = options.title;
    this.expectedAddress = PAGE + (options.page ?? '');
    this.find = new FindText(owner.cdp, () => this.pageContext);
    this.place = new WindowPlace(owner.cdp, target);
    this.#devTools = new DevTools(owner.cdp, target);
    this.#gone.promise.catch(() => {});
  }

  get page(): string {
    const address = this.pageContext && this.#owner.frames.address(this.pageContext.frame);
    return address?.startsWith(PAGE) ? address.slice(PAGE.length) : this.expectedAddress.slice(PAGE.length);
  }
  get isFocused(): boolean {
    return this.#owner.focusedWindow === this;
  }
  get areDevToolsOpen(): boolean {
    return this.#devTools.isOpen;
  }
  /** Whether its page runs and is not busy. */
  answersWithin(milliseconds: number): Promise<boolean> {
    return new Promise((answer) => {
      const timer = setTimeout(answer, milliseconds, false);
      this.#owner.cdp.call('Runtime.evaluate', { expression: '0' }, this.target.session, (error) => {
        clearTimeout(timer);
        answer(!error);
      });
    });
  }

  /** Calls a function of the window's own page. Fails when the window closes or crashes first. */
  async host(name: string, ...args: readonly unknown[]): Promise<any> {
    await Promise.race([this.#host.promise, this.#gone.promise]);
    const { result, exceptionDetails } = await Promise.race([
      this.#owner.cdp.send(
        'Runtime.evaluate',
        {
          expression: `host.${name}(...JSON.parse(${JSON.stringify(JSON.stringify(args))}))`,
          awaitPromise: true,
          returnByValue: true,
          userGesture: true,
        },
        this.target.session,
      ),
      this.#gone.promise,
    ]);
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
    return result.value;
  }
  /** What the window's own page must know again after a crash. */
  #keep(name: string, ...args: readonly unknown[]): void {
    this.#kept.set(name, args);
    if (this.#isReady) this.#tell(name, ...args);
  }
  /** For changes that nobody waits for; a window that closes meanwhile needs none. */
  #tell(name: string, ...args: readonly unknown[]): Promise<void> {
    return this.host(name, ...args).catch((error) => this.isOpen && console.error(error));
  }
  hostIsReady(): void {
    this.#isReady = true;
    this.#host.resolve();
    for (const [name, args] of this.#kept) this.#tell(name, ...args);
  }
  /** The process of its pages is gone; a new one begins with the next load. */
  crash(reason: string, exitCode: number): void {
    this.#gone.reject(new Error('The page is gone.'));
    this.#gone = Promise.withResolvers();
    this.#gone.promise.catch(() => {});
    this.#host = Promise.withResolvers();
    this.#isReady = false;
    this.#owner.frames.endSession(this.target.session);
    this.pageContext = undefined;
    this.isHanging = true;
    this.emit('crashed', reason, exitCode);
  }

  setTitle(title: string): void {
    this.title = title;
    this.#keep('setTitle', title);
  }
  async load(page: string): Promise<void> {
    this.expectedAddress = PAGE + page;
    if (this.#isReady) return void (await this.host('load', this.expectedAddress));
    await this.#owner.cdp.send('Page.reload', undefined, this.target.session); // it had crashed
    await this.#host.promise;
  }
  focus(): void {
    void this.place.show();
    this.#owner.focusedWindow = this;
  }
  normalBounds(): Promise<Rectangle> {
    return this.place.normalBounds();
  }
  setBounds(bounds: Rectangle): Promise<void> {
    return this.place.setBounds(bounds);
  }

  close(): void {
    // a second press while the first question is open asks nothing new
    this.#question ??= Promise.resolve(this.options.willClose?.())
      .then((may) => may !== false && this.destroy())
      .catch(console.error)
      .finally(() => (this.#question = undefined));
  }
  destroy(): void {
    if (this.#isClosing) return;
    this.#isClosing = true;
    this.#owner.cdp.call('Target.closeTarget', { targetId: this.target.id }, undefined, () => {});
  }
  /** The browser asks whether the window may go: the user pressed its button, or it is being destroyed. */
  async onCloseRequest(): Promise<void> {
    const accept = this.#isClosing; // else refused at once, so that the browser's own question is never painted
    await this.#owner.cdp.send('Page.handleJavaScriptDialog', { accept }, this.target.session).catch(() => {});
    if (!accept) this.close();
  }
  ended(): void {
    this.isOpen = false;
    this.#gone.reject(new Error('The window is closed.'));
    this.emit('closed');
  }

  /** A frame of this window has a new document, whose scripts are about to run. */
  frameIsReady(context: FrameContext): void {
    const view = this.views.get(context.origin);
    if (view) view.context = context;
    else if (context.origin === PAGE) this.pageContext = context;
    else return;
    this.sendTo(context, '$keys', this.#keys());
  }
  send(channel: string, ...args: readonly unknown[]): void {
    if (this.pageContext) this.sendTo(this.pageContext, channel, args);
  }
  sendTo(context: FrameContext, channel: string, args: readonly unknown[]): void {
    this.#owner.channel.send(context, channel, args);
  }

  setMenu(menu: readonly MenuItem[]): void {
    this.#menu = drawMenu(menu);
    this.#keep('setMenu', this.#menu.items);
    this.#sendToFrames('$keys', ...this.#keys());
  }
  /** Every frame looks for the menu's keys itself, so that its page comes first. */
  #keys(): [string[], string[]] {
    return [Object.keys(this.#menu.keys), this.#menu.items.map(({ label }) => label.charAt(0).toLowerCase())];
  }
  pressKeys(keys: string): void {
    this.#run(this.#menu.actions[this.#menu.keys[keys] ?? -1]);
  }
  /** To its first menu, or to the one that begins with the letter. */
  focusMenuBar(letter?: string): void {
    if (this.options.isPlain) this.setMenuInUse(false);
    else this.#tell('focusMenuBar', letter);
  }
  pressInMenu(key: string): void {
    this.#tell('pressInMenu', key);
  }
  /** While it is, all keys belong to it. */
  setMenuInUse(isInUse: boolean): void {
    this.#sendToFrames('$menuUse', isInUse);
  }
  closeMenu(): void {
    if (this.#isReady) this.#tell('closeMenu');
  }
  #sendToFrames(channel: string, ...args: readonly unknown[]): void {
    for (const context of [this.pageContext, ...this.views.values().map((view) => view.context)]) {
      if (context) this.sendTo(context, channel, args);
    }
  }
  async popUpMenu(menu: readonly MenuItem[], at: { readonly x: number; readonly y: number } = this.#contextPoint): Promise<void> {
    const { actions, items } = drawMenu(menu);
    if (!items.length) return;
    const chosen = await this.host('popUpMenu', items, at).catch(() => -1); // the window closed first
    this.#run(actions[chosen]);
  }
  chooseInMenuBar(number: number): void {
    this.#run(this.#menu.actions[number]);
  }
  #run(item: MenuItem | undefined): void {
    if (item?.click) item.click();
    else if (item?.role) this.#owner.runRole(this, item.role.toLowerCase());
  }

  async askForContextMenu({ x, y, word, editFlags }: PageContextMenu, spelling: Spelling): Promise<void> {
    this.#contextPoint = { x, y };
    const isWrong = await spelling.isMisspelled(word);
    const dictionarySuggestions = isWrong ? await spelling.suggest(word) : [];
    this.emit('contextMenu', { x, y, misspelledWord: isWrong ? word : '', dictionarySuggestions, editFlags });
  }

  setInputBlocked(isBlocked: boolean): void {
    this.#keep('setInputBlocked', isBlocked);
  }
  openDevTools(at?: { readonly x: number; readonly y: number }): void {
    const place = at && this.host('pointInWindow', at);
    void Promise.resolve(place)
      .then((point) => this.#devTools.open(point))
      .catch((error) => this.isOpen && console.error(error));
  }
  replaceMisspelling(word: string): void {
    this.send('$replaceWord', word);
  }
  async memoryInfo(): Promise<Record<string, number>> {
    const { cdp } = this.#owner;
    await cdp.send('Performance.enable', {}, this.target.session);
    const { metrics } = await cdp.send('Performance.getMetrics', undefined, this.target.session);
    return Object.fromEntries(metrics.map(({ name, value }) => [name, value]));
  }
  takeHeapSnapshot(file: string): Promise<void> {
    return takeHeapSnapshot(this.#owner.cdp, this.target.session, file);
  }

  addChildView(options: ChildViewOptions): ChildView {
    const address = toPageAddresses(options.address);
    const { origin } = new URL(address);
    const view: View = { ...options, loaded: Promise.withResolvers() };
    this.views.set(origin, view);
    this.#keep(
      'setViews',
      [...this.views.values()].map((each) => ({ ...each, address: toPageAddresses(each.address) })),
    );
    let isShown = false;
    let shown = Promise.resolve();
    const show = (next: boolean) => {
      isShown = next;
      shown = this.#tell('showView', address, next);
    };
    return {
      get isShown() {
        return isShown;
      },
      show: () => show(true),
      hide: () => show(false),
      // a hidden page cannot take the focus
      send: (channel, ...args) =>
        void Promise.all([shown, view.loaded.promise]).then(() => view.context && this.sendTo(view.context, channel, args)),
    };
  }

  on<Name extends keyof PageWindowEvents>(name: Name, listener: (...args: PageWindowEvents[Name]) => void): () => void {
    const listeners = ((this.#listeners as Record<Name, Set<typeof listener>>)[name] ??= new Set());
    listeners.add(listener);
    return () => void listeners.delete(listener);
  }
  emit<Name extends keyof PageWindowEvents>(name: Name, ...args: PageWindowEvents[Name]): void {
    for (const listener of [...(this.#listeners[name] ?? [])]) listener(...args);
  }
}
