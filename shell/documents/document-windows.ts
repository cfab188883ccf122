/**
 * The windows of one open document: how they open and close, who may write, and what their pages ask of the temporary folder.
 * The document itself (`base-file-view.ts`) knows the user's file and says what closing and saving mean.
 */
import type { PageWindow, Rectangle } from '../../runtime/desktop.ts';
import type { PageSender } from '../../runtime/page-services.ts';
import type { FileType } from '../file-types.ts';
import type { FolderChanges, FolderSnapshot, SnapshotOptions } from '../ipc/document-folder.ts';
import type { OpenWindowOptions, WindowType } from '../ipc/document-windows.ts';
import type { FileEventName } from '../ipc/events.ts';
import { documentWindowUrl } from '../launch-url.ts';
import { createLogger, type Logger } from '../logger.ts';
import { windowKinds, type WindowKind } from '../window-kinds.ts';
import type { DocumentContext } from './document-context.ts';
import { DocumentFolder } from './document-folder.ts';
import { WindowStateCollection } from './window-state-collection.ts';
import { WindowState } from './window-state.ts';
import { WriterElection } from './writer-election.ts';

const log = createLogger('base-file-view');
let viewCount = 0;
/** After a write that failed: the user may have made room on the disk, and type nothing more. */
const RETRY_MS = 10_000;

export interface DocumentWindowsOptions {
  readonly context: DocumentContext;
  readonly tempPath: string;
  /** The landing window's place. */
  readonly landingRect?: Rectangle;
}

export abstract class DocumentWindows {
  readonly fileType: FileType;
  /** In the address of every window. */
  readonly fileViewId = viewCount++;
  readonly folder: DocumentFolder;
  readonly logger: Logger;
  readonly windowStates: WindowStateCollection;
  protected readonly context: DocumentContext;
  protected readonly election: WriterElection;
  protected isDestroyed = false;
  /** A window ended that nobody had closed: the browser or the system took it away. */
  protected wasTakenAway = false;
  readonly #knownPages = new WeakSet<PageSender>();
  /** Why the folder could not be written. Pages only tell that it failed. */
  #writeFailure: unknown;
  #retry: NodeJS.Timeout | undefined;

  /** The folder has changes that are not in the user's file. */
  abstract readonly isDirty: boolean;
  abstract readonly windowTitle: string;
  /** In log lines. */
  protected abstract readonly flags: string;
  protected abstract showDirtyPrompt(): Promise<void>;
  protected abstract onChanged(): void;
  /** The writer's changes are in the folder, or its page is gone. Ends when a save that closes the document is over. */
  protected abstract onWritten(): Promise<void>;
  /** `isAwaited`: a window was to close after this write. */
  protected abstract onWriteFailed(isAwaited: boolean, error: unknown): void;
  /** Nothing that waits for the writer will happen. */
  protected abstract giveUpWaiting(): void;
  protected abstract onAllClosed(): Promise<void>;

  constructor(fileType: FileType, { context, tempPath, landingRect }: DocumentWindowsOptions) {
    this.fileType = fileType;
    this.context = context;
    this.folder = new DocumentFolder(tempPath);
    this.logger = log.wrap((own) => `${own} ${this.fileViewId} (${this.flags}) (${this.windowSummary}):`);
    this.windowStates = new WindowStateCollection({
      fileType: fileType.type,
      desktop: context.desktop,
      logger: this.logger,
      landingRect,
      onWriteHang: (state) => this.#onWriteHang(state),
      onReadHang: (state) => {
        state.logger.error('read hang');
        this.windowStates.ioManager.onReadHang(state);
      },
    });
    this.election = new WriterElection(this.windowStates);
  }

  get tempPath(): string {
    return this.folder.path;
  }

  /** In log lines. */
  protected get windowSummary(): string {
    return `${this.windowStates.states.length}pros`;
  }

  /** Changes would be lost if the document closed now. */
  get mustAsk(): boolean {
    return this.isDirty || this.election.hasHeldInput;
  }

  getWindows(): PageWindow[] {
    return this.windowStates.windows;
  }
  /** The one that boxes about the document belong to. */
  get dialogWindow(): PageWindow | undefined {
    return this.windowStates.writer?.window?.win ?? this.getWindows()[0];
  }

