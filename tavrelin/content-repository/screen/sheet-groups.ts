/** The sheet groups of stored documents, as lists show them: with the hits of a search in the descriptions of their figures. */
import { getFigureIdFromFieldId, isFigureFieldId } from '../../document-services/base/field-ids.ts';
import type { SheetGroup } from '../../drawings/figures/figures-list.ts';
import type { PlainFigure, PlainSheet } from '../../drawings/figures/plain-sheets.ts';
import type { SearchResult } from '../library/search-blocks.ts';
import type { DocumentFile } from '../library/stored-contents.ts';

export interface SheetGroupEntry {
  readonly sheetGroup: SheetGroup<PlainSheet>;
  readonly file: DocumentFile;
  /** Hits by figure; absent without a search. */
  readonly results?: ReadonlyMap<PlainFigure, readonly SearchResult[]>;
}

export const figuresOf = ({ sheetGroup }: Pick<SheetGroupEntry, 'sheetGroup'>): readonly PlainFigure[] =>
  sheetGroup.flatMap(({ figures }) => figures);

export const listSheetGroups = (file: DocumentFile): readonly SheetGroupEntry[] =>
  file.contents?.figuresList.sheetGroups.map((sheetGroup) => ({ sheetGroup, file })) ?? [];

export const isFigureHit = ({ locator }: SearchResult): boolean => isFigureFieldId(locator.fieldId);

export function figureOfHit({ contents }: DocumentFile, { locator: { fieldId } }: SearchResult): PlainFigure | undefined {
  const id = isFigureFieldId(fieldId) && getFigureIdFromFieldId(fieldId);
  return contents?.figuresList.figures.find((figure) => figure.id === id);
}

/** Those with a hit, in the order of their first one. */
export function referencedSheetGroups(file: DocumentFile, hits: readonly SearchResult[]): readonly SheetGroupEntry[] {
  const found = new Map<SheetGroup<PlainSheet>, Map<PlainFigure, SearchResult[]>>();
  for (const hit of hits) {
    const figure = figureOfHit(file, hit);
    if (!figure) continue;
    const sheetGroup = figure.sheet.sheetGroup as SheetGroup<PlainSheet>;
    const results = found.get(sheetGroup) ?? new Map<PlainFigure, SearchResult[]>();
    found.set(sheetGroup, results.set(figure, [...(results.get(figure) ?? []), hit]));
  }
  return Array.from(found, ([sheetGroup, results]) => ({ sheetGroup, file, results }));
}
