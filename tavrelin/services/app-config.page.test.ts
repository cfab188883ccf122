import { expect, test, vi } from 'vitest';
import { fakeServer } from '../../tests/fake-server.ts';
import { lookup, setupPage } from '../../tests/page.ts';
import type { AppConfigData, UserRecord } from '../../lib/service-interfaces/app-config.ts';
import { IntercomAdapter } from '../common/outside/intercom-adapter.ts';
import type AppConfigService from './app-config.ts';
import type MetricsService from './metrics.ts';

setupPage();
const appConfig = () => lookup<AppConfigService>('app-config');
const application = { name: 'tavrelin', version: '1.2.3' };
const ada: UserRecord = {
  id: 2,
  uuid: 'u-2',
  email: 'ada@b.test',
  first_name: 'Ada',
  middle_name: 'Ngozi',
  last_name: 'Marsh',
  role: 'attorney',
};
const config: AppConfigData = {
  current_user: 2,
  current_organization: 7,
  sideload: [
    ['user', { id: 1, uuid: 'u-1', email: 'other@b.test' }],
    ['user', ada],
    ['organization', { id: 7, name: 'Marsh', domain: 'marsh' }],
  ],
  intercom: { app_id: 'chat', email: 'ada@b.test', user_hash: 'x', plan: 'large' },
  amplitude: { api_key: 'key' },
};

test('screens read who is signed in and what is on', () => {
  expect([appConfig().features.GenAI, appConfig().urls, appConfig().currentUser, appConfig().mcUrl]).toEqual([false, {}, null, '']);
  appConfig().data = { ...config, features: { GenAI: true } };
  expect([appConfig().features, appConfig().currentUser?.fullName, appConfig().currentOrganization?.name]).toEqual([
    { GenAI: true },
    'Ada N. Marsh',
    'Marsh',
  ]);
});

test('without a good answer the copy of the last start serves, and an error answer does not destroy it', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const address = 'https://app.kelvo.test/app_config.json';
  fakeServer({});
  await expect(appConfig().fetchConfig()).rejects.toThrow('Unable to fetch app config');
  fakeServer({ [address]: { app: config } });
  await appConfig().fetchConfig();
  const bad = [
    new Response('<h1>Busy</h1>'),
    Response.json({ error: 'no' }, { status: 500 }),
    Response.json(null),
    new Response('{"app":'),
  ];
  for (const answer of bad) {
    fakeServer({ [address]: answer });
    expect(await appConfig().fetchConfig()).toEqual(config);
  }
  appConfig().patience = 1;
  fakeServer({ [address]: () => new Promise<Response>(() => {}) });
  expect(await appConfig().fetchConfig()).toEqual(config);
  appConfig().clearUserData();
  fakeServer({}); // signed out, then started without network: nobody may be signed in
  await expect(appConfig().fetchConfig()).rejects.toThrow('Unable to fetch app config');
});

test('support chat and analytics start with their keys, without the identity where the organisation wants that', async () => {
  const boot = vi.spyOn(IntercomAdapter.prototype, 'boot');
  const requests = fakeServer({ 'https://analytics.test/': {} });
  const sent = async () => (await requests.at(-1)!.clone().json()).events[0];
  const set = (changes: Partial<AppConfigData>) => appConfig().setConfig(application, { ...config, ...changes });
  set({ amplitude: {}, intercom: {} });
  expect([boot.mock.calls, requests]).toEqual([[], []]);

  set({ features: { AnonymousMetrics: true } });
  expect(Object.keys(boot.mock.lastCall![0])).not.toContain('email');
  const anonymous = { organization: 'Marsh', dateJoined: null, role: 'attorney', fromVoskel: false };
  expect(await sent()).toMatchObject({ event_type: '$identify', user_properties: { $set: anonymous } });
  expect(await sent()).not.toHaveProperty('user_id');

  set({ features: { disableIntercom: true } });
  expect(boot.mock.calls).toHaveLength(1);
  set({});
  expect(boot.mock.lastCall![0]).toMatchObject({ email: 'ada@b.test', plan: 'large', app_version: '1.2.3', hide_default_launcher: false });
  expect(await sent()).toMatchObject({ user_id: 'u-2', user_properties: { $set: { ...anonymous, email: 'ada@b.test' } } });
  lookup<MetricsService>('metrics').trackEvent({ event: 'v2.insertLabel', kind: 'part' });
  expect(await sent()).toMatchObject({ event_type: 'v2.insertLabel', event_properties: { kind: 'part' }, user_id: 'u-2' });
});
