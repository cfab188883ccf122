/** The diagram of one sheet in memory: its graph, the papers that show it and the page it lies on. */
import { cached, tracked } from '@glimmer/tracking';
import type { dia } from '@joint/core';
import { EventEmitter } from '../../common/event-emitter.ts';
import { captureException } from '../../common/report.ts';
import { unite, type Box } from '../cells/box-geometry.ts';
import type { ElementAttributes, LinkAttributes } from '../cells/cell-attributes.ts';
import { lineHeightFactor } from '../cells/cell-styles.ts';
import { wrapCell, wrapCells, type Cell, type ElementCell, type LinkCell } from '../cells/cell.ts';
import { drawingTextStyles as defaultTextStyles, type DrawingTextStyles } from '../cells/drawing-fonts.ts';
import {
  createSheetGraph,
  DrawingElement,
  DrawingLink,
  FigureLabelElement,
  type BaseElementModel,
  type CellModel,
} from '../cells/graph-models.ts';
import { moveTogether } from '../cells/move-together.ts';
import { letterPortrait, type PageMetrics } from '../cells/page-metrics.ts';
import { currentGraphVersion, type StoredCell, type StoredGraph } from '../cells/stored-drawings.ts';
import type { StickySettings } from '../figures/sticky-settings.ts';
import type { ElementView } from './element-view.ts';
import { migrateCells } from './graph-migrations.ts';
import { readCells } from './read-cell.ts';
import { SheetPaper } from './sheet-paper.ts';
import { StackingOrder } from './stacking.ts';

/** Printed on the sheet as "2/5". */
export interface SheetData {
  readonly sheetNumber: number;
  readonly totalSheets: number;
}

export interface SheetCanvasEvents {
  /** With the options of the change to the graph. A reset of the graph fires neither. */
  cellAdded: [cell: Cell, options: object];
  cellRemoved: [cell: Cell, options: object];
}

export interface SheetCanvasOptions {
  readonly sheetData?: SheetData | undefined;
  /** Default: letter, portrait. */
  readonly pageMetrics?: PageMetrics;
  readonly getMediaUrl?: GetMediaUrl;
  readonly drawingTextStyles?: DrawingTextStyles | undefined;
}

export type GetMediaUrl = (hash: string) => string | null | undefined;

/** Lists of cells are in graph order. Templates that read them render again when cells come or go. */
export class SheetCanvas extends EventEmitter<SheetCanvasEvents> {
  readonly graph: dia.Graph = createSheetGraph({ qvVersion: currentGraphVersion });
  readonly papers: SheetPaper[] = [];
  getMediaUrl: GetMediaUrl;
  @tracked private content = {};
  @tracked private data: SheetData | undefined;
  @tracked private metrics: PageMetrics;
  private readonly stacking = new StackingOrder(this.graph);
  private textStyles: DrawingTextStyles;
  /** As it was read or written last, until somebody changes it: a sheet that nobody changes is written as it came. */
  private stored: StoredGraph | undefined;

  constructor({ sheetData, pageMetrics = letterPortrait, getMediaUrl, drawingTextStyles }: SheetCanvasOptions = {}) {
    super();
    this.data = sheetData;
    this.metrics = pageMetrics;
    this.getMediaUrl = getMediaUrl ?? (() => undefined);
    this.textStyles = drawingTextStyles ?? defaultTextStyles;
    this.graph.on({
      add: this.onAdd,
      remove: this.onRemove,
      reset: this.onReset,
      change: this.onChange,
    } as object);
  }

  // Page

  get sheetData(): SheetData | undefined {
    return this.data;
  }
  set sheetData(data: SheetData | undefined) {
    this.data = data;
    for (const paper of this.papers) paper.sheetData = data;
  }

  get pageMetrics(): PageMetrics {
    return this.metrics;
  }

  /** Measures the page's client area. */
  get width(): number {
    return this.metrics.clientSize.width;
  }
  get height(): number {
    return this.metrics.clientSize.height;
  }

  setPageMetrics(pageMetrics: PageMetrics): void {
    this.showPage(pageMetrics);
    this.snapToCanvas(this.cells);
  }
  /** Labels at the bottom centre go there on the new page; all other cells may lie beside it until they are snapped to it. */
  showPage(pageMetrics: PageMetrics): void {
    const { width, height } = this;
    this.metrics = pageMetrics;
    for (const paper of this.papers) paper.pageMetrics = pageMetrics;
    for (const { model } of this.figureElements) {
      const box = model.getBBox();
      if (Math.abs(box.corner().y - height) <= 5 && Math.abs(box.center().x - width / 2) <= 5) placeAtBottomCentre(model, pageMetrics);
    }
  }

