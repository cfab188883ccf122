import { expect, test, vi } from 'vitest';
import { ModelClient } from './model-client.ts';

const event = (data: object) => `data: ${JSON.stringify(data)}\n\n`;
const piece = (content: string | null, finish_reason: string | null = null) => event({ choices: [{ delta: { content }, finish_reason }] });

/** Sends the text in pieces of three bytes, which cuts through lines and letters. */
function inPieces(text: string): Response {
  const bytes = new TextEncoder().encode(text);
  let at = 0;
  return new Response(
    new ReadableStream({
      pull(controller) {
        if (at >= bytes.length) return controller.close();
        controller.enqueue(bytes.slice(at, (at += 3)));
      },
    }),
  );
}

async function ask(...answers: Response[]) {
  const requests: { temperature?: number }[] = [];
  vi.stubGlobal('fetch', async (_: string, { body }: { body: string }) => {
    requests.push(JSON.parse(body));
    return answers[requests.length - 1] ?? Promise.reject(new TypeError('Failed to fetch'));
  });
  const pieces: string[] = [];
  let failure = '';
  try {
    const stream = new ModelClient('http://model.test', {}).streamChat({ model: 'm', messages: [], temperature: 0.3 });
    for await (const text of stream) pieces.push(text);
  } catch (error) {
    failure = (error as Error).message;
    expect((error as Error).stack).toBe('');
  }
  return { text: pieces.join('|'), failure, temperatures: requests.map(({ temperature }) => temperature) };
}

test.each<[string, Response[], text: string, failure: string]>([
  [
    'an answer',
    [inPieces(`: hello\r\n${piece(null)}${piece('Größe')}${piece(' 5 µm', 'stop')}${event({ usage: 1 })}data: [DONE]\n\n`)],
    'Größe| 5 µm',
    '',
  ],
  ['an answer that breaks off', [inPieces(piece('A'))], 'A', 'The answer broke off.'],
  ['too long an answer', [inPieces(piece('A', 'length'))], 'A', 'The answer broke off: the conversation is too long for this model.'],
  ['a failure on the way', [inPieces(piece('A') + event({ error: { message: 'Out of memory' } }))], 'A', 'Out of memory'],
  ['a refusal', [Response.json({ error: { message: 'Invalid API Key' } }, { status: 401 })], '', 'Invalid API Key'],
  ['a page of a firewall', [new Response('<p>', { status: 403 })], '', "The model's server answered with 403."],
  ['no answer', [], '', 'The model cannot be reached.'],
])('%s', async (_, answers, text, failure) => {
  expect(await ask(...answers)).toMatchObject({ text, failure });
});

test('a model that takes no temperature is asked without', async () => {
  const refusal = Response.json({ error: { message: 'Unsupported value', param: 'temperature' } }, { status: 400 });
  const { text, temperatures } = await ask(refusal, inPieces(`${piece('Yes', 'stop')}data: [DONE]\n\n`));
  expect([text, temperatures]).toEqual(['Yes', [0.3, undefined]]);
});
