/** What every adapter does: streams one answer. Where the model is and whether it can answer is each adapter's own. */
import type Owner from '@ember/owner';
import { tracked } from '@glimmer/tracking';
import type { ChatResponseOptions, HistoryEntry, LlmAdapter, ModelStatus } from './llm-adapter.ts';
import { ModelError, type ModelClient } from './model-client.ts';
import type { AdapterId, ModelSpec } from './model-spec.ts';

const TEMPERATURE = 0.3;
const VARIED_TEMPERATURE = 0.9;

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
    { onToken, onComplete, exceptionHandler, increaseTemperature }: ChatResponseOptions,
  ): Promise<void> {
    try {
      const client = await this.createClient().catch(({ message }: Error) => {
        throw new ModelError(message);
      });
      const pieces = client.streamChat({
        model: this.modelSpec.adapterConfig.modelName ?? '',
        messages: [...history, { role: 'user', content: message }],
        temperature: increaseTemperature ? VARIED_TEMPERATURE : TEMPERATURE,
      });
      let count = 0;
      for await (const piece of pieces) onToken(piece, ++count); // servers send each token by itself
    } catch (error) {
      exceptionHandler?.(error);
      return onComplete(error);
    }
    onComplete();
  }
}
