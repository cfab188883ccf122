/** Moving parts between groups and series, with undo. */
import type { DrawingDocument } from '../drawing-document.ts';
import type { Figure } from '../figures/figure.ts';
import { keepingNumbers, type PartGroup } from '../figures/part-group.ts';
import type { DocumentPart, DocumentPartSeries } from '../figures/parts-service.ts';
import { findFigure, findSeries, scrollToPartsAndSelect } from './operation-targets.ts';
import { placesOf, putParts, trackPartChanges, type PartChange, type PartPlace } from './part-changes.ts';
import type { Action, Operation, OperationUI } from './undo-stack.ts';

/** Parts that are about to be moved. Those of one group stay together. */
export class PartCollection {
  /**
   * One list for each group that has parts to move, in the order of the groups and not of the
   * parts passed in. With groups [A, B], [C] and [D, E], the parts E, A and D give [A] and [D, E].
   * Groups without any are left out, so each list has a first part.
   */
  private readonly groupFragments: readonly (readonly DocumentPart[])[];

  constructor({ parts: { partGroupRoots } }: Pick<DrawingDocument, 'parts'>, parts: readonly DocumentPart[]) {
    const groups = partGroupRoots.map(({ group }) => group.parts as readonly DocumentPart[]);
    this.groupFragments = groups.map((group) => group.filter((part) => parts.includes(part))).filter(({ length }) => length);
    if (!this.groupFragments.length) throw new Error('Cannot create a part collection with no parts');
  }

  /** Without a part to stand after: to the start of the series. Nothing goes before the part that numbers the figure. */
  canMoveTo(series: DocumentPartSeries, after?: DocumentPart | null): boolean {
    // A part of another series is an error of the caller and throws, while a place that is merely
    // not allowed gives false.
    if (after && !series.parts.includes(after)) throw new Error('afterPart must be in part series');
    return !!after || !series.hasFigurePart;
  }

  moveTo(series: DocumentPartSeries, after?: DocumentPart | null): void {
    if (!this.canMoveTo(series, after)) throw new Error('Cannot move parts to the given location');
    keepingNumbers(this.groupFragments.flat(), series, () => this.place(series, after ?? undefined));
  }

  private place(series: DocumentPartSeries, after: DocumentPart | undefined): void {
    // A `second` fragment means that the parts come from several groups. Only parts from a single
    // group have an own group in which they can stay.
    const [fragment, second] = this.groupFragments;
    const ownGroup = second ? undefined : fragment![0]!.group.parts;
    const isLast = !after || after.group.parts.at(-1) === after;
    const next = series.parts[after ? series.parts.indexOf(after) + 1 : 0];
    // The place behind `after` is inside its group when `after` isn't the last one there. Behind
    // the last part, only parts of that same group stay in it. With [A, B, C] and [D], moving D
    // after A joins the first group, A after C gives [B, C, A], and A after D becomes a group of
    // its own.
    if (after && (!isLast || ownGroup?.at(-1) === after)) this.moveIntoGroup(after, after);
    else if (next && ownGroup?.[0] === next) this.moveIntoGroup(next, undefined);
    else this.moveAsGroups(series, after);
  }

  /** Right after that part, or to the start of the group. */
  private moveIntoGroup(target: DocumentPart, after: DocumentPart | undefined): void {
    let previous = after;
    for (const part of this.groupFragments.flat()) {
      // `after` can be one of the moved parts. It already stands where it should, and the next one
      // goes behind it.
      if (part === after) continue;
      part.group.movePartIntoGroup(part, target);
      // The index is counted without the part itself, which would otherwise shift it. Each part
      // goes behind the one placed before, so B and D moved after A in [A, C] end as [A, B, D, C].
      const others = part.group.parts.filter((other) => other !== part);
      part.group.reorderParts(others.toSpliced(previous ? others.indexOf(previous) + 1 : 0, 0, part));
      previous = part;
    }
  }

  /**
   * Makes a new group in the series out of each fragment: the first part opens it, the others join
   * it there. The groups follow one another in the order of the fragments.
   */
  private moveAsGroups(series: DocumentPartSeries, after: DocumentPart | undefined): void {
    let previous = after;
    for (const [first, ...others] of this.groupFragments) {
      // Read before the part leaves, because `first.group` is the new group afterwards. It is set
      // on that group once all its parts have arrived.
      const { numberingMode } = first!.group;
      first!.group.movePartToNewGroup(first!, series);
      // Looks behind the last part of the previous group, not behind `previous` itself, so that no
      // group is split.
      const before = previous ? series.parts[series.parts.indexOf(lastOf(previous.group)) + 1] : series.parts[0];
      if (before && before !== first) first!.group.moveTo(series, before);
      for (const part of others) part.group.movePartIntoGroup(part, first!);
      first!.group.numberingMode = numberingMode;
      previous = first;
    }
  }
}

