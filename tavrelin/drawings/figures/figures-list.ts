/** The sheets in order, with the parts they show. */
import type { Filesystem } from '../../document-services/storage/filesystem.ts';
import type { BaseFigure } from './figure.ts';
import type { PartsList } from './part-series.ts';
import type { BaseSheet, Sheet } from './sheet.ts';
import type { StoredDrawingsIndex } from '../cells/stored-drawings.ts';

/** Neighbouring sheets that a figure group joins. They move together. Keeps its identity while it has the same sheets. */
export type SheetGroup<S extends BaseSheet = Sheet> = readonly S[];

/** Read-only copies of drawings (`BaseSheet`) have one too. */
export interface FiguresList<S extends BaseSheet = Sheet> {
  readonly sheets: readonly S[];
  readonly partsList: PartsList;
  /** Sheet by sheet. */
  readonly figures: readonly (S['figures'][number] & BaseFigure)[];
  readonly sheetGroups: readonly SheetGroup<S>[];
  loadSheets(sheets: readonly S[]): void;
  /** Deletes what belongs to no sheet of the list. `sheets` are those the index lists. */
  writeToFilesystem(
    filesystem: Filesystem,
    sheets?: readonly S[],
    index?: Omit<StoredDrawingsIndex, 'drawings'>,
    writeSheet?: (sheet: S, filesystem: Filesystem) => void,
  ): void;
}
