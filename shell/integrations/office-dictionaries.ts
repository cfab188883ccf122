/** The words that the user taught Microsoft Office. */
import { readdir, readFile, stat } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { reportError } from '../crash-reports.ts';

export interface OfficeDictionaryOptions {
  readonly platform?: string;
  readonly homeDir?: string;
}

/** Each word once, in the order first met. */
export async function getMsOfficeCustomDictionary({
  platform = process.platform,
  homeDir = homedir(),
}: OfficeDictionaryOptions = {}): Promise<string[]> {
  const words = new Set<string>();
  for (const file of await findDictionaries(platform, homeDir).catch((error) => (reportError(error), []))) {
    try {
      const lines = (await readFile(file, 'utf16le')).split(/\r\n?|\n/);
      // trimming takes away the byte-order mark too
      for (const line of lines) if (line.trim()) words.add(line.trim());
    } catch (error) {
      reportError(error, { path: file });
    }
  }
  return [...words];
}

async function findDictionaries(platform: string, homeDir: string): Promise<string[]> {
  if (platform === 'win32') {
    const root = join(homeDir, 'AppData/Roaming/Microsoft');
    return (await readdir(root, { recursive: true })).filter((name) => name.endsWith('.dic')).map((name) => join(root, name));
  }
  if (platform === 'darwin') {
    const file = join(homeDir, 'Library/Group Containers/UBF8T346G9.Office/Custom Dictionary');
    await stat(file);
    return [file];
  }
  return [];
}
