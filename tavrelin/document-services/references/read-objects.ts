/** Terms, R-groups, sequences and compounds have one file each. This reads the files of a kind, and what all their records have. */
import { captureException } from '../../common/report.ts';
import { flagKeys, type FlagKey } from '../base/flag-set.ts';
import type { Filesystem, FilesystemFile } from '../storage/filesystem.ts';
import { listedPaths, readFileRecord, storedDate, type StoredRecord } from '../storage/stored-record.ts';
import { legacyCriticalFlags } from './stored-reference-texts.ts';

/** An object's file. Its name is the object's id. */
interface StoredObject {
  readonly record: StoredRecord;
  readonly id: string;
  readonly dateCreated: Date;
  readonly lastModified: number;
}

/** The files of an index, in its order. */
export async function readListedObjects(filesystem: Filesystem, list: unknown, indexPath: string): Promise<StoredObject[]> {
  const files = listedPaths(filesystem, list, indexPath, 'json').flatMap((path, index) => {
    const file = filesystem.getFile(path);
    if (!file) captureException('Unable to find content file', { index, path });
    return file ?? [];
  });
  return readObjects(files);
}

/** Every file of the folder, in the order of the storage. */
export function readFolderObjects(filesystem: Filesystem, folder: string, indexPath?: string): Promise<StoredObject[]> {
  return readObjects(filesystem.getFiles().filter(({ directory, path }) => directory === folder && path !== indexPath));
}

/** Damaged files are left out. */
async function readObjects(files: readonly FilesystemFile[]): Promise<StoredObject[]> {
  const objects = await Promise.all(
    files.map(async (file) => {
      const record = await readFileRecord(file);
      return record
        ? [{ record, id: file.basename, dateCreated: storedDate(record.dateCreated), lastModified: file.getLastModified() }]
        : [];
    }),
  );
  return objects.flat();
}

/** Terms and R-groups: the old mark counts only where there are no flags. */
export const readNewerFlagKeys = (record: StoredRecord): readonly FlagKey[] =>
  'flagKeys' in record ? knownFlags(record.flagKeys) : criticalFlags(record);

/** Sequences and compounds: the old mark counts first. */
export const readOlderFlagKeys = (record: StoredRecord): readonly FlagKey[] =>
  'isCritical' in record ? criticalFlags(record) : knownFlags(record.flagKeys);

const criticalFlags = ({ isCritical }: StoredRecord) => (isCritical === true ? legacyCriticalFlags : []);
const knownFlags = (keys: unknown) => (Array.isArray(keys) ? keys.filter((key): key is FlagKey => flagKeys.includes(key)) : []);
