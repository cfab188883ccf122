/** What can be done to a part's sub-number; its commands record their undo steps. */
import type { DrawingDocument } from '../drawing-document.ts';
import type { DocumentPart } from '../figures/parts-service.ts';
import { defaultPartIncrement, type PartNumberingMode } from '../figures/stored-parts.ts';
import { trackMoveAndChangeParts } from './move-parts.ts';
import { trackPartChangeOperation } from './part-operations.ts';
import type { UndoStack } from './undo-stack.ts';

export class SubnumberingHelper {
  private readonly part: DocumentPart;
  private readonly services: DrawingDocument;
  private readonly undoStack: UndoStack;

  constructor(part: DocumentPart, services: DrawingDocument, undoStack: UndoStack) {
    [this.part, this.services, this.undoStack] = [part, services, undoStack];
  }

  private get group(): readonly DocumentPart[] {
    return this.part.group.parts as readonly DocumentPart[];
  }
  get isSingleton(): boolean {
    return this.group.length === 1;
  }
  get isInManualMode(): boolean {
    return this.part.series.numberingScheme === 'manual';
  }
  get canConvertFromNestedToNonNested(): boolean {
    return this.headsNestedGroup && !this.isInManualMode;
  }
  private get headsNestedGroup(): boolean {
    return this.group[0] === this.part && this.part.numberingMode === 'subnumbered-nested';
  }
  get canToggleSubNumbering(): boolean {
    return (this.isSingleton && !this.isInManualMode) || this.canConvertFromNestedToNonNested;
  }
  get prevPartNumber(): string | undefined {
    const { parts } = this.part.series;
    return parts[parts.indexOf(this.part) - 1]?.fullNumber;
  }

  setNumberingMode(mode: PartNumberingMode): void {
    const operation = trackPartChangeOperation(this.group, ['numberingMode'], () => (this.part.group.numberingMode = mode));
    if (operation) this.undoStack.add(operation);
  }

  /** With the number that the part will show on its own. */
  get ungroupOperation(): { readonly number: string | number; execute(): void } | undefined {
    if (this.isInManualMode || this.isSingleton || this.headsNestedGroup) return undefined;
    const { number, increment } = this.part;
    return { number: this.group[0] === this.part ? number : parseInt(number) + increment, execute: () => this.ungroup() };
  }

  private ungroup(): void {
    const { part, group, services } = this;
    const { series } = part;
    const others = series.parts.filter((other) => other !== part);
    const place = group[0] === part ? series.parts.indexOf(part) : series.parts.indexOf(group.at(-1)!);
    const after = others[place - 1] ?? null;
    const names = ['increment', 'isGroupedWithPrevious', 'numberingMode'] as const;
    const operation = trackMoveAndChangeParts(services, [part], series, after, names, () => {
      part.group.movePartToNewGroup(part, series);
      series.reorderParts(others.toSpliced(place, 0, part));
      part.increment = defaultPartIncrement;
      part.group.numberingMode = 'numbered';
    });
    this.undoStack.add(operation);
  }
}
