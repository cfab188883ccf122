/**
 * Asks the running browser for a window as a second start of it does, but without the second start, which takes a tenth of a second:
 * one message to the socket in its profile, "START", the working folder and the command line, each ended by a zero.
 */
import { readlink } from 'node:fs/promises';
import { connect } from 'node:net';
import { join } from 'node:path';

const ANSWER = 'ACK';
const PATIENCE_MS = 1000;

/** false when the browser does not take it so; Windows has no such socket. */
export async function askForWindow(profile: string, commandLine: readonly string[]): Promise<boolean> {
  const path = await readlink(join(profile, 'SingletonSocket')).catch(() => undefined); // the link's own path may be too long
  if (!path) return false;
  return new Promise((taken) => {
    let answer = '';
    const socket = connect(path, () => socket.end(['START', process.cwd(), ...commandLine].join('\0')));
    socket.setTimeout(PATIENCE_MS, () => socket.destroy());
    socket.on('data', (data) => (answer += data));
    socket.on('error', () => {});
    socket.on('close', () => taken(answer.startsWith(ANSWER)));
  });
}
