/**
 * JSON entries as they are read. A damaged one is reported and counts as missing: it must not keep the rest of a document from its user.
 * Values are from outside, so text that is shown as HTML is sanitised here.
 */
import { captureException } from '../../common/report.ts';
import { sanitizeHtml } from '../../common/text/sanitize-html.ts';
import type { Filesystem, FilesystemFile } from './filesystem.ts';

export type StoredRecord = Readonly<Record<string, unknown>>;

/** Empty for an entry that is missing, empty or damaged. */
export async function readRecord(filesystem: Filesystem, path: string): Promise<StoredRecord> {
  const file = filesystem.getFile(path);
  return (file && (await readFileRecord(file))) ?? {};
}

/** Null for a damaged file. */
export async function readFileRecord(file: FilesystemFile): Promise<StoredRecord | null> {
  const value = await readFileJson(file);
  if (value === undefined || isRecord(value)) return value ?? null;
  captureException('Entry is no record', { path: file.path });
  return null;
}

/** Undefined for a damaged file. One that the disk does not give now is none: left out, it would be deleted by the next write. */
export async function readFileJson(file: FilesystemFile): Promise<unknown> {
  try {
    return (await file.getJson()) ?? {};
  } catch (error) {
    if (!(error instanceof SyntaxError)) throw error;
    captureException(error, { path: file.path });
    return undefined;
  }
}

export const isRecord = (value: unknown): value is StoredRecord => typeof value === 'object' && value !== null && !Array.isArray(value);

/** The records of a list; anything else in it is left out. The caller answers for their type. */
export const storedRecords = <Item = StoredRecord>(list: unknown): readonly Item[] =>
  (Array.isArray(list) ? list.filter(isRecord) : []) as Item[];

export const storedText = (value: unknown): string => (typeof value === 'string' || typeof value === 'number' ? String(value) : '');

export const storedHtml = (value: unknown): string => sanitizeHtml(storedText(value));

/** Now, for a date that is missing or none: it would make every later write fail. */
export function storedDate(value: unknown): Date {
  const date = new Date(storedText(value));
  return Number.isNaN(date.getTime()) ? new Date() : date;
}

/**
 * The paths of an index, each once. Without a list (the index is damaged or gone) they are the files that lie in its folder:
 * the next write would delete them.
 */
export function listedPaths(filesystem: Filesystem, list: unknown, indexPath: string, extension: string): readonly string[] {
  if (Array.isArray(list)) return [...new Set(list.filter((path) => typeof path === 'string'))];
  const folder = indexPath.slice(0, indexPath.lastIndexOf('/'));
  const files = filesystem
    .getFiles()
    .filter((file) => file.directory === folder && file.extension === extension && file.path !== indexPath);
  if (files.length) captureException('Index without a list', { path: indexPath });
  return files.map(({ path }) => path);
}
