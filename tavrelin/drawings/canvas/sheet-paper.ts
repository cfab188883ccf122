/** One view of a sheet. Interactive, it has the selection and the tools; otherwise it renders off-screen for pictures and measuring. */
import type { dia } from '@joint/core';
import type { Listenable } from '../../common/emitter.ts';
import type { DrawingTextStyles } from '../figures/drawings-service.ts';
import type { Cell, ElementCell, LinkCell } from '../cells/cell.ts';
import type { PageMetrics } from '../cells/page-metrics.ts';
import type { SheetCanvas, SheetData } from './sheet-canvas.ts';
import type { StickySettings } from '../figures/sticky-settings.ts';

export type Direction = 'north' | 'south' | 'west' | 'east';

export interface SheetPaperEvents {
  /** Not when a selected cell was removed. */
  onSelectedCellsChange: [];
  /** Before a press selects a cell. `cancel` leaves the selection alone. */
  willSelectCell: [press: { readonly cell: Cell; readonly isMultiSelect: boolean; readonly cancel: () => void }];
  /** Listeners may replace `cells` before they are selected. */
  onDragSelect: [selection: { cells: readonly ElementCell[] }];
  doubleClickElement: [view: dia.ElementView];
  editEquation: [element: ElementCell];
  deleteFigure: [];
  /** A step is wanted beside this one. */
  addLinkedFlowchartElement: [element: ElementCell, direction: Direction];
}

/** Either elements or one link are selected. Made by the canvas's `createPaper` only. */
export interface SheetPaper extends Listenable<SheetPaperEvents> {
  readonly canvas: SheetCanvas;
  readonly graph: dia.Graph;
  readonly paper: DrawingPaper;
  /** Switching off clears the selection without an event. */
  interactive: boolean;
  sheetData: SheetData | undefined;
  pageMetrics: PageMetrics;
  stickySettings: StickySettings | undefined;
  readonly zoomValue: number;
  readonly gridSize: number;

  readonly selectedElements: readonly ElementCell[];
  readonly selectedLink: LinkCell | undefined;
  /** The link alone, or the elements. */
  readonly selectedCells: readonly Cell[];
  /** Cells that this paper doesn't show are left out. */
  selectElements(cells: readonly ElementCell[]): void;
  selectLink(cell?: LinkCell): void;
  clearSelection(options?: { readonly triggerEvent?: boolean }): void;
  translateSelection(dx: number, dy: number): void;

  /** Shown into the parent; `remove` takes it off the screen and it goes on rendering. */
  appendTo(parent: Element): void;
  remove(): void;
  /** The caller keeps the zoom above 0. */
  zoomTo(zoom: number): void;
  zoomBy(difference: number): void;
  setGridSize(size: number): void;
  setSnaplines(on: boolean): void;
  setDrawingTextStyles(styles: DrawingTextStyles): void;
  /** When exactly one element is selected and it can be edited so. */
  showPathEditor(): void;
  /** Call it after changing `lockAspectRatio`. */
  refreshAspectLocked(): void;
  destroy(): void;
}

/** The diagram paper inside. Its own operations convert points, find views and render what is pending. */
export interface DrawingPaper extends dia.Paper {
  /** Tools keep to horizontal and vertical while it is set. */
  isShiftKeyPressed: boolean;
}
