import { expect, test } from 'vitest';
import { fakeServer } from '../../tests/fake-server.ts';
import { lookup, setupPage } from '../../tests/page.ts';
import type ApiService from './api.ts';
import type AppConfigService from './app-config.ts';
import type BackendService from './backend.ts';

setupPage();
const backend = () => lookup<BackendService>('backend');
const api = () => lookup<ApiService>('api');

test('paths lead to the organisation, whole addresses stay', () => {
  expect(backend().buildUrl('/a')).toBe('https://app.kelvo.test/a');
  backend().orgDomain = 'marsh';
  expect(backend().buildUrl('/a')).toBe('https://marsh.kelvo.test/a');
  expect(backend().buildTemporaryUrl('other', '/a')).toBe('https://other.kelvo.test/a');
  for (const address of ['mailto:a@b.test', 'https://b.test/c', 'http://b.test']) expect(backend().buildUrl(address)).toBe(address);
});

const KEY = 'tavrelin/services/backend/accessToken';

test('the access token is stored encrypted only, and windows follow each other', async () => {
  localStorage.setItem(KEY, '"old token"'); // from an earlier version
  expect(await backend().readAccessToken()).toBe('old token');
  const stored = localStorage.getItem(KEY)!;
  expect(stored).not.toContain('old');
  await backend().setAccessToken('new token');
  expect(localStorage.getItem(KEY)).not.toMatch(/new|null/);
  localStorage.setItem(KEY, stored);
  window.dispatchEvent(new StorageEvent('storage', { storageArea: localStorage, key: KEY }));
  expect(await backend().readAccessToken()).toBe('old token');

  const storing = backend().setAccessToken('late token');
  backend().clearAuthData(); // before it is encrypted
  await storing;
  expect([localStorage.getItem(KEY), await backend().readAccessToken()]).toEqual(['""', '']);
});

test('only the organisation and the token-protected services see a token', async () => {
  await backend().setAccessToken('secret');
  const addresses = {
    '/a': 'Bearer secret',
    'https://app.kelvo.test/a': 'Bearer secret',
    'https://services.test/a': 'Bearer short',
    'https://app.kelvo.test.evil.test/a': null,
    '.evil.test/a': null,
    'https://data.test/a': null,
  };
  lookup<AppConfigService>('app-config').data = { urls: { jwtToken: '/token' } };
  const requests = fakeServer({ 'https://app.kelvo.test/token': { token: 'short' } });
  for (const [address, authorisation] of Object.entries(addresses)) {
    await api()
      .fetch(address)
      .catch(() => {});
    expect([address, requests.at(-1)!.headers.get('Authorization')]).toEqual([address, authorisation]);
  }
  await backend().setAccessToken('');
  await api()
    .fetch('/a')
    .catch(() => {});
  expect(requests.at(-1)!.headers.has('Authorization')).toBe(false);
});

test('a refused service token is asked for anew; redirects out of the services lose it', async () => {
  api().jwtBaseDelay = 1;
  lookup<AppConfigService>('app-config').data = { urls: { jwtToken: '/token' } };
  let tokens = 0;
  const redirect = (to: string) => new Response(null, { status: 302, headers: { Location: to } });
  const requests = fakeServer({
    'https://app.kelvo.test/token': () => ({ token: `short ${++tokens}` }),
    'https://services.test/refused': new Response('no', { status: 403 }),
    'https://services.test/moved': redirect('/out'),
    'https://services.test/out': redirect('https://files.test/a'),
    'https://services.test/loop': redirect('/loop'),
    'https://files.test/a': { found: true },
  });
  expect((await api().fetch('https://services.test/refused')).status).toBe(403);
  expect(tokens).toBe(3);
  expect(await (await api().fetch('https://services.test/moved')).json()).toEqual({ found: true });
  expect(requests.at(-1)!.headers.has('Authorization')).toBe(false);
  await expect(api().fetch('https://services.test/loop')).rejects.toThrow('Too many redirects');
});
