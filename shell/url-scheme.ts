/** Makes the program the user's handler of `kelvo:` addresses, by which other programs start a new document. */
import { mkdir, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { PRODUCT_NAME } from './program-info.ts';
import { runProgram, type RunProgram } from './run-program.ts';

const SCHEME = 'kelvo';
const DESKTOP_FILE = 'kelvo-variraz-url.desktop';

/** `command` starts the program; the address becomes its last argument. On macOS the application's own bundle says what it handles. */
export async function registerUrlScheme(
  command: readonly string[],
  run: RunProgram = runProgram,
  platform = process.platform,
): Promise<void> {
  if (platform === 'win32') {
    const key = `HKCU\\Software\\Classes\\${SCHEME}`;
    const add = (...args: string[]) => run('reg.exe', ['add', ...args, '/f']);
    await add(key, '/ve', '/d', `URL:${SCHEME}`);
    await add(key, '/v', 'URL Protocol', '/d', '');
    await add(`${key}\\shell\\open\\command`, '/ve', '/d', [...command, '%1'].map((part) => `"${part}"`).join(' '));
  } else if (platform === 'linux') {
    const folder = join(process.env.XDG_DATA_HOME ?? join(homedir(), '.local/share'), 'applications');
    const quoted = command.map(desktopEntryArgument);
    const lines = ['[Desktop Entry]', 'Type=Application', `Name=${PRODUCT_NAME}`, `Exec=${quoted.join(' ')} %u`, 'NoDisplay=true'];
    await mkdir(folder, { recursive: true });
    await writeFile(join(folder, DESKTOP_FILE), [...lines, `MimeType=x-scheme-handler/${SCHEME};`, ''].join('\n'));
    await run('xdg-mime', ['default', DESKTOP_FILE, `x-scheme-handler/${SCHEME}`]);
  }
}

/** Plain ones have no quotes: without a desktop environment, links are opened by a script that does not know them. */
function desktopEntryArgument(text: string): string {
  const escaped = text.replace(/["\\$`]/g, '\\\\$&').replaceAll('%', '%%');
  return /^[\w./:-]+$/.test(text) ? text : `"${escaped}"`;
}
