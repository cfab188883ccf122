/** The user's folders by the names that pages use. */
import { readFileSync } from 'node:fs';
import { homedir, tmpdir } from 'node:os';
import { join } from 'node:path';
import { userDataFolder } from './program-info.ts';

const FOLDERS = { documents: 'Documents', desktop: 'Desktop', downloads: 'Downloads' } as const;
export type SystemPathName = 'userData' | 'temp' | 'home' | keyof typeof FOLDERS;

export function systemPath(name: SystemPathName): string {
  const home = homedir();
  if (name === 'userData') return userDataFolder();
  if (name === 'temp') return tmpdir();
  if (name === 'home') return home;
  if (!Object.hasOwn(FOLDERS, name)) throw new Error(`There is no folder "${name}"`);
  return (process.platform === 'linux' && translatedFolder(home, name)) || join(home, FOLDERS[name]);
}

/** Linux desktops keep the folders' names, which depend on the language, in a file of shell assignments. */
function translatedFolder(home: string, name: keyof typeof FOLDERS): string | undefined {
  try {
    const text = readFileSync(join(process.env.XDG_CONFIG_HOME ?? join(home, '.config'), 'user-dirs.dirs'), 'utf8');
    const key = name === 'downloads' ? 'DOWNLOAD' : name.toUpperCase();
    return new RegExp(`^XDG_${key}_DIR="(.+)"`, 'm').exec(text)?.[1]?.replace('$HOME', home);
  } catch {
    return undefined;
  }
}
