/**
 * The browser of a shell that was killed ends by itself, but a moment later. One that starts meanwhile on the same profile
 * would hand its windows over to it and end.
 */
import { readlink } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';

const PATIENCE_MS = 5000;

/** Call as the single instance: then nobody else uses the profile. */
export async function endOrphan(profile: string): Promise<void> {
  const owner = await readlink(join(profile, 'SingletonLock')).catch(() => ''); // "HOST-PID"; Windows has none
  const pid = Number(/-(\d+)$/.exec(owner)?.[1]);
  if (!pid) return;
  for (const end = Date.now() + PATIENCE_MS; isRunning(pid); await pause(20)) {
    if (Date.now() > end) return;
  }
}

function isRunning(pid: number): boolean {
  try {
    return process.kill(pid, 0);
  } catch {
    return false;
  }
}
