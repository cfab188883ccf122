/** Tells whether somebody else changed the user's file since it was read or written here, and whether two paths lead to one file. */
import { stat } from 'node:fs/promises';
import { resolve } from 'node:path';
import { crc32 } from 'node:zlib';
import { readWholeFile } from './read-whole-file.ts';

export interface FileVersion {
  readonly time: number;
  readonly size: number;
  readonly checksum: number;
}

/** The end of a container is its directory, which has the checksums of all entries. */
const checksumOf = (content: Uint8Array): number => crc32(content.subarray(-1024 * 1024));

/** `content` is what was just read from the file, or written to it. */
export async function fileVersion(path: string, content: Uint8Array): Promise<FileVersion> {
  const { mtimeMs } = await stat(path);
  return { time: mtimeMs, size: content.length, checksum: checksumOf(content) };
}

/** A file that is gone has nothing to lose. Servers and synchronisation programs change times alone: then the content decides. */
export async function wasChanged(path: string, { time, size, checksum }: FileVersion): Promise<boolean> {
  const status = await stat(path).catch(() => undefined);
  if (!status || (status.size === size && status.mtimeMs === time)) return false;
  const content = status.size === size && (await readWholeFile(path).catch(() => undefined));
  return !content || checksumOf(content) !== checksum;
}

/** Also by a link, or by the letter of a network drive and by the server's name. */
export async function isSameFile(one: string, other: string): Promise<boolean> {
  if (resolve(one) === resolve(other)) return true;
  const [a, b] = await Promise.all([one, other].map((path) => stat(path, { bigint: true }).catch(() => undefined)));
  return !!a?.ino && a.ino === b?.ino && a.dev === b.dev;
}
