/** Makes the view of a new, a saved or a restored document: its temporary folder is filled, its first window is yet to open. */
import { existsSync } from 'node:fs';
import { stat } from 'node:fs/promises';
import { dirname, join, parse } from 'node:path';
import type { FileType } from '../file-types.ts';
import type { FileTypeName } from '../ipc/document-windows.ts';
import type { FileView, FileViewOptions } from './base-file-view.ts';
import { DraftingFileView, EpProsecutionFileView, ReviewFileView, UsProsecutionFileView } from './file-views.ts';
import { changesFolder, DocumentFolder } from './document-folder.ts';
import { readWholeFile } from './read-whole-file.ts';
import { copyTemplateFolder, makeTempPath, tempArea } from './temp-folder.ts';
import { DamagedZip, unzip, unzipFile } from './unzip-file.ts';

const views = {
  drafting: DraftingFileView,
  'us-prosecution': UsProsecutionFileView,
  'ep-prosecution': EpProsecutionFileView,
  review: ReviewFileView,
} satisfies Record<FileTypeName, typeof FileView>;

type Options = Omit<FileViewOptions, 'tempPath' | 'path' | 'recoveredPath'>;

/** From the type's empty document, or with the content of another one. */
export async function createNewFileView(fileType: FileType, initialDataPath: string | undefined, options: Options): Promise<FileView> {
  const { bundleAssets, desktop, userData } = options.context;
  const tempPath = await makeTempPath(userData, fileType.defaultBasename, fileType.fileExtension);
  if (initialDataPath) await unzipFile(desktop, initialDataPath, tempPath);
  else await copyTemplateFolder(join(bundleAssets, fileType.templateDirPath), tempPath);
  await new DocumentFolder(tempPath).flush(); // it counts as changed at once, and no file of the user's could mend it
  return new views[fileType.type](fileType, { ...options, tempPath });
}

/** The user may have a writable copy of a read-only file opened instead. What is left of a damaged one becomes an unsaved copy. */
export async function createSavedFileView(fileType: FileType, path: string, options: Options): Promise<FileView> {
  const { desktop, userData } = options.context;
  const tempPath = await makeTempPath(userData, parse(path).name, fileType.fileExtension);
  const { path: opened, version, isDamaged } = await unzipFile(desktop, path, tempPath, { ensureWriteableSrc: true });
  if (isDamaged) await new DocumentFolder(tempPath).flush();
  return new views[fileType.type](fileType, {
    ...options,
    tempPath,
    ...(isDamaged ? { recoveredPath: opened } : { path: opened, version }),
  });
}

/** undefined when nothing is left of the document. */
export async function createRecoveredFileView(
  fileType: FileType,
  { tempPath, path }: { readonly tempPath: string; readonly path?: string },
  options: Options,
): Promise<FileView | undefined> {
  const { desktop, userData } = options.context;
  // the folder is deleted with the document: a damaged record must not name any other
  if (dirname(tempPath) !== tempArea(userData)) return undefined;
  const status = await stat(tempPath).catch(() => undefined);
  if (!status && !existsSync(changesFolder(tempPath))) return undefined;
  let folder = tempPath;
  if (status?.isFile()) {
    folder = await makeTempPath(userData, fileType.defaultBasename, fileType.fileExtension);
    await unzipFile(desktop, tempPath, folder);
  }
  await new DocumentFolder(folder).recover(async () => {
    if (!path || !existsSync(path)) return;
    await unzip(await readWholeFile(path), folder).catch((error) => {
      if (!(error instanceof DamagedZip)) throw error; // the folder is all there is
    });
  });
  return new views[fileType.type](fileType, { ...options, tempPath: folder, recoveredPath: path });
}
