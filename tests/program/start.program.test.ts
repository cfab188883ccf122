import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { chmodSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { expect, test } from 'vitest';
import { startDemoServer } from '../../demo-server/demo-server.ts';

/** Runs the shell with `--startup-test` and this script as its model server. */
async function check(server: string): Promise<number> {
  const folder = mkdtempSync(join(tmpdir(), 'kelvo-check-'));
  const program = join(folder, 'llama-ubuntu/llama-server');
  const demo = await startDemoServer();
  mkdirSync(dirname(program));
  writeFileSync(program, `#!/bin/sh\n${server}`);
  chmodSync(program, 0o755);
  writeFileSync(join(folder, 'deployment.json'), JSON.stringify(demo.settings));
  // its data lie in the system's temporary folder, where another check may run
  const env = {
    ...process.env,
    TMPDIR: folder,
    KELVO_HEADLESS: '1',
    KELVO_EXTRAS: folder,
    KELVO_DEPLOYMENT: join(folder, 'deployment.json'),
  };
  const shell = spawn(process.execPath, [resolve(import.meta.dirname, '../../shell/main.ts'), '--startup-test'], { env, stdio: 'ignore' });
  const [code] = await once(shell, 'exit');
  await demo.close();
  rmSync(folder, { recursive: true, maxRetries: 10, retryDelay: 100 });
  return code;
}

test.runIf(process.platform === 'linux')('a start-up check tells whether the program and its model server run here', async () => {
  expect([await check('echo "Available devices:"'), await check('exit 3')]).toEqual([0, 1]);
});
