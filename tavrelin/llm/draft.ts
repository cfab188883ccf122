/** A text that a model writes for one place of the document. It appears in the chat first; the user puts it into the document from there. */
import type { AssistantMessage } from './chat-messages.ts';
import type { Answering } from './llm-adapter.ts';

export interface Draft {
  readonly id: string;
  /** In menus. */
  readonly displayPrompt: string;
  /** What the conversation says for it. */
  readonly request: string;
  /** On the button that puts it into the document. */
  readonly insertLabel: string;
  /** Never fails: see the answer's `errorMessage`. */
  write(adapter: Answering): Promise<AssistantMessage>;
  /** The words of what `write` gives, also of its beginning. Left out where it is nothing but words. */
  toText?(answer: string): string;
  insert(answer: string): Promise<void>;
}

/** What a model can write for the open document. */
export interface DraftDesk {
  readonly drafts: readonly Draft[];
  /** For the words that are selected now, if any are. */
  rewriteSelection(): Rewriter | undefined;
}

export interface Rewriter {
  /** The selected words. */
  readonly text: string;
  draft(id: string, displayPrompt: string, instruction: string): Draft;
}
