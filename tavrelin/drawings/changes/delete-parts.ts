/** Undo for deleting parts. Cells that showed them keep the text they showed. */
import type { DrawingDocument } from '../drawing-document.ts';
import type { DocumentPart } from '../figures/parts-service.ts';
import { detachCell } from './cell-part-operations.ts';
import { trackCellChanges, type CellChange } from './object-changes.ts';
import { findSeries, scrollToPartsAndSelect } from './operation-targets.ts';
import { placesOf, putParts, trackPartChanges, type PartChange, type PartPlace } from './part-changes.ts';
import type { Action, Operation, OperationUI } from './undo-stack.ts';

interface Deletion {
  /**
   * Where each part stood, taken before the deletion; undo puts the parts back from these.
   */
  readonly places: readonly PartPlace[];
  /** Changes of the parts that were numbered with them. */
  readonly partChanges: readonly PartChange[];
  /** By part, which may not come back when its series has gone. */
  readonly cellChanges: ReadonlyMap<string, readonly CellChange[]>;
  /** Series that lost the part which numbers the figure. */
  readonly figurePartSeriesIds: readonly string[];
}

export class DeletePartsOperation implements Operation {
  /**
   * Not readonly, because each redo deletes anew and replaces the record.
   */
  private deletion: Deletion;

  constructor(services: DrawingDocument, parts: readonly DocumentPart[]) {
    // Making the operation already deletes the parts, unlike operations that record what the
    // caller has done.
    this.deletion = deleteParts(services, parts);
  }

  getUndoer(ui: OperationUI): Action | undefined {
    const { services } = ui;
    const { places, partChanges, cellChanges, figurePartSeriesIds } = this.deletion;
    // One remaining series is enough for undo.
    if (!places.some(({ seriesId }) => findSeries(services, seriesId))) return undefined;
    return () => {
      // The parts come first, since the numbering changes and the cells refer to them. Cell
      // changes are then undone only for the parts that `putParts` gives back, and their undoers
      // are asked for only now that those parts exist.
      const parts = putParts(services, places);
      for (const change of partChanges) change.undo(services);
      for (const series of services.parts.seriesList) if (figurePartSeriesIds.includes(series.id)) series.hasFigurePart = true;
      for (const { id } of parts) for (const change of cellChanges.get(id) ?? []) change.getUndoer(services)?.operator();
      scrollToPartsAndSelect(ui, parts);
    };
  }

  getRedoer(ui: OperationUI): Action | undefined {
    const { services } = ui;
    // Parts that can no longer be found are skipped, and redo deletes the rest.
    const parts = this.deletion.places.flatMap(({ id }) => services.parts.findPartById(id) ?? []);
    if (!parts.length) return undefined;
    return () => {
      // Shown and selected before they go, as there is nothing to select afterwards.
      scrollToPartsAndSelect(ui, parts);
      this.deletion = deleteParts(services, parts);
    };
  }
}

export const trackDeleteParts = (services: DrawingDocument, parts: readonly DocumentPart[]): Operation =>
  new DeletePartsOperation(services, parts);

function deleteParts(services: DrawingDocument, parts: readonly DocumentPart[]): Deletion {
  // The order matters from here on: places and cells are recorded while the parts still stand in
  // their series, and the deletion comes last.
  const places = placesOf(services, parts);
  const cellChanges = new Map(
    parts.map((part) => {
      const cells = services.drawings.cellsForPart(part) ?? [];
      // Cells are detached while the part still has its name, which they may take over as their
      // label.
      const { changes } = trackCellChanges(cells, ['partId', 'label'], () => cells.forEach((cell) => detachCell(cell, part)));
      return [part.id, changes];
    }),
  );
  // Only a series whose first part is being deleted counts. In an empty series `first` is
  // undefined, which `parts` does not contain.
  const figurePartSeries = services.parts.seriesList.filter(({ hasFigurePart, parts: [first] }) => hasFigurePart && parts.includes(first!));
  // The parts that stay in the touched groups: when the second of three grouped parts is deleted,
  // these are the first and the third. Deleting can change their grouping and numbering, so those
  // two attributes are tracked around all the deletions together.
  const others = new Set(parts.flatMap(({ group }) => group.parts as readonly DocumentPart[]));
  for (const part of parts) others.delete(part);
  const partChanges = trackPartChanges([...others], ['isGroupedWithPrevious', 'numberingMode'], () => {
    for (const part of parts) deletePart(part);
  });
  return { places, partChanges, cellChanges, figurePartSeriesIds: figurePartSeries.map(({ id }) => id) };
}

/** The next part does not take over the figure's number, and one part alone has nothing to be numbered under. */
export function deletePart(part: DocumentPart): void {
  const { series } = part;
  // Tested before the part leaves its group, as it would no longer be the first part of the series
  // afterwards.
  if (series.parts[0] === part) series.hasFigurePart = false;
  // Collected before the deletion, for the group may be different after it. From a group of two,
  // one part remains and goes from nested to plain numbering; from a group of three, two remain
  // and keep their mode.
  const others = part.group.parts.filter((other) => other !== part);
  part.group.deletePart(part);
  if (others.length === 1 && others[0]!.numberingMode === 'subnumbered-nested') others[0]!.numberingMode = 'numbered';
}