  async openWindow({ type, urlPath, urlSearch = '', reuse, onRenderedEvent }: OpenWindowOptions): Promise<void> {
    const kind = (windowKinds[this.fileType.type] as Partial<Record<WindowType, WindowKind>>)[type];
    if (!kind) throw new Error('Invalid arguments to openWindow');
    const isMain = type === this.windowStates.mainType;
    const existing = isMain && !reuse ? undefined : this.windowStates.ofType(type)[0];
    if (existing) {
      await existing.opened;
      existing.setClosing(false); // it was wanted again before its last write ended
      if (urlPath) existing.send('navigate-to', urlPath);
      existing.window?.win?.focus();
      if (onRenderedEvent) existing.sendRendered(onRenderedEvent);
    } else {
      const state = new WindowState(this.windowStates, type, kind, onRenderedEvent);
      this.windowStates.register(state);
      await this.#openState(state, (urlPath ?? kind.defaultURL) + urlSearch);
    }
    this.updateTitles();
  }

  /** Closes all windows without asking anybody. */
  destroy(): void {
    this.wasTakenAway = false;
    this.#closeAll();
  }
  #closeAll(): void {
    this.windowStates.isClosing = true;
    this.isDestroyed = true;
    for (const window of this.getWindows()) window.destroy();
  }

  focus(): void {
    for (const window of this.getWindows()) window.focus();
  }

  protected updateTitles(): void {
    for (const state of this.windowStates.states) state.window?.win?.setTitle(this.#titleOf(state));
  }
  #titleOf(state: WindowState): string {
    return `${this.isDirty ? '* ' : ''}${this.windowTitle}${this.windowStates.titleSuffix(state)}`;
  }

  async #openState(state: WindowState, url: string): Promise<void> {
    state.logger.verbose('opening');
    const flushOrElect = () => this.election.updateWriter();
    const { desktop, appMenuBuilder, createFindBar } = this.context;
    const options = {
      desktop,
      appMenuBuilder,
      createFindBar,
      willClose: () => this.#willClose(state),
      onClose: () => void this.#onClosed(state),
      onFocus: () => {
        state.logger.verbose('focused');
        flushOrElect();
      },
      onBlur: () => {
        state.logger.verbose('blurred');
        if (state.isWriter) this.election.checkWriteData();
      },
      onCrash: () => {
        this.#onPageGone(state);
        void state.askAboutHang({ hasCrashed: true });
      },
      onHang: () => void state.askAboutHang(),
    };
    try {
      await state.openWindow(options, this.#titleOf(state), documentWindowUrl(url, this.fileViewId));
    } catch (error) {
      this.windowStates.remove(state);
      throw error;
    }
    if (this.isDestroyed) state.window?.win?.destroy();
    else flushOrElect();
  }

  async #willClose(state: WindowState): Promise<boolean> {
    if (this.mustAsk && this.windowStates.shouldShowDirtyPrompt(state)) {
      void this.showDirtyPrompt();
      return false;
    }
    state.setClosing(true);
    await state.storeWindowMetrics();
    // a window with changes is destroyed when they are written
    return !this.election.mustWriteFirst(state);
  }

  async #onClosed(state: WindowState): Promise<void> {
    state.logger.verbose('closed');
    const { isWriter, restartUrl } = state;
    if (!state.isClosing && !restartUrl && !this.windowStates.isClosing) this.wasTakenAway = true;
    this.#onPageGone(state);
    state.reset();
    if (restartUrl) return this.#openState(state, restartUrl);
    this.windowStates.remove(state);
    this.updateTitles();
    if (!this.windowStates.states.length) return this.onAllClosed();
    if (isWriter) this.election.updateWriter();
    if (this.windowStates.shouldDestroy() && !this.windowStates.isClosing) this.#closeAll();
  }

  // what pages ask for

  isWriter(windowId: number): boolean {
    const state = this.windowStates.getById(windowId);
    if (state) state.knowsRole = true;
    return !!state?.isWriter;
  }

  /** Answers the folder when reading may begin. */
  async requestReadData(sender: PageSender): Promise<string> {
    const state = this.#follow(sender);
    state.logger.verbose('request read');
    await this.windowStates.ioManager.requestReadData(state);
    return this.tempPath;
  }

  /** Answers the folder when writing may begin; "reader" or "writing" when it may not. */
  async requestWriteData(sender: PageSender): Promise<string> {
    const state = this.#follow(sender);
    state.logger.verbose('request write');
    const answer = await this.windowStates.ioManager.requestWriteData(state);
    return answer === 'granted' ? this.tempPath : answer;
  }

  readFolder(windowId: number, options?: SnapshotOptions): FolderSnapshot {
    const state = this.#stateOf(windowId);
    if (state.readState !== 'running' && state.writeState !== 'running') throw new Error('Reading is not allowed now');
    return this.folder.read(options);
  }

  writeFolder(windowId: number, changes: FolderChanges): void {
    if (this.#stateOf(windowId).writeState !== 'running') throw new Error('Writing is not allowed now');
    try {
      this.folder.write(changes);
    } catch (error) {
      this.#writeFailure = error;
      throw error;
    }
  }

  /** `hasFailed` ends a write after which nothing counts as written. */
  onFileEvent(windowId: number, name: FileEventName, hasFailed = false): void {
    const state = this.#stateOf(windowId);
    if (name === 'mark-dirty') this.markDirty(windowId);
    else if (name === 'write-data-complete') this.#onWriteDataComplete(state, hasFailed);
    else if (name === 'writer-stopped') this.#onWriterStopped(state, hasFailed);
    else if (name === 'input-held' || name === 'input-released') this.election.setHolding(state, name === 'input-held');
    else if (name === 'on-rendered' && state.onRenderedEvent) state.sendRendered(state.onRenderedEvent);
    else if (name === 'read-data-complete') {
      state.logger.verbose('read complete');
      this.windowStates.ioManager.onReadDataComplete(state);
    }
  }

  markDirty(windowId: number): void {
    if (this.election.markDirty(this.#stateOf(windowId))) this.onChanged();
  }

  #onWriteDataComplete(state: WindowState, hasFailed: boolean): void {
    state.logger.verbose('write complete');
    if (state.writeState !== 'running') return state.logger.warn('window is no longer writing');
    this.windowStates.ioManager.onWriteDataComplete(state);
    if (!hasFailed) {
      // at once: whoever becomes writer next must have heard it before
      for (const other of this.windowStates.states) if (other !== state && other.isOpen) other.send('file-view:read-data');
      return void this.#afterWrite(state);
    }
    const isAwaited = state.isClosing;
    state.isDirty = true;
    state.setClosing(false);
    this.onWriteFailed(isAwaited, this.#writeFailure);
    this.#writeFailure = undefined;
    clearTimeout(this.#retry);
    this.#retry = setTimeout(() => this.election.checkWriteData(), RETRY_MS).unref();
  }

  async #afterWrite(state: WindowState): Promise<void> {
    await this.onWritten();
    if (this.windowStates.isClosing && !this.election.hasHeldInput) return;
    // something may have changed since the page gathered what it wrote
    if (state.isClosing && !this.election.mustWriteFirst(state)) state.window?.win?.destroy();
    this.election.updateWriter();
  }

  /** It may have been asked for one more write after its last: nobody could read while that is waited for. */
  #onWriterStopped(state: WindowState, hasFailed: boolean): void {
    const wasAwaited = state.writeState === 'waiting' && !hasFailed;
    if (wasAwaited) this.windowStates.ioManager.onWriteDataComplete(state);
    this.election.onStopped(state, hasFailed);
    if (wasAwaited) void this.onWritten();
  }

  #onWriteHang(state: WindowState): void {
    this.logger.error('write hang');
    this.giveUpWaiting();
    if (state.isWriter) this.windowStates.ioManager.onWriteDataComplete(state);
  }

  #stateOf(windowId: number): WindowState {
    const state = this.windowStates.getById(windowId);
    if (!state) throw new Error('Window not found');
    return state;
  }

  /** What a page asked for ends with it, also when it is only loaded anew. */
  #follow(sender: PageSender): WindowState {
    const state = this.#stateOf(sender.window.id);
    if (this.#knownPages.has(sender)) return state;
    this.#knownPages.add(sender);
    const { window } = state;
    sender.onGone(() => state.window === window && this.#onPageGone(state));
    return state;
  }

  #onPageGone(state: WindowState): void {
    const wasAwaited = state.isWriter && state.writeState !== 'idle';
    this.windowStates.ioManager.onPageGone(state);
    if (wasAwaited && !this.isDestroyed) void this.onWritten();
    this.election.onStopped(state);
  }
}
