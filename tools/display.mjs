/** Where windows appear: the machine's display, else a virtual one, else nowhere. Changes the environment accordingly. */
import { spawn } from 'node:child_process';
import { canInstall, install, onPath } from './machine.mjs';

/** `place` completes the sentence "The program is open …"; `process` must be ended with the program. */
export async function startDisplay(env) {
  if (env.KELVO_HEADLESS === '1') return { place: 'without visible windows' };
  if (process.platform !== 'linux' || env.DISPLAY || env.WAYLAND_DISPLAY) return { place: 'in its own window' };
  if (!onPath('Xvfb') && canInstall()) install('xvfb');
  const xvfb = onPath('Xvfb');
  if (!xvfb) {
    env.KELVO_HEADLESS = '1';
    return { place: 'without visible windows, since this machine has no display' };
  }
  const screen = spawn(xvfb, ['-displayfd', '3', '-screen', '0', '1920x1200x24', '-nolisten', 'tcp'], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
    detached: true,
  });
  env.DISPLAY = `:${String(await new Promise((found) => screen.stdio[3].once('data', found))).trim()}`;
  return { place: `on the virtual display ${env.DISPLAY}, since this machine has none`, process: screen };
}
