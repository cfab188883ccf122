/** What was written may stay in memory for half a minute. Only what is flushed survives a power cut. */
import { closeSync, fsyncSync, openSync } from 'node:fs';
import { open } from 'node:fs/promises';

/** Windows can only flush what may be written. */
const FLAGS = process.platform === 'win32' ? 'r+' : 'r';
/** Gone meanwhile, or a folder where the system sees to the names itself. */
const EXCUSES = ['ENOENT', 'EISDIR', 'EPERM', 'EACCES', 'EINVAL', 'ENOTSUP'];
/** Other work needs the threads too. */
const AT_ONCE = 2;

/** Files with their content, folders with the names in them. Hundreds take seconds on a slow disk. */
export async function flush(paths: Iterable<string>): Promise<void> {
  const rest = Iterator.from(paths);
  const flushNext = async () => {
    for (let next = rest.next(); !next.done; next = rest.next()) await flushOne(next.value);
  };
  await Promise.all(Array.from({ length: AT_ONCE }, flushNext));
}

async function flushOne(path: string): Promise<void> {
  try {
    await using handle = await open(path, FLAGS);
    await handle.sync();
  } catch (error) {
    if (!EXCUSES.includes((error as NodeJS.ErrnoException).code!)) throw error;
  }
}

/** The names in a folder, at once: a new or renamed file counts only with its name. */
export function flushNames(folder: string): void {
  let handle: number | undefined;
  try {
    handle = openSync(folder, FLAGS);
    fsyncSync(handle);
  } catch (error) {
    if (!EXCUSES.includes((error as NodeJS.ErrnoException).code!)) throw error;
  } finally {
    if (handle !== undefined) closeSync(handle);
  }
}
