import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { NetworkRules } from '../runtime/page-services.ts';

const folder = mkdtempSync(join(tmpdir(), 'deployment-'));
let rules: NetworkRules;
let policy: (address: string) => string | undefined;
beforeAll(async () => {
  const settings = {
    backend: { domain: 'maker.example' },
    foundationIp: { production: { host: 'fip.example' } },
    documentWidget: { domain: 'widget.example' },
    readableDomains: { aiGateway: 'ai.example', patentDelivery: 'delivery.example' },
    pagePolicySources: { 'script-src': ['https://chat.example'] },
  };
  writeFileSync(join(folder, 'deployment.json'), JSON.stringify(settings));
  vi.stubEnv('KELVO_DEPLOYMENT', join(folder, 'deployment.json'));
  vi.resetModules();
  rules = (await import('./network-rules.ts')).networkRules();
  policy = (await import('./page-policy.ts')).contentSecurityPolicy;
});
afterAll(() => {
  vi.resetModules();
  rmSync(folder, { recursive: true });
});

test.each([
  ['https://demo.maker.example/a', 'GET', '404 access-control-allow-headers=* access-control-allow-origin=app://renderer'],
  ['https://evil-maker.example/a', 'GET', '404 access-control-allow-origin=https://other.example'],
  ['http://localhost:8000/a', 'GET', '404 access-control-allow-headers=* access-control-allow-origin=app://renderer'],
  ['https://delivery.example/a', 'GET', '404 access-control-allow-headers=* access-control-allow-origin=https://other.example'],
  [
    'https://fip.example/a',
    'OPTIONS',
    '200 access-control-allow-headers=* access-control-allow-methods=OPTIONS, GET access-control-allow-origin=app://renderer',
  ],
  [
    'https://own.ai.example/a',
    'GET',
    '404 access-control-allow-headers=* access-control-allow-methods=POST, GET, PUT, DELETE access-control-allow-origin=app://renderer',
  ],
])('the answer of %s to %s', (url, method, expected) => {
  const headers = [{ name: 'access-control-allow-origin', value: 'https://other.example' }];
  const answer = rules.changeResponse({ url, method, status: 404, statusText: 'Not Found', headers });
  const text = answer.headers.map(({ name, value }) => `${name.toLowerCase()}=${value}`).sort();
  expect([answer.status, ...text].join(' ')).toBe(expected);
});

test('only the document widget navigates and opens windows', () => {
  const [inside, outside] = ['https://staging.widget.example/x', 'https://evilwidget.example/'];
  expect([inside, outside, 'nonsense'].map((to) => rules.mayNavigate(to))).toEqual([true, false, false]);
  expect([
    rules.mayOpenWindow(inside, inside),
    rules.mayOpenWindow('app://renderer/', inside),
    rules.mayOpenWindow(inside, outside),
  ]).toEqual([true, false, false]);
});

test('pages may load what the deployment names, and nothing else', () => {
  expect(policy('app://renderer/webapp/landing')).toMatch(
    /^default-src 'none'; script-src 'self' https:\/\/chat\.example 'wasm-unsafe-eval'; font-src 'self' data:; /,
  );
  expect(policy('app://find-view/find-view.html')).toBe("default-src 'none'; script-src 'self'; style-src 'self'");
  expect(policy('app://nimbrel/widget.html')).toBeUndefined();
});
