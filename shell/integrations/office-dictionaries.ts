/** The words that the user taught Microsoft Office. */
import { existsSync, promises as files } from 'node:fs';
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
  for (const file of await findDictionaries(platform, homeDir)) {
    try {
      const lines = (await files.readFile(file, 'utf16le')).split(/\r\n?|\n/);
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
    return dictionariesBelow(join(homeDir, 'AppData/Roaming/Microsoft'));
  }
  const file = join(homeDir, 'Library/Group Containers/UBF8T346G9.Office/Custom Dictionary');
  return platform === 'darwin' && existsSync(file) ? [file] : [];
}

/** Some folders there belong to other programs and cannot be read. */
async function dictionariesBelow(folder: string): Promise<string[]> {
  const entries = await files.readdir(folder, { withFileTypes: true }).catch(() => []);
  const found = entries.map(async (entry) => {
    const path = join(folder, entry.name);
    return entry.isDirectory() ? dictionariesBelow(path) : path.endsWith('.dic') ? [path] : [];
  });
  return (await Promise.all(found)).flat();
}
