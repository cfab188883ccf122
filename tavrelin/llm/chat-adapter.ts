/** What every adapter does: streams one answer. Where the model is and whether it can answer is each adapter's own. */
import type Owner from '@ember/owner';
import { tracked } from '@glimmer/tracking';
import type { ChatResponseOptions, HistoryEntry, LlmAdapter, ModelStatus } from './llm-adapter.ts';
import { ModelError, type ModelClient } from './model-client.ts';
import type { AdapterId, ModelSpec } from './model-spec.ts';

const TEMPERATURE = 0.3;
const VARIED_TEMPERATURE = 0.9;
/** In milliseconds. Each piece has the whole window drawn anew, and the user may be typing in it. */
const TIME_BETWEEN_PIECES = 300;
/** In characters, some 30,000 words: no question needs more, and a model that repeats itself never ends. */
const LONGEST_ANSWER = 200_000;

export abstract class ChatAdapter implements LlmAdapter {
  abstract readonly id: AdapterId;
  readonly owner: Owner;
  readonly modelSpec: ModelSpec;
  @tracked status: ModelStatus = 'not-initialized';
  @tracked statusMessage = '';

  constructor(owner: Owner, modelSpec: ModelSpec) {
    this.owner = owner;
    this.modelSpec = modelSpec;
  }

  abstract init(): Promise<void>;
  /** Asked for at every answer. */
  abstract createClient(): Promise<ModelClient>;

  async getChatResponse(
    _chatId: string,
    message: string,
    history: readonly HistoryEntry[],
    { onToken, onComplete, exceptionHandler, increaseTemperature, signal }: ChatResponseOptions,
  ): Promise<void> {
    const pieces = new PiecesInSteps(onToken);
    let failure: unknown;
    try {
      const client = await this.createClient().catch(({ message }: Error) => {
        throw new ModelError(message);
      });
      const request = {
        model: this.modelSpec.adapterConfig.modelName ?? '',
        messages: [...history, { role: 'user' as const, content: message }],
        temperature: increaseTemperature ? VARIED_TEMPERATURE : TEMPERATURE,
      };
      for await (const piece of client.streamChat(request, signal)) {
        pieces.add(piece);
        if (pieces.length > LONGEST_ANSWER) throw new ModelError('The answer was too long and was stopped.');
      }
    } catch (error) {
      failure = error;
      exceptionHandler?.(error);
    }
    pieces.show();
    onComplete(failure);
  }
}

/** Hands on the first piece at once, and what comes after it in steps. */
class PiecesInSteps {
  length = 0;
  private readonly onToken: ChatResponseOptions['onToken'];
  private waiting = '';
  /** Servers send each token by itself. */
  private count = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(onToken: ChatResponseOptions['onToken']) {
    this.onToken = onToken;
  }

  add(piece: string): void {
    this.waiting += piece;
    this.length += piece.length;
    this.count++;
    if (this.count === 1) this.show();
    else this.timer ??= setTimeout(() => this.show(), TIME_BETWEEN_PIECES);
  }

  show(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
    if (this.waiting) this.onToken(this.waiting, this.count);
    this.waiting = '';
  }
}
