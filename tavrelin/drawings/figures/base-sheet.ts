/** What sheets of an open document and of read-only copies have in common. Copies have stored records for cells. */
import { cached } from '@glimmer/tracking';
import type { CaseData } from '../../document-services/base/stored-case-data.ts';
import { sheetPath } from '../../document-services/storage/entry-paths.ts';
import type { Filesystem } from '../../document-services/storage/filesystem.ts';
import type { SheetData } from '../canvas/sheet-canvas.ts';
import type { Cell } from '../cells/cell.ts';
import { getPageMetrics, type PageMetrics } from '../cells/page-metrics.ts';
import { backgroundShapeNames } from '../cells/stencil-shape.ts';
import {
  descriptionMigrations,
  type StoredElement,
  type StoredGraph,
  type StoredLink,
  type StoredSheet,
} from '../cells/stored-drawings.ts';
import type { BaseFigure } from './base-figure.ts';
import type { FiguresList, SheetGroup } from './figures-list.ts';

/**
 * Subclasses supply the figures, cells and graph; the sheet's place, paths and stored files are
 * worked out here from those, so an open document and a copy get the same results by the same
 * code.
 */
export abstract class BaseSheet {
  readonly id: string;
  readonly caseData: Pick<CaseData, 'isPageSizeA4'>;
  abstract readonly figuresList: FiguresList<BaseSheet>;
  abstract readonly isLandscape: boolean;
  abstract readonly figures: readonly BaseFigure[];
  abstract readonly cells: readonly (Cell | StoredElement | StoredLink)[];
  abstract readonly graphJson: StoredGraph;
  /** What its file held, if that could not be read. Nobody knows which figures it has, so none of their files may go. */
  damagedFile: Uint8Array | undefined;

  constructor(id: string, caseData: BaseSheet['caseData']) {
    this.id = id;
    this.caseData = caseData;
  }

  /** From 0. */
  get index(): number {
    // The place is looked up on each call and not stored, so it follows when the list is
    // reordered. A sheet that the list doesn't hold gets -1, and so the number 0.
    return this.figuresList.sheets.indexOf(this);
  }
  /** From 1. */
  get number(): number {
    return this.index + 1;
  }
  get sheetData(): SheetData {
    return { sheetNumber: this.number, totalSheets: this.figuresList.sheets.length };
  }
  get sheetGroup(): SheetGroup<BaseSheet> {
    // A sheet that no group includes counts as a group of its own, so callers get at least one
    // sheet.
    return this.figuresList.sheetGroups.find((group) => group.includes(this)) ?? [this];
  }
  get pageMetrics(): PageMetrics {
    return getPageMetrics(this.caseData.isPageSizeA4, this.isLandscape);
  }

  /**
   * Without the cache, each `cellsOf` call would group the whole sheet anew, once per figure.
   * Cells without a `figureId` are gathered under the key undefined, which `cellsOf` can't ask
   * for.
   */
  @cached
  private get cellsByFigure(): ReadonlyMap<string | undefined, readonly (Cell | StoredElement | StoredLink)[]> {
    return Map.groupBy(this.cells, ({ figureId }) => figureId);
  }
  /** Without the figure's label. */
  cellsOf(figureId: string): readonly (Cell | StoredElement | StoredLink)[] {
    // The label is the cell whose id equals its figure's id: with cells "f" and "c" both of figure
    // "f", only "c" is returned. An unknown figure gives an empty list.
    return (this.cellsByFigure.get(figureId) ?? []).filter(({ id }) => id !== figureId);
  }

  get indexPath(): string {
    return sheetPath(this.id);
  }
  /** Its own, then those of its figures' descriptions. */
  get filePaths(): readonly string[] {
    // These are the same paths that `writeToFilesystem` creates, so a new kind of file has to be
    // added in both places.
    return [this.indexPath, ...this.figures.flatMap(({ filePaths }) => filePaths)];
  }

  writeToFilesystem(filesystem: Filesystem): void {
    this.writeSheetToFilesystem(filesystem);
    for (const figure of this.figures) {
      this.writeBriefDescriptionToFilesystem(filesystem, figure);
      this.writeDetailedDescriptionToFilesystem(filesystem, figure);
    }
  }
  writeSheetToFilesystem(filesystem: Filesystem): void {
    const { isLandscape, graphJson: drawingData, figures } = this;
    // Figures are stored as ids only, in their order; their descriptions go to files of their own,
    // which are found again through these ids.
    const stored: StoredSheet = { isLandscape, drawingData, figures: figures.map(({ id }) => id), migrations: descriptionMigrations };
    filesystem.createFile(this.indexPath).setJson(stored);
  }
  writeBriefDescriptionToFilesystem(filesystem: Filesystem, { briefDescriptionPath, briefDescription }: BaseFigure): void {
    filesystem.createFile(briefDescriptionPath).setHtml(briefDescription);
  }
  writeDetailedDescriptionToFilesystem(filesystem: Filesystem, { detailedDescriptionPath, detailedDescription }: BaseFigure): void {
    filesystem.createFile(detailedDescriptionPath).setHtml(detailedDescription);
  }
}

// What exports ask

type Sheets = readonly Pick<BaseSheet, 'isLandscape' | 'cells'>[];

/** @public */
export const anySheetLandscape = (sheets: Sheets): boolean => sheets.some(({ isLandscape }) => isLandscape);
/** @public */
export const anySheetPortrait = (sheets: Sheets): boolean => sheets.some(({ isLandscape }) => !isLandscape);
/**
 * Cells without a `shape` property are passed over, and an undefined shape is compared as an empty
 * string. No sheets, or sheets without cells, give false.
 */
export const imagesInAnyFigure = (sheets: Sheets): boolean =>
  sheets.some(({ cells }) => cells.some((cell) => 'shape' in cell && backgroundShapeNames.includes(cell.shape ?? '')));
