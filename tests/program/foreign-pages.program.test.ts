import { spawn } from 'node:child_process';
import { mkdtempSync, readdirSync, readFileSync, readlinkSync, rmSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test } from 'vitest';
import type { Frame } from 'playwright-core';
import { programFolder } from '../../shell/program-info.ts';
import { startTestDesktop } from './desktop.ts';

let program: Awaited<ReturnType<typeof startTestDesktop>>;
let server: Server;
let outside: string;
const heard: string[] = [];

beforeAll(async () => {
  server = createServer((request, response) => {
    response.writeHead(request.method === 'OPTIONS' ? 405 : 200, { 'content-type': 'text/html' });
    response.end('<!doctype html><p>Outside</p><iframe src="https://renderer.kelvo.localhost/plain"></iframe>');
  });
  await new Promise<void>((ready) => server.listen(0, '127.0.0.1', ready));
  outside = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  program = await startTestDesktop(
    {
      '/plain': '<p>Plain</p>',
      '/frames': `<iframe id="outside" src="${outside}/"></iframe><iframe id="sandboxed" sandbox="allow-scripts" src="/plain"></iframe>
        <iframe id="widget" src="https://nimbrel.kelvo.localhost/plain"></iframe><iframe id="own" src="/plain"></iframe>`,
    },
    {
      commands: { secret: () => void heard.push('command') },
      lent: { secret: () => void heard.push('function') },
      onEvent: () => void heard.push('event'),
      rules: {
        responses: [`${outside}/*`],
        changeResponse: (response) => ({
          ...response,
          status: 200,
          statusText: 'OK',
          headers: [...response.headers, ...['Origin', 'Headers'].map((name) => ({ name: `Access-Control-Allow-${name}`, value: '*' }))],
        }),
        mayNavigate: (to) => to.endsWith('/allowed'),
        mayOpenWindow: () => false,
      },
    },
  );
});
afterAll(async () => {
  await program?.end();
  server.close();
});

/** Everything that a hostile page could think of; answers what it got. */
async function attack(frame: Frame): Promise<unknown> {
  return frame.evaluate(async () => {
    const scope = globalThis as any;
    const inner = document.body.appendChild(document.createElement('iframe')).contentWindow as any;
    for (const raw of [() => scope.__shell, () => inner.__shell]) {
      try {
        for (const id of [0, 1]) raw()?.(`${id} ["secret"]`);
      } catch {
        // from another origin, or taken away
      }
    }
    const read = (path: string, init?: RequestInit) =>
      fetch(`https://renderer.kelvo.localhost${path}`, init)
        .then((response) => response.text())
        .catch(() => 'refused');
    const body = '["secret"]';
    const got = [
      await read('/__sync', { method: 'POST', body }),
      await read('/plain'),
      await read('/__sync', { method: 'POST', body, mode: 'no-cors' }),
    ];
    return {
      bridges: [scope.ShellBridge, scope.hostTransport, scope.FindBarBridge].filter(Boolean).length,
      got,
    };
  });
}

test('pages of other origins reach no command, no event and no byte', async () => {
  const { window, page } = await program.open('/frames');
  const frameOf = async (id: string) => (await (await page.waitForSelector(`#${id}`)).contentFrame())!;
  for (const [id, unreadable] of [
    ['outside', 'refused'],
    ['sandboxed', ''], // ours, but without rights
    ['widget', ''],
  ] as const) {
    const frame = await frameOf(id);
    await frame.getByText(/Plain|Outside/).waitFor();
    expect([id, await attack(frame)]).toEqual([id, { bridges: 0, got: ['refused', 'refused', unreadable] }]);
  }
  // nor are the application's pages shown inside them
  await expect.poll(async () => (await frameOf('outside')).childFrames()[0]!.url()).toBe('chrome-error://chromewebdata/');
  const answer = await (
    await frameOf('own')
  ).evaluate(() => {
    const bridge = (globalThis as any).ShellBridge;
    bridge.sendIpcEvent('secret');
    return bridge.invokeIpcCommand('secret').catch((error: Error) => error.message);
  });
  expect([answer, heard]).toEqual(['Invalid sender', []]);
  window.destroy();
});

test('a page neither opens windows nor leaves, and reads only answers that the rules open to it', async () => {
  const { window, host, page } = await program.open('/plain');
  const count = program.context.pages().length;
  await page.evaluate((address) => {
    open(address);
    const link = Object.assign(document.createElement('a'), { href: `${address}/x`, target: '_blank' });
    document.body.append(link);
    link.click();
    location.href = `${address}/refused`;
  }, outside);
  expect(await page.evaluate((address) => fetch(address, { headers: { 'X-Own': '1' } }).then(({ status }) => status), outside)).toBe(200);
  expect([program.context.pages().length, new URL(page.url()).pathname]).toEqual([count, '/plain']);
  await page.evaluate((address) => void (location.href = `${address}/allowed`), outside);
  await page.waitForURL('**/allowed');
  expect(new URL(host.url()).hostname).toBe('window.kelvo.localhost');
  window.destroy();
});

test.skipIf(process.platform !== 'linux')('the running program listens on no port', async () => {
  const data = mkdtempSync(join(tmpdir(), 'kelvo-'));
  const shell = spawn(process.execPath, [join(programFolder, 'shell/main.ts')], {
    env: { ...process.env, KELVO_HEADLESS: '1', KELVO_DATA: data, KELVO_TEST_RELAY: '' },
    stdio: 'ignore',
  });
  const parentOf = (pid: string) => Number(/\) \S (\d+)/.exec(readFileSync(`/proc/${pid}/stat`, 'utf8'))?.[1]);
  const family = () => {
    const all = readdirSync('/proc').filter((name) => /^\d+$/.test(name));
    const found = new Set([shell.pid!]);
    for (let size = 0; size !== found.size;) {
      size = found.size;
      for (const pid of all) if (found.has(soft(() => parentOf(pid)) ?? 0)) found.add(Number(pid));
    }
    return [...found];
  };
  try {
    await expect.poll(() => family().length).toBeGreaterThan(5); // the browser and its pages
    const sockets = family().flatMap((pid) =>
      (soft(() => readdirSync(`/proc/${pid}/fd`)) ?? []).map((fd) => soft(() => readlinkSync(`/proc/${pid}/fd/${fd}`))),
    );
    const listening = ['tcp', 'tcp6']
      .flatMap((kind) => readFileSync(`/proc/net/${kind}`, 'utf8').split('\n').slice(1))
      .map((line) => line.trim().split(/\s+/))
      .filter(([, , , state, , , , , , inode]) => state === '0A' && sockets.includes(`socket:[${inode}]`));
    expect(listening).toEqual([]);
  } finally {
    shell.kill();
    await new Promise((ended) => shell.on('exit', ended));
    rmSync(data, { recursive: true, force: true, maxRetries: 5 });
  }
});

/** Processes come and go. */
function soft<Value>(read: () => Value): Value | undefined {
  try {
    return read();
  } catch {
    return undefined;
  }
}
