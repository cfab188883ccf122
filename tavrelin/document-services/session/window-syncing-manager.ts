/**
 * The session of one document in one window: it owns the document's services, writes what changed after 3 s,
 * and reads what other windows wrote. Only the writer window may change anything.
 */
import { destroy, isDestroying, registerDestructor } from '@ember/destroyable';
import type Owner from '@ember/owner';
import type RouterService from '@ember/routing/router-service';
import { tracked } from '@glimmer/tracking';
import { didCancel, dropTask, forever, keepLatestTask, restartableTask, task, timeout } from 'ember-concurrency';
import { environment } from '../../common/environment.ts';
import { nextFrame } from '../../common/in-steps.ts';
import { captureException } from '../../common/report.ts';
import shellBridge from '../../common/shell-bridge.ts';
import type { SystemMessages } from '../../common/status-message.ts';
import type { EditorStyleRules } from '../../docx-library/editor-style-rules.ts';
import type { EditorService } from '../../editor/editor-service.ts';
import type AppConfigService from '../../services/app-config.ts';
import type FileService from '../../services/file.ts';
import type { Author } from '../../common/author.ts';
import type { LoadFlags, WriteOptions } from '../base/document-service.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import { initializeServicesManager, type ServicesManager, type ServicesManagerOptions } from './services-manager.ts';
import { HeldInput } from './held-input.ts';
import { sessionEditorConfig } from './session-editor-config.ts';
import { sessionParts } from './session-parts.ts';
import { ShellEvents } from './shell-events.ts';
import { startLanguageModels } from './start-language-models.ts';

/** `editorConfig` replaces the session's defaults key by key. */
export interface WindowSyncingOptions extends ServicesManagerOptions {
  readonly migrateSuggestionAuthorsTo?: Author;
}

/** Who types without a pause is written after this many write delays: a crash must not cost more than ten seconds. */
const MOST_DELAYS = 3;

/** Another window waits so long for a picture that was pasted here just before. */
const MOST_UPLOAD_MS = 5000;

/** After it the user is told why nothing appears. */
const PATIENCE_MS = 700;

const CHANNELS = ['file-view:set-writer', 'file-view:write-data', 'file-view:read-data', 'navigate-to'] as const;

interface Loaded {
  readonly owner: Owner;
  readonly services: ServicesManager;
  readonly flags: LoadFlags;
  readonly isWriter: boolean;
  readonly events: ShellEvents<(typeof CHANNELS)[number]>;
}

export class WindowSyncingManager {
  readonly services: ServicesManager;
  /** What loading the document reported. */
  readonly flags: LoadFlags;
  @tracked isWriter: boolean;
  readonly stylesGenerator: EditorStyleRules | undefined;
  /** A page whose document can't be trusted any more starts anew. */
  reloadPage = (): void => location.reload();

  private readonly file: FileService;
  private readonly editor: EditorService | undefined;
  private readonly router: RouterService;
  private readonly systemMessage: SystemMessages;
  private reload: Promise<unknown> = Promise.resolve();
  private isGuarded = false;
  private readonly heldInput = new HeldInput(
    () => !this.isWriter || this.isReloading || this.isLoadingFilesystem || this.isReplacing,
    (isHolding) => this.onHolding(isHolding),
  );
  /** While reading: when the services were loaded before. They change it as they begin to take the data over. */
  private loadBefore: { readonly time: number | undefined } | undefined;
  /** Time of the first change that is not written yet. */
  private changedSince: number | undefined;
  /** Another version of the document is being made, without what would be typed meanwhile. */
  private isReplacing = false;
  /** What needs the role of the writer, wherever the user is. */
  private holders = 0;
  private latestChange = 0;

  static async create(owner: Owner, { migrateSuggestionAuthorsTo, ...options }: WindowSyncingOptions = {}): Promise<WindowSyncingManager> {
    const appConfig = owner.lookup('service:app-config') as AppConfigService;
    const file = owner.lookup('service:file') as FileService;
    const events = new ShellEvents(CHANNELS);
    let services: ServicesManager | undefined;
    try {
      const { currentUser } = appConfig;
      services = await initializeServicesManager({
        ...(currentUser && { currentUser }),
        ...options,
        editorConfig: { ...sessionEditorConfig(owner), ...options.editorConfig },
      });
      const flags = await loadServices(file, services, migrateSuggestionAuthorsTo);
      const isWriter = await shellBridge.invokeIpcCommand('isWriter');
      const session = new WindowSyncingManager({ owner, services, flags, isWriter, events });
      await session.stylesGenerator?.promise;
      services.styles.fire('marginsChanged');
      await startLanguageModels(owner, appConfig.features).catch(captureException); // the document opens without them
      session.perform(nextFrame().then(() => session.services.readTexts()));
      return session;
    } catch (error) {
      events.stop();
      await services?.destroy();
      throw error;
    }
  }