  get drawingTextStyles(): DrawingTextStyles {
    return this.textStyles;
  }
  set drawingTextStyles(styles: DrawingTextStyles) {
    if (JSON.stringify(styles) === JSON.stringify(this.textStyles)) return;
    this.textStyles = styles;
    for (const model of this.graph.getCells()) this.setTextStyle(model);
    for (const paper of this.papers) paper.setDrawingTextStyles(styles);
  }

  // Cells

  @cached
  get cells(): readonly Cell[] {
    void this.content;
    return wrapCells(this.graph.getCells() as CellModel[]);
  }
  get figureElements(): readonly ElementCell[] {
    return this.cells.filter((cell): cell is ElementCell => cell.isElement && cell.isFigure);
  }
  get nonFigureCells(): readonly Cell[] {
    return this.cells.filter((cell) => cell.isLink || !cell.isFigure);
  }
  /** Without figure labels. */
  get elements(): readonly ElementCell[] {
    return this.nonFigureCells.filter((cell) => cell.isElement);
  }
  get links(): readonly LinkCell[] {
    return this.cells.filter((cell) => cell.isLink);
  }

  getCell(id: string): Cell | undefined {
    const model = this.graph.getCell(id);
    return model && wrapCell(model as CellModel);
  }

  addElement(attributes: Readonly<Partial<ElementAttributes>>): ElementCell {
    return this.addCell(new DrawingElement(attributes as object)) as ElementCell;
  }

  addLink(attributes: Readonly<Partial<LinkAttributes>>): LinkCell {
    return this.addCell(new DrawingLink(attributes as object)) as LinkCell;
  }

  /** A cell without a figure goes to the first one. */
  addCell(model: CellModel): Cell {
    this.graph.addCell(model);
    return wrapCell(model);
  }

  /** A figure label, at the bottom centre of the page. */
  addFigureElement(attributes: Readonly<Partial<ElementAttributes>> = {}): ElementCell {
    const size = figureLabelSize(this.textStyles);
    const model = new FigureLabelElement({ size, ...attributes } as object);
    placeAtBottomCentre(model, this.metrics);
    return this.addCell(model) as ElementCell;
  }

  // Places

  /** Fits the element to its label, within the page. */
  autosizeElement(cell: ElementCell, direction: 'horizontal' | 'vertical'): void {
    this.withPaper(({ paper }) => {
      const view = cell.model.findView(paper) as ElementView | undefined;
      if (!view) return captureException('trying to autosize element that has no view', { id: cell.id });
      const size = view.fitToLabel(direction);
      if (!size) return;
      const { x, y } = cell.position;
      const room = { width: this.width - x, height: this.height - y };
      if (room.width < 1 || room.height < 1) return; // it lies beside the page
      const scale = cell.lockAspectRatio ? Math.min(1, room.width / size.width, room.height / size.height) : 1;
      cell.resize(Math.min(size.width * scale, room.width), Math.min(size.height * scale, room.height));
    });
  }

  /** Moves cells back onto the page, together when they fit together. Locked ones stay. */
  snapToCanvas(cells: Cell | readonly Cell[], { margin = 0 }: { readonly margin?: number } = {}): void {
    const elements = [cells].flat().filter((cell): cell is ElementCell => cell.isElement);
    if (!elements.length) return;
    const boxes = this.withPaper(({ paper }) => elements.map(({ model }) => (model.findView(paper) as ElementView).covers));
    const whole = unite(boxes);
    const fits = whole.width <= this.width - 2 * margin && whole.height <= this.height - 2 * margin;
    const moveInside = (moving: readonly ElementCell[], box: Box) => {
      const { tx, ty } = this.getTranslation(box, margin);
      moveTogether(moving, tx, ty);
    };
    if (fits) moveInside(elements, whole);
    else elements.forEach((element, index) => moveInside([element], boxes[index]!));
  }

  /** What brings the box inside the page. */
  getTranslation({ x, y, width, height }: Box, margin: number): { readonly tx: number; readonly ty: number } {
    return { tx: wayInside(x, width, this.width, margin), ty: wayInside(y, height, this.height, margin) };
  }

  // Papers

  createPaper(options: { readonly interactive?: boolean; readonly stickySettings?: StickySettings | undefined } = {}): SheetPaper {
    const paper = new SheetPaper(this, options);
    this.papers.push(paper);
    return paper;
  }

