/**
 * What the shell asks of the desktop: windows that show pages, menus, dialogs, commands of pages, and system services.
 * The shell's code knows only these types, so its tests run on a desktop of their own (`runtime/testing/fake-desktop.ts`).
 */
export interface Desktop {
  /** Answers once the window exists and its page begins to load. */
  openWindow(options: PageWindowOptions): Promise<PageWindow>;
  /** In the order of opening. */
  readonly windows: readonly PageWindow[];
  readonly focusedWindow: PageWindow | undefined;
  /** The answer is the index of the pressed button; `cancelId` when the box was dismissed. Without a parent it is app-wide. */
  showMessageBox(options: MessageBoxOptions, parent?: PageWindow): Promise<number>;
  /** Chosen paths; empty when cancelled. */
  showOpenDialog(options: FileDialogOptions & { readonly properties: readonly OpenProperty[] }, parent?: PageWindow): Promise<string[]>;
  /** Asks before a file is replaced. */
  showSaveDialog(options: FileDialogOptions, parent?: PageWindow): Promise<string | undefined>;
  /** Work area of the display that best matches the rectangle, or of the primary one. */
  workArea(near?: Rectangle): Promise<Rectangle>;
  /** Opens an address or a document with the system's default program; an error text, empty when it worked. */
  openExternal(addressOrPath: string): Promise<string>;
  showItemInFolder(path: string): Promise<void>;
  addRecentDocument(path: string): void;
  readonly secrets: { encrypt(text: string): Promise<Uint8Array>; decrypt(bytes: Uint8Array): Promise<string> };
  readonly spelling: SpellChecker;
  /** Ends the browser and all its windows, without asking them. */
  quit(): Promise<void>;
}

export interface Rectangle {
  readonly x: number;
  readonly y: number;
  readonly width: number;
  readonly height: number;
}

export interface PageWindowOptions extends Partial<Rectangle> {
  /** Path and query of the page on the application's origin, such as "/webapp/landing". */
  readonly page: string;
  /** Only the shell sets titles; what the page does to its own is ignored. */
  readonly title: string;
  readonly canFindInPage?: boolean;
  readonly isResizable?: boolean;
  /** Without menu bar and window buttons of ours, for the start-up picture. */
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
  load(page: string): Promise<void>;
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
  /** Ends when the menu is closed. */
  popUpMenu(menu: readonly MenuItem[], at?: { readonly x: number; readonly y: number }): Promise<void>;
  /** Greyed-out windows take no keys and no mouse. */
  setInputBlocked(isBlocked: boolean): void;
  openDevTools(at?: { readonly x: number; readonly y: number }): void;
  replaceMisspelling(word: string): void;
  readonly find: FindInPage;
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

/** Items are drawn by the window itself; roles are carried out in the focused page. */
export interface MenuItem {
  readonly id?: string;
  readonly label?: string;
  readonly type?: 'normal' | 'separator' | 'submenu' | 'checkbox' | 'radio';
  readonly role?: string;
  /** Such as "CommandOrControl+S". */
  readonly accelerator?: string;
  readonly enabled?: boolean;
  readonly visible?: boolean;
  readonly checked?: boolean;
  readonly toolTip?: string;
  readonly submenu?: readonly MenuItem[];
  readonly click?: () => void;
}

export interface MessageBoxOptions {
  readonly type: 'info' | 'warning' | 'error' | 'question';
  readonly title: string;
  readonly message: string;
  readonly detail?: string;
  readonly buttons: readonly string[];
  readonly defaultId?: number;
  readonly cancelId?: number;
}

export type OpenProperty = 'openFile' | 'openDirectory' | 'multiSelections';
export interface FileDialogOptions {
  readonly title?: string;
  /** Folder, or folder and suggested name. */
  readonly defaultPath?: string;
  /** Without dots; "*" for all. */
  readonly filters?: readonly { readonly name: string; readonly extensions: readonly string[] }[];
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
  removeWord(word: string): Promise<boolean>;
  suggest(word: string): Promise<string[]>;
}

/** The page whose frame sent a command or an event. The browser names its origin; the page cannot. */
export interface PageSender {
  readonly origin: string;
  readonly window: PageWindow | undefined;
  /** To this frame alone. */
  send(channel: string, ...args: readonly unknown[]): void;
  onGone(listener: () => void): void;
}
export type PageCommands = Readonly<Record<string, (sender: PageSender, ...args: any[]) => unknown>>;
