/** The folders in which open documents lie unzipped: `tmp` in the user-data folder, one per document. */
import { randomInt } from 'node:crypto';
import { existsSync } from 'node:fs';
import { copyFile, mkdir, readdir } from 'node:fs/promises';
import { join } from 'node:path';

const LETTERS = 'abcdefghijklmnopqrstuvwxyz0123456789';
/** File systems end at 255 bytes a name, and some letters take four. */
const LONGEST_BASE = 50;

export const tempArea = (userData: string): string => join(userData, 'tmp');

/** A free name, such as "report-x4k2p9.kv". */
export async function makeTempPath(userData: string, baseName: string, extension: string): Promise<string> {
  const area = tempArea(userData);
  await mkdir(area, { recursive: true });
  for (;;) {
    const random = Array.from({ length: 6 }, () => LETTERS[randomInt(LETTERS.length)]).join('');
    const path = join(area, `${[...baseName].slice(0, LONGEST_BASE).join('')}-${random}.${extension}`);
    if (!existsSync(path)) return path;
  }
}

/** File by file, since the template may be read-only and lie inside an archive that only looks like a folder. */
export async function copyTemplateFolder(from: string, to: string): Promise<void> {
  await mkdir(to, { recursive: true });
  for (const entry of await readdir(from, { withFileTypes: true })) {
    const [source, target] = [join(from, entry.name), join(to, entry.name)];
    await (entry.isDirectory() ? copyTemplateFolder(source, target) : copyFile(source, target));
  }
}