  private constructor({ owner, services, flags, isWriter, events }: Loaded) {
    this.services = services;
    this.flags = flags;
    this.isWriter = isWriter;
    this.file = owner.lookup('service:file') as FileService;
    this.editor = owner.lookup('service:editor') as unknown as EditorService | undefined;
    this.router = owner.lookup('service:router') as RouterService;
    this.systemMessage = owner.lookup('service:system-message') as unknown as SystemMessages;
    this.stylesGenerator = sessionParts.createStyleRules?.(this, () => ({
      styles: services.styles,
      paragraphNumbering: services.caseData.enableParagraphNumbering,
    }));
    const onDirty = () => this.noteChange();
    services.on('dirty', onDirty);
    services.inTurn = (change) => this.inTurn(change);
    events.listen({
      'file-view:set-writer': (isNowWriter) => this.onSetWriter(isNowWriter),
      'file-view:write-data': () => this.perform(this.writeData.perform()),
      'file-view:read-data': () => this.perform(this.reloadData.perform().finally(() => void this.heldInput.release())),
      'navigate-to': (path) => this.perform(this.navigateTo.perform(path)),
    });
    registerDestructor(this, () => {
      services.off('dirty', onDirty);
      events.stop();
      this.heldInput.stop();
      void services.destroy().catch(captureException);
    });
    this.perform(this.dirtyGuard.perform());
  }

  destroy(): void {
    destroy(this);
  }

  get isReloading(): boolean {
    return this.reloadData.isRunning;
  }

  /** Loaded data is being taken over: what changes now is no edit. */
  get isLoadingFilesystem(): boolean {
    return this.isGuarded || (!!this.loadBefore && this.loadBefore.time !== this.services.lastDataLoad);
  }

  private noteChange(): void {
    if (this.isLoadingFilesystem || !this.isWriter) return;
    this.latestChange = Date.now();
    this.file.markDirty();
    // not anew at every key: whatever a task does is told to the whole window
    if (!this.setDirty.isRunning) this.perform(this.setDirty.perform());
  }

  /** A burst of edits is written once, after the last. */
  setDirty = dropTask(async (): Promise<void> => {
    const delay = environment.writeDataTimeout;
    const first = (this.changedSince ??= this.latestChange);
    const rest = () => Math.max(0, Math.min(this.latestChange + delay, first + MOST_DELAYS * delay) - Date.now());
    do await timeout(rest());
    while (rest());
    void this.writeData.perform().catch((error: unknown) => {
      if (!didCancel(error)) captureException(new Error('Failed to write data', { cause: error }), { writeDataError: messageOf(error) });
    });
  });

  /** Writes now. Perform it before saving, exporting or opening another window. Keeps the latest: one more write takes all that came meanwhile. */
  writeData = keepLatestTask(async (): Promise<void> => {
    // unlinked: what holds the lock comes to its end, whatever happens to this task
    await this.file.writeFile.unlinked().perform((filesystem) => {
      this.writeToFilesystem(filesystem, { incremental: true });
      this.changedSince = undefined;
      this.setDirty.cancelAll();
    });
  });

  /** Keeps the latest: the last one sees all that was written. */
  reloadData = keepLatestTask(async (): Promise<void> => {
    const since = this.services.lastDataLoad;
    const read = this.file.readFile.unlinked().perform((filesystem) => this.takeOver(filesystem), since === undefined ? {} : { since });
    this.reload = Promise.allSettled([read]);
    try {
      await read;
    } catch (error) {
      if (!didCancel(error)) captureException(new Error('Failed to reload data', { cause: error }));
    }
  });

  /** Replaces the whole document by what `make` makes of it. */
  reloadFromFilesystem = task(async (make: () => Promise<Filesystem>): Promise<void> => {
    this.isReplacing = true;
    try {
      const source = await make();
      await this.writeLast().catch(captureException); // while one write goes on, the next would be left out
      this.setDirty.cancelAll();
      this.file.markDirty(); // the user's file still has the old one
      await this.file.writeFile.perform((filesystem) => source.copyTo(filesystem));
      await this.reloadData.perform();
    } finally {
      this.isReplacing = false;
      void this.heldInput.release();
    }
  });

  navigateTo = task(async (path: string): Promise<void> => {
    await this.reload;
    const root = environment.routerRootURL;
    const route = path.startsWith(root) ? `/${path.slice(root.length)}` : path;
    if (this.router.recognize(root + route.slice(1))) await this.router.transitionTo(route).followRedirects();
  });

