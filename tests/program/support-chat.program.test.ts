import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { startDemoServer } from '../../demo-server/demo-server.ts';
import { demoAppConfig, demoUser } from '../../demo-server/organisation.ts';
import { startProgram } from './program.ts';

test('the support chat runs in a frame that cannot reach the disk', async () => {
  const server = await startDemoServer();
  const config = { ...demoAppConfig(demoUser), intercom: { app_id: 'chat', email: demoUser.email } };
  server.answer('GET /app_config.json', { app: config });
  /** Stands for the messenger: reports its commands, and what it can reach. */
  const messenger = `
    const tell = (...values) => fetch('${server.address}/told', { method: 'POST', body: JSON.stringify(values) });
    let reach = 'nothing';
    try { reach = typeof parent.ShellBridge; } catch {}
    tell('reach', reach, typeof ShellBridge);
    window.Intercom.q.forEach((command) => tell(...command));
    window.Intercom = tell;`;
  server.answer('GET /messenger/chat', new Response(messenger, { headers: { 'Content-Type': 'text/javascript' } }));
  server.answer('POST /told', {});
  const deployment = join(mkdtempSync(join(tmpdir(), 'kelvo-chat-')), 'deployment.json');
  const settings = {
    ...server.settings,
    supportChat: `${server.address}/messenger`,
    pagePolicySources: { 'script-src': [server.address] },
  };
  writeFileSync(deployment, JSON.stringify(settings));

  await using program = await startProgram({ env: { KELVO_DEPLOYMENT: deployment } });
  const page = await program.page('/landing');
  await page.getByRole('button', { name: 'Help' }).click();
  const told = () =>
    server.requests.filter(({ route }) => route === 'POST /told').map(({ body }) => JSON.parse(Buffer.from(body).toString()));
  await expect.poll(() => told().map(([name]) => name)).toContain('show');
  expect(told()).toContainEqual(['reach', 'nothing', 'undefined']);
  expect(told()).toContainEqual(['boot', expect.objectContaining({ email: demoUser.email, hide_default_launcher: false })]);
  await server.close();
});
