/** Lets the user write a formula in a dialog above everything else, whatever window asks for it. */
import { renderComponent } from '@ember/renderer';
import { readMathml } from './clean-mathml.ts';

export type FormulaKind = 'math' | 'chemistry';

export interface EditFormulaOptions {
  /** Without one the dialog starts empty. */
  readonly mathml?: string | undefined;
  /** Letters of a chemical formula are upright. */
  readonly kind?: FormulaKind;
  /** Closes the dialog, as Cancel does. */
  readonly signal?: AbortSignal;
}

/** Gives MathML, an empty text when the user removed the whole formula, and undefined when nothing is to change. */
export async function editFormula({ mathml, kind = 'math', signal }: EditFormulaOptions = {}): Promise<string | undefined> {
  const { FormulaDialog } = await import('./formula-dialog.gts');
  if (signal?.aborted) return undefined;
  const host = document.createElement('div');
  document.body.append(host);
  const { promise, resolve } = Promise.withResolvers<string | undefined>();
  signal?.addEventListener('abort', () => resolve(undefined), { once: true });
  const dialog = renderComponent(FormulaDialog, { into: host, args: { math: mathml && readMathml(mathml), kind, onClose: resolve } });
  try {
    const accepted = await promise;
    return accepted === undefined || accepted === mathml ? undefined : accepted;
  } finally {
    dialog.destroy();
    host.remove();
  }
}
