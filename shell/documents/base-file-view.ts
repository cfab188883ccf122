/** One open document: its temporary folder, the user's file it belongs to, and its windows. The user's file changes only by saving. */
import { writeFile } from 'node:fs/promises';
import { basename, parse } from 'node:path';
import { reportError } from '../crash-reports.ts';
import { dialogFilters, type FileType } from '../file-types.ts';
import type { WindowType } from '../ipc/document-windows.ts';
import type { OpenOptions } from '../launch-url.ts';
import { failureBox } from '../failure-box.ts';
import { TaskQueue } from '../task-queue.ts';
import { askAboutUnsavedChanges } from './ask-about-unsaved-changes.ts';
import { DocumentWindows, type DocumentWindowsOptions } from './document-windows.ts';
import { wasChanged, type FileVersion } from './file-version.ts';
import { saveFolder } from './save-folder.ts';
import { suggestName } from './suggest-name.ts';
import type { WriteFile } from './safe-write-file.ts';

let newDocumentCount = 0;

export interface FileViewOptions extends DocumentWindowsOptions {
  readonly path?: string;
  /** What the file was when it was opened. */
  readonly version?: FileVersion;
  /** The file that a document restored after a crash belonged to. */
  readonly recoveredPath?: string;
  readonly onDirtyChange?: (view: FileView, isDirty: boolean) => void;
  readonly isOpenElsewhere?: (view: FileView, path: string) => Promise<boolean>;
  readonly onSaveAs?: (view: FileView, path: string) => void;
  readonly onClose?: (view: FileView) => void;
}

const FOLDER_DELETED = 'The folder where this file was saved has been deleted. Please choose "Save As" to save to a different folder.';
const UNEXPECTED =
  'An unexpected error occurred while trying to save. Try choosing "Save As" to save to a different location, ' +
  'or contact Kelvo support for technical assistance.';

export class FileView extends DocumentWindows {
  /** One save at a time. */
  readonly writeFileLimitFn = new TaskQueue();
  writeFile: WriteFile = (path, data) => writeFile(path, data, { flush: true });

  path: string | undefined;
  recoveredPath: string | undefined;
  /** The file that has this document. A chosen path may be that of another one until it is written. */
  writtenPath: string | undefined;
  newDocumentNumber: number | undefined;
  isDirty: boolean;
  /** A save waits for the writer's changes. */
  isSaving = false;

  readonly #options: FileViewOptions;
  readonly #end = Promise.withResolvers<void>();
  /** Reports of changes so far: a save counts as complete only if none came in meanwhile. */
  #changes = 0;
  #isAskingAboutChanges = false;
  /** Chosen, but not written yet: until then, lists of recent files leave it out. */
  #newPath: string | undefined;
  #version: FileVersion | undefined;
  #knowsOfFailure = false;
  #save: PromiseWithResolvers<void> | undefined;

  constructor(fileType: FileType, options: FileViewOptions) {
    super(fileType, options);
    this.#options = options;
    this.path = options.path;
    this.#version = options.version;
    this.recoveredPath = options.recoveredPath;
    this.writtenPath = options.path ?? options.recoveredPath;
    this.isDirty = !options.path;
    if (!options.path) this.newDocumentNumber = ++newDocumentCount;
  }

