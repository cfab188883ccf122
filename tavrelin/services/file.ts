/** The page's one door to whole documents: opens, creates, saves and exports them, and reads and writes the open one under the lock. */
import { registerDestructor } from '@ember/destroyable';
import type Owner from '@ember/owner';
import { getOwner } from '@ember/owner';
import Service, { service } from '@ember/service';
import { tracked } from '@glimmer/tracking';
import { enqueueTask, restartableTask, task } from 'ember-concurrency';
import type { VorlaneService } from '../../lib/vorlane/vorlane-service.ts';
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import type { SnapshotOptions } from '../../shell/ipc/document-folder.ts';
import type { FileTypeName } from '../../shell/ipc/document-windows.ts';
import type { RelayedEvent } from '../../shell/ipc/events.ts';
import type { FileStatus } from '../../shell/ipc/lent-system.ts';
import type { RecentFilesKey } from '../../shell/ipc/shell-settings.ts';
import { FullStackError } from '../common/full-stack-error.ts';
import { captureException } from '../common/report.ts';
import shellBridge from '../common/shell-bridge.ts';
import type { SystemMessages } from '../common/status-message.ts';
import { whyUnreadable } from '../common/files/why-unreadable.ts';
import { ImportTaggingOptions } from '../docx-import/import-tagging-options.gts';
import type { Filesystem } from '../document-services/storage/filesystem.ts';
import { FolderFilesystem } from '../document-services/storage/folder-filesystem.ts';
import type { CleanTexts } from '../document-services/storage/stored-tree.ts';
import { styleTemplate } from '../document-services/spec/style-template.ts';
import { ZipFilesystem } from '../document-services/storage/zip-filesystem.ts';
import type { ConversionOptions, ConvertedDocx, ReviewContent, TagCreationOptions } from '../docx-import/convert-docx.ts';
import type AppConfigService from './app-config.ts';
import type MetricsService from './metrics.ts';

export interface RecentFile {
  readonly path: string;
  readonly stats: FileStatus;
}

interface NewFileOptions {
  readonly initialDataBlob?: Blob;
  /** Sent to the new document's window once it has rendered. */
  readonly onRenderedEvent?: RelayedEvent;
}

interface OpenFileOptions {
  /** The user is asked for a file when absent. */
  readonly path?: string;
  readonly preferredType?: FileTypeName;
  /** The user is asked when absent and a Word file is opened. */
  readonly tagCreationOptions?: TagCreationOptions;
}

const EXPORT_FAILURES: Readonly<Record<string, string>> = {
  EBUSY: 'Cannot overwrite file since it is open by another application. Please quit any applications that have it open and try again.',
  EACCES: 'You do not have permission to save a file there.',
  EPERM: 'You do not have permission to save a file there.',
};
/** Behind the code of other failures. */
const REASONS: Readonly<Record<string, string>> = {
  ENOSPC: 'There is no space left on the disk.',
  EDQUOT: 'The space that you may use on this disk is full.',
  ENAMETOOLONG: 'The name is too long.',
  EROFS: 'Nothing can be written on this disk.',
};
const loadDocxConversion = () => import('../docx-import/convert-docx.ts');

export default class FileService extends Service {
  @service('system-message') declare private readonly systemMessage: SystemMessages;
  @service('app-config') declare private readonly appConfig: AppConfigService;
  @service declare private readonly metrics: MetricsService;
  @service declare private readonly vorlane: VorlaneService;

  /** The shell knows that the document has changes since the last write. */
  isDirty = false;
  private failedWrite: FolderFilesystem | undefined;
  private readonly cleanTexts: CleanTexts = new Map();
  /** Newest first. */
  @tracked recentFiles: readonly RecentFile[] = [];
  @tracked recentStyleTemplateFiles: readonly RecentFile[] = [];

  constructor(owner?: Owner) {
    super(owner);
    const refresh = () => void this.getRecentFilesTask.perform().catch(captureException);
    registerDestructor(this, shellBridge.addIpcEventListener('recent-docs-changed', refresh));
    registerDestructor(
      this,
      shellBridge.addIpcEventListener('show-notice', (text) => void this.systemMessage.info(text)),
    );
    refresh();
  }

  // the open document

  /** `since` leaves out the content of older files, which are fetched when they are read. */
  readonly readFile = task(async (callback: (filesystem: Filesystem) => unknown, options: SnapshotOptions = {}): Promise<void> => {
    const folder = await shellBridge.invokeIpcCommand('requestReadData');
    try {
      const snapshot = await shellBridge.invokeIpcCommand('readDocumentFolder', options);
      await callback(new FolderFilesystem(folder, snapshot, { isReadOnly: true, cleanTexts: this.cleanTexts }));
    } finally {
      shellBridge.sendIpcEvent('file-event', 'read-data-complete');
    }
  });

