/** `npm run bench [NAME …]`: builds what the benchmarks need, then runs them on the packaged Node.js. */
import { spawnSync } from 'node:child_process';
import { join } from 'node:path';
import { browser, installPackages, node24, root } from './machine.mjs';
import { buildPages } from './pages.mjs';

process.env.KELVO_BROWSER = browser();
installPackages();
const node = node24();
buildPages(node);
const done = spawnSync(node, [join(root, 'bench/run.ts'), ...process.argv.slice(2)], { cwd: root, stdio: 'inherit' });
process.exit(done.status ?? 1);
