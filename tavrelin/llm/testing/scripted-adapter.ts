/** A language model that answers what a test says, in turn, and keeps what it was sent. An error as answer is a failure. */
import type { HistoryEntry, LlmAdapter, SendOptions } from '../llm-adapter.ts';
import type { ModelSpec } from '../model-spec.ts';

export interface SentRequest extends SendOptions {
  readonly chatId: string;
  readonly message: string;
  readonly history: readonly HistoryEntry[];
}

export function scriptedAdapter(answers: readonly (string | Error)[], ability: ModelSpec['ability'] = 'basic') {
  const sent: SentRequest[] = [];
  const adapter: LlmAdapter = {
    id: 'local',
    modelSpec: { id: 'scripted', adapterId: 'local', label: 'Scripted', adapterConfig: {}, ability },
    status: 'ready',
    statusMessage: '',
    init: async () => {},
    async getChatResponse(chatId, message, history, { onToken, onComplete, ...options }) {
      const answer = answers[sent.length] ?? answers.at(-1)!;
      sent.push({ chatId, message, history, ...options });
      if (answer instanceof Error) throw answer;
      for (const [index, piece] of answer.split(/(?<=\s)/).entries()) onToken(piece, index + 1);
      onComplete();
    },
  };
  return { adapter, sent };
}
