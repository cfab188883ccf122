/**
 * What every document session uses and other parts of the program build. Each hands its share in when its code loads;
 * a session does without what is missing.
 */
import type { EditorStyleRulesClass } from '../../docx-library/editor-style-rules.ts';
import type { PasteHandler } from '../../editor/paste-handler.ts';
import type { SimilarityEngine } from '../../llm/embedder.ts';
import type { LlmAdapterFactory } from '../../llm/llm-adapter.ts';
import type { ModelSpec } from '../../llm/model-spec.ts';

export interface SessionParts {
  createStyleRules?: EditorStyleRulesClass['create'];
  /** Asked in this order. */
  readonly pasteHandlers: PasteHandler[];
  models?: { readonly local: ModelSpec; readonly openAI: ModelSpec; readonly createLocalAdapter: LlmAdapterFactory };
  /** Makes the embedder that tells how similar texts are. */
  installSimilarityEngine?: () => SimilarityEngine;
}

export const sessionParts: SessionParts = { pasteHandlers: [] };
