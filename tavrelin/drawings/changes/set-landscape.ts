/** Undo for turning sheets. What the sheet moves to fit its new page goes back too. */
import { backgroundShapeNames } from '../cells/stencil-shape.ts';
import type { Cell, ElementCell } from '../cells/cell.ts';
import type { Sheet } from '../figures/sheet.ts';
import { getCellChanges, getObjectProperties, type CellChange, type ObjectSnapshot } from './object-changes.ts';
import type { Action, Operation, OperationUI } from './undo-stack.ts';

export class SetLandscapeOperation implements Operation {
  private readonly sheetIds: ReadonlySet<string>;
  private readonly isLandscapeNewValue: boolean;
  private readonly cellChanges: readonly CellChange[];

  constructor(sheets: readonly Sheet[], isLandscapeNewValue: boolean, cellChanges: readonly CellChange[]) {
    this.sheetIds = new Set(sheets.map(({ id }) => id));
    [this.isLandscapeNewValue, this.cellChanges] = [isLandscapeNewValue, cellChanges];
  }

  getUndoer(ui: OperationUI): Action | undefined {
    const answers = this.cellChanges.map((change) => change.getUndoer(ui.services)).reverse();
    return this.getAction(ui, !this.isLandscapeNewValue, answers);
  }
  getRedoer(ui: OperationUI): Action | undefined {
    const answers = this.cellChanges.map((change) => change.getRedoer(ui.services));
    return this.getAction(ui, this.isLandscapeNewValue, answers);
  }

  private getAction(ui: OperationUI, isLandscape: boolean, answers: readonly ReturnType<CellChange['getUndoer']>[]): Action | undefined {
    const sheets = ui.services.drawings.sheets.filter((sheet) => this.sheetIds.has(sheet.id) && sheet.isLandscape !== isLandscape);
    if (!sheets.length) return undefined;
    return () => {
      ui.activeFigure = sheets[0]!.figures[0]!;
      const movedByPage = trackPlaces(sheets, () => sheets.forEach((sheet) => sheet.setLandscape(isLandscape)));
      for (const change of movedByPage) change.getUndoer(ui.services)!.operator();
      for (const answer of answers) answer?.operator();
    };
  }
}

/** `withImages`: background pictures and what text recognition placed turn with the page. */
export function trackSetLandscapeOperation(sheets: readonly Sheet[], isLandscape: boolean, withImages = false): Operation {
  const turning = sheets.filter((sheet) => sheet.isLandscape !== isLandscape);
  const changes = trackPlaces(turning, () => {
    for (const sheet of turning) {
      if (withImages) turnPictures(sheet, isLandscape);
      sheet.setLandscape(isLandscape);
    }
  });
  return new SetLandscapeOperation(turning, isLandscape, changes);
}

function trackPlaces(sheets: readonly Sheet[], change: () => void): readonly CellChange[] {
  const cells = sheets.flatMap((sheet) => sheet.cells);
  const elements = cells.filter((cell) => cell.isElement);
  const links = cells.filter((cell) => cell.isLink);
  const before = [...getObjectProperties(elements, ['position', 'size', 'angle']), ...getObjectProperties(links, ['vertices'])];
  change();
  return getCellChanges(before as readonly ObjectSnapshot[] as readonly ObjectSnapshot<Cell>[]);
}

/** A quarter turn clockwise to landscape, and back. Recognised words stay upright: their boxes change sides. */
function turnPictures({ canvas: { elements, figureElements, width: pageWidth, height: pageHeight } }: Sheet, isLandscape: boolean): void {
  const turn = (element: ElementCell, turned: ElementCell['size']) => {
    const { x, y } = element.getBBox().center();
    const centre = isLandscape ? { x: pageHeight - y, y: x } : { x: y, y: pageWidth - x };
    element.position = { x: centre.x - turned.width / 2, y: centre.y - turned.height / 2 };
    element.size = turned;
  };
  for (const element of [...elements, ...figureElements]) {
    const { size } = element;
    if (backgroundShapeNames.includes(element.shape)) {
      turn(element, size);
      element.angle = (element.angle ?? 0) + (isLandscape ? 90 : -90);
    }
    if (element.ocrConfidence !== undefined) turn(element, { width: size.height, height: size.width });
  }
}
