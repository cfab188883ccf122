/** Temporary files for other programs. They are closed at once: on Windows nobody else may open a file that is held open. */
import { randomUUID } from 'node:crypto';
import { writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

export async function temporaryFile(bytes: Uint8Array | string, suffix: string, prefix = 'kelvo-'): Promise<string> {
  if (/[\\/]/.test(prefix + suffix)) throw new Error('The name of a temporary file has no folders');
  const path = join(tmpdir(), `${prefix}${randomUUID()}${suffix}`);
  await writeFile(path, bytes, { flag: 'wx', mode: 0o600 });
  return path;
}
