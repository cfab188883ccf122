/** What operations keep of parts: changed properties, and places in the series from which parts can be brought back. */
import type { DrawingDocument } from '../drawing-document.ts';
import type { DocumentPart, DocumentPartSeries } from '../figures/parts-service.ts';
import { templateOfNumbers, type StoredPart } from '../figures/stored-parts.ts';
import { arePropertiesEqual, trackObjectChanges, type ObjectChange, type Values } from './object-changes.ts';
import { findSeries } from './operation-targets.ts';

export interface PartOperator {
  readonly part: DocumentPart;
  readonly operator: () => void;
}

/** Names the part by its id. */
export class PartChange {
  private readonly partId: string;
  private readonly oldValues: Values<DocumentPart>;
  private readonly newValues: Values<DocumentPart>;

  constructor({ object, oldValues, newValues }: ObjectChange<DocumentPart>) {
    [this.partId, this.oldValues, this.newValues] = [object.id, oldValues, newValues];
  }

  /** undefined when the part is gone or has been changed since. */
  getUndoer(services: DrawingDocument): PartOperator | undefined {
    return this.getOperator(services, this.newValues, this.oldValues);
  }
  getRedoer(services: DrawingDocument): PartOperator | undefined {
    return this.getOperator(services, this.oldValues, this.newValues);
  }

  /** For what goes along with another change, whatever the part has now. */
  undo({ parts }: DrawingDocument): void {
    Object.assign(parts.findPartById(this.partId) ?? {}, this.oldValues);
  }
  redo({ parts }: DrawingDocument): void {
    Object.assign(parts.findPartById(this.partId) ?? {}, this.newValues);
  }

  private getOperator({ parts }: DrawingDocument, present: Values<DocumentPart>, next: Values<DocumentPart>): PartOperator | undefined {
    const part = parts.findPartById(this.partId);
    return part && arePropertiesEqual(part, present) ? { part, operator: () => void Object.assign(part, next) } : undefined;
  }
}

export const trackPartChanges = (
  parts: readonly DocumentPart[],
  names: readonly (keyof DocumentPart)[],
  change: () => unknown,
): readonly PartChange[] => trackObjectChanges(parts, names, change).changes.map((record) => new PartChange(record));

/** A part to be brought back. Its record alone has only the number that counts in its series. */
export interface PartCopy {
  readonly id: string;
  readonly data: StoredPart;
  readonly increment: number;
  readonly manualNumber: string;
}

export const copyPart = (part: DocumentPart): PartCopy => {
  const { id, increment, manualNumber } = part;
  return { id, data: part.toJSON(), increment, manualNumber };
};

/** At the end of the series, unless the document has it. */
export function restorePart({ parts }: DrawingDocument, { id, data, ...numbers }: PartCopy, series: DocumentPartSeries): DocumentPart {
  const known = parts.findPartById(id);
  if (known) return known;
  const numberTemplate = templateOfNumbers(numbers, series.numberingScheme); // the scheme may have changed
  const part = series.restorePart(id, { ...data, numberTemplate });
  return series.withoutDirty(() => Object.assign(part, numbers));
}

/** A part as it stands in its series. */
export interface PartPlace extends PartCopy {
  readonly seriesId: string;
  /** The part before it; null for the first. */
  readonly afterPartId: string | null;
}

/** In document order, so that each finds the part before it when they are put back. */
export function placesOf({ parts: { seriesList } }: Pick<DrawingDocument, 'parts'>, parts: readonly DocumentPart[]): readonly PartPlace[] {
  const wanted = new Set(parts);
  return seriesList.flatMap(({ id: seriesId, parts: all }) =>
    all.flatMap((part, index) => (wanted.has(part) ? { ...copyPart(part), seriesId, afterPartId: all[index - 1]?.id ?? null } : [])),
  );
}

/** Moves parts there and restores those that are gone. Without the part before it, a part goes to the end of the series. */
export function putParts(services: DrawingDocument, places: readonly PartPlace[]): readonly DocumentPart[] {
  return places.flatMap(({ seriesId, afterPartId, ...copy }) => {
    const series = findSeries(services, seriesId);
    if (!series) return [];
    const part = restorePart(services, copy, series);
    if (part.series !== series) part.moveTo(series);
    const others = series.parts.filter((other) => other !== part);
    const index = others.findIndex(({ id }) => id === afterPartId) + 1;
    series.reorderParts(others.toSpliced(afterPartId !== null && !index ? others.length : index, 0, part));
    return part;
  });
}
