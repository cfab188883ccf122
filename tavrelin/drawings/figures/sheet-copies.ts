/** Copying sheets with all they need into another file tree: to duplicate, export and drag them, and for the drafting library. */
import type { Filesystem } from '../../document-services/storage/filesystem.ts';
import type { DrawingDocument } from '../drawing-document.ts';
import type { TaggableObject } from '../../document-services/base/tagging-service.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { TagType } from '../../editor/tag-data.ts';
import type { PartSeries, PartsList } from './part-series.ts';
import type { Sheet } from './sheet.ts';

export interface CopySheetsOptions {
  /** Otherwise parts of other figure groups that the cells show move into the copied series. */
  readonly ignoreExternalParts?: boolean;
}

/** What was written; whole sheet groups, so it can be more than was asked for. */
export interface CopiedSheets {
  readonly sheetIDs: readonly string[];
  readonly partIDs: readonly string[];
  readonly mediaHashes: readonly string[];
}

/** Gathers the objects that are tagged in the tracked texts, each once. */
export interface TaggedObjectsCollector {
  readonly domContainers: readonly RichText[];
  trackTags(container: RichText): void;
  collectObjects(type: TagType): readonly TaggableObject[];
}

export interface SheetCopyFunctions {
  /** Sheets with their parts. */
  writeSheetGroupsToFilesystem(
    sheets: readonly Sheet[],
    partsList: PartsList,
    target: Filesystem,
    options?: CopySheetsOptions,
  ): CopiedSheets;
  /** Also the terms and media they use. */
  copySheetsToFilesystem(services: DrawingDocument, sheets: readonly Sheet[], target: Filesystem, options?: CopySheetsOptions): void;
  /** Can be changed without touching the document; parts and series keep their ids. */
  clonePartsList(seriesList: readonly Pick<PartSeries, 'id' | 'numberingScheme' | 'hasFigurePart' | 'parts'>[]): PartsList;
}
