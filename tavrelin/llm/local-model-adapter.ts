/** The chat model on this machine. Its file is downloaded on first use; the shell starts its server, and stops it after a silence. */
import { tracked } from '@glimmer/tracking';
import { modelServerPaths } from '../../lib/service-interfaces/model-server.ts';
import type { ModelServerOptions } from '../../shell/ipc/command-data.ts';
import { ChatAdapter } from './chat-adapter.ts';
import { whyNoAnswer, type ChatResponseOptions, type HistoryEntry } from './llm-adapter.ts';
import { downloadKeys, ensureModelFile, LlamaBridge, localClient } from './local-model.ts';
import { ModelError, type ModelClient } from './model-client.ts';
import { adapterIds } from './model-spec.ts';

/** In tokens, some 12,000 words. Left alone, the server takes all that the model knows, and the whole memory for it. */
const CONTEXT_SIZE = 16_384;

const inMegabytes = (bytes: number): string => `${Math.round(bytes / 1024 ** 2)}MB`;

export class LocalModelAdapter extends ChatAdapter {
  readonly id = adapterIds.local;
  readonly chatBridge = new LlamaBridge();
  /** Where the downloaded file is. */
  llmModelPath: string | undefined;
  @tracked downloaded: number | undefined;
  private initializing: Promise<void> | undefined;

  private get modelId(): string {
    return this.modelSpec.adapterConfig.modelName ?? '';
  }

  /** Never fails: see the status. Whoever calls meanwhile waits for the same download. */
  init(): Promise<void> {
    return (this.initializing ??= this.prepare().finally(() => (this.initializing = undefined)));
  }

  private async prepare(): Promise<void> {
    if (this.status === 'ready') return;
    this.status = 'initializing';
    this.statusMessage = '';
    try {
      if (!(await this.ensureLlmModel())) throw new Error('Model not found');
      this.status = 'ready';
      this.statusMessage = '';
    } catch (error) {
      this.status = 'error';
      this.statusMessage = (error as Error).message;
    }
  }

  /** Empty after a cancelled download; the next call goes on with it. */
  async ensureLlmModel(): Promise<string> {
    if (this.llmModelPath) return this.llmModelPath;
    const path = await ensureModelFile(this.chatBridge, this.modelId, downloadKeys.chat, (received, total) => {
      this.statusMessage = `Downloading model: ${inMegabytes(received)} / ${inMegabytes(total)}`;
      this.downloaded = received / total;
    }).finally(() => (this.downloaded = undefined));
    this.llmModelPath = path || undefined;
    return path;
  }

  async initializeLlamaServer(): Promise<ModelServerOptions> {
    if (!this.llmModelPath) throw new Error('Model not downloaded');
    const flags = ['--ctx-size', String(CONTEXT_SIZE)];
    return this.chatBridge.initChat({ modelPath: this.llmModelPath, modelId: this.modelId, flags });
  }

  async createClient(): Promise<ModelClient> {
    return localClient(await this.initializeLlamaServer());
  }

  override async getChatResponse(
    chatId: string,
    message: string,
    history: readonly HistoryEntry[],
    options: ChatResponseOptions,
  ): Promise<void> {
    if (await this.handleSlashCommands(message, options)) return;
    await this.init();
    options.signal?.throwIfAborted(); // it may have been a long download
    if (!this.llmModelPath) throw new ModelError(`Model not loaded. ${whyNoAnswer(this)}`.trim());
    await super.getChatResponse(chatId, message, history, options);
  }

  /** Whether the message was one of the commands for the support. */
  async handleSlashCommands(
    message: string,
    { onToken, onComplete }: Pick<ChatResponseOptions, 'onToken' | 'onComplete'>,
  ): Promise<boolean> {
    switch (message) {
      case '/inspect': {
        const { name, path, devices } = await this.chatBridge.inspect();
        onToken([name, path, devices.map(({ friendly }) => friendly).join(', ')].join('\n'), -1);
        break;
      }
      case '/metrics':
        await this.init();
        onToken(await this.getMetrics(), -1);
        break;
      case '/explode':
        throw new Error('Exploding');
      default:
        return false;
    }
    onComplete();
    return true;
  }

  /** One line for each metric. */
  async getMetrics(): Promise<string> {
    const response = await (await this.createClient()).get(modelServerPaths.metrics);
    if (!response.ok) throw new Error('Failed to fetch metrics');
    const lines = (await response.text()).split('\n');
    return lines
      .map((line) => {
        if (line.startsWith('# HELP')) return `${line.replace(/^# HELP llamacpp:\S+ /, '')}: `;
        return line.startsWith('llamacpp:') ? `${line.slice(line.indexOf(' ') + 1)}\n` : '';
      })
      .join('');
  }

  cancelDownloads(): void {
    this.chatBridge.cancelDownloads();
  }
}
