/**
 * A desktop in memory, for tests of the shell: windows are records, and boxes and choosers wait until the test answers them.
 * A page's calls are made with `window.call` and `window.sendToShell`, its events are in `window.sent`.
 */
import type { Desktop, PageWindow, PageWindowOptions, Rectangle, SpellChecker } from '../desktop.ts';
import { dismissedButton, type FileChooserOptions, type MessageBoxOptions } from '../dialog-options.ts';
import type { PageServices } from '../page-services.ts';
import { bestArea } from '../screens.ts';
import { FakeWindow } from './fake-window.ts';

/** A message box or a file chooser that is open. */
export interface OpenDialog {
  readonly kind: 'message' | 'open' | 'save';
  readonly options: Partial<MessageBoxOptions> & FileChooserOptions;
  readonly parent: PageWindow | undefined;
  /** Presses the button with this text; nothing dismisses the box. */
  press(button?: string): void;
  /** Chooses these paths; none cancels. */
  choose(...paths: string[]): void;
}

export class FakeDesktop implements Desktop {
  readonly windows: FakeWindow[] = [];
  /** Every dialog that was ever shown, in order. */
  readonly dialogs: OpenDialog[] = [];
  readonly openedOutside: string[] = [];
  readonly recentDocuments: string[] = [];
  /** Displays' work areas; the first is the primary one. */
  displays: Rectangle[] = [{ x: 0, y: 0, width: 1920, height: 1080 }];
  locale = 'en-US';
  focusedWindow: FakeWindow | undefined;
  services: PageServices | undefined;
  isRunning = true;
  readonly spelling: SpellChecker = fakeSpelling();
  readonly secrets = {
    encrypt: async (text: string) => Buffer.from(text).map((byte) => byte ^ 85),
    decrypt: async (bytes: Uint8Array) => Buffer.from(bytes.map((byte) => byte ^ 85)).toString(),
    renewKey: async () => {},
  };
  #waiting: ((dialog: OpenDialog) => void)[] = [];
  #unseen: OpenDialog[] = [];
  #lastId = 0;
  #quitListeners: (() => void)[] = [];
  #endListeners: (() => void)[] = [];

  serve(services: PageServices): void {
    this.services = services;
  }

  async openWindow(options: PageWindowOptions): Promise<FakeWindow> {
    const window = new FakeWindow(this, ++this.#lastId, options);
    this.windows.push(window);
    window.focus();
    return window;
  }

  /** The window whose page starts so. */
  window(page: string): FakeWindow {
    const found = this.windows.find((window) => window.page.startsWith(page));
    if (!found) throw new Error(`No window shows ${page}, but ${this.windows.map((window) => window.page).join(', ') || 'none is open'}`);
    return found;
  }

  /** The next dialog that this was not yet asked for; waits for it. */
  nextDialog(): Promise<OpenDialog> {
    const dialog = this.#unseen.shift();
    return dialog ? Promise.resolve(dialog) : new Promise((shown) => this.#waiting.push(shown));
  }

  showMessageBox(options: MessageBoxOptions, parent?: PageWindow): Promise<number> {
    return this.#show('message', options, parent, (answer) => {
      if (typeof answer !== 'string') return dismissedButton(options);
      const index = (options.buttons ?? ['OK']).indexOf(answer);
      if (index < 0) throw new Error(`The box "${options.message}" has no button "${answer}"`);
      return index;
    });
  }

  showOpenDialog(options: FileChooserOptions, parent?: PageWindow): Promise<string[]> {
    return this.#show('open', options, parent, (answer) => (Array.isArray(answer) ? answer : []));
  }

  showSaveDialog(options: FileChooserOptions, parent?: PageWindow): Promise<string | undefined> {
    return this.#show('save', options, parent, (answer) => (Array.isArray(answer) ? answer[0] : undefined));
  }

  async workArea(near?: Rectangle): Promise<Rectangle> {
    return bestArea(this.displays, near);
  }

  async openExternal(addressOrPath: string): Promise<string> {
    this.openedOutside.push(addressOrPath);
    return '';
  }
  async showItemInFolder(path: string): Promise<void> {
    this.openedOutside.push(path);
  }
  addRecentDocument(path: string): void {
    this.recentDocuments.push(path);
  }

  onQuitRequest(listener: () => void): void {
    this.#quitListeners.push(listener);
  }
  /** As the user does it. */
  requestQuit(): void {
    for (const listener of this.#quitListeners) listener();
  }
  onEnd(listener: () => void): void {
    this.#endListeners.push(listener);
  }
  async quit(): Promise<void> {
    if (!this.isRunning) return;
    this.isRunning = false;
    for (const window of [...this.windows]) window.destroy();
    for (const listener of this.#endListeners) listener();
  }

  #show<Answer>(
    kind: OpenDialog['kind'],
    options: OpenDialog['options'],
    parent: PageWindow | undefined,
    answerOf: (answer?: string | string[]) => Answer,
  ): Promise<Answer> {
    return new Promise((resolve) => {
      const dialog: OpenDialog = {
        kind,
        options,
        parent,
        press: (button) => resolve(answerOf(button)),
        choose: (...paths) => resolve(answerOf(paths)),
      };
      this.dialogs.push(dialog);
      const waiting = this.#waiting.shift();
      if (waiting) waiting(dialog);
      else this.#unseen.push(dialog);
      parent?.on('closed', () => resolve(answerOf()));
    });
  }
}

function fakeSpelling(): SpellChecker {
  const words = new Set<string>();
  return {
    isEnabled: true,
    availableLanguages: ['en-US', 'en-GB'],
    languages: ['en-US'],
    words: async () => [...words],
    addWord: async (word) => !!words.add(word),
    removeWord: async (word) => words.delete(word),
    suggest: async () => [],
  };
}
