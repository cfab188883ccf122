/** Undo for pasted cells. Redo gives them and their parts the same ids again, so that later steps find them. */
import type { Figure } from '../figures/figure.ts';
import { pasteElementsFromJson, type DrawingClipboard, type PasteOptions } from './drawing-clipboard.ts';
import { clone } from './object-changes.ts';
import { findFigure, selectCells, selectOnPaper } from './operation-targets.ts';
import type { Action, Operation, OperationUI } from './undo-stack.ts';

export class PasteCellsOperation implements Operation {
  private readonly figureId: string;
  private readonly pasteData: DrawingClipboard;
  private readonly pasteOptions: Omit<PasteOptions, 'services'>;
  private pastedCellIds: ReadonlySet<string> = new Set();
  private createdPartIds: readonly string[] = [];

  constructor(figure: Figure, pasteData: DrawingClipboard, { services, linkCellsToSource }: PasteOptions) {
    this.figureId = figure.id;
    this.pasteData = clone(pasteData);
    this.pasteOptions = { linkCellsToSource, newIds: new Map() };
    selectOnPaper(figure, this.paste(services, figure));
  }

  getUndoer(ui: OperationUI): Action | undefined {
    const { parts, drawings } = ui.services;
    const figure = findFigure(ui.services, this.figureId);
    const cells = figure?.cells.filter(({ id }) => this.pastedCellIds.has(id)) ?? [];
    if (!figure || !cells.length) return undefined;
    return () => {
      ui.activeFigure = figure;
      figure.deleteCells(cells);
      for (const id of this.createdPartIds) {
        const part = parts.findPartById(id);
        if (part && !drawings.cellsForPart(part)) part.delete();
      }
    };
  }

  getRedoer(ui: OperationUI): Action | undefined {
    const figure = findFigure(ui.services, this.figureId);
    return figure && (() => selectCells(ui, figure, this.paste(ui.services, figure)));
  }

  private paste(services: PasteOptions['services'], figure: Figure) {
    const { newElements, newLinks, newParts } = pasteElementsFromJson(figure, this.pasteData, { ...this.pasteOptions, services });
    this.pastedCellIds = new Set([...newElements, ...newLinks].map(({ id }) => id));
    this.createdPartIds = newParts.map(({ id }) => id);
    return newElements;
  }
}

export const trackPasteCellsOperation = (figure: Figure, clipboard: DrawingClipboard, options: PasteOptions): Operation =>
  new PasteCellsOperation(figure, clipboard, options);
