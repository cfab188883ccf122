/**
 * What every document session uses and other parts of the program build. Each hands its share in when its code loads;
 * a session does without what is missing.
 */
import type { EditorStyleRulesClass } from '../../docx-library/editor-style-rules.ts';
import type { PasteHandler } from '../../editor/paste-handler.ts';

export interface SessionParts {
  createStyleRules?: EditorStyleRulesClass['create'];
  /** Asked in this order. */
  readonly pasteHandlers: PasteHandler[];
}

export const sessionParts: SessionParts = { pasteHandlers: [] };
