import { afterEach, beforeEach, expect, test } from 'vitest';
import { startDemoServer, type DemoServer } from './demo-server.ts';

let server: DemoServer;
let call: (path: string, options?: RequestInit) => Promise<Response>;
beforeEach(async () => {
  server = await startDemoServer();
  call = (path, options) => fetch(server.address.replace('localhost', '127.0.0.1') + path, options);
});
afterEach(() => server.close());

test('the demo user signs in with the right password only', async () => {
  const { signInClient } = server.settings;
  const signIn = async (password: string) => {
    const body = new FormData();
    const fields = { client_id: signInClient.id, client_secret: signInClient.secret, username: 'ada@demo.example', password };
    for (const [name, value] of Object.entries(fields)) body.set(name, value);
    return call('/oauth/token', { method: 'POST', body });
  };
  expect((await signIn('wrong')).status).toBe(401);
  const { access_token } = await (await signIn('demo')).json();
  const user = async (headers?: HeadersInit) => (await (await call('/app_config.json', { headers })).json()).app.current_user;
  expect([await user(), await user({ Authorization: `Bearer ${access_token}` })]).toEqual([undefined, 12]);
});

test('a test replaces answers and sees the requests', async () => {
  expect((await call('/updates/win32/3.37.0?channel=beta')).status).toBe(204);
  server.answer('GET /updates/:platform/:version', ({ params }) => ({ name: `${params.platform} 4.0.0` }));
  expect(await (await call('/updates/win32/3.37.0')).json()).toEqual({ name: 'win32 4.0.0' });
  expect((await call('/nothing')).status).toBe(404);
  expect(server.requests.map(({ route, url }) => route + url.search)).toEqual([
    'GET /updates/win32/3.37.0?channel=beta',
    'GET /updates/win32/3.37.0',
    'GET /nothing',
  ]);
});
