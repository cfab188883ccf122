import type Owner from '@ember/owner';
import { beforeEach, expect, test } from 'vitest';
import { fakeShell } from '../../tests/fake-bridge.ts';
import { fakeServer } from '../../tests/fake-server.ts';
import { setupPage } from '../../tests/page.ts';
import { hashStr } from './embed-cache.ts';
import { LlamaEmbedder, type TextAnalysis } from './embedder.ts';
import { LocalModelAdapter } from './local-model-adapter.ts';
import { builtInModels } from './model-spec.ts';

setupPage();
const devices = [{ name: 'GPU0', description: 'Card', memory: 8192, freeMemory: 6000, friendly: 'GPU0: Card (8192 MiB, 6000 MiB free)' }];
const server = { localPath: '/data/m.gguf', modelId: 'm', apiKey: 'talk', port: 11404, keepAlive: 60_000 };
beforeEach(() => {
  fakeShell.answers['llm:inspect'] = () => ({ name: 'llama-ubuntu', path: '/extras/llama-server', devices });
  fakeShell.answers['llm:initChat'] = fakeShell.answers['llm:initEmbed'] = () => server;
});
const newAdapter = () => new LocalModelAdapter({} as Owner, builtInModels.local);

async function ask(adapter: LocalModelAdapter, message: string): Promise<string> {
  let text = '';
  const onToken = (piece: string) => (text += piece);
  await adapter.getChatResponse('chat', message, [], { onToken, onComplete: (error) => (text += error ? `! ${error}` : '') });
  return text;
}

test('the first question loads the model, and the user sees how far it is', async () => {
  const states: string[] = [];
  const adapter = newAdapter();
  fakeShell.answers['download-manager:downloadIfNecessary'] = ({ progressId }) => {
    fakeShell.fire('download-manager:progress', 'of another window', 1, 2);
    states.push(adapter.statusMessage);
    fakeShell.fire('download-manager:progress', progressId!, 3_000_000, 2 * 1024 ** 3);
    states.push(adapter.statusMessage);
    return '/data/m.gguf';
  };
  const requests = fakeServer({
    'http://localhost:11404/v1/chat/completions': new Response('data: {"choices":[{"delta":{"content":"Yes."}}]}\n\ndata: [DONE]\n\n'),
  });
  expect(await Promise.all([ask(adapter, 'Hello?'), ask(adapter, 'Hello?')])).toEqual(['Yes.', 'Yes.']);
  expect([states, adapter.status, adapter.statusMessage]).toEqual([['', 'Downloading model: 3MB / 2048MB'], 'ready', '']);
  const [[download]] = fakeShell.callsOf('download-manager:downloadIfNecessary') as [[object]];
  expect(download).toMatchObject({
    localPath: '{{userData}}/Models/Velquarn/LocalLLMv0/Qwen3-4B-Instruct-2507-Q4_K_M.gguf',
    remoteUrl: 'https://models.test/language-models/Qwen3-4B-Instruct-2507-Q4_K_M.gguf',
  });
  expect([fakeShell.callsOf('download-manager:downloadIfNecessary').length, requests[0]!.headers.get('Authorization')]).toEqual([
    1,
    'Bearer talk',
  ]);
});

test('a cancelled download is gone on with at the next question; a machine that cannot run the model is spared it', async () => {
  const adapter = newAdapter();
  fakeShell.answers['download-manager:downloadIfNecessary'] = () => '';
  await expect(ask(adapter, 'Hello?')).rejects.toThrow('Model not loaded');
  expect([adapter.status, adapter.statusMessage]).toEqual(['error', 'Model not found']);
  await expect(ask(adapter, 'Hello?')).rejects.toThrow('Model not loaded');
  expect(fakeShell.callsOf('download-manager:downloadIfNecessary')).toHaveLength(2);

  fakeShell.answers['llm:inspect'] = () => Promise.reject(new Error('No working Llama executable found'));
  await adapter.init();
  expect([adapter.statusMessage, fakeShell.callsOf('download-manager:downloadIfNecessary').length]).toEqual([
    'No working Llama executable found',
    2,
  ]);
  await expect(ask(adapter, '/inspect')).rejects.toThrow('No working Llama executable found');
});

test('the support can ask for the graphics cards and the figures of the server', async () => {
  fakeShell.answers['download-manager:downloadIfNecessary'] = () => '/data/m.gguf';
  const metrics =
    '# HELP llamacpp:prompt_tokens_total Tokens read.\n# TYPE llamacpp:prompt_tokens_total counter\nllamacpp:prompt_tokens_total 7\n';
  fakeServer({ 'http://localhost:11404/metrics': new Response(metrics) });
  expect(await ask(newAdapter(), '/inspect')).toBe(`llama-ubuntu\n/extras/llama-server\n${devices[0]!.friendly}`);
  expect(await ask(newAdapter(), '/metrics')).toBe('Tokens read.: 7\n');
});

test('texts are compared by their vectors, and each is analysed once', async () => {
  fakeShell.answers['download-manager:downloadIfNecessary'] = () => '/data/e.gguf';
  const requests = fakeServer({ 'http://localhost:11404/v1/embeddings': { data: [{ embedding: [1, 0, 0, 0] }] } });
  const embedder = new LlamaEmbedder();
  const [first, again] = [await embedder.analyze('A valve'), await embedder.analyze('A valve')];
  expect([requests.length, again, embedder.isEmbedding(first), embedder.isEmbedding({ type: 'other', data: {} })]).toEqual([
    1,
    first,
    true,
    false,
  ]);
  const similarity = (...vector: number[]) => embedder.compare(first, { ...first, data: { vector } } as TextAnalysis);
  expect([similarity(3, 4, 0, 0), similarity(2, 4, 2, 1), similarity(1), similarity()]).toEqual([0.6, 0, 0, 0]); // 0.4 is no likeness
  fakeServer({});
  expect((await embedder.analyze('A seat')).data.vector).toEqual([]);
  expect([hashStr(''), hashStr('abc'), hashStr('😀') === hashStr('😁')]).toEqual(['45h', '375fut', true]);

  fakeShell.answers['download-manager:downloadIfNecessary'] = () => '';
  await expect(new LlamaEmbedder().analyze('A valve')).rejects.toThrow('Model not ready');
});
