/** Opens documents and addresses outside the program, as the user's system does it. No text of theirs is ever read by a command line. */
import { spawn } from 'node:child_process';
import { mkdir, readFile, rename, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';

/** After this time a program that still runs has opened its document. */
const START_MS = 3000;
/** Other kinds of addresses may start programs. */
const ADDRESS = /^(https?|mailto):/i;

/** A sentence for the user, empty when it worked. */
export async function openExternal(addressOrPath: string): Promise<string> {
  // Whatever is not a web or mail address is taken as a path and made absolute: in /home/a,
  // "foo:bar" becomes /home/a/foo:bar. So it cannot start another scheme's program or pass for an
  // option.
  const target = ADDRESS.test(addressOrPath) ? addressOrPath : resolve(addressOrPath);
  const failure = await openTarget(target);
  if (!failure) return '';
  console.error(failure);
  return 'No program on this computer could open it.';
}

function openTarget(target: string): Promise<string> {
  if (process.platform === 'darwin') return run('open', [target]);
  // Started directly, since the `start` command would need cmd.exe, which interprets signs such as
  // & in the address.
  if (process.platform === 'win32') return run('rundll32', ['url.dll,FileProtocolHandler', target]);
  return run('xdg-open', [target]);
}

export async function showItemInFolder(path: string): Promise<void> {
  const full = resolve(path);
  if (process.platform === 'darwin') await run('open', ['-R', full]);
  else if (process.platform === 'win32') await run('explorer', [`/select,${full}`]);
  else {
    const call = ['--session', '--dest=org.freedesktop.FileManager1', '--type=method_call', '/org/freedesktop/FileManager1'];
    const item = `array:string:${pathToFileURL(full).href.replaceAll(',', '%2C')}`;
    const failure = await run('dbus-send', [...call, 'org.freedesktop.FileManager1.ShowItems', item, 'string:']);
    // Without a file manager that answers on the bus, at least the folder is opened.
    if (failure) await run('xdg-open', [dirname(full)]);
  }
}

/**
 * Answers an empty text for success and else the reason. Error, exit and timer compete; the first
 * one settles the promise and later calls do nothing. Detached and unreferenced, the child neither
 * ends with this program nor keeps it running.
 */
function run(program: string, args: readonly string[]): Promise<string> {
  return new Promise((done) => {
    const child = spawn(program, args, { stdio: ['ignore', 'ignore', 'pipe'], detached: true });
    let text = '';
    child.stderr.on('data', (data) => (text += data));
    child.on('error', (error) => done(error.message));
    // Code 0 gives the empty text, and so does the null of a child ended by a signal. Code 3 with
    // nothing on stderr gives "xdg-open ended with 3".
    child.on('exit', (code) => done(code ? text.trim() || `${program} ended with ${code}` : ''));
    setTimeout(done, START_MS, '').unref();
    child.unref();
  });
}

const RECENT = join(homedir(), '.local/share/recently-used.xbel');
const MAX_RECENT = 200;
/**
 * The tail of a queue. Each update reads, changes and replaces the whole file, so two at once
 * would lose one entry.
 */
let writing = Promise.resolve();

/** The list that file dialogs and menus of Linux desktops share. The other systems keep theirs when a document is opened through them. */
export function addRecentDocument(path: string, program: string): void {
  if (process.platform !== 'linux') return;
  writing = writing.then(() => addToRecentFile(path, program)).catch(() => {}); // only a convenience
}

async function addToRecentFile(path: string, program: string): Promise<void> {
  const escape = (text: string) => text.replace(/[&<>"]/g, (sign) => `&#${sign.charCodeAt(0)};`);
  const now = new Date().toISOString();
  const address = escape(pathToFileURL(path).href);
  const old = await readFile(RECENT, 'utf8').catch((error: NodeJS.ErrnoException) => {
    // Only a missing file counts as an empty list. After any other failure the update stops, so a
    // list that could not be read is not overwritten.
    if (error.code !== 'ENOENT') throw error;
    return '';
  });
  // The old entry for this address is dropped and a new one goes to the end, so a document opened
  // again becomes the newest.
  const bookmarks = (old.match(/<bookmark .*?<\/bookmark>/gs) ?? []).filter((bookmark) => !bookmark.includes(`href="${address}"`));
  const times = `added="${now}" modified="${now}" visited="${now}"`;
  const application = `<bookmark:application name="${escape(program)}" exec="&apos;xdg-open %u&apos;" modified="${now}" count="1"/>`;
  const info = `<info><metadata owner="http://freedesktop.org"><mime:mime-type type="application/octet-stream"/><bookmark:applications>${application}</bookmark:applications></metadata></info>`;
  bookmarks.push(`<bookmark href="${address}" ${times}>${info}</bookmark>`);
  const names =
    'version="1.0" xmlns:bookmark="http://www.freedesktop.org/standards/desktop-bookmarks" xmlns:mime="http://www.freedesktop.org/standards/shared-mime-info"';
  // Keeps the last 200 entries; with 201 the first one falls out.
  const text = `<?xml version="1.0" encoding="UTF-8"?>\n<xbel ${names}>\n${bookmarks.slice(-MAX_RECENT).join('\n')}\n</xbel>\n`;
  await mkdir(dirname(RECENT), { recursive: true });
  await writeFile(`${RECENT}.new`, text, { mode: 0o600 });
  // The rename replaces the list in one step, so other programs never read a half-written file.
  await rename(`${RECENT}.new`, RECENT);
}
