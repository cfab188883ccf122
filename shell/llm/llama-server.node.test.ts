import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { chmodSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { logTo } from '../logger.ts';
import type { LlamaServer } from './llama-server.ts';

const folder = mkdtempSync(join(tmpdir(), 'llama-'));
const program = join(folder, 'llama-ubuntu/llama-server');
const lines: string[] = [];
let made: LlamaServer[] = [];
let restoreLog: () => void;
beforeAll(() => {
  mkdirSync(dirname(program));
  writeFileSync(program, `#!/bin/sh\nexec "${process.execPath}" "${join(import.meta.dirname, 'testing/llama-server.ts')}" "$@"\n`);
  chmodSync(program, 0o755);
  const previous = logTo((_, line) => lines.push(line));
  restoreLog = () => void logTo(previous);
});
afterEach(async () => {
  await Promise.all(made.map((server) => server.reset()));
  made = [];
});
afterAll(() => {
  restoreLog();
  vi.resetModules();
  rmSync(folder, { recursive: true });
});

async function server({ behaviour = '', keepAlive = 60_000, modelId = 'a', port = 20_000 + Math.floor(Math.random() * 9000) } = {}) {
  vi.stubEnv('KELVO_EXTRAS', folder);
  vi.stubEnv('LLAMA_STAND_IN', behaviour);
  vi.resetModules();
  const [{ LlamaServer: Server }, { logTo: log }] = await Promise.all([import('./llama-server.ts'), import('../logger.ts')]);
  log((_, line) => lines.push(line));
  const own = new Server('local-chatter', {
    localPath: `/models/${modelId}.gguf`,
    modelId: `org/${modelId}`,
    apiKey: 'secret-key',
    port,
    keepAlive,
  });
  made.push(own);
  return own;
}

test.runIf(process.platform === 'linux')('a server starts, serves one model, and its key stays out of the log', async () => {
  const own = await server();
  await own.init();
  expect([own.status, await own.isReady(), await own.isBusy()]).toEqual(['ready', true, false]);
  expect(lines.join('\n')).toContain('[local-chatter] (a)');
  expect(lines.join('\n')).not.toContain('secret-key');

  // the same model on the same port is taken as it is; another program there is not
  const [same, other] = [await server({ port: own.options.port }), await server({ port: own.options.port, modelId: 'b' })];
  await Promise.all([same.init(), other.init()]);
  expect([same.status, other.status]).toEqual(['ready', 'error']);
  await own.reset();
  expect([own.status, await own.isHealthy()]).toEqual(['not-initialized', false]);
});

test.runIf(process.platform === 'linux').each([
  ['exit', 'error', 'Error initializing llama'],
  ['', 'not-initialized', 'Killing idle llama'],
  ['busy', 'ready', 'llama-server is busy'],
])('a server that is "%s" ends as %s when nobody asks it', async (behaviour, expected, line) => {
  const own = await server({ behaviour, keepAlive: 100 });
  await own.init();
  await expect.poll(() => lines.join('\n')).toContain(line);
  expect(own.status).toBe(expected);
});

test.runIf(process.platform === 'linux')('a server that does not end by itself is killed', async () => {
  const own = await server({ behaviour: 'stubborn' });
  await own.init();
  await own.reset();
  expect(await own.isHealthy()).toBe(false);
});

test.runIf(process.platform === 'linux')('a server ends with the program, however that ends', async () => {
  const port = 20_000 + Math.floor(Math.random() * 9000);
  const options = { localPath: '/models/a.gguf', modelId: 'a', apiKey: 'secret-key', port, keepAlive: 60_000 };
  const script = `import { LlamaServer } from '${join(import.meta.dirname, 'llama-server.ts')}';
    const server = new LlamaServer('local-chatter', ${JSON.stringify(options)});
    await server.init();
    console.log(server.status);`;
  const owner = spawn(process.execPath, ['--input-type=module', '-e', script], { env: { ...process.env, KELVO_EXTRAS: folder } });
  await once(owner.stdout, 'data');
  const own = await server({ port });
  expect(await own.isReady()).toBe(true);
  owner.kill('SIGKILL');
  await expect.poll(() => own.isHealthy()).toBe(false);
});
