/**
 * While a figure is shown for editing: each finished drag on its sheet becomes one undo step, and what its tools announce is done.
 * A selection never spans two figures: whoever presses something of another figure goes on in that one.
 */
import { modifier } from 'ember-modifier';
import { captureException } from '../../common/report.ts';
import type { SheetPaperEvents } from '../../drawings/canvas/sheet-paper.ts';
import { wrapCell, type Cell } from '../../drawings/cells/cell.ts';
import type { CellModel } from '../../drawings/cells/graph-models.ts';
import { recordDrags } from '../../drawings/changes/graph-observer.ts';
import { trackAddStepOnSide } from '../../drawings/changes/linked-flowchart-element.ts';
import type { Figure } from '../../drawings/figures/figure.ts';
import { openNamePopover } from '../parts/name-popover.gts';
import type { SheetPage } from '../sheet-page.ts';

type Handlers = { readonly [Name in keyof SheetPaperEvents]?: (...args: SheetPaperEvents[Name]) => void };

export const editFigure = modifier((_el: HTMLElement, [page, figure]: [SheetPage, Figure]) => {
  const { undoStack } = page;
  const { paper } = figure.sheet;
  const observer = recordDrags(undoStack, figure);
  const handlers: Handlers = {
    willSelectCell: ({ cell, isMultiSelect, cancel }) => {
      const other = otherFigure(figure, cell);
      if (!other) return;
      if (isMultiSelect) cancel();
      else page.showFigure(other);
    },
    onDragSelect: (selection) => {
      const own = selection.cells.filter((cell) => !otherFigure(figure, cell));
      const other = !own.length && selection.cells[0] && otherFigure(figure, selection.cells[0]);
      if (other) page.showFigure(other);
      selection.cells = other ? selection.cells.filter((cell) => otherFigure(figure, cell) === other) : own;
    },
    doubleClickElement: ({ model }) => openNamePopover(page, wrapCell(model as CellModel)),
    editEquation: (element) => void page.content.editEquation(element).catch(captureException),
    deleteFigure: () => page.deleteFigure(figure),
    addLinkedFlowchartElement: (element, direction) => undoStack.add(trackAddStepOnSide(figure, element, direction)),
  };
  const names = Object.keys(handlers) as (keyof SheetPaperEvents)[];
  for (const name of names) paper.on(name, handlers[name] as () => void);
  return () => {
    for (const name of names) paper.off(name, handlers[name] as () => void);
    observer.destroy();
  };
});

/** Looks on the same sheet. A figure's label names no figure: it is one. */
function otherFigure(figure: Figure, cell: Cell): Figure | undefined {
  const id = cell.isElement && cell.isFigure ? cell.id : cell.figureId;
  return id === figure.id ? undefined : figure.sheet.figures.find((other) => other.id === id);
}
