/** `node demo-server/main.ts [--port 4300] [--sign-in]`: runs the demo server alone and writes its deployment file where KELVO_DEPLOYMENT says. */
import { writeFileSync } from 'node:fs';
import { parseArgs } from 'node:util';
import { startDemoServer } from './demo-server.ts';
import { demoPassword, demoUser } from './organisation.ts';

const { values } = parseArgs({ options: { port: { type: 'string' }, 'sign-in': { type: 'boolean', default: false } } });
const server = await startDemoServer({ port: Number(values.port ?? 0), signedIn: !values['sign-in'] });
if (process.env.KELVO_DEPLOYMENT) writeFileSync(process.env.KELVO_DEPLOYMENT, JSON.stringify(server.settings, null, 2));
const user = values['sign-in'] ? `organization "demo", ${demoUser.email}, password "${demoPassword}"` : 'everybody is signed in';
console.log(`Demo server: ${server.address} (${user})`);
