/** Names, version and folders of the program itself and of what it keeps for its user. */
import { readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { dirname, join, resolve } from 'node:path';

export const PRODUCT_NAME = 'Kelvo Variraz';
/** Also the name of the user-data folder and of the log folder. */
export const MAKER_NAME = 'Voskel';

export const programFolder = resolve(import.meta.dirname, '..');
export const resourcesFolder = join(programFolder, 'bundle-assets');
/** Style sheets, fonts and logo, shared by the pages and the windows around them. */
export const designFolder = join(programFolder, 'tarnel');
/** Helper programs that are shipped beside the application. */
export const extrasFolder = process.env.KELVO_EXTRAS ?? join(programFolder, 'extras');
export const version: string = JSON.parse(readFileSync(join(programFolder, 'package.json'), 'utf8')).version;

/** KELVO_DATA names another one, for a second instance beside the user's own. */
export function userDataFolder(): string {
  const { KELVO_DATA, APPDATA, XDG_CONFIG_HOME } = process.env;
  if (KELVO_DATA) return resolve(KELVO_DATA);
  const home = homedir();
  if (process.platform === 'win32') return join(APPDATA ?? join(home, 'AppData/Roaming'), MAKER_NAME);
  if (process.platform === 'darwin') return join(home, 'Library/Application Support', MAKER_NAME);
  return join(XDG_CONFIG_HOME ?? join(home, '.config'), MAKER_NAME);
}

/** Beside the folder in which the platform would put the program's logs. */
export function logFolder(userData: string): string {
  const usual =
    process.platform === 'darwin' && !process.env.KELVO_DATA ? join(homedir(), 'Library/Logs', PRODUCT_NAME) : join(userData, 'logs');
  return join(dirname(usual), MAKER_NAME);
}
