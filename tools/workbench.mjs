/** `npm run workbench`: one window with every component of the kit. It closes with the window. */
import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { browser, installPackages, node24, root } from './machine.mjs';

installPackages();
const port = process.env.KELVO_WORKBENCH_PORT ?? '4300';
const address = `http://127.0.0.1:${port}/workbench/index.html`;
const vite = [join(root, 'node_modules/vite/bin/vite.js'), '--config', join(root, 'workbench/vite.config.ts')];
const server = spawn(node24(), [...vite, '--host', '127.0.0.1', '--port', port, '--strictPort', '--logLevel', 'warn'], {
  cwd: root,
  env: { ...process.env, KELVO_DEV_PORT: port },
  stdio: 'inherit',
});
while (server.exitCode === null && !(await fetch(address).catch(() => undefined))) await new Promise((next) => setTimeout(next, 100));
if (server.exitCode !== null) process.exit(1);
if (process.argv.includes('--serve')) console.log(`The workbench is at ${address}`);
else {
  const profile = mkdtempSync(join(tmpdir(), 'kelvo-workbench-'));
  const sandbox = process.getuid?.() === 0 ? ['--no-sandbox'] : [];
  const window = spawn(browser(), [`--app=${address}`, `--user-data-dir=${profile}`, '--no-first-run', ...sandbox], { stdio: 'ignore' });
  window.on('exit', () => {
    server.kill();
    rmSync(profile, { recursive: true, force: true });
  });
}
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => server.kill());
