/** What the user does on the sheet: puts things there, deletes and moves them. New things lie wholly on the page and are selected. */
import type { Direction } from '../../drawings/canvas/sheet-paper.ts';
import type { Point } from '../../drawings/cells/cell-attributes.ts';
import type { Cell } from '../../drawings/cells/cell.ts';
import type { CellModel } from '../../drawings/cells/graph-models.ts';
import {
  createElementFromStencil,
  createLinkFromStencil,
  isLinkStencilName,
  isStencilName,
  linkStencils,
} from '../../drawings/cells/stencils.ts';
import type { AddCellOptions } from '../../drawings/figures/figure.ts';
import { canvasDropTypes } from '../drag-data.ts';
import type { SheetPage } from '../sheet-page.ts';
import type { DropType } from './drawing-canvas.gts';

const moves: Readonly<Record<Direction, readonly [x: number, y: number]>> = { north: [0, -1], south: [0, 1], west: [-1, 0], east: [1, 0] };

export class CanvasActions {
  private readonly page: SheetPage;

  constructor(page: SheetPage) {
    this.page = page;
  }

  /** Names that the sheet has no use for do nothing. */
  placeStencil = (name: string, point: Point): void => {
    const { page } = this;
    const { x, y } = point;
    if (name === 'figureStencil') page.addFigure(point, { activate: true });
    else if (isStencilName(name)) {
      const element = createElementFromStencil(name, { ...page.stickySettings.elements.toObject(), position: { x, y } });
      const over = this.overshoot(element.getBBox().corner());
      this.add(element.translate(-over.x, -over.y), { addToPart: element.getShape().shouldCreatePart });
    } else if (isLinkStencilName(name)) {
      const link = createLinkFromStencil(name, page.paper.paper, point);
      const over = this.overshoot({ x: x + linkStencils[name].offset.x, y: y + linkStencils[name].offset.y });
      this.add(link.translate(-over.x, -over.y), { addToPart: false });
    }
  };

  drop = (type: DropType, data: string, point: Point): void => {
    if (type === canvasDropTypes.stencil) this.placeStencil(data, point);
  };

  /** False when there was nothing to delete. */
  deleteCells = (cells: readonly Cell[]): boolean => {
    this.page.figure.deleteCells(cells);
    return cells.length > 0;
  };

  /** Neither figure labels nor what is locked; a link goes even then. */
  deleteSelected = (): boolean =>
    this.deleteCells(this.page.paper.selectedCells.filter((cell) => cell.isLink || !(cell.isFigure || cell.isLocked)));

  moveSelected = (direction: Direction, distance: number): void => {
    const [x, y] = moves[direction];
    this.page.paper.translateSelection(x * distance, y * distance);
  };

  private add(model: CellModel, options: AddCellOptions): void {
    const { figure, paper } = this.page;
    const cell = figure.addCell(model, options);
    if (cell.isLink) paper.selectLink(cell);
    else paper.selectElements([cell]);
  }

  /** How far a point lies beyond the right and the bottom edge of the page. */
  private overshoot({ x, y }: Point): Point {
    const { width, height } = this.page.paper.pageMetrics.clientSize;
    return { x: Math.max(0, x - width), y: Math.max(0, y - height) };
  }
}
