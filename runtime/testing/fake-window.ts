/** A window in memory: what the shell did to it is in its fields; what a user or its page does are methods. */
import type { ChildView, ChildViewOptions, FindInPage, PageWindow, PageWindowEvents, PageWindowOptions, Rectangle } from '../desktop.ts';
import type { MenuItem } from '../dialog-options.ts';
import type { PageSender } from '../page-services.ts';
import type { FakeDesktop } from './fake-desktop.ts';

/**
 * A Set for each event name: the same function registered twice for one event is called once.
 */
type Listeners = { [Name in keyof PageWindowEvents]?: Set<(...args: PageWindowEvents[Name]) => void> };

export class FakeWindow implements PageWindow {
  title: string;
  page: string;
  bounds: Rectangle;
  isOpen = true;
  areDevToolsOpen = false;
  isHanging = false;
  isInputBlocked = false;
  menu: readonly MenuItem[] = [];
  contextMenu: readonly MenuItem[] | undefined;
  readonly options: PageWindowOptions;
  readonly id: number;
  /** Events for the page, each as [channel, ...arguments]. */
  readonly sent: unknown[][] = [];
  readonly childViews: (ChildView & { readonly options: ChildViewOptions; readonly sent: unknown[][] })[] = [];
  /** Searches and their ends; `matches` is what each search finds. */
  readonly searches: unknown[][] = [];
  matches = 0;
  readonly replacements: string[] = [];
  readonly #desktop: FakeDesktop;
  readonly #listeners: Listeners = {};
  readonly #gone: (() => void)[] = [];
  /**
   * The current match counted from 1; 0 means that there is none.
   */
  #active = 0;

  constructor(desktop: FakeDesktop, id: number, options: PageWindowOptions) {
    const { title, page, x = 0, y = 0, width = 800, height = 600 } = options;
    this.#desktop = desktop;
    this.id = id;
    this.options = options;
    this.title = title;
    this.page = page;
    this.bounds = { x, y, width, height };
  }

  /** The page calls a command. */
  async call(command: string, ...args: unknown[]): Promise<any> {
    // Services are looked up at each call, not when the window is made, so a desktop may get them
    // later. `Object.hasOwn` keeps inherited names such as `toString` from passing as commands. As
    // the method is async, an unknown command rejects the promise rather than throwing at the
    // caller.
    const commands = this.#desktop.services?.commands ?? {};
    if (!Object.hasOwn(commands, command)) throw new Error(`No command ${command}`);
    return commands[command]!(this.sender, ...args);
  }
  /** The page sends an event. */
  sendToShell(channel: string, ...args: unknown[]): void {
    this.#desktop.services?.onEvent?.(this.sender, channel, ...args);
  }
  /**
   * One object for the window's whole life, so commands and events get the same sender even after
   * another page was loaded.
   */
  readonly sender: PageSender = {
    window: this,
    send: (channel, ...args) => this.send(channel, ...args),
    // A listener runs once, at the next `load` or `destroy`, whichever comes first.
    onGone: (listener) => void this.#gone.push(listener),
  };

