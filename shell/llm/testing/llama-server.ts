/**
 * Stands in for the local model server in tests: takes its arguments and answers the requests that the program makes of it, without a model.
 * LLAMA_STAND_IN changes what it does: "exit" (ends at once), "stubborn" (ignores SIGTERM), "busy".
 */
import { createServer } from 'node:http';
import { parseArgs } from 'node:util';
import { modelServerPaths } from '../../../lib/service-interfaces/model-server.ts';

const behaviour = process.env.LLAMA_STAND_IN;
const { values } = parseArgs({
  strict: false,
  options: {
    'list-devices': { type: 'boolean' },
    model: { type: 'string', short: 'm' },
    port: { type: 'string' },
    'api-key': { type: 'string' },
  },
});
if (values['list-devices']) {
  console.log('Available devices:\n  GPU0: Stand-in card (8192 MiB, 6000 MiB free)\n  odd line');
  process.exit();
}
if (behaviour === 'exit') process.exit(3);
if (behaviour === 'stubborn') process.on('SIGTERM', () => console.error('still here'));

const event = (content: string) => `data: ${JSON.stringify({ choices: [{ delta: { content }, finish_reason: null }] })}\n\n`;
const answers: Readonly<Record<string, () => string>> = {
  [modelServerPaths.health]: () => '{"status":"ok"}',
  [modelServerPaths.props]: () => JSON.stringify({ model_path: values.model }),
  [modelServerPaths.metrics]: () => `llamacpp:requests_processing ${behaviour === 'busy' ? 1 : 0}\nllamacpp:requests_deferred 0\n`,
  [modelServerPaths.chat]: () => `${event('an answer ')}${event('of this machine.')}data: [DONE]\n\n`,
  [modelServerPaths.embeddings]: () => '{"data":[{"embedding":[1,0]}]}',
};
createServer((request, response) => {
  const answer = answers[request.url!];
  const isOpen = request.url === modelServerPaths.health || request.method === 'OPTIONS';
  const isAllowed = isOpen || request.headers.authorization === `Bearer ${values['api-key']}`;
  // pages ask it too
  const headers = { 'Access-Control-Allow-Origin': request.headers.origin ?? '', 'Access-Control-Allow-Headers': '*' };
  response.writeHead(isAllowed ? (answer ? 200 : 404) : 401, headers).end(isAllowed ? answer?.() : '');
}).listen(Number(values.port), '127.0.0.1', () => console.error('listening'));
