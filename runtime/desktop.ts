/**
 * What the shell asks of the desktop: windows that show pages, menus, dialogs, commands of pages, and system services.
 * The shell's code knows only these types, so its tests run on a desktop of their own (`runtime/testing/fake-desktop.ts`).
 */
import type { FileChooserOptions, MenuItem, MessageBoxOptions } from './dialog-options.ts';
import type { PageServices } from './page-services.ts';
import type { Secrets } from './secrets.ts';

export interface Desktop {
  /** What pages may call and load. Called once, before the first window is opened. */
  serve(services: PageServices): void;
  /** Answers once the window exists and its page begins to load. */
  openWindow(options: PageWindowOptions): Promise<PageWindow>;
  /** In the order of opening. */
  readonly windows: readonly PageWindow[];
  readonly focusedWindow: PageWindow | undefined;
  /** The answer is the index of the pressed button; `cancelId` when the box was dismissed. Without a parent it is app-wide. */
  showMessageBox(options: MessageBoxOptions, parent?: PageWindow): Promise<number>;
  /** Chosen paths; empty when cancelled. */
  showOpenDialog(options: FileChooserOptions, parent?: PageWindow): Promise<string[]>;
  /** Asks before a file is replaced. */
  showSaveDialog(options: FileChooserOptions, parent?: PageWindow): Promise<string | undefined>;
  /** Work area of the display that best matches the rectangle, or of the primary one. */
  workArea(near?: Rectangle): Promise<Rectangle>;
  /** Opens an address or a document with the system's default program; an error text, empty when it worked. */
  openExternal(addressOrPath: string): Promise<string>;
  showItemInFolder(path: string): Promise<void>;
  addRecentDocument(path: string): void;
  readonly secrets: Secrets;
  readonly spelling: SpellChecker;
  /** The user's language, such as "en-GB". */
  readonly locale: string;
  /** The user asked to quit: the role "quit", or the system ends the program. Nothing else happens by itself. */
  onQuitRequest(listener: () => void): void;
  /** The browser is gone, by `quit` or by a failure; no window is left. */
  onEnd(listener: () => void): void;
  /** Ends the browser and all its windows, without asking them. */
  quit(): Promise<void>;
}

export interface Rectangle {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

/** Width and height are those of the content, menu bar included. Without a place the window is centred. */
export interface PageWindowOptions extends Partial<Rectangle> {
  /** Path and query of the page on the application's origin, such as "/webapp/landing". */
  readonly page: string;
  /** Only the shell sets titles; what the page does to its own is ignored. */
  readonly title: string;
  /** Without menu bar, for the start-up picture. */
  readonly isPlain?: boolean;
  /** Answering false keeps the window open. */
  readonly willClose?: () => boolean | Promise<boolean>;
}

export interface PageWindow {
  readonly id: number;
  readonly title: string;
  setTitle(title: string): void;
  /** Path and query that the page shows now. */
  readonly page: string;
  readonly isOpen: boolean;
  readonly isFocused: boolean;
  readonly areDevToolsOpen: boolean;
  /** The page's process is gone, or has not answered for some seconds. */
  readonly isHanging: boolean;
  load(page: string): Promise<void>;
  /** Also brings a minimised window back; a maximised one stays so. */
  focus(): void;
  /** Neither maximised nor minimised. */
  normalBounds(): Promise<Rectangle>;
  setBounds(bounds: Rectangle): Promise<void>;
  /** As if the user had pressed its close button. */
  close(): void;
  /** Without asking anybody. */
  destroy(): void;
  /** An event for the page's `ShellBridge`. */
  send(channel: string, ...args: readonly unknown[]): void;
  setMenu(menu: readonly MenuItem[]): void;
  /** Ends when the menu is closed. Without a place it opens where the user last asked for a context menu. */
  popUpMenu(menu: readonly MenuItem[], at?: { readonly x: number; readonly y: number }): Promise<void>;
  /** The page gets no keys and no mouse; the menu stays as it is. */
  setInputBlocked(isBlocked: boolean): void;
  openDevTools(at?: { readonly x: number; readonly y: number }): void;
  replaceMisspelling(word: string): void;
  /** Figures of the page's process, in bytes. */
  memoryInfo(): Promise<Readonly<Record<string, number>>>;
  takeHeapSnapshot(file: string): Promise<void>;
  readonly find: FindInPage;
  /** A small page of its own over the top end corner of the content; hidden at first. */
  addChildView(options: ChildViewOptions): ChildView;
  /** Answers the function that ends the subscription. */
  on<Name extends keyof PageWindowEvents>(name: Name, listener: (...args: PageWindowEvents[Name]) => void): () => void;
}

export interface PageWindowEvents {
  focus: [];
  blur: [];
  closed: [];
  /** The page's scripts have run. */
  loaded: [];
  loadFailed: [error: Error];
  contextMenu: [request: ContextMenuInfo];
  /** The page's process is gone. */
  crashed: [reason: string, exitCode: number];
  unresponsive: [];
  responsive: [];
  console: [level: 'error' | 'warn' | 'info' | 'debug', text: string];
}

export interface ContextMenuInfo {
  readonly x: number;
  readonly y: number;
  readonly misspelledWord: string;
  readonly dictionarySuggestions: readonly string[];
  readonly editFlags: { readonly canCut: boolean; readonly canCopy: boolean; readonly canPaste: boolean };
}

export interface ChildViewOptions {
  /** Such as "app://find-view/find-view.html". */
  readonly address: string;
  readonly width: number;
  readonly height: number;
  /** Kept from the top and end edges of the content. */
  readonly margin: number;
  readonly onEvent: (channel: string, ...args: any[]) => void;
}
export interface ChildView {
  readonly isShown: boolean;
  /** Shows it and gives it the focus. */
  show(): void;
  /** Gives the focus back to the window's page. */
  hide(): void;
  send(channel: string, ...args: readonly unknown[]): void;
}

export interface FindInPage {
  /** Answers the number of the active match, from 1, and of all. */
  find(text: string): Promise<FindResult>;
  step(direction: 1 | -1): Promise<FindResult>;
  stop(options?: { readonly keepSelection?: boolean }): Promise<void>;
}
export interface FindResult {
  readonly active: number;
  readonly count: number;
}

export interface SpellChecker {
  isEnabled: boolean;
  readonly availableLanguages: readonly string[];
  languages: readonly string[];
  words(): Promise<string[]>;
  /** Answers whether it is in the dictionary now. */
  addWord(word: string): Promise<boolean>;
  /** Answers whether it was there. */
  removeWord(word: string): Promise<boolean>;
  suggest(word: string): Promise<string[]>;
}
