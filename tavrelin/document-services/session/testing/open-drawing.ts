/** A document with one figure on each of some sheets, and the undo stack of a drawings window over it. */
import { UndoStack, type OperationUI } from '../../../drawings/changes/undo-stack.ts';
import type { Figure } from '../../../drawings/figures/figure.ts';
import type { ServicesManager } from '../services-manager.ts';
import { openDocument, type OpenDocument } from './open-document.ts';

export interface OpenDrawing extends OpenDocument {
  readonly undoStack: UndoStack;
  readonly figures: readonly Figure[];
}

export async function openDrawing(sheetCount = 1): Promise<OpenDrawing> {
  const opened = await openDocument();
  const { drawings } = opened.services;
  for (let count = 0; count < sheetCount; count++) drawings.addSheet();
  return { ...opened, undoStack: makeUndoStack(opened.services), figures: drawings.figures };
}

export function makeUndoStack(services: ServicesManager): UndoStack {
  const ui: OperationUI = {
    services,
    activeFigure: services.drawings.figures[0]!,
    scrollToParts() {},
    partsSelectionManager: { clear() {}, addItemToSelection() {} },
  };
  return new UndoStack(ui);
}
