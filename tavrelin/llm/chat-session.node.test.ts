import { expect, test, vi } from 'vitest';
import { Chat, ChatSession } from './chat-session.ts';
import type { ChatResponseOptions, LlmAdapter } from './llm-adapter.ts';
import { scriptedAdapter } from './testing/scripted-adapter.ts';

test('a chat goes on with whatever model is chosen, and asks it for another answer', async () => {
  const [basic, advanced] = [scriptedAdapter(['One.']), scriptedAdapter(['Two.', 'Three.'], 'advanced')];
  let chosen: LlmAdapter | undefined = basic.adapter;
  const { messageList } = new Chat(() => chosen);
  await messageList.send('First?');
  chosen = advanced.adapter;
  await messageList.send('Second?');
  await messageList.regenerateLastResponse();
  expect(messageList.history.map(({ content }) => content)).toEqual(['First?', 'One.', 'Second?', 'Three.']);
  expect(advanced.sent.map(({ history, increaseTemperature }) => [history.length, increaseTemperature])).toEqual([
    [3, undefined],
    [3, true],
  ]);
  const introductions = [basic, advanced].map(({ sent }) => sent[0]!.history[0]!.content);
  expect(introductions.map((text) => /Never open with a phrase of assent/.test(text))).toEqual([false, true]);
  expect(introductions.every((text) => /^You are Kelvo AI Chat/.test(text) && !/^ /m.test(text))).toBe(true);

  chosen = undefined;
  expect((await messageList.send('Anybody?')).errorMessage).toBe('No language model is chosen.');
  await expect(new Chat(() => chosen).messageList.regenerateLastResponse()).rejects.toThrow('No user message found');
});

test('an answer shows while it grows, and how fast it came', async () => {
  const clock = vi.spyOn(performance, 'now').mockReturnValue(0);
  const { adapter } = scriptedAdapter([]);
  const shown: string[] = [];
  const { messageList } = new Chat(() => adapter);
  adapter.getChatResponse = async (_id, message, _history, { onToken, onComplete }) => {
    const isCounted = message === 'Counted';
    clock.mockReturnValue(1000); // the model has read the question
    for (const [piece, count] of [['Hel', 1] as const, ['lo', 120] as const]) {
      onToken(piece, isCounted ? count : -1);
      shown.push(messageList.props.processingTransaction!.response.content);
    }
    clock.mockReturnValue(5000);
    onComplete();
  };
  expect([(await messageList.send('Counted')).stats, (await messageList.send('/metrics')).stats]).toEqual(['30 tokens/sec', '']);
  expect([shown.slice(0, 2), messageList.props.processingTransaction]).toEqual([['Hel', 'Hello'], null]);
});

test('an answer that hangs is stopped, by its button or by a new chat, and nothing more of it arrives', async () => {
  const { adapter } = scriptedAdapter([]);
  const requests: ChatResponseOptions[] = [];
  adapter.getChatResponse = (_id, _message, _history, options) => {
    requests.push(options);
    options.onToken('Half', 1);
    return new Promise(() => {});
  };
  const session = new ChatSession(
    () => adapter,
    () => {},
    async () => {},
  );
  const [{ messageList }, answer] = [session.chat, session.send('First?')];
  session.stop();
  requests[0]!.onToken(' more', 2);
  expect(await answer).toMatchObject({ content: 'Half', errorMessage: 'The answer was stopped.' });
  const [again, other] = [session.regenerate(), session.send('Other?')];
  expect((await again).errorMessage).toBe('The answer was stopped.');
  expect(messageList.props.processingTransaction!.message.content).toBe('Other?');
  session.startAnew();
  expect((await other).errorMessage).toBe('The answer was stopped.');
  expect(requests.map(({ signal }) => signal!.aborted)).toEqual([true, true, true]);
  expect([messageList.props.processingTransaction, session.chat.messageList.transactions.length]).toEqual([null, 0]);
});

test('questions for a selected text are sent with it; what was said stays out of the usage events', async () => {
  const { adapter, sent } = scriptedAdapter(['Yes.']);
  const events: object[] = [];
  const session = new ChatSession(
    () => adapter,
    (event) => events.push(event),
    async () => {},
  );
  await session.suggestPrompts('a $& valve')[0]!.suggest();
  expect(sent[0]!.message).toMatch(/\n\na \$& valve$/);
  expect(events).toEqual([{ event: 'v2.chat.send', adapterId: 'local' }]);
});
