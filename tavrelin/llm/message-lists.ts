/** Conversations: what was said so far goes along with every message, and the answer is filled in as it comes. */
import { tracked } from '@glimmer/tracking';
import { trackedArray } from '@ember/reactive/collections';
import { AssistantMessage, toHistory, UserMessage, type ChatMessage, type Transaction } from './chat-messages.ts';
import type { Draft } from './draft.ts';
import type { Answering, SendOptions } from './llm-adapter.ts';

/** Callers may pass it in and watch it. */
export interface MessageListProps<Item> {
  transactions: Item[];
  /** What is being answered. */
  processingTransaction: Transaction | null;
}

export class ListProps<Item> implements MessageListProps<Item> {
  transactions: Item[] = trackedArray<Item>();
  @tracked processingTransaction: Transaction | null = null;
}

abstract class MessageList<Item> {
  readonly chatId: string;
  readonly props: MessageListProps<Item>;
  private readonly getAdapter: () => Answering | undefined;
  /** Sent ahead of the conversation. */
  private readonly getInitialMessages: () => readonly ChatMessage[];

  /** The adapter is asked for at every message. */
  constructor(
    getAdapter: () => Answering | undefined,
    getInitialMessages: () => readonly ChatMessage[],
    props: MessageListProps<Item> = new ListProps<Item>(),
    chatId: string = crypto.randomUUID(),
  ) {
    this.getAdapter = getAdapter;
    this.getInitialMessages = getInitialMessages;
    this.props = props;
    this.chatId = chatId;
  }

  get transactions(): readonly Item[] {
    return this.props.transactions;
  }

  abstract get history(): readonly ChatMessage[];

  /** Answers until the signal comes, whatever the model does: its download or its server may hang. */
  protected get adapter(): Answering {
    const adapter = this.getAdapter();
    if (!adapter) throw 'No language model is chosen.';
    return {
      getChatResponse: (chatId, message, history, options) => {
        const { signal, onToken, onComplete } = options;
        const answering = adapter.getChatResponse(chatId, message, history, {
          ...options,
          onToken: (...piece) => signal?.aborted || onToken(...piece),
          onComplete: (error) => signal?.aborted || onComplete(error),
        });
        return Promise.race([answering, untilStopped(signal)]);
      },
    };
  }

  /** Never fails: see the answer's `errorMessage`. When the signal ends it, what has come stays. */
  async sendMessage(message: UserMessage, options: SendOptions = {}): Promise<AssistantMessage> {
    const response = new AssistantMessage();
    const history = toHistory([...this.getInitialMessages(), ...this.history]);
    this.props.processingTransaction = { message, response };
    let start = performance.now();
    let tokens = 0;
    const onToken = (text: string, count: number) => {
      if (!tokens) start = performance.now();
      response.content += text;
      if (count > 0) tokens = count;
    };
    const onComplete = (error?: unknown) => {
      if (error) response.errorMessage = errorText(error);
      const seconds = (performance.now() - start) / 1000;
      if (tokens && seconds) response.stats = `${Math.round(tokens / seconds)} tokens/sec`;
    };
    try {
      await this.adapter.getChatResponse(this.chatId, message.content, history, { onToken, onComplete, ...options });
    } catch (error) {
      response.errorMessage = errorText(error);
    }
    this.end(response);
    return response;
  }

  /** One that was stopped for a newer question must not end that. */
  protected end(response: AssistantMessage): void {
    if (this.props.processingTransaction?.response === response) this.props.processingTransaction = null;
  }
}

function untilStopped(signal: AbortSignal | undefined): Promise<never> {
  return new Promise((_, reject) => {
    const stop = () => reject('The answer was stopped.');
    if (signal?.aborted) stop();
    else signal?.addEventListener('abort', stop, { once: true });
  });
}

function errorText(error: unknown): string {
  if (typeof error === 'string') return error;
  return error instanceof Error ? error.stack || error.message : `Unknown error: ${error}`;
}

export class ConversationMessageList extends MessageList<Transaction> {
  get history(): readonly ChatMessage[] {
    return this.transactions.flatMap(({ message, response }) => [message, response]);
  }

  async send(text: string, options?: SendOptions): Promise<AssistantMessage> {
    const message = new UserMessage(text);
    const response = await this.sendMessage(message, options);
    this.props.transactions.push({ message, response });
    return response;
  }
}

export class ChatMessageList extends ConversationMessageList {
  /** What a draft says is part of the conversation, so that questions can follow. */
  async write(draft: Draft, options: SendOptions = {}): Promise<AssistantMessage> {
    const message = new UserMessage(draft.request);
    const response = new AssistantMessage();
    const { toText = String } = draft;
    this.props.processingTransaction = { message, response };
    const watched: Answering = {
      getChatResponse: (chatId, request, history, own) => {
        let answer = '';
        const onToken = (text: string, count: number) => {
          answer += text;
          response.content = toText(answer);
          own.onToken(text, count);
        };
        return this.adapter.getChatResponse(chatId, request, history, { ...own, ...options, onToken });
      },
    };
    const { content: answer, errorMessage, stats } = await draft.write(watched);
    Object.assign(response, { content: toText(answer), errorMessage, stats });
    this.props.transactions.push({ message, response, drafted: { draft, answer } });
    this.end(response);
    return response;
  }

  /** Asks for another answer, which takes the place of the last one. */
  async regenerateLastResponse(options?: SendOptions): Promise<AssistantMessage> {
    const last = this.props.transactions.pop();
    if (!last) throw new Error('No user message found');
    const varied = { ...options, increaseTemperature: true };
    return last.drafted ? this.write(last.drafted.draft, varied) : this.send(last.message.content, varied);
  }
}

/** A request with its answer, and the corrections that were asked for. */
export class ValidatedTransaction {
  readonly initialTransaction: Transaction;
  readonly iterations: Transaction[] = trackedArray<Transaction>();

  constructor(initialTransaction: Transaction) {
    this.initialTransaction = initialTransaction;
  }

  get allTransactions(): readonly Transaction[] {
    return [this.initialTransaction, ...this.iterations];
  }
  get history(): readonly ChatMessage[] {
    return this.allTransactions.flatMap(({ message, response }) => [message, response]);
  }
}

/** What is wrong with an answer, in words for the model; undefined when it is good. */
export type Validate = (answer: string, request: string) => string | undefined;

export interface ValidatedListProps extends MessageListProps<ValidatedTransaction> {
  /** 5 when absent. */
  readonly maxTries?: number;
  readonly validate?: Validate;
}

const MOST_CORRECTIONS = 5;

export class ValidatedMessageList extends MessageList<ValidatedTransaction> {
  declare readonly props: ValidatedListProps;

  get history(): readonly ChatMessage[] {
    return this.transactions.flatMap(({ history }) => history);
  }

  /** The last answer counts, whether it is good or not. */
  async send(text: string, options?: SendOptions): Promise<AssistantMessage> {
    const message = new UserMessage(text);
    let response = await this.sendMessage(message, options);
    const transaction = new ValidatedTransaction({ message, response });
    this.props.transactions.push(transaction);
    const { maxTries = MOST_CORRECTIONS, validate } = this.props;
    for (let tries = 0; tries < maxTries; tries++) {
      // correcting a failure would only repeat it, and start a download again that the user has cancelled
      const correction = response.errorMessage ? undefined : validate?.(response.content, text);
      if (!correction) break;
      const corrective = new UserMessage(correction);
      response = await this.sendMessage(corrective, options);
      transaction.iterations.push({ message: corrective, response });
    }
    return response;
  }
}
