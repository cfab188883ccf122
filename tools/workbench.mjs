/** `npm run workbench`: one window with every component of the kit. It ends with the window; with `--serve`, it only gives the address. */
import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { startDisplay } from './display.mjs';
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
const helpers = [server];
const end = () => helpers.forEach((helper) => helper?.kill());
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, end);
server.on('exit', (code) => process.exit(code ?? 0));
while (!(await fetch(address).catch(() => undefined))) await new Promise((next) => setTimeout(next, 100));
console.log(`The workbench is at ${address}`);

if (!process.argv.includes('--serve')) {
  const env = { ...process.env };
  const display = await startDisplay(env);
  const profile = mkdtempSync(join(tmpdir(), 'kelvo-workbench-'));
  const options = [
    `--app=${address}`,
    `--user-data-dir=${profile}`,
    '--no-first-run',
    ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
  ];
  const window = spawn(browser(), options, { env, stdio: 'ignore' });
  helpers.push(display.process, window);
  window.on('exit', () => {
    rmSync(profile, { recursive: true, force: true });
    end();
  });
}
