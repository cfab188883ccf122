/** Undoable changes of parts, made and recorded as in `cell-operations.ts`. Undo and redo show the parts in the parts panel. */
import type { DocumentPart, DocumentPartSeries } from '../figures/parts-service.ts';
import type { DrawingDocument } from '../drawing-document.ts';
import type { PartNumberingMode } from '../figures/stored-parts.ts';
import type { ObjectChange } from './object-changes.ts';
import type { Operation, UndoStack } from './undo-stack.ts';

export interface PartOperationClasses {
  /** The parts stand in the series already. */
  AddPartsOperation: new (series: DocumentPartSeries, parts: readonly DocumentPart[]) => Operation;
  ChangePartsOperation: new (changes: readonly ObjectChange<DocumentPart>[]) => Operation;
  SetPartNameViaPanelOperation: new (part: DocumentPart, oldName: string, newName: string) => Operation;
}

/** Without `after`: to the start of the series. */
export interface PartOperationFunctions {
  trackPartChangeOperation(
    parts: readonly DocumentPart[],
    names: readonly (keyof DocumentPart)[],
    change: () => void,
  ): Operation | undefined;
  /** Names and plurals. */
  setPartNameAndPluralWithUndo(parts: readonly DocumentPart[], change: (part: DocumentPart) => void): Operation | undefined;
  /** Also whether the part numbers the figure itself. */
  trackSetPartIncrement(part: DocumentPart, change: () => void): Operation | undefined;
  trackMoveParts(
    services: DrawingDocument,
    parts: readonly DocumentPart[],
    series: DocumentPartSeries,
    after: DocumentPart | null,
  ): Operation;
  /** The change does the moving. */
  trackMoveAndChangeParts(
    services: DrawingDocument,
    parts: readonly DocumentPart[],
    series: DocumentPartSeries,
    after: DocumentPart | null,
    names: readonly (keyof DocumentPart)[],
    change: () => void,
  ): Operation;
  /** Cells that showed them keep their text. */
  trackDeleteParts(services: DrawingDocument, parts: readonly DocumentPart[]): Operation;
  /** Series that are numbered so already stay as they are. */
  trackSetManualNumberingOperation(seriesList: readonly DocumentPartSeries[]): Operation | undefined;
  trackSetBySeriesNumberingOperation(seriesList: readonly DocumentPartSeries[]): Operation | undefined;
}

/** Parts that are about to be moved. Made from (services, parts), at least one part. */
export interface PartCollection {
  /** False before the part that numbers the figure. */
  canMoveTo(series: DocumentPartSeries, after?: DocumentPart | null): boolean;
  moveTo(series: DocumentPartSeries, after?: DocumentPart | null): void;
}

/** What can be done to a part's sub-number. Made from (part, services, undo stack); its commands record their undo steps. */
export interface SubnumberingHelper {
  readonly canToggleSubNumbering: boolean;
  readonly prevPartNumber: string | undefined;
  readonly ungroupOperation: { readonly number: string | number; execute(): void } | undefined;
  setNumberingMode(mode: PartNumberingMode): void;
}

export type NewSubnumberingHelper = new (part: DocumentPart, services: DrawingDocument, undoStack: UndoStack) => SubnumberingHelper;