  /** Ends with the save that goes on: only then is it known whether there is anything to ask about. */
  get saveEnd(): Promise<void> | undefined {
    return this.#save?.promise;
  }
  #onSaveEnd(): void {
    if (this.isSaving || !this.writeFileLimitFn.isIdle) return;
    this.#save?.resolve();
    this.#save = undefined;
  }

  /** The next finished save ends the document. */
  get isClosing(): boolean {
    return this.windowStates.isClosing;
  }

  get windowTitle(): string {
    if (this.path) return basename(this.path);
    if (!this.recoveredPath) return `Document${this.newDocumentNumber ?? 1}`;
    const { name, ext } = parse(this.recoveredPath);
    return `${name} [RECOVERED]${ext}`;
  }

  protected get flags(): string {
    return `${this.path ? 'p' : ''}${this.isDirty ? 'd' : ''}${this.isSaving ? 's' : ''}${this.isClosing ? 'c' : ''}`;
  }

  async open({ launchParams, onRenderedEvent }: OpenOptions = {}): Promise<void> {
    this.logger.info('opening');
    const urlSearch = launchParams && `?${new URLSearchParams({ launchParams: JSON.stringify(launchParams) })}`;
    await this.openWindow({ type: this.firstWindowType, urlSearch, onRenderedEvent });
  }

  protected get firstWindowType(): WindowType {
    return this.windowStates.mainType;
  }

  /** Asks about unsaved changes. */
  close(): void {
    this.logger.info('close');
    if (this.mustAsk) void this.showDirtyPrompt();
    else this.destroy();
  }

  /** False when cancelled. True can come before the file is written. */
  async save(): Promise<boolean> {
    this.logger.info('save');
    if (!this.path && !(await this.#showSaveAsDialog())) return false;
    this.#performSave();
    return true;
  }

  async saveAs(): Promise<boolean> {
    this.logger.info('saveAs');
    if (!(await this.#showSaveAsDialog())) return false;
    this.#performSave();
    return true;
  }

  async saveAndClose(): Promise<void> {
    this.logger.info('saveAndClose');
    if (!this.path && !(await this.#showSaveAsDialog())) return;
    this.windowStates.isClosing = true;
    this.#performSave();
  }

  /** The document becomes a new one. */
  disassociateFilePath(windowId: number): void {
    this.path = this.writtenPath = undefined;
    void this.folder.flush().catch(reportError); // no file of the user's could mend it any more
    this.newDocumentNumber = ++newDocumentCount;
    this.markDirty(windowId);
    this.updateTitles();
  }

  #performSave(): void {
    this.isSaving = true;
    this.#save ??= Promise.withResolvers();
    if (!this.election.checkWriteData()) void this.#completeSave();
  }

  #completeSave(): Promise<void> {
    this.logger.info('completing save');
    this.isSaving = false;
    const path = this.path!;
    const save = this.writeFileLimitFn.run(async () => {
      if (!(await this.#mayReplace(path))) return this.#failToSave();
      const changes = this.#changes;
      const isComplete = !this.election.hasUnwrittenChanges;
      try {
        this.#version = await saveFolder(this.tempPath, path, this.writeFile);
      } catch (error) {
        this.logger.error('error saving', error);
        this.#failToSave();
        return this.#showSaveFailure((error as NodeJS.ErrnoException).code === 'ENOENT' ? FOLDER_DELETED : UNEXPECTED, error);
      }
      this.logger.info('save complete');
      this.recoveredPath = undefined;
      this.writtenPath = path;
      if (path === this.#newPath) {
        this.#newPath = undefined;
        this.#options.onSaveAs?.(this, path);
      }
      if (this.writeFileLimitFn.isAnotherWaiting) return;
      // what was changed since the folder was read is not in the file
      if (isComplete && changes === this.#changes && !this.election.hasHeldInput) {
        this.#setDirty(false);
        if (this.isClosing) this.destroy();
      } else if (this.isClosing) this.#performSave();
    });
    return save.finally(() => this.#onSaveEnd());
  }

  /** What the window shows is in no file. */
  #failToSave(): void {
    this.windowStates.isClosing = false;
    this.#setDirty(true);
    this.election.updateWriter();
  }

  #showSaveFailure(message: string, error: unknown): void {
    void this.context.desktop.showMessageBox(failureBox('Failed to save file', message, error), this.dialogWindow);
  }

  /** A colleague may have saved the same file of a shared folder. */
  async #mayReplace(path: string): Promise<boolean> {
    if (path === this.#newPath || !this.#version || !(await wasChanged(path, this.#version))) return true;
    const answer = await this.context.desktop.showMessageBox(
      {
        type: 'warning',
        title: 'File Changed',
        message: `Somebody else has changed '${basename(path)}' since you opened or saved it. Do you want to replace their version by yours?`,
        detail: 'To keep both, cancel and choose "Save As".',
        buttons: ['Replace', 'Cancel'],
        defaultId: 1,
        cancelId: 1,
      },
      this.dialogWindow,
    );
    return answer === 0;
  }

  /** The chosen path counts at once, before anything is written there. */
  async #showSaveAsDialog(): Promise<boolean> {
    const path = await this.#choosePath();
    if (!path) return false;
    this.path = path;
    this.#newPath = path;
    this.#options.onSaveAs?.(this, path);
    this.updateTitles();
    return true;
  }

  async #choosePath(): Promise<string | undefined> {
    const { desktop } = this.context;
    const defaultPath = this.path ?? this.recoveredPath ?? (await suggestName(this.tempPath));
    for (;;) {
      const path = await desktop.showSaveDialog({ defaultPath, filters: dialogFilters([this.fileType.fileExtension]) }, this.dialogWindow);
      if (!path || !(await this.#options.isOpenElsewhere?.(this, path))) return path;
      const message = `'${basename(path)}' is open in another window. Please close it there first, or choose another name.`;
      await desktop.showMessageBox({ type: 'error', title: 'File Is Open', message }, this.dialogWindow);
    }
  }

  #setDirty(isDirty: boolean): void {
    if (this.isDirty === isDirty) return;
    this.isDirty = isDirty;
    this.#options.onDirtyChange?.(this, isDirty);
    this.updateTitles();
  }

  protected async showDirtyPrompt(): Promise<void> {
    if (this.#isAskingAboutChanges) return;
    this.#isAskingAboutChanges = true;
    await this.saveEnd;
    const answer = this.mustAsk ? await askAboutUnsavedChanges(this.context.desktop, [this.windowTitle], this.dialogWindow) : 'discard';
    this.#isAskingAboutChanges = false;
    if (answer === 'discard') this.destroy();
    else if (answer === 'save') await this.saveAndClose();
  }

  protected onChanged(): void {
    this.#changes++;
    this.#setDirty(true);
  }

  protected async onWritten(): Promise<void> {
    this.#knowsOfFailure = false;
    if (!this.isSaving) return;
    const save = this.#completeSave();
    if (this.isClosing) await save;
  }

  protected onWriteFailed(isAwaited: boolean, error: unknown): void {
    this.#setDirty(true);
    if (isAwaited || this.isSaving) {
      this.giveUpWaiting();
      this.election.updateWriter();
      this.#showSaveFailure(UNEXPECTED, error);
    } else if (!this.#knowsOfFailure) {
      const message = 'Your latest changes could not be stored. They will be lost if the program ends before that succeeds.';
      void this.context.desktop.showMessageBox(failureBox('Changes Not Stored', message, error), this.dialogWindow);
    }
    this.#knowsOfFailure = true;
  }

  protected giveUpWaiting(): void {
    this.isSaving = false;
    this.windowStates.isClosing = false;
    this.#onSaveEnd();
  }

  /** When all is saved and cleared away. */
  get ended(): Promise<void> {
    return this.#end.promise;
  }

  /** Nobody decided what becomes of the changes: the next start brings them back. */
  get isAbandoned(): boolean {
    return this.wasTakenAway && this.isDirty;
  }

  protected async onAllClosed(): Promise<void> {
    this.windowStates.isClosing = true;
    await this.writeFileLimitFn.end; // saves read the folder
    this.#options.onClose?.(this); // first: of a folder that is half deleted nothing may come back
    if (!this.isAbandoned) await this.folder.delete().catch((error) => this.logger.warn('cannot delete the temporary folder', error));
    this.#end.resolve();
  }
}
