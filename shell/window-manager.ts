/** Owns all that a user sees after the start: the windows that exist once, the open documents and the lists of recent files. */
import { readdirSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { PageWindow } from '../runtime/desktop.ts';
import type { AppSettings } from './app-settings.ts';
import { reportError } from './crash-reports.ts';
import { askAboutUnsavedChanges } from './documents/ask-about-unsaved-changes.ts';
import type { FileView } from './documents/base-file-view.ts';
import { CopyFileError } from './documents/copy-file-error.ts';
import { createNewFileView, createRecoveredFileView, createSavedFileView } from './documents/create-file-view.ts';
import type { DocumentContext } from './documents/document-context.ts';
import { changesFolder } from './documents/document-folder.ts';
import { isSameFile } from './documents/file-version.ts';
import { tempArea } from './documents/temp-folder.ts';
import { failureBox } from './failure-box.ts';
import { fileTypes, type FileType } from './file-types.ts';
import type { FileTypeName } from './ipc/document-windows.ts';
import type { PageEventHub } from './ipc/page-event-hub.ts';
import type { ReceivedEvents } from './ipc/shell-bridge.ts';
import type { OpenFileViewRecord, RecentFilesKey } from './ipc/shell-settings.ts';
import type { OpenOptions } from './launch-url.ts';
import { createLogger } from './logger.ts';
import { contextMenu, pageMenu } from './page-menus.ts';
import { RecentFiles } from './recent-files.ts';
import { TaskQueue } from './task-queue.ts';
import { singletonWindows } from './window-kinds.ts';
import { centredBounds } from './window-placement.ts';
import { Window } from './window.ts';

/**
 * Takes no sink here: the lines go wherever `logger.ts` sends them, under the name given.
 */
const log = createLogger('window-manager');

/**
 * The same object is handed to each file view as its `context`, so whatever a document needs from
 * `DocumentContext` must be supplied here.
 */
export interface WindowManagerOptions extends DocumentContext {
  readonly settings: AppSettings;
  readonly events: PageEventHub;
  /** Called when the last window has closed. */
  readonly exit: () => void;
}

type SingletonName = keyof typeof singletonWindows;

/**
 * New, saved and recovered documents all pass through `#openFileView`, single windows through
 * `#openSingletonWindow`. Close callbacks take each one off its list and then ask `#exitWhenEmpty`
 * whether the program ends. The setting `openFileViews` is written whole from `fileViews` and
 * `#unrestored`, so a record must always be in one of the two.
 */
export class WindowManager {
  readonly appSettings: AppSettings;
  /** In the order in which they were opened. */
  readonly fileViews: FileView[] = [];
  /**
   * An entry exists from before its window opens until it closes, so its `win` can still be
   * undefined.
   */
  readonly singletonWindows: Partial<Record<SingletonName, Window>> = {};
  readonly #options: WindowManagerOptions;
  /**
   * Paths between the lookup and the end of the opening. Their views may not be in `fileViews`
   * yet, so a second request would otherwise find the file free.
   */
  readonly #openingPaths = new Set<string>();
  /** One look at a time whether a file is open: two requests by different paths must not both find it free. */
  readonly #lookups = new TaskQueue();
  readonly #recentFiles: RecentFiles;
  /** While a document opens, the program neither ends nor clears the temporary folders. */
  #openings = 0;
  /** Unsaved documents of the last run that are not open again yet. They stay in the settings. */
  #unrestored: OpenFileViewRecord[] = [];
  /** The last window closed while a document was opening. */
  #isExitDue = false;
  /**
   * Overrides `DONT_AUTO_EXIT`: with that variable set, an empty program ends only after this has
   * become true.
   */
  #isQuitting = false;
  #isAskingBeforeQuit = false;

  constructor(options: WindowManagerOptions) {
    this.#options = options;
    this.appSettings = options.settings;
    this.#recentFiles = new RecentFiles(options.settings);
    options.desktop.onQuitRequest(() => this.quit());
    this.#listen(options);
  }

  #listen({ desktop, events }: WindowManagerOptions): void {
    // The id leads to a single window or to one of a document's windows; for a sender that is
    // neither, nothing happens.
    events.on('set-app-menu', (sender, template, overrides = []) => {
      const menu = (items: typeof template) => pageMenu(items, sender, 'app-menu:click');
      this.getWindow(sender.window.id)?.setAppMenu(menu(template), menu(overrides));
    });
    events.on('open-context-menu', async (sender, items, request) => {
      const menu = contextMenu(items, request, sender, desktop.spelling);
      if (menu.length) await sender.window.popUpMenu(menu);
    });
    events.on('inspect-element', ({ window }, x, y) => window.openDevTools({ x, y }));
    events.on('file-event', ({ window }, name, hasFailed) => this.getFileView(window.id)?.onFileEvent(window.id, name, hasFailed));
  }

  get openWindows(): Window[] {
    // A name without a window yields an empty list, which `flatMap` drops. The order is that of
    // the table, not of opening.
    return (Object.keys(singletonWindows) as SingletonName[]).flatMap((name) => this.singletonWindows[name] ?? []);
  }

  /**
   * Includes windows that are still opening, because their entry is made first.
   */
  get hasWindows(): boolean {
    return this.openWindows.length + this.fileViews.length > 0;
  }

  getFileView(windowId: number): FileView | undefined {
    // A document can have several windows; the id of each leads to the same view.
    return this.fileViews.find((view) => view.windowStates.getById(windowId));
  }

  getWindow(windowId: number): Window | undefined {
    const single = this.openWindows.find((window) => window.win?.id === windowId);
    return single ?? this.getFileView(windowId)?.windowStates.getById(windowId)?.window;
  }

  sendToAllWindows<Channel extends keyof ReceivedEvents>(channel: Channel, ...args: ReceivedEvents[Channel]): void {
    // A window that is still opening has no `win` yet and misses the message.
    const singles = this.openWindows.flatMap((window) => window.win ?? []);
    for (const win of [...singles, ...this.fileViews.flatMap((view) => view.getWindows())]) win.send(channel, ...args);
  }

  // windows that exist once

  openLandingWindow(): Promise<Window> {
    return this.#openSingletonWindow('landing');
  }
  openNewFileWindow(source?: PageWindow): Promise<Window> {
    return this.#openSingletonWindow('newFile', source);
  }
  openWizardWindow(source?: PageWindow): Promise<Window> {
    return this.#openSingletonWindow('wizard', source);
  }
  openContentRepositoryWindow(source?: PageWindow): Promise<Window> {
    return this.#openSingletonWindow('contentRepository', source);
  }

  async #openSingletonWindow(name: SingletonName, source?: PageWindow): Promise<Window> {
    const existing = this.singletonWindows[name];
    if (existing) {
      // When it is still opening there is nothing to focus, and the caller gets the `Window`
      // before it shows its page.
      existing.win?.focus();
      return existing;
    }
    const { url, title, canFindInPage, ...size } = singletonWindows[name];
    const { desktop, appMenuBuilder, createFindBar } = this.#options;
    const window = new Window({
      desktop,
      appMenuBuilder,
      ...(canFindInPage && { createFindBar }),
      // The entry goes first, else `hasWindows` would still count this window and the program
      // would stay.
      onClose: () => {
        delete this.singletonWindows[name];
        void this.#exitWhenEmpty();
      },
    });
    // Entered before the first await: a second call meanwhile finds this one, and `quit` can reach
    // it to mark it for closing.
    this.singletonWindows[name] = window;
    try {
      const bounds = await centredBounds(desktop, await source?.normalBounds(), size);
      await window.open({ page: url, title, ...bounds });
    } catch (error) {
      // Otherwise later calls would return the window that failed instead of trying again, and
      // `hasWindows` would stay true.
      delete this.singletonWindows[name];
      throw error;
    }
    return window;
  }

  // documents

  openNewFileView(type: FileTypeName, initialDataPath?: string, options?: OpenOptions): Promise<FileView | undefined> {
    log.info(`Creating new ${type} file`, initialDataPath ?? '');
    // Creation is passed as a function so that it runs inside `#openFileView`, where it counts as
    // an opening and its errors reach the user.
    return this.#openFileView(async () => createNewFileView(fileTypes[type], initialDataPath, await this.#fileViewOptions()), {
      ...options,
      failure: 'The new document could not be opened.',
    });
  }

  /** Brings an open document to the front instead; then the answer is nothing. */
  async openSavedFileView(fileType: FileType, path: string, options?: OpenOptions): Promise<FileView | undefined> {
    // The answer is undefined when the file is opening or was brought to the front, and an object
    // when this call may open it.
    const free = await this.#lookups.run(async () => {
      const open = await this.#findOpen(path);
      if (open === 'opening') return undefined;
      // A view that is listed without windows is finishing its last save; it can't be focused, so
      // its end is awaited below.
      if (open?.getWindows().length) return open.focus();
      // Reserved within the queued task, so the next lookup already sees it.
      this.#openingPaths.add(path);
      // The promise is wrapped in an object: returned bare, it would hold up the queue until the
      // save ends, and an undefined one would read as not free.
      return { ended: open?.ended };
    });
    if (!free) return undefined;
    try {
      return await this.#openFileView(
        async () => {
          await free.ended; // its windows have closed, but its last save may still run
          return createSavedFileView(fileType, path, await this.#fileViewOptions());
        },
        { ...options, failure: `'${basename(path)}' could not be opened.` },
      );
    } finally {
      // On success the view is in `fileViews` by now and stands for the path; after a failure the
      // path can be tried again.
      this.#openingPaths.delete(path);
    }
  }

  async #findOpen(path: string, except?: FileView): Promise<FileView | 'opening' | undefined> {
    // The order matters. An opening view enters `fileViews` before its path leaves this set, so
    // looking here first and there second can't miss one that changes over during the awaits.
    for (const other of this.#openingPaths) if (await isSameFile(other, path)) return 'opening';
    // Goes through a copy, because a view that closes during an await is spliced out of the list
    // and the loop would skip its neighbour. `except` keeps a view from finding itself.
    for (const view of [...this.fileViews]) if (view !== except && view.path && (await isSameFile(view.path, path))) return view;
    return undefined;
  }

  /** undefined when it cannot be opened, which the user was told. */
  async #openFileView(
    create: () => Promise<FileView | undefined>,
    { failure, ...options }: OpenOptions & { readonly failure: string },
  ): Promise<FileView | undefined> {
    // Raised before anything is awaited, so that closing the landing window during the opening
    // does not end the program.
    this.#openings++;
    try {
      const view = await create();
      if (!view) return undefined;
      // listed before its window opens: a crash meanwhile must not lose what was restored
      this.fileViews.push(view);
      this.persistFileViews();
      // A view that fails to open is taken off again. If it holds unsaved changes, its record
      // moves to `#unrestored` and so stays in the settings for the next start.
      await view.open(options).catch((error) => {
        this.#forget(view, view.isDirty);
        throw error;
      });
      if (view.path) await this.addRecentFile(view.path);
      return view;
    } catch (error) {
      // A `CopyFileError` gets no box here, but the caller still receives undefined.
      if (!(error instanceof CopyFileError)) this.#showOpenFailure(failure, error);
      return undefined;
    } finally {
      // Lowered before the check, which would otherwise still count this opening. If the document
      // did open, `hasWindows` is true and the program goes on.
      this.#openings--;
      if (this.#isExitDue) void this.#exitWhenEmpty({ clears: true });
    }
  }

  #showOpenFailure(message: string, error: unknown): void {
    reportError(error);
    const box = failureBox('Cannot Open Document', message, error, 'Please contact Kelvo support for technical assistance.');
    // Not awaited, else the opening would count as running until the user answers the box.
    void this.#options.desktop.showMessageBox(box).catch(reportError);
  }

  /**
   * Gathered anew for each view, since `landingRect` is where the landing window is at that
   * moment, or undefined without one.
   */
  async #fileViewOptions() {
    return {
      context: this.#options,
      landingRect: await this.singletonWindows.landing?.win?.normalBounds(),
      isOpenElsewhere: async (view: FileView, path: string) => !!(await this.#findOpen(path, view)),
      onSaveAs: (_: FileView, path: string) => void this.addRecentFile(path).catch(reportError),
      onDirtyChange: () => this.persistFileViews(),
      onClose: (view: FileView) => {
        // The record of an abandoned view is kept for the next start; that of any other goes with
        // it.
        this.#forget(view, view.isAbandoned);
        void this.#exitWhenEmpty({ clears: true });
      },
    };
  }

  /**
   * The view must still be listed: for one that isn't, `indexOf` gives -1 and `splice` would
   * remove the last view. The settings are written after both lists have changed, so no write
   * lacks the record in between.
   */
  #forget(view: FileView, isRestoredLater: boolean): void {
    this.fileViews.splice(this.fileViews.indexOf(view), 1);
    if (isRestoredLater) this.#unrestored.push(recordOf(view));
    this.persistFileViews();
  }

  /** All open documents, so that unsaved ones come back after a crash. */
  persistFileViews(): void {
    // Clean documents are written too, with `isDirty` false; `restoreFileViews` filters them out.
    this.appSettings.set('openFileViews', [...this.fileViews.map(recordOf), ...this.#unrestored]);
  }

  /** Opens what the last run left unsaved. One that fails stays for the next start and does not stop the others. */
  async restoreFileViews(): Promise<void> {
    const records = this.appSettings.get('openFileViews') ?? [];
    log.info(`Recovered ${records.length} file-views on startup`);
    log.verbose('file-views', records);
    // Set before the first restore: each opening rewrites the setting, and the records still
    // waiting survive only through this list. It also protects their temporary folders from being
    // cleared.
    this.#unrestored = records.filter((record) => record.isDirty);
    await Promise.all(this.#unrestored.map((record) => this.#restore(record).catch(reportError)));
  }

  async #restore(record: OpenFileViewRecord): Promise<void> {
    const name = record.path ? `'${basename(record.path)}'` : 'a new document';
    const failure = `The unsaved changes to ${name} could not be brought back. They are kept, and the next start will try again.`;
    const create = async () => {
      const restored = await createRecoveredFileView(fileTypes[record.type], record, await this.#fileViewOptions());
      // Dropped only once the recovered view exists, so a failed creation leaves the record in
      // place. From then on the view in `fileViews` provides it, and keeping both would write the
      // document twice.
      this.#unrestored = this.#unrestored.filter((other) => other !== record);
      return restored;
    };
    const view = await this.#openFileView(create, { failure });
    if (!view) return;
    const message =
      `The application closed with unsaved changes to ${name}. This is a copy of that document with the recovered changes. ` +
      'If you would like to keep the recovered changes, save this document.';
    // Not awaited, so restoring is complete without the user's click.
    void this.#options.desktop.showMessageBox({ type: 'info', title: 'File recovered', message }, view.dialogWindow).catch(reportError);
  }

  async addRecentFile(path: string, { asStyleTemplate = false } = {}): Promise<void> {
    this.#options.desktop.addRecentDocument(path);
    await this.#recentFiles.add(path, asStyleTemplate ? 'recentStyleTemplateDocs' : 'recentDocs');
    // Sent after the list was stored, so a page that asks again on this event gets the new entry.
    this.sendToAllWindows('recent-docs-changed');
  }

  getRecentFiles(key?: RecentFilesKey): Promise<string[]> {
    return this.#recentFiles.get(key);
  }

  // the end

  /** The user asked for it. Unsaved changes can hold it up, and then the user can change their mind. */
  quit(onCancel?: () => void): void {
    log.info('before quit');
    // Asking runs on its own: the single windows below close at once, even while the user is still
    // deciding about the documents.
    if (this.#isHeldUp) void this.#askBeforeQuit(onCancel).catch(reportError);
    else {
      this.#isQuitting = true;
      // Goes through a copy because closing views are spliced out of the list. Those already
      // closing are left to finish.
      for (const view of [...this.fileViews]) if (!view.isClosing) view.destroy();
    }
    for (const window of this.openWindows) window.close();
    // Needed when nothing was open, as then no close callback would come to end the program.
    void this.#exitWhenEmpty();
  }

  get #isHeldUp(): boolean {
    return this.fileViews.some((view) => view.mustAsk && !view.isClosing);
  }

  async #askBeforeQuit(onCancel?: () => void): Promise<void> {
    // A repeated request while the first is pending is dropped, and its `onCancel` is not called.
    if (this.#isAskingBeforeQuit) return;
    this.#isAskingBeforeQuit = true;
    // A save under way may settle the matter, so whether anyone must be asked is checked again
    // after it.
    await Promise.all(this.fileViews.map(({ saveEnd }) => saveEnd));
    if (!this.#isHeldUp) {
      // Reset before `quit` starts over; left set, it would make every later request to ask return
      // at once.
      this.#isAskingBeforeQuit = false;
      return this.quit(onCancel);
    }
    log.info('showing dirty prompt');
    const changed = this.fileViews.filter(({ mustAsk }) => mustAsk).map(({ windowTitle }) => windowTitle);
    const answer = await askAboutUnsavedChanges(this.#options.desktop, changed).finally(() => (this.#isAskingBeforeQuit = false));
    // `#isQuitting` is still false here, so the program carries on as before.
    if (answer === 'cancel') return onCancel?.();
    this.#isQuitting = true;
    if (answer === 'discard') for (const view of [...this.fileViews]) view.destroy();
    else await Promise.all(this.fileViews.map((view) => view.saveAndClose().catch(reportError)));
    if (this.fileViews.some((view) => !view.isClosing)) onCancel?.(); // where to save it was not said
  }

  /**
   * `clears` is passed where a document has ended or an opening is over, and then the temporary
   * folders go before the exit.
   */
  async #exitWhenEmpty({ clears = false } = {}): Promise<void> {
    // A function, because it is asked again after the clearing, during which a document may have
    // begun to open.
    const isEmpty = () => !this.#openings && !this.hasWindows;
    this.#isExitDue = this.#openings > 0;
    if (clears && isEmpty()) await this.clearOpenFileViewDir();
    // Any non-empty value of the variable counts, even `0`, and keeps the program running without
    // windows.
    if (isEmpty() && (this.#isQuitting || !process.env.DONT_AUTO_EXIT)) this.#options.exit();
  }

  /** What can't be deleted now, or belongs to a document that is yet to be restored, stays. */
  async clearOpenFileViewDir(): Promise<void> {
    const area = tempArea(this.#options.userData);
    // A document to be restored needs both its temporary path and the folder of its changes.
    const kept = this.#unrestored.flatMap(({ tempPath }) => [tempPath, changesFolder(tempPath)]);
    const names = listNames(area); // at once: what a document that opens meanwhile makes is not among them
    const paths = names.map((name) => join(area, name)).filter((path) => !kept.includes(path));
    await Promise.all(paths.map((path) => rm(path, { recursive: true, force: true }).catch((error) => log.warn('not deleted', error))));
  }
}

/**
 * A document without a `writtenPath` gets no `path` at all, and `#restore` then calls it a new
 * document.
 */
function recordOf({ writtenPath, tempPath, isDirty, fileType }: FileView): OpenFileViewRecord {
  return { ...(writtenPath && { path: writtenPath }), tempPath, isDirty, type: fileType.type };
}

function listNames(folder: string): string[] {
  try {
    return readdirSync(folder);
  } catch {
    return []; // nothing was ever opened
  }
}
