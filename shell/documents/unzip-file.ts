/** Brings a document into its temporary folder. Whatever prevents it is told to the user here, once. */
import { mkdirSync, promises as files, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Desktop } from '../../runtime/desktop.ts';
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import { createLogger } from '../logger.ts';
import { CopyFileError } from './copy-file-error.ts';
import { fileVersion, type FileVersion } from './file-version.ts';
import { createReadOnlyCopy } from './read-only-copy.ts';
import { readWholeFile } from './read-whole-file.ts';

const log = createLogger('unzip-file');

export type Dialogs = Pick<Desktop, 'showMessageBox'>;

/** Documents grow by some factor when they are unzipped; a small file that claims to hold gigabytes is a trap. */
const LARGEST_SMALL = 256 * 1024 * 1024;
const LARGEST_GROWTH = 20;
/** Files from this size on are written side by side. */
const LARGE = 256 * 1024;

/** The disk is to blame for these. Any other failure to write is the entry's: its name is too long, or that of a folder. */
const DISK_FAILURES = ['ENOSPC', 'EDQUOT', 'EROFS', 'EIO', 'EACCES', 'EPERM', 'EMFILE', 'ENFILE'];
/** What the user knows of a document's parts, by the folder or file that they are in. */
const PARTS: Readonly<Record<string, string>> = {
  spec: 'sections',
  claims: 'claims',
  drawings: 'drawings',
  media: 'pictures and other inserted files',
  parts: 'parts',
  term: 'terms',
  'comments.json': 'comments',
  'suggestions.json': 'tracked changes',
};

interface UnzipOptions {
  /** A read-only file is copied first, if the user wants that. */
  readonly ensureWriteableSrc?: boolean;
}
export interface UnzippedFile {
  /** That of the copy, when one was made. */
  readonly path: string;
  readonly version: FileVersion;
  /** Some entries are damaged and missing now, which the user knows. */
  readonly isDamaged: boolean;
}

export async function unzipFile(
  dialogs: Dialogs,
  source: string,
  folder: string,
  { ensureWriteableSrc }: UnzipOptions = {},
): Promise<UnzippedFile> {
  if (ensureWriteableSrc) source = await writeableSource(dialogs, source);
  const bytes = await readWholeFile(source).catch((error) => reportAccessError(dialogs, source, error));
  const version = await fileVersion(source, bytes);
  const missing = await unzip(bytes, folder).catch(async (error) => {
    await files.rm(folder, { recursive: true, force: true });
    if (!(error instanceof DamagedZip)) throw error;
    log.error('Invalid zip file', error.cause);
    await showError(dialogs, 'Invalid File', `The file located at '${source}' is not a valid Kelvo Variraz file.`);
    throw new CopyFileError('Invalid zip file.');
  });
  if (missing.length) await tellMissing(dialogs, source, missing);
  return { path: source, version, isDamaged: missing.length > 0 };
}

export class DamagedZip extends Error {}

/** Answers the paths of damaged entries. A container without any other is refused. */
export async function unzip(bytes: Uint8Array, folder: string): Promise<string[]> {
  const largest = LARGEST_SMALL + LARGEST_GROWTH * bytes.length;
  const zip = await ZipArchive.open(bytes, { entry: largest, archive: largest }).catch((cause) => {
    throw new DamagedZip('The container is damaged', { cause });
  });
  const missing: string[] = [];
  const giveUp = (path: string, error: unknown) => {
    if (DISK_FAILURES.includes(codeOf(error) ?? '')) throw error;
    log.error('Damaged entry', path, error);
    missing.push(path);
  };
  await files.mkdir(folder, { recursive: true });
  const made = new Set<string>();
  const large: Promise<void>[] = [];
  try {
    for (const entry of zip.entries) {
      const target = join(folder, entry.path);
      try {
        const content = await entry.view();
        const parent = dirname(target);
        if (!made.has(parent)) mkdirSync(parent, { recursive: true });
        made.add(parent);
        // waiting for each of many small files would take several times as long
        if (content.length < LARGE) {
          writeFileSync(target, content);
          continue;
        }
        const write = files.writeFile(target, content).catch((error) => giveUp(entry.path, error));
        write.catch(() => {}); // heard of below
        large.push(write);
      } catch (error) {
        giveUp(entry.path, error);
      }
    }
  } finally {
    await Promise.allSettled(large); // nothing may come after a failure
  }
  await Promise.all(large);
  if (missing.length && missing.length === zip.entries.length) throw new DamagedZip('All entries are damaged');
  return missing;
}

async function tellMissing(dialogs: Dialogs, source: string, missing: readonly string[]): Promise<void> {
  const parts = Map.groupBy(missing, (path) => PARTS[path.split('/')[0]!] ?? 'other data');
  const named = Array.from(parts, ([part, { length }]) => `${part} (${length})`);
  await dialogs.showMessageBox({
    type: 'warning',
    title: 'Damaged File',
    message:
      `Some parts of the file located at '${source}' are damaged and cannot be read. ` +
      'The others are opened as an unsaved copy; the file itself stays as it is.',
    detail: `Missing: ${named.join(', ')}`,
  });
}

async function writeableSource(dialogs: Dialogs, source: string): Promise<string> {
  try {
    await files.access(source, files.constants.W_OK);
    return source;
  } catch (error) {
    if (!isRefusal(error)) return reportAccessError(dialogs, source, error);
  }
  await files.access(source, files.constants.R_OK).catch((error) => reportAccessError(dialogs, source, error));
  return createReadOnlyCopy(dialogs, source);
}

const codeOf = (error: unknown) => (error as NodeJS.ErrnoException).code;
const isRefusal = (error: unknown) => ['EACCES', 'EPERM'].includes(codeOf(error) ?? '');

async function reportAccessError(dialogs: Dialogs, path: string, error: unknown): Promise<never> {
  if (codeOf(error) === 'ENOENT') {
    await showError(dialogs, 'File Not Found', `The file located at '${path}' does not exist.`);
    throw new CopyFileError('Source file not found.');
  }
  if (isRefusal(error)) {
    await showError(dialogs, 'Not Permitted', `You do not have permission to access to the file located at '${path}'.`);
    throw new CopyFileError('No permissions for source file.');
  }
  log.error('Unknown file access error:', error);
  const code = codeOf(error);
  await showError(dialogs, 'Cannot Access File', `The file located at '${path}' cannot be accessed. Error code: ${code}`);
  throw new CopyFileError(`Encountered other error: ${code}`);
}

async function showError(dialogs: Dialogs, title: string, message: string): Promise<void> {
  await dialogs.showMessageBox({ type: 'error', title, message });
}