  /** Drops further calls: the first ends when the framework has done all that belongs to this turn. */
  private dirtyGuard = dropTask(async (): Promise<void> => {
    this.isGuarded = true;
    try {
      await timeout(0);
    } finally {
      this.isGuarded = false;
      void this.heldInput.release();
    }
  });

  /** The document as a tree of its own, pending changes included. */
  writeToFilesystem(filesystem: Filesystem, options?: WriteOptions): void {
    this.flushPendingChanges();
    this.services.write(filesystem, options);
  }

  /** Editors report changes a moment after the last key. */
  flushPendingChanges(): void {
    this.editor?.flushChanges();
    this.services.tagging.updateTags();
  }

  private async takeOver(filesystem: Filesystem): Promise<void> {
    this.loadBefore = { time: this.services.lastDataLoad };
    try {
      await this.services.reload(filesystem);
      this.perform(this.dirtyGuard.perform()); // some changes follow at the end of the turn
    } catch (error) {
      if (isDestroying(this)) return; // the document ended while it was read
      captureException(error);
      setTimeout(this.reloadPage, 1);
    } finally {
      this.loadBefore = undefined;
    }
  }

  private onSetWriter(isWriter: boolean): void {
    if (!isWriter) {
      this.perform(this.stopWriting());
      return;
    }
    this.isWriter = true;
    if (this.file.isDirty) this.noteChange(); // the last write had failed
    void this.heldInput.release();
  }

  /** The next writer begins when this window's last changes are in the folder. */
  private async stopWriting(): Promise<void> {
    this.flushPendingChanges();
    this.isWriter = false;
    this.setDirty.cancelAll();
    for (const start = Date.now(); this.services.editorsManager.isUploading && Date.now() - start < MOST_UPLOAD_MS; await timeout(20))
      this.file.markDirty();
    if (this.file.isDirty || this.writeData.isRunning) await this.writeLast().catch(() => {}); // told by whoever asked for it
    shellBridge.sendIpcEvent('file-event', 'writer-stopped', this.file.isDirty);
  }

  /** Ends with the last write that was asked for: while one waits, a further request takes its place. */
  private async writeLast(): Promise<void> {
    let write: Promise<void> = this.writeData.perform();
    for (;;)
      try {
        return await write;
      } catch (error) {
        const latest = this.writeData.lastPerformed;
        if (!didCancel(error) || !latest || latest === write) throw error;
        write = latest;
      }
  }

  private onHolding(isHolding: boolean): void {
    this.hold(isHolding);
    if (isHolding) this.perform(this.showWaiting.perform());
    else void this.showWaiting.cancelAll();
  }
  /** The shell lets this window write for it, also when the user is in another one by then. */
  private hold(isHolding: boolean): void {
    this.holders += isHolding ? 1 : -1;
    if (this.holders === Number(isHolding)) shellBridge.sendIpcEvent('file-event', isHolding ? 'input-held' : 'input-released');
  }

  /** Work that has taken a while changes the document here: the user may have gone on to another window. */
  private async inTurn<Result>(change: () => Result | Promise<Result>): Promise<Result> {
    this.hold(true);
    try {
      while (!this.isWriter || this.isReloading || this.isLoadingFilesystem) {
        if (isDestroying(this)) throw new Error('The document was closed before the work on it ended');
        await timeout(20);
      }
      return await change();
    } finally {
      this.hold(false);
    }
  }

  private showWaiting = restartableTask(async (): Promise<void> => {
    await timeout(PATIENCE_MS);
    if (this.systemMessage.activeMessage?.action) return; // what waits may be a press on its "Undo"
    const message = this.systemMessage.loading({ body: 'Waiting for the changes of another window...', includeBackdrop: false });
    try {
      await forever;
    } finally {
      message.dismiss();
    }
  });

  private perform(running: Promise<unknown>): void {
    running.catch((error: unknown) => {
      if (!didCancel(error)) captureException(error);
    });
  }
}

async function loadServices(file: FileService, services: ServicesManager, migrateSuggestionAuthorsTo?: Author): Promise<LoadFlags> {
  let flags: LoadFlags = {};
  try {
    await file.readFile.perform(async (filesystem) => {
      flags = await services.load(filesystem, { readsTextsLate: true, ...(migrateSuggestionAuthorsTo && { migrateSuggestionAuthorsTo }) });
    });
  } catch (error) {
    captureException(error, { message: 'Failed to load filesystem' });
    throw error;
  }
  return flags;
}

function messageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}
