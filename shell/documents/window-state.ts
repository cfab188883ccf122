/** What the shell knows of one window of a document: whether it may write, what it is reading or writing, and whether it hangs. */
import type { Rectangle } from '../../runtime/desktop.ts';
import type { RelayedEvent, ShellEvents } from '../ipc/events.ts';
import type { WindowType } from '../ipc/document-windows.ts';
import type { Logger } from '../logger.ts';
import type { WindowKind } from '../window-kinds.ts';
import { centredBounds } from '../window-placement.ts';
import { Window, type WindowOptions } from '../window.ts';
import { HangGuard } from './hang-guard.ts';
import type { WindowStateCollection } from './window-state-collection.ts';

const HANG = {
  message: 'This window is not responding. Do you want to keep waiting, or force close & reopen it?',
  buttons: ['Keep Waiting', 'Close & Reopen'],
  defaultId: 0,
  cancelId: 0,
};
const CRASH = {
  message: 'This window has stopped working and will be opened again. Changes of the last few seconds may be missing.',
  buttons: ['Close & Reopen'],
};

export type IOState = 'idle' | 'waiting' | 'running';

export class WindowState {
  readonly collection: WindowStateCollection;
  readonly type: WindowType;
  readonly kind: WindowKind;
  readonly logger: Logger;
  /** Sent to the page each time it reports that it has rendered. */
  readonly onRenderedEvent: RelayedEvent | undefined;

  /** undefined while closed. */
  window: Window | undefined;
  opened: Promise<void> | undefined;
  /** The page has changes that are not in the document's folder yet. */
  isDirty = false;
  isWriter = false;
  /** The page has asked for its role. Only from then on it hears that it has changed, and answers. */
  knowsRole = false;
  writeState: IOState = 'idle';
  /** Address at which a window that hung opens again. */
  restartUrl: string | undefined;
  /** Counts the pages that this window has shown: what an earlier one asked for is void. */
  pageNumber = 0;

  #isClosing = false;
  #isStopping = false;
  /** One window may read several times at once; the last end counts. */
  #runningReads = 0;
  #isWaitingToRead = false;
  #isAsking = false;
  readonly #hangGuard = new HangGuard(() => void this.askAboutHang());
  readonly #readGuard = new HangGuard(() => this.collection.onReadHang(this));

  constructor(collection: WindowStateCollection, type: WindowType, kind: WindowKind, onRenderedEvent?: RelayedEvent) {
    this.collection = collection;
    this.type = type;
    this.kind = kind;
    this.onRenderedEvent = onRenderedEvent;
    this.logger = collection.logger.wrap((own) => `${own} ${kind.debugName} window (${this.#flags}):`);
  }

  get readState(): IOState {
    return this.#runningReads ? 'running' : this.#isWaitingToRead ? 'waiting' : 'idle';
  }

  get isOpen(): boolean {
    return !!this.window?.win?.isOpen;
  }