const lastOf = ({ parts }: PartGroup): DocumentPart => parts.at(-1) as DocumentPart;

/** Where parts stood and stand. */
export class PartsMove {
  private readonly before: readonly PartPlace[];
  private readonly after: readonly PartPlace[];
  private readonly changes: readonly PartChange[];

  constructor(before: readonly PartPlace[], after: readonly PartPlace[], changes: readonly PartChange[]) {
    [this.before, this.after, this.changes] = [before, after, changes];
  }

  getUndoer(services: DrawingDocument): (() => readonly DocumentPart[]) | undefined {
    return this.getAction(services, this.before, (change) => change.undo(services));
  }
  getRedoer(services: DrawingDocument): (() => readonly DocumentPart[]) | undefined {
    return this.getAction(services, this.after, (change) => change.redo(services));
  }

  /**
   * Parts that are gone, or whose series is gone, are dropped, and the others still move; with
   * none left there is no action. The places are put back first and the recorded properties
   * written after that, so the recorded values have the last word.
   */
  private getAction(services: DrawingDocument, places: readonly PartPlace[], write: (change: PartChange) => void) {
    const possible = places.filter(({ id, seriesId }) => services.parts.findPartById(id) && findSeries(services, seriesId));
    if (!possible.length) return undefined;
    return () => {
      const parts = putParts(services, possible);
      this.changes.forEach(write);
      return parts;
    };
  }
}

/**
 * Adds the showing to a `PartsMove`: the parts that it returns are scrolled to and selected, after
 * undo and redo alike.
 */
export class MovePartsOperation implements Operation {
  private readonly move: PartsMove;

  constructor(move: PartsMove) {
    this.move = move;
  }

  getUndoer(ui: OperationUI): Action | undefined {
    const move = this.move.getUndoer(ui.services);
    return move && (() => scrollToPartsAndSelect(ui, move()));
  }
  getRedoer(ui: OperationUI): Action | undefined {
    const move = this.move.getRedoer(ui.services);
    return move && (() => scrollToPartsAndSelect(ui, move()));
  }
}

/** The user's own order of a flowchart's steps. Once it is undone, steps are numbered as the flowchart is read again. */
export class ReorderStepsOperation implements Operation {
  private readonly figureId: string;
  private readonly move: Operation;

  constructor(root: Figure, move: Operation) {
    [this.figureId, this.move] = [root.id, move];
  }

  getUndoer(ui: OperationUI): Action | undefined {
    return this.getAction(ui, this.move.getUndoer(ui), false);
  }
  getRedoer(ui: OperationUI): Action | undefined {
    return this.getAction(ui, this.move.getRedoer(ui), true);
  }

  /**
   * The flag is set before the parts move: false for undo, true for redo. When the figure is gone,
   * the parts can still be moved.
   */
  private getAction(ui: OperationUI, move: Action | undefined, isOwnOrder: boolean): Action | undefined {
    const root = findFigure(ui.services, this.figureId);
    return (
      move &&
      (() => {
        if (root) root.isFlowchartAutoNumberingDisabled = isOwnOrder;
        move();
      })
    );
  }
}

/** The change does the moving. Without `after`: to the start of the series. */
export function trackMoveAndChangeParts(
  services: DrawingDocument,
  parts: readonly DocumentPart[],
  series: DocumentPartSeries,
  after: DocumentPart | null,
  names: readonly (keyof DocumentPart)[],
  change: () => void,
): Operation {
  // Both checks come before the change, so that nothing has moved yet when they throw.
  if (after && !series.parts.includes(after)) throw new Error('afterPart must be in toSeries');
  if (after && parts.includes(after)) throw new Error('parts cannot include afterPart');
  const before = placesOf(services, parts);
  // Watches the parts of the whole document, since a move can also change the grouping or number
  // of those that stay. The second `placesOf` must come after this line, as the change runs here.
  const changes = trackPartChanges(services.parts.parts, names, change);
  return new MovePartsOperation(new PartsMove(before, placesOf(services, parts), changes));
}

/**
 * Throws when there are no parts, and also without `after` when the series starts with the part
 * that numbers the figure; `canMoveTo` tells the latter beforehand.
 */
export const trackMoveParts = (
  services: DrawingDocument,
  parts: readonly DocumentPart[],
  series: DocumentPartSeries,
  after: DocumentPart | null,
): Operation =>
  trackMoveAndChangeParts(services, parts, series, after, ['isGroupedWithPrevious', 'numberingMode', 'manualNumber'], () =>
    new PartCollection(services, parts).moveTo(series, after),
  );
