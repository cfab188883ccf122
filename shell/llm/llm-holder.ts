/** The one chat server and the one embedding server: started for the first page that asks, shared by the others. */
import { getConfig } from '../configuration.ts';
import type { ModelServerOptions, ModelServerRequest } from '../ipc/command-data.ts';
import { TaskQueue } from '../task-queue.ts';
import { LlamaServer } from './llama-server.ts';

interface ServerKind {
  readonly loggerName: string;
  readonly port: number;
  /** Milliseconds without output before the server is checked for idleness. */
  readonly keepAlive: number;
  readonly apiKeySetting: 'chatServerApiKey' | 'embeddingServerApiKey';
  readonly flags: readonly string[];
}
const kinds = {
  chat: { loggerName: 'local-chatter', port: 11404, keepAlive: 60_000, apiKeySetting: 'chatServerApiKey', flags: [] },
  embedding: {
    loggerName: 'local-embedder',
    port: 11405,
    keepAlive: 10_000,
    apiKeySetting: 'embeddingServerApiKey',
    flags: ['--embedding'],
  },
} as const satisfies Readonly<Record<string, ServerKind>>;

/** Two servers that load their models at once would fight for the memory. */
const starts = new TaskQueue();

export class LlmHolder {
  readonly #kind: ServerKind;
  llm: LlamaServer | undefined;

  constructor(kind: ServerKind) {
    this.#kind = kind;
  }

  /** A server that is ready serves every request, whatever model it names. */
  init({ modelPath, modelId, flags = [] }: ModelServerRequest): Promise<ModelServerOptions> {
    return starts.run(async () => {
      if (await this.llm?.isReady()) return this.llm!.options;
      await this.llm?.reset();
      const { loggerName, port, keepAlive, apiKeySetting, flags: ownFlags } = this.#kind;
      const llm = new LlamaServer(loggerName, { localPath: modelPath, modelId, port, keepAlive, apiKey: getConfig(apiKeySetting) });
      this.llm = llm;
      await llm.init([...flags, ...ownFlags]);
      if (llm.status !== 'ready') throw new Error(`Failed to initialize LLM. ${llm.failure}`);
      return llm.options;
    });
  }
}

export const llmHolders = { chat: new LlmHolder(kinds.chat), embedding: new LlmHolder(kinds.embedding) };