  /** With a paper on which everything is drawn; it may exist only during the call. What views say of places holds at any zoom. */
  withPaper<Result>(action: (paper: SheetPaper) => Result): Result {
    const shown = this.papers[0];
    const paper = shown ?? this.createPaper();
    try {
      paper.paper.updateViews();
      return action(paper);
    } finally {
      if (!shown) paper.destroy();
    }
  }

  // Stored form

  toJSON(): StoredGraph {
    return (this.stored ??= this.graph.toJSON() as unknown as StoredGraph);
  }

  /** Takes the place of all cells. Follow it with `runMigrations`. */
  fromJSON(graph: StoredGraph): void {
    const { cells, ...attributes } = graph;
    this.graph.unset('qvVersion', { silent: true });
    this.graph.set(attributes, { silent: true });
    this.showCells(cells ?? []);
    this.stored = graph;
  }

  /**
   * What another window has made of the same cells. Only those that differ change, so that a selection stays, and forty sheets
   * take no longer than one. False when there are other cells, or they lie on each other in another way: read the graph anew then.
   */
  updateCells(graph: StoredGraph): boolean {
    const [old, next] = [this.toJSON().cells, graph.cells];
    const keyOf = ({ id, type, z }: StoredCell) => `${id} ${type} ${z}`;
    if (graph.qvVersion !== currentGraphVersion || old.map(keyOf).join() !== next.map(keyOf).join()) return false;
    const changed = next.filter((cell, index) => JSON.stringify(old[index]) !== JSON.stringify(cell));
    const fresh = readCells(changed, this.textStyles, next);
    if (fresh.length !== changed.length) return false;
    for (const { id, attributes } of fresh) {
      const model = this.graph.getCell(id) as dia.Cell & CellModel;
      const names = Object.keys({ ...model.attributes, ...attributes }).filter((name) => !model.runtimeAttrs.includes(name));
      model.set(Object.fromEntries(names.map((name) => [name, attributes[name]])));
    }
    this.stored = graph;
    return true;
  }

  /** True when the graph was older and has changed. */
  runMigrations(): boolean {
    const version = Number(this.graph.get('qvVersion')) || 0;
    if (version >= currentGraphVersion) return false;
    const cells = this.graph.getCells().map((cell) => cell.toJSON());
    migrateCells(cells, version, this.metrics.isLandscape);
    this.graph.set('qvVersion', currentGraphVersion, { silent: true });
    this.showCells(cells);
    return true;
  }

  private showCells(records: readonly unknown[]) {
    this.stacking.clear();
    this.graph.resetCells(readCells(records, this.textStyles));
  }

  destroy(): void {
    for (const paper of [...this.papers]) paper.destroy();
  }

  // Changes of the graph

  private onAdd = (model: CellModel, _collection: unknown, options: object): void => {
    this.stored = undefined;
    const [figure] = this.graph.getElements().filter((element) => element.get('shape') === 'figureLabel');
    if (figure && model.get('shape') !== 'figureLabel' && !model.get('figureId')) (model as dia.Cell).set('figureId', figure.id);
    this.setTextStyle(model);
    this.content = {};
    this.fire('cellAdded', wrapCell(model), options);
  };

  private onRemove = (model: CellModel, _collection: unknown, options: object): void => {
    this.stored = undefined;
    this.content = {};
    this.fire('cellRemoved', wrapCell(model), options);
  };

  private onReset = (): void => {
    this.stored = undefined;
    this.content = {};
  };

  private onChange = ({ changed, runtimeAttrs }: CellModel): void => {
    if (this.stored && Object.keys(changed).some((name) => !runtimeAttrs.includes(name))) this.stored = undefined;
  };

  private setTextStyle(model: dia.Cell) {
    model.set('textStylePrefs', model.get('shape') === 'figureLabel' ? this.textStyles.figureLabel : this.textStyles.cell);
  }
}

export const figureLabelSize = ({ figureLabel }: DrawingTextStyles = defaultTextStyles): ElementAttributes['size'] => ({
  width: 80,
  height: figureLabel.fontSize * lineHeightFactor,
});

export function placeAtBottomCentre(model: BaseElementModel, { clientSize }: PageMetrics): void {
  const { width, height } = model.size();
  model.position((clientSize.width - width) / 2, clientSize.height - height);
}

function wayInside(start: number, length: number, room: number, margin: number): number {
  const [end, last] = [start + length, room - margin];
  let way = 0;
  if (start < margin) way = margin - start;
  else if (end > last) way = start + last - end < 0 ? -start : last - end;
  return Math.abs(way) < 0.01 ? 0 : way;
}