  /** The user chooses an item of the menu bar by its visible texts, such as `choose('File', 'Save')`. */
  choose(...labels: string[]): void {
    // `pick` throws for a missing or greyed item; an item without `click` does nothing.
    pick(this.menu, labels).click?.();
  }
  chooseInContextMenu(...labels: string[]): void {
    pick(this.contextMenu ?? [], labels).click?.();
  }
  emit<Name extends keyof PageWindowEvents>(name: Name, ...args: PageWindowEvents[Name]): void {
    // Goes through a copy, so a listener may remove itself or add others without changing who is
    // called this time.
    for (const listener of [...(this.#listeners[name] ?? [])]) listener(...args);
  }

  get isFocused(): boolean {
    return this.#desktop.focusedWindow === this;
  }
  setTitle(title: string): void {
    this.title = title;
  }
  async load(page: string): Promise<void> {
    this.page = page;
    // `splice(0)` empties the list before the first listener runs, so none runs twice, and one
    // added meanwhile waits for the next page or the end of the window.
    for (const listener of this.#gone.splice(0)) listener();
  }
  focus(): void {
    const previous = this.#desktop.focusedWindow;
    if (previous === this || !this.isOpen) return;
    // The focus moves before either event is sent, so a `blur` listener of the previous window
    // already finds this one focused.
    this.#desktop.focusedWindow = this;
    previous?.emit('blur');
    this.emit('focus');
  }
  async normalBounds(): Promise<Rectangle> {
    return this.bounds;
  }
  async setBounds(bounds: Rectangle): Promise<void> {
    this.bounds = bounds;
  }
  close(): void {
    // Only `false` keeps the window open; `undefined`, also from a missing `willClose`, lets it
    // close. The promise puts `destroy` off even when there is nothing to ask, so a test has to
    // await something before it finds the window closed.
    void Promise.resolve(this.options.willClose?.()).then((may) => {
      if (may !== false) this.destroy();
    });
  }
  destroy(): void {
    // Makes a second call do nothing, also one that comes from a listener below. By the time
    // listeners run, the window is closed, off the desktop's list and without focus.
    if (!this.isOpen) return;
    this.isOpen = false;
    this.#desktop.windows.splice(this.#desktop.windows.indexOf(this), 1);
    if (this.isFocused) this.#desktop.focusedWindow = undefined;
    for (const listener of this.#gone.splice(0)) listener();
    this.emit('closed');
  }
  send(channel: string, ...args: readonly unknown[]): void {
    this.sent.push([channel, ...args]);
  }
  setMenu(menu: readonly MenuItem[]): void {
    this.menu = menu;
  }
  async popUpMenu(menu: readonly MenuItem[]): Promise<void> {
    this.contextMenu = menu;
  }
  setInputBlocked(isBlocked: boolean): void {
    this.isInputBlocked = isBlocked;
  }
  openDevTools(): void {
    this.areDevToolsOpen = true;
  }
  replaceMisspelling(word: string): void {
    this.replacements.push(word);
  }
  async memoryInfo() {
    return {};
  }
  async takeHeapSnapshot(): Promise<void> {}
  addChildView(options: ChildViewOptions): ChildView {
    const sent: unknown[][] = [];
    // `show` and `hide` change this very object, which is both returned and kept in `childViews`,
    // so a test sees there what the shell did.
    const view = {
      options,
      sent,
      isShown: false,
      show: () => void (view.isShown = true),
      hide: () => void (view.isShown = false),
      send: (channel: string, ...args: readonly unknown[]) => void sent.push([channel, ...args]),
    };
    this.childViews.push(view);
    return view;
  }
  readonly find: FindInPage = {
    find: async (text) => {
      this.searches.push(['find', text]);
      // A new search starts at its first match: with `matches` 3 it answers 1 of 3, with 0 it
      // answers 0 of 0.
      this.#active = Math.min(1, this.matches);
      return { active: this.#active, count: this.matches };
    },
    step: async (direction) => {
      this.searches.push(['step', direction]);
      // Steps round in a circle. With 3 matches, direction 1 from the third gives (3 - 1 + 1 + 3)
      // % 3 + 1 = 1, and direction -1 from the first gives (1 - 1 - 1 + 3) % 3 + 1 = 3. Adding
      // `matches` keeps the remainder from being negative; without matches the step is left out,
      // as `% 0` would give NaN.
      if (this.matches) this.#active = ((this.#active - 1 + direction + this.matches) % this.matches) + 1;
      return { active: this.#active, count: this.matches };
    },
    stop: async (options) => void this.searches.push(['stop', !!options?.keepSelection]),
  };
  on<Name extends keyof PageWindowEvents>(name: Name, listener: (...args: PageWindowEvents[Name]) => void): () => void {
    const listeners = ((this.#listeners as Record<Name, Set<typeof listener>>)[name] ??= new Set());
    listeners.add(listener);
    return () => listeners.delete(listener);
  }
}

/**
 * Goes down one menu level for each label and returns the item of the last one.
 */
function pick(menu: readonly MenuItem[], [label, ...rest]: string[]): MenuItem {
  // A hidden item counts as absent; of two visible items with the same label, the first is taken.
  const item = menu.find((candidate) => candidate.label === label && candidate.visible !== false);
  if (!item) throw new Error(`The menu has no item "${label}", but ${menu.map((candidate) => candidate.label ?? '-').join(', ')}`);
  // Comes before the check for greyed items, so that check concerns the last label only. An item
  // without a submenu fails in the next round, with an empty list in the message.
  if (rest.length) return pick(item.submenu ?? [], rest);
  if (item.enabled === false) throw new Error(`The item "${label}" is greyed out`);
  return item;
}
