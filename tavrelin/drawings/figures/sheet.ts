/** A drawing page with at least one figure. A sheet that loses its last figure is deleted. */
import type { Listenable } from '../../common/emitter.ts';
import type { CaseData } from '../../document-services/base/stored-case-data.ts';
import type { DrawingsService } from './drawings-service.ts';
import type { ReloadOptions } from '../../document-services/base/document-service.ts';
import type { Filesystem } from '../../document-services/storage/filesystem.ts';
import type { MergeTagMap } from '../../document-services/base/merge-tag-map.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { Cell, ElementCell } from '../cells/cell.ts';
import type { BaseFigure, Figure } from './figure.ts';
import type { FiguresList, SheetGroup } from './figures-list.ts';
import type { SheetCanvas, SheetData } from '../canvas/sheet-canvas.ts';
import type { LoadedSheet, SheetReload } from '../canvas/sheet-loading.ts';
import type { SheetPaper } from '../canvas/sheet-paper.ts';
import type { StoredElement, StoredGraph, StoredLink } from '../cells/stored-drawings.ts';
import type { TaggedObjectsCollector } from './sheet-copies.ts';

/** What live sheets and read-only copies have in common. Copies have stored records for cells. */
export interface BaseSheet {
  readonly id: string;
  readonly isLandscape: boolean;
  readonly figures: readonly BaseFigure[];
  readonly caseData: Pick<CaseData, 'isPageSizeA4'>;
  /** From 0. */
  readonly index: number;
  /** From 1. */
  readonly number: number;
  readonly sheetData: SheetData;
  readonly cells: readonly (Cell | StoredElement | StoredLink)[];
  readonly graphJson: StoredGraph;
  /** Entry paths: its own, then those of its figures' descriptions. */
  readonly filePaths: readonly string[];
  writeToFilesystem(filesystem: Filesystem): void;
}

export interface SheetEvents {
  /** By the user, with the number it had. */
  delete: [number: number];
  /** Gone in another window; it is destroyed right after. */
  syncDestroy: [];
  /** The picture changed; thumbnails follow. */
  changeSvg: [];
}

/** In an open document. Made by the drawings service. */
export interface Sheet extends BaseSheet, Listenable<SheetEvents> {
  readonly service: DrawingsService;
  readonly figuresList: FiguresList;
  readonly figures: readonly Figure[];
  readonly canvas: SheetCanvas;
  /** Made on first use; not interactive until the window's canvas shows it. */
  readonly paper: SheetPaper;
  readonly sheetGroup: SheetGroup;
  readonly cells: readonly Cell[];
  readonly figureElements: readonly ElementCell[];
  readonly nonFigureCells: readonly Cell[];
  /** Nothing drawn and nothing described: imports and flowcharts use the document's only sheet then. */
  readonly isEmpty: boolean;
  readonly isDirty: boolean;

  /** With a label, editors, its default description and, when it heads a group, a part series. Default: at the end. */
  addFigure(options?: { readonly index?: number }): Promise<Figure>;
  /** Not for the only figure; `Figure.delete` takes care of that. */
  deleteFigure(figure: Figure): void;
  /** Takes it off the sheet and keeps it alive. */
  removeFigure(figure: Figure): void;
  insertFigure(index: number, figure: Figure): void;
  setLandscape(isLandscape: boolean): void;
  setPageSize(isA4: boolean): void;
  /** A new one on each call, with marker ids of its own. */
  getSvg(): SVGSVGElement;

  readonly domContainers: readonly RichText[];
  domContainersForCell(cell: Cell): readonly RichText[];
  trackTags(collector: TaggedObjectsCollector): void;

  loadExisting(loaded: LoadedSheet, merge?: MergeTagMap): readonly Figure[];
  reloadFromFilesystem(reload: SheetReload, options: ReloadOptions): void;
  reloadNewFromFilesystem(reload: SheetReload): void;
  /** Only what is dirty or missing. */
  writeToFilesystemIncremental(filesystem: Filesystem): void;
  setDirty(): void;
  /** Written with the next write, but does not start one. */
  setDirtyByMigration(): void;
  delete(): void;
  destroy(): void;
}
