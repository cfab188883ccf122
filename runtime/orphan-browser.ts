/**
 * The browser of a shell that was killed ends by itself, but a moment later. One that starts meanwhile on the same profile
 * would hand its windows over to it and end.
 */
import { readlink } from 'node:fs/promises';
import { connect } from 'node:net';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';

const PATIENCE_MS = 5000;

/** Call as the single instance: then nobody else uses the profile. */
export async function orphanHasEnded(profile: string): Promise<void> {
  if (process.platform === 'win32') return; // there a browser waits for the other by itself
  const path = await readlink(join(profile, 'SingletonSocket')).catch(() => undefined); // the link's own path may be too long
  const end = Date.now() + PATIENCE_MS;
  while (path && (await takesWindows(path)) && Date.now() < end) await pause(20);
}

function takesWindows(path: string): Promise<boolean> {
  return new Promise((known) => {
    const socket = connect(path);
    socket.on('connect', () => {
      known(true);
      socket.destroy();
    });
    socket.on('error', () => known(false));
  });
}
