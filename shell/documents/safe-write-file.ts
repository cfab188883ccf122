/** Replaces a user's document in one step, after what was written has been read back. A failure leaves the old one untouched. */
import { promises as files } from 'node:fs';
import { basename, dirname, join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import { flush } from '../flush-to-disk.ts';
import { createLogger } from '../logger.ts';
import { readWholeFile } from './read-whole-file.ts';

const log = createLogger('safe-write-file');

/** Virus scanners and synchronisation programs hold a file for a moment. */
const RENAME_ATTEMPTS = 4;
const RENAME_PAUSE_MS = 250;

export type WriteFile = (path: string, data: Uint8Array) => Promise<void>;

export async function safeWriteFile(path: string, data: Uint8Array, writeFile: WriteFile): Promise<void> {
  const target = await files.realpath(path).catch(() => path); // a link stays a link
  const draft = join(dirname(target), `~$${basename(target)}`);
  try {
    await writeFile(draft, data);
  } catch (error) {
    await files.rm(draft, { force: true }).catch(() => {}); // half a file would only fill the disk further
    throw error;
  }
  try {
    const written = await readWholeFile(draft);
    if (!written.equals(data)) throw new Error('The file differs from what was written');
    await ZipArchive.open(written);
  } catch (error) {
    log.error('error reading back', error);
    await files.rm(draft).catch(() => {});
    throw new Error('error reading back', { cause: error });
  }
  const permissions = (await files.stat(target).catch(() => undefined))?.mode;
  if (permissions !== undefined) await files.chmod(draft, permissions).catch(() => {});
  await replace(draft, target);
  await flush([dirname(target)]); // else a power cut could bring the old one back
}

async function replace(draft: string, target: string): Promise<void> {
  for (let attempt = 1; ; attempt++) {
    try {
      return await files.rename(draft, target);
    } catch (error) {
      log.error('error renaming', error);
      if (attempt === RENAME_ATTEMPTS) throw new Error('error renaming', { cause: error });
      await pause(RENAME_PAUSE_MS);
    }
  }
}