  get #flags(): string {
    const letter = (state: IOState) => state[0]!.toUpperCase();
    const { isOpen, isDirty, isWriter, isClosing } = this;
    return `${isOpen ? 'o' : ''}${isDirty ? 'd' : ''}${isWriter ? 'w' : ''}${letter(this.readState)}${letter(this.writeState)}${isClosing ? 'c' : ''}`;
  }

  openWindow(options: Omit<WindowOptions, 'disabled'>, title: string, url: string): Promise<void> {
    this.window = new Window({ ...options, disabled: !this.isWriter });
    this.opened = this.#open(this.window, title, url);
    return this.opened;
  }

  async #open(window: Window, title: string, page: string): Promise<void> {
    await window.open({ ...(await this.getNewWindowMetrics()), title, page });
    this.updateInput();
  }

  getNewWindowMetrics(): Rectangle | Promise<Rectangle> {
    const { desktop, windowMetrics, landingRect } = this.collection;
    return windowMetrics.get(this.type) ?? centredBounds(desktop, landingRect, this.kind);
  }

  /** Tools and drawings come back where they were; main windows always open in the middle. */
  async storeWindowMetrics(): Promise<void> {
    if (this.kind.titleSuffix === null || !this.window?.win) return;
    this.collection.windowMetrics.set(this.type, await this.window.win.normalBounds());
  }

  send<Channel extends keyof ShellEvents>(channel: Channel, ...args: ShellEvents[Channel]): void {
    this.#openWindow.send(channel, ...args);
  }

  /** The event that the window was opened with. */
  sendRendered([channel, ...args]: RelayedEvent): void {
    this.#openWindow.send(channel, ...args);
  }

  setWriter(isWriter: boolean): void {
    this.isWriter = isWriter;
    this.window!.disabled = !isWriter; // first: what the page held back may be keys of the menu
    if (this.knowsRole) this.send('file-view:set-writer', isWriter);
  }

  /** It stays the writer until it has answered. False for a page that does not know its role yet: it has nothing to write. */
  stopWriting(): boolean {
    this.setWriter(false);
    if (!this.knowsRole) return false;
    this.isWriter = true;
    this.#isStopping = true;
    this.#armHangGuard();
    return true;
  }
  onStopped(): void {
    this.#isStopping = false;
    this.#hangGuard.clear();
  }

  /** Waits for its last write and closes then. What is typed meanwhile would be lost. */
  get isClosing(): boolean {
    return this.#isClosing;
  }
  setClosing(isClosing: boolean): void {
    this.#isClosing = isClosing;
    this.updateInput();
  }

  /** Pages hold back themselves what is typed before they may write. */
  updateInput(): void {
    if (this.isOpen) this.window!.win!.setInputBlocked(this.#isClosing || this.collection.isClosing);
  }

  setDirty(): void {
    this.isDirty = true;
    this.logger.debug('dirty');
  }

  /** The page was asked to write, or its request waits for readers. Only the former can hang. */
  setWaitingToWrite(isUpToPage = false): void {
    this.writeState = 'waiting';
    if (isUpToPage) this.#armHangGuard();
    else this.#hangGuard.clear();
  }

  setWriting(): void {
    this.writeState = 'running';
    this.isDirty = false;
    this.#armHangGuard();
  }

  onWriteComplete(): void {
    this.writeState = 'idle';
    this.#hangGuard.clear();
  }

  setWaitingToRead(): void {
    this.#isWaitingToRead = true;
  }

  setReading(): void {
    this.#isWaitingToRead = false;
    this.#runningReads++;
    if (!this.window?.win?.areDevToolsOpen) this.#readGuard.arm();
  }

  onReadComplete(): void {
    this.#runningReads = Math.max(0, this.#runningReads - 1);
    if (!this.#runningReads) this.#readGuard.clear();
  }

  endReads(): void {
    this.#runningReads = 0;
    this.#readGuard.clear();
  }

  /** None of what the page asked for will be ended by it, and what it had not written is gone. */
  onPageGone(): void {
    this.pageNumber++;
    this.knowsRole = false;
    this.isDirty = false;
    this.#isStopping = false;
    this.#isWaitingToRead = false;
    this.endReads();
    this.onWriteComplete();
  }

  /** After its window has closed. */
  reset(): void {
    this.onPageGone();
    this.window = undefined;
    this.isWriter = false;
    this.#isClosing = false;
    this.restartUrl = undefined;
  }

  /**
   * Waits on, or closes the window and opens it again without the changes that its page had not written.
   * A page that came back to life while the user was asked is left alone.
   */
  async askAboutHang({ hasCrashed = false } = {}): Promise<void> {
    const win = this.window?.win;
    const isStuck = () => !!win?.isOpen && (win.isHanging || this.#isStopping || this.writeState !== 'idle');
    if (!win || !isStuck() || this.#isAsking) return;
    this.#isAsking = true;
    const answer = await this.collection.desktop.showMessageBox(
      {
        type: 'warning',
        title: 'Kelvo Variraz',
        ...(hasCrashed ? CRASH : HANG),
      },
      win,
    );
    this.#isAsking = false;
    if (!isStuck()) return;
    if (answer === HANG.cancelId && !hasCrashed) return this.#armHangGuard();
    this.collection.onWriteHang(this);
    this.restartUrl = win.page;
    win.destroy();
  }

  #armHangGuard(): void {
    const win = this.window?.win;
    if (!win) this.logger.error('scheduling write hang guard with no window');
    else if (!win.areDevToolsOpen) this.#hangGuard.arm();
  }

  get #openWindow() {
    const win = this.window?.win;
    if (!win?.isOpen) throw new Error('Window not open');
    return win;
  }
}
