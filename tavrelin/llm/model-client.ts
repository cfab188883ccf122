/** Asks language models over HTTP, in the form that the local model server and cloud services share. */
import {
  modelServerPaths,
  type ChatCompletionChunk,
  type ChatCompletionRequest,
  type EmbeddingAnswer,
  type EmbeddingRequest,
  type ModelServerFailure,
} from '../../lib/service-interfaces/model-server.ts';

/** A server's own words. They are meant for the user, whom a stack would only puzzle. */
export class ModelError extends Error {
  /** The field of the request that the server does not take. */
  readonly param: string | null | undefined;

  constructor(message: string, param?: string | null) {
    super(message);
    this.stack = '';
    this.param = param;
  }
}

export class ModelClient {
  private readonly baseUrl: string;
  private readonly headers: Readonly<Record<string, string>>;

  /** The address without "/v1". The headers hold the key. */
  constructor(baseUrl: string, headers: Readonly<Record<string, string>>) {
    this.baseUrl = baseUrl;
    this.headers = headers;
  }

  /** The answer in pieces. Fails when it breaks off. The signal ends it on the server too. */
  async *streamChat(request: Omit<ChatCompletionRequest, 'stream'>, signal?: AbortSignal): AsyncGenerator<string> {
    const { temperature, ...rest } = request;
    const response = await this.post(modelServerPaths.chat, { ...rest, stream: true, temperature }, signal).catch((error: ModelError) => {
      if (error.param !== 'temperature') throw error;
      return this.post(modelServerPaths.chat, { ...rest, stream: true }, signal); // a model that reasons has its own
    });
    for await (const data of readEvents(response.body!)) {
      if (data === '[DONE]') return;
      const { error, choices } = JSON.parse(data) as ChatCompletionChunk;
      if (error) throw new ModelError(error.message ?? 'The model failed.');
      const { delta, finish_reason: reason } = choices?.[0] ?? {};
      if (delta?.content) yield delta.content;
      if (reason === 'length') throw new ModelError('The answer broke off: the conversation is too long for this model.');
      if (reason === 'content_filter') throw new ModelError("The model's service withheld the rest of the answer.");
    }
    throw new ModelError('The answer broke off.');
  }

  async embed(model: string, input: string): Promise<readonly number[]> {
    const request: EmbeddingRequest = { model, input, encoding_format: 'float' };
    const { data } = (await (await this.post(modelServerPaths.embeddings, request)).json()) as EmbeddingAnswer;
    return data[0]!.embedding;
  }

  async get(path: string): Promise<Response> {
    return fetch(this.baseUrl + path, { headers: this.headers });
  }

  private async post(path: string, body: object, signal: AbortSignal | null = null): Promise<Response> {
    const headers = { ...this.headers, 'Content-Type': 'application/json' };
    const response = await fetch(this.baseUrl + path, { method: 'POST', headers, body: JSON.stringify(body), signal }).catch(() => {
      throw new ModelError('The model cannot be reached.');
    });
    if (response.ok) return response;
    const { error } = (await response.json().catch(() => ({}))) as ModelServerFailure;
    throw new ModelError(error?.message ?? `The model's server answered with ${response.status}.`, error?.param);
  }
}

/** The data of server-sent events, each of which fills one line. */
async function* readEvents(body: ReadableStream<Uint8Array>): AsyncGenerator<string> {
  const reader = body.pipeThrough(new TextDecoderStream() as ReadableWritablePair<string, Uint8Array>).getReader();
  let rest = '';
  try {
    for (;;) {
      const { done, value } = await reader.read().catch(() => {
        throw new ModelError('The answer broke off.');
      });
      const lines = (rest + (value ?? '')).split(/\r?\n/);
      rest = done ? '' : lines.pop()!;
      for (const line of lines) if (line.startsWith('data:')) yield line.slice(5).trim();
      if (done) return;
    }
  } finally {
    void reader.cancel().catch(() => {});
  }
}
