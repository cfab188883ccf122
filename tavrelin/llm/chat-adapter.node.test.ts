import { expect, test, vi } from 'vitest';
import { ChatAdapter } from './chat-adapter.ts';
import type { ModelClient } from './model-client.ts';
import { builtInModels } from './model-spec.ts';

class TestAdapter extends ChatAdapter {
  readonly id = 'local';
  pieces!: () => AsyncGenerator<string>;
  async init(): Promise<void> {}
  async createClient(): Promise<ModelClient> {
    return { streamChat: this.pieces } as unknown as ModelClient;
  }
}

async function ask(pieces: () => AsyncGenerator<string>) {
  const adapter = new TestAdapter({} as never, builtInModels.local);
  adapter.pieces = pieces;
  const shown: [string, number][] = [];
  const onComplete = vi.fn();
  await adapter.getChatResponse('', '', [], { onToken: (...piece) => shown.push(piece), onComplete });
  return { shown, failure: (onComplete.mock.calls[0]![0] as Error | undefined)?.message };
}

test('the first word appears at once and the others together, so that a long answer keeps nobody from typing', async () => {
  const { shown, failure } = await ask(async function* () {
    for (let count = 0; count < 1000; count++) yield 'word ';
  });
  expect([shown[0], shown.length < 100, shown.at(-1)![1]]).toEqual([['word ', 1], true, 1000]);
  expect([shown.map(([text]) => text).join('').length, failure]).toEqual([5000, undefined]);
});

test('a model that repeats itself for ever is stopped', async () => {
  const { failure } = await ask(async function* () {
    for (;;) yield 'again and again '.repeat(100);
  });
  expect(failure).toBe('The answer was too long and was stopped.');
});