  /**
   * All that the callback changes reaches the folder at once, or nothing does, the task fails and the next write makes up for it.
   * Queued: each caller has something else to write.
   */
  readonly writeFile = enqueueTask(async (callback: (filesystem: Filesystem) => unknown): Promise<void> => {
    const folder = await shellBridge.invokeIpcCommand('requestWriteData');
    if (folder === 'reader') throw new FullStackError('Trying to write data, but not allowed');
    if (folder === 'writing') return;
    let filesystem: FolderFilesystem | undefined;
    try {
      const snapshot = await shellBridge.invokeIpcCommand('readDocumentFolder', { inlineLimit: 0 });
      filesystem = new FolderFilesystem(folder, snapshot);
      if (this.failedWrite) filesystem.redo(this.failedWrite);
      this.isDirty = false; // what changes from here on may miss this write
      await callback(filesystem);
      await filesystem.flush();
      this.failedWrite = undefined;
      shellBridge.sendIpcEvent('file-event', 'write-data-complete');
    } catch (error) {
      this.failedWrite = filesystem ?? this.failedWrite;
      this.isDirty = true;
      shellBridge.sendIpcEvent('file-event', 'write-data-complete', true);
      throw error;
    }
  });

  /** Tells the shell of the first change after each write. */
  markDirty(): void {
    if (this.isDirty) return;
    this.isDirty = true;
    shellBridge.sendIpcEvent('file-event', 'mark-dirty');
  }

  /** The document becomes a new one. */
  async disassociateFilePath(): Promise<void> {
    this.isDirty = true;
    await shellBridge.invokeIpcCommand('disassociateFilePath');
  }

  closeFile(): Promise<void> {
    return shellBridge.invokeIpcCommand('closeFile');
  }
  /** Write the session's changes first. False when cancelled. */
  saveFile(): Promise<boolean> {
    return shellBridge.invokeIpcCommand('saveFile');
  }
  saveFileAs(): Promise<boolean> {
    return shellBridge.invokeIpcCommand('saveFileAs');
  }
  readonly getPath = task(async () => shellBridge.invokeIpcCommand('getPath'));

  // other documents

  readonly newFile = task(async (type: FileTypeName, { initialDataBlob, onRenderedEvent }: NewFileOptions = {}): Promise<void> => {
    this.metrics.trackEvent({ event: 'V2.newFile', fileType: type, withData: !!initialDataBlob });
    const event = onRenderedEvent ? { onRenderedEvent } : {};
    if (!initialDataBlob) return shellBridge.invokeIpcCommand('newFile', type, event);
    const { promises: files } = shellBridge.system.files;
    const archive = await ZipArchive.open(await bytesOf(initialDataBlob));
    const initialDataPath = await shellBridge.tmp.file();
    try {
      await files.writeFile(initialDataPath, await archive.generateAsync());
      await shellBridge.invokeIpcCommand('newFile', type, { initialDataPath, ...event });
    } finally {
      await files.unlink(initialDataPath);
    }
  });

  readonly openFile = task(async ({ path, preferredType = 'drafting', tagCreationOptions }: OpenFileOptions = {}): Promise<void> => {
    path ??= (await shellBridge.invokeIpcCommand('chooseFileForOpen', preferredType)) ?? undefined;
    if (!path) return;
    const extension = extensionOf(path);
    if (extension === '.docx') {
      const options = tagCreationOptions ?? (await this.chooseDocxTagCreationOptions());
      if (options) await this.openDocx(path, options);
    } else if (['.kv', '.qv', '.kvr', '.kvx'].includes(extension)) await shellBridge.invokeIpcCommand('openApplicationFile', path);
    else this.refuse(path);
  });

  private async openDocx(path: string, options: TagCreationOptions): Promise<void> {
    let message = this.systemMessage.loading('Converting docx file...');
    try {
      const converted = await this.convertDocxToQv(path, true, options);
      message = converted.message ?? message;
      const notice = converted.notices.join(' ');
      await this.newFile.perform('drafting', {
        initialDataBlob: converted.blob,
        ...(notice && { onRenderedEvent: ['show-notice', notice] }),
      });
    } catch (error) {
      await this.reportUnreadable(path, error);
    } finally {
      message.dismiss();
    }
  }

  /** A new EP document with the page styles of an existing document. */
  readonly openFileAsStyleTemplate = task(async ({ path }: { readonly path?: string } = {}): Promise<void> => {
    path ??= (await shellBridge.invokeIpcCommand('chooseFileForOpen', 'ep-prosecution')) ?? undefined;
    if (!path) return;
    const name = nameOf(path);
    const message = this.systemMessage.loading(`Loading template settings from '${name}'...`);
    try {
      await shellBridge.invokeIpcCommand('addRecentFile', path, { asStyleTemplate: true });
      const template = await styleTemplate(await readArchive(path));
      const initialDataBlob = new Blob([await template.generateAsync({ compression: 'DEFLATE' })]);
      await this.newFile.perform('ep-prosecution', { initialDataBlob, onRenderedEvent: ['open-as-style-template', path] });
    } catch (error) {
      captureException(error);
      this.systemMessage.error(`Something went wrong trying to access template settings from '${name}'. Please contact Kelvo support.`);
    } finally {
      message.dismiss();
    }
  });

