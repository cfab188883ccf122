/** The diagram of one sheet in memory: its graph, the papers that show it and the page it lies on. */
import type { dia, g } from '@joint/core';
import type { Listenable } from '../../common/emitter.ts';
import type { DrawingTextStyles } from '../figures/drawings-service.ts';
import type { ElementAttributes, LinkAttributes } from '../cells/cell-attributes.ts';
import type { Cell, ElementCell, LinkCell } from '../cells/cell.ts';
import type { CellModel } from '../cells/graph-models.ts';
import type { PageMetrics } from '../cells/page-metrics.ts';
import type { SheetPaper } from './sheet-paper.ts';
import type { StickySettings } from '../figures/sticky-settings.ts';
import type { StoredGraph } from '../cells/stored-drawings.ts';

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
  readonly sheetData?: SheetData;
  /** Default: letter, portrait. */
  readonly pageMetrics?: PageMetrics;
  readonly getMediaUrl?: GetMediaUrl;
  readonly drawingTextStyles?: DrawingTextStyles;
}

export type GetMediaUrl = (hash: string) => string | null | undefined;

/** Lists of cells are in graph order. Templates that read them render again when cells come or go. */
export interface SheetCanvas extends Listenable<SheetCanvasEvents> {
  readonly graph: dia.Graph;
  readonly papers: readonly SheetPaper[];
  sheetData: SheetData | undefined;
  readonly pageMetrics: PageMetrics;
  getMediaUrl: GetMediaUrl;
  drawingTextStyles: DrawingTextStyles;
  /** Of the page's client area. */
  readonly width: number;
  readonly height: number;

  readonly cells: readonly Cell[];
  readonly figureElements: readonly ElementCell[];
  readonly nonFigureCells: readonly Cell[];
  /** Without figure labels. */
  readonly elements: readonly ElementCell[];
  readonly links: readonly LinkCell[];
  getCell(id: string): Cell | undefined;

  addElement(attributes: Readonly<Partial<ElementAttributes>>): ElementCell;
  addLink(attributes: Readonly<Partial<LinkAttributes>>): LinkCell;
  /** A cell without a figure goes to the first one. */
  addCell(model: CellModel): Cell;
  /** A figure label, at the bottom centre of the page. */
  addFigureElement(attributes: Readonly<Partial<ElementAttributes>>): ElementCell;

  /** Cells are pulled back onto the new page. */
  setPageMetrics(pageMetrics: PageMetrics): void;
  /** Fits the element to its label, within the page. */
  autosizeElement(cell: ElementCell, direction: 'horizontal' | 'vertical'): void;
  /** Moves cells back onto the page, together when they fit together. Locked ones stay. */
  snapToCanvas(cells: Cell | readonly Cell[], options?: { readonly margin?: number }): void;
  getTranslation(box: g.Rect, margin: number): { readonly tx: number; readonly ty: number };

  createPaper(options?: { readonly interactive?: boolean; readonly stickySettings?: StickySettings }): SheetPaper;
  /** With a paper at zoom 1, for measuring; it may exist only during the call. */
  withPaper<Result>(action: (paper: SheetPaper) => Result): Result;

  toJSON(): StoredGraph;
  /** Cleans and changes the given record. Follow it with `runMigrations`. */
  fromJSON(graph: StoredGraph): void;
  /** True when the graph was older and has changed. */
  runMigrations(): boolean;
  destroy(): void;
}
