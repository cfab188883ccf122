/** What the user does on the sheet: puts things there, copies, deletes and moves them. Each is one undo step. */
import type { dia } from '@joint/core';
import { SCREEN_ITEMS_PRIORITY, type ContextMenuOpening } from '../../common/menus/menu-item.ts';
import { captureException } from '../../common/report.ts';
import { tagHtml } from '../../document-services/base/tag-rendering.ts';
import type { Direction } from '../../drawings/canvas/sheet-paper.ts';
import type { Box } from '../../drawings/cells/box-geometry.ts';
import type { Point } from '../../drawings/cells/cell-attributes.ts';
import type { Cell, ElementCell } from '../../drawings/cells/cell.ts';
import type { CellModel } from '../../drawings/cells/graph-models.ts';
import {
  createElementFromStencil,
  createLinkFromStencil,
  isLinkStencilName,
  isStencilName,
  linkStencils,
} from '../../drawings/cells/stencils.ts';
import { trackDeleteCellsOperation } from '../../drawings/changes/add-delete-cells.ts';
import { copyDrawingElementsToClipboard } from '../../drawings/changes/clipboard-access.ts';
import { trackMoveOperation } from '../../drawings/changes/cell-operations.ts';
import type { AddCellOptions } from '../../drawings/figures/figure.ts';
import type { DocumentPart } from '../../drawings/figures/parts-service.ts';
import { canDelete } from '../actions/canvas-menu.ts';
import type { SheetPage } from '../sheet-page.ts';
import { addPartsToCanvas } from '../stencil-placement.ts';

const moves: Readonly<Record<Direction, readonly [x: number, y: number]>> = { north: [0, -1], south: [0, 1], west: [-1, 0], east: [1, 0] };

export class CanvasActions {
  private readonly page: SheetPage;

  constructor(page: SheetPage) {
    this.page = page;
  }

  /** The style that the user chose last. */
  newElement = ({ x, y }: Point) => ({ ...this.page.stickySettings.elements.toObject(), position: { x, y } });

  logEvent = (name: string): void => {
    this.page.metrics.amplitude?.trackEvent({ event: `v2.drawings.drawingCanvas.${name}` });
  };

  // What comes onto the sheet lies wholly on the page and is selected

  /** Names that the sheet has no use for do nothing. */
  placeStencil = (name: string, point: Point): void => {
    const { page } = this;
    if (name === 'figureStencil') page.addFigure(point, { activate: true });
    else if (name === 'rasterImageStencil') page.content.addImage(this.newElement(point)).catch(captureException);
    else if (name === 'equationStencil') page.content.addEquation(this.newElement(point)).catch(captureException);
    else if (isStencilName(name)) this.addElement(name, point);
    else if (isLinkStencilName(name)) {
      const { offset } = linkStencils[name];
      const link = createLinkFromStencil(name, page.paper.paper, point);
      const over = this.overshoot({ ...point, width: offset.x, height: offset.y });
      this.add(link.translate(-over.x, -over.y), { addToPart: false });
    }
  };

  doStamping = (name: string, point: Point): void => {
    this.placeStencil(name, point);
    this.logEvent('stampStencil');
  };

  placeParts = (partIds: readonly string[], { clientX, clientY }: MouseEvent): void =>
    addPartsToCanvas(this.page, partIds, { x: clientX, y: clientY });

  /** From the top left of the page on, which comes into view. */
  addPartsToSheet = (parts: readonly DocumentPart[]): void => {
    const { paper } = this.page.paper;
    const ids = parts.map(({ id }) => id);
    addPartsToCanvas(this.page, ids, paper.localToClientPoint(0, 0));
    const [first] = this.page.paper.selectedElements;
    if (first) paper.requireView(first.model as dia.Cell).el.scrollIntoView({ block: 'nearest', inline: 'nearest' });
  };

  /** What was cut in the parts panel stays cut, so that it can be placed again. */
  onClickCanvas = (event: MouseEvent): void => {
    const { cutItems = [] } = this.page.clickOrDragContext ?? {};
    if (!cutItems.length) return;
    event.preventDefault();
    this.placeParts(
      cutItems.map(({ id }) => id),
      event,
    );
  };

  /** A new part that is named by the term. */
  placeTerm = (termId: unknown, stencilName: string, point: Point): void => {
    const term = this.page.services.terms.terms.find(({ id }) => id === termId);
    if (term) this.addElement(stencilName, point, { addToPart: true, partName: tagHtml(term).outerHTML });
  };

  private addElement(name: string, point: Point, options?: AddCellOptions): void {
    const element = createElementFromStencil(name, this.newElement(point));
    this.add(element, options ?? { addToPart: element.getShape().shouldCreatePart });
  }

  private add(model: CellModel, options: AddCellOptions): void {
    const { figure } = this.page;
    const cell = figure.addCell(model, options);
    figure.canvas.snapToCanvas(cell); // with its number, which may stand beside it
    this.page.onCellsAdded([cell]);
  }

  /** How far it lies beyond an edge of the page. */
  private overshoot({ x, y, width, height }: Box): Point {
    const page = this.page.paper.pageMetrics.clientSize;
    return { x: Math.min(x, Math.max(0, x + width - page.width)), y: Math.min(y, Math.max(0, y + height - page.height)) };
  }

  // What is there

  /** With the links on them. False when there was nothing to delete. */
  deleteCells = (cells: readonly Cell[]): boolean => {
    const operation = trackDeleteCellsOperation(this.page.figure, cells);
    if (operation) this.page.undoStack.add(operation);
    return operation !== undefined;
  };

  /** False when nothing was copied: then Cut must not delete. */
  copyElements = async (elements: readonly ElementCell[]): Promise<boolean> => {
    const { figure, services, systemMessage } = this.page;
    const isWritten = await copyDrawingElementsToClipboard(elements, services, figure);
    if (!isWritten) systemMessage.error('The elements could not be copied.');
    return isWritten;
  };

  hotkeyRemove = (): boolean => this.deleteCells(this.page.paper.selectedCells.filter(canDelete));

  hotkeyMove = (direction: Direction, distance: number): void => {
    const { figure, paper, undoStack } = this.page;
    const [x, y] = moves[direction];
    const move = () => paper.translateSelection(x * distance, y * distance);
    const operation = trackMoveOperation(figure, paper.selectedElements, move);
    if (operation) undoStack.add(operation);
  };

  onContextMenu = ({ event, addItems }: ContextMenuOpening): void => {
    const { page } = this;
    if (!(event.target instanceof Element) || !event.target.closest('.zq-canvas')) return;
    const { actionManager, addFigure, stickySettings, changePartStencil, uiController, openCropModal: openCropImageModal } = page;
    const findSelectedPartsOnCanvas = () => page.findPartsOnCanvas(actionManager.selectedParts);
    const own = { copyElements: this.copyElements, deleteCells: this.deleteCells, findSelectedPartsOnCanvas, openCropImageModal };
    const pointer = { x: event.clientX, y: event.clientY };
    const host = { ...own, addFigure, stickySettings, changePartStencil, uiController, pointer };
    addItems(actionManager.getContextMenuItems(host), SCREEN_ITEMS_PRIORITY);
  };
}