  /** Nothing when there is no content to review: a saved review opens in a window of its own. */
  readonly loadFileDataForReview = task(async (path: string): Promise<ReviewContent | undefined> => {
    const extension = extensionOf(path);
    try {
      if (extension === '.docx') return await this.convertDocxForReview.perform(path);
      if (['.kv', '.qv'].includes(extension)) return { fs: new ZipFilesystem(await readArchive(path)) };
    } catch (error) {
      await this.reportUnreadable(path, error);
      return undefined;
    }
    if (extension === '.kvx') await shellBridge.invokeIpcCommand('openApplicationFile', path);
    else this.refuse(path);
    return undefined;
  });

  readonly convertDocxForReview = task(async (path: string): Promise<ReviewContent> => {
    const { convertDocxForReview } = await loadDocxConversion();
    return convertDocxForReview(path, this.conversionOptions(false));
  });

  async convertDocxToQv(path: string, withChemistry: boolean, tagCreationOptions?: TagCreationOptions): Promise<ConvertedDocx> {
    const { convertDocxToQv } = await loadDocxConversion();
    return convertDocxToQv(path, { ...this.conversionOptions(withChemistry), tagCreationOptions });
  }

  private conversionOptions(withChemistry: boolean): ConversionOptions {
    const isChemDrawJsEnabled = !!this.appConfig.features.ChemDrawJS;
    return { owner: getOwner(this)!, systemMessage: this.systemMessage, ...(withChemistry && { chemistry: { isChemDrawJsEnabled } }) };
  }

  /** Nothing when the user closes the dialog. */
  chooseDocxTagCreationOptions(): Promise<TagCreationOptions | undefined> {
    return new Promise((answer) => void this.vorlane.render(ImportTaggingOptions, answer));
  }

  // exports

  /** The written path; null when cancelled or failed, which the user was told. */
  readonly exportFileAs = task(async (content: string | Uint8Array | Blob, name: string): Promise<string | null> => {
    const path = await shellBridge.invokeIpcCommand('exportFileAs', name);
    if (!path) return null;
    try {
      await shellBridge.system.files.promises.writeFile(path, content instanceof Blob ? await bytesOf(content) : content);
      return path;
    } catch (error) {
      const { code = '' } = error as { readonly code?: string };
      const known = EXPORT_FAILURES[code];
      const reason = REASONS[code];
      this.systemMessage.error(known ?? [`Unable to save a file there (${code})`, reason].filter(Boolean).join('. '));
      if (!known) captureException(error);
      return null;
    }
  });

  readonly exportFilesystem = task(async (filesystem: Filesystem, name = 'export'): Promise<string | null> => {
    const path = await shellBridge.invokeIpcCommand('exportFileAs', `${name}.kv`);
    if (!path) return null;
    const copy = new ZipFilesystem();
    await filesystem.copyTo(copy);
    await shellBridge.system.files.promises.writeFile(path, await copy.zipObj.generateAsync({ compression: 'DEFLATE' }));
    return path;
  });

  /** Restartable: only the newest lists count. */
  readonly getRecentFilesTask = restartableTask(async (): Promise<void> => {
    this.recentFiles = await recentFiles('recentDocs');
    this.recentStyleTemplateFiles = await recentFiles('recentStyleTemplateDocs');
  });

  private refuse(path: string): void {
    const extension = shellBridge.system.path.extname(path);
    this.systemMessage.error(
      extension.toLowerCase() === '.doc'
        ? 'The .doc file type is not supported. Please save the document as a .docx and try again.'
        : `Cannot open ${nameOf(path)}. ${extension} files are not supported.`,
    );
  }

  private async reportUnreadable(path: string, error: unknown): Promise<void> {
    const reason = await whyUnreadable(path, error);
    this.systemMessage.error(`Cannot open '${nameOf(path)}'. ${reason ?? 'Please contact Kelvo support.'}`);
    if (!reason) captureException(error);
  }
}

const nameOf = (path: string): string => shellBridge.system.path.basename(path);
const extensionOf = (path: string): string => shellBridge.system.path.extname(path).toLowerCase();
const bytesOf = async (blob: Blob): Promise<Uint8Array> => new Uint8Array(await blob.arrayBuffer());
const readArchive = async (path: string): Promise<ZipArchive> => ZipArchive.open(await shellBridge.system.files.promises.readFile(path));

async function recentFiles(key: RecentFilesKey): Promise<RecentFile[]> {
  const paths = (await shellBridge.invokeIpcCommand('getRecentFiles', key)) ?? [];
  return Promise.all(paths.map(async (path) => ({ path, stats: await shellBridge.system.files.promises.stat(path) })));
}
