/** Builds the web application into `dist/` when its sources changed. */
import { spawnSync } from 'node:child_process';
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { onceFor, root, stop } from './machine.mjs';

const INPUTS = ['package-lock.json', 'vite.config.ts', 'babel.config.mjs'];
const FOLDERS = ['tavrelin', 'lib', 'tolvenic', 'tarnel'];

export function buildPages(node) {
  const sources = FOLDERS.flatMap((folder) => readdirSync(join(root, folder), { recursive: true }).map((name) => join(folder, name)));
  const files = [...INPUTS, ...sources.filter((name) => /\.\w+$/.test(name) && !/\.test\.g?ts$/.test(name)).sort()];
  const input = files.map((name) => `${name}\n${readFileSync(join(root, name), 'latin1')}`).join('\n');
  const isBuilt = existsSync(join(root, 'dist/index.html'));
  if (!onceFor('pages', input, () => build(node)) && !isBuilt) build(node);
}

function build(node) {
  console.log('Building the pages …');
  const done = spawnSync(node, [join(root, 'node_modules/vite/bin/vite.js'), 'build', '--logLevel', 'warn'], {
    cwd: root,
    stdio: 'inherit',
  });
  if (done.status !== 0) stop('The pages could not be built; the message is above.');
}
