/** Opens the formula dialog for one editor, which cannot be typed in meanwhile. */
import type { Editor } from 'ckeditor5';
import { captureException } from '../../common/report.ts';
import { editFormula, type FormulaKind } from './edit-formula.ts';

export const READ_ONLY_LOCK = 'MATHTYPE_READ_ONLY_EDITOR';

export interface FormulaRequest {
  readonly kind: FormulaKind;
  /** The formula to change, or none. */
  readonly mathml?: string | undefined;
  /** Prepares what was accepted, and gives the change of the text. An empty text removes the formula. */
  readonly insert: (mathml: string) => Promise<() => void> | (() => void);
}

export class FormulaIntegration {
  readonly editor: Editor;
  private readonly end = new AbortController();

  constructor(editor: Editor) {
    this.editor = editor;
  }

  async open({ kind, mathml, insert }: FormulaRequest): Promise<void> {
    const { editor, end } = this;
    const inTurn = editor.config.get('inTurn') ?? ((change: () => void) => change());
    const unlock = () => end.signal.aborted || editor.disableReadOnlyMode(READ_ONLY_LOCK);
    editor.enableReadOnlyMode(READ_ONLY_LOCK);
    try {
      const accepted = await editFormula({ kind, mathml, signal: end.signal });
      const change = accepted === undefined ? undefined : await insert(accepted);
      if (change) await inTurn(() => void (unlock() || change()));
    } catch (error) {
      captureException(error);
    }
    unlock();
  }

  /** An editor that goes takes its dialog along. */
  destroy(): void {
    this.end.abort();
  }
}
