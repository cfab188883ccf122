/** Numbering parts together: under the first of them, under the part before, or with the group before. */
import { trackMoveAndChangeParts } from '../../drawings/changes/move-parts.ts';
import type { UndoStack } from '../../drawings/changes/undo-stack.ts';
import type { DrawingDocument } from '../../drawings/drawing-document.ts';
import type { DocumentPart } from '../../drawings/figures/parts-service.ts';
import { bySeriesPartNumber, placesInSeries } from '../../drawings/figures/part-numbering.ts';
import type { PartNumberingMode } from '../../drawings/figures/stored-parts.ts';

/** One undo step. */
export interface PartGroupOperation {
  /** "Set numbers to 104a - 104c". */
  readonly label: string;
  /** The first of the new numbers. */
  readonly shortLabel: string;
  readonly execute: () => void;
}

export class PartGroups {
  private readonly services: DrawingDocument;
  private readonly undoStack: UndoStack;
  /** In the order of the document. */
  private readonly parts: readonly DocumentPart[];

  constructor(services: DrawingDocument, undoStack: UndoStack, parts: readonly DocumentPart[]) {
    [this.services, this.undoStack] = [services, undoStack];
    this.parts = services.parts.parts.filter((part) => parts.includes(part));
  }

  /** The part before the first of them, unless a number of theirs was typed. */
  private get previous(): DocumentPart | undefined {
    const [first] = this.parts;
    if (!first || this.parts.some(({ series }) => series.numberingScheme === 'manual')) return undefined;
    return first.series.parts[first.series.parts.indexOf(first) - 1];
  }

  /** The first of them heads the group. */
  get groupOperation(): PartGroupOperation | undefined {
    const { parts } = this;
    const [first] = parts;
    if (!first || parts.some(({ series, group }) => series.numberingScheme === 'manual' || group.isSubnumbered)) return undefined;
    return this.createOperation(first, parts.slice(1), 'subnumbered');
  }

  /** The part before heads the group and keeps its number. */
  get makeSubnumberedNested(): PartGroupOperation | undefined {
    const { parts, previous } = this;
    const isNested = parts.some(({ group }) => group.numberingMode === 'subnumbered-nested');
    return previous && !isNested && !previous.group.isSubnumbered ? this.createOperation(previous, parts, 'subnumbered-nested') : undefined;
  }

  get groupWithPrevOperation(): PartGroupOperation | undefined {
    const { parts, previous } = this;
    if (!previous?.group.isSubnumbered || parts.some(({ group }) => group.isSubnumbered)) return undefined;
    return this.createOperation(previous, parts, previous.group.numberingMode);
  }

  private createOperation(head: DocumentPart, members: readonly DocumentPart[], mode: PartNumberingMode): PartGroupOperation {
    const numbers = this.numbersAfter(head, members, mode);
    const [first, last] = [numbers[0]!, numbers.at(-1)!];
    return {
      label: numbers.length > 1 ? `Set numbers to ${first} - ${last}` : `Set number to ${first}`,
      shortLabel: first,
      execute: () => {
        const { series, group } = head;
        const after = (group.parts as readonly DocumentPart[]).findLast((part) => !members.includes(part)) ?? null;
        const names = ['increment', 'isGroupedWithPrevious', 'numberingMode'] as const;
        const moved = members.length ? members : [head];
        const join = () => joinGroup(head, members, mode);
        this.undoStack.add(trackMoveAndChangeParts(this.services, moved, series, members.length ? after : null, names, join));
      },
    };
  }

  /** As they will be counted; the menu shows them before anything changes. */
  private numbersAfter(head: DocumentPart, members: readonly DocumentPart[], mode: PartNumberingMode): readonly string[] {
    const { series } = head;
    const records = series.groupRoots.flatMap(({ group: { parts, numberingMode } }) => {
      const isTarget = parts.includes(head);
      const others = parts.filter((part) => !members.includes(part as DocumentPart));
      return [...others, ...(isTarget ? members : [])].map((part, index) => {
        return { part, increment: part.increment, isGroupedWithPrevious: index > 0, numberingMode: isTarget ? mode : numberingMode };
      });
    });
    const places = placesInSeries(records, { hasFigurePart: series.hasFigurePart, isManual: false });
    const { majorNumber } = head.numbering.bySeries;
    return records
      .filter(({ part }) => this.parts.includes(part as DocumentPart))
      .map((record) => bySeriesPartNumber(majorNumber, places.get(record)!).fullNumber);
  }
}

function joinGroup(head: DocumentPart, members: readonly DocumentPart[], mode: PartNumberingMode): void {
  head.group.numberingMode = mode;
  for (const part of members) part.group.movePartIntoGroup(part, head);
}
