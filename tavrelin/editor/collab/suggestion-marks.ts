/**
 * Where text is marked as inserted or deleted, and how such marks grow, split, join and end.
 * Invariants: one range per marker; no two insertions overlap, nor two deletions; a deletion may cover another author's insertion.
 * Only what stands among new objects may be an insertion inside another.
 */
import { ModelLivePosition, uid, type Editor, type Model, type ModelPosition, type ModelRange, type ModelWriter } from 'ckeditor5';
import { insideBlocks } from './insert-flowing.ts';
import { suggestionMarkerName, type SuggestionType } from '../marker-names.ts';
import type { SuggestionStore } from '../tracked-changes.ts';
import { Suggestion } from './suggestion.ts';
import { coversLines, removeTableLines, sameColumnsOutside, tableLineKind } from './table-lines.ts';
import { Users } from './users.ts';
import { isTextBlock } from '../fields/model-text.ts';

export type Direction = 'forward' | 'backward';

interface Recorder {
  readonly adapter: SuggestionStore | null;
  runDirectly(run: () => void): void;
}

export class SuggestionMarks {
  private readonly editor: Editor;
  private readonly model: Model;
  private readonly users: Users;
  private readonly recorder: Recorder;
  constructor(editor: Editor, recorder: Recorder) {
    this.editor = editor;
    this.model = editor.model;
    this.users = editor.plugins.get(Users);
    this.recorder = recorder;
  }

  all(): Suggestion[] {
    return [...this.model.markers.getMarkersGroup('suggestion')].map(
      (marker) => new Suggestion(marker, (one, accept) => this.settle([one], accept)),
    );
  }
  private live(type?: SuggestionType): Suggestion[] {
    return this.all().filter((one) => one.isInContent && (!type || one.type === type));
  }
  private mine(type: SuggestionType): Suggestion[] {
    return this.live(type).filter(({ authorId }) => authorId === this.users.me.id);
  }

  /** The parts of a range that are not marked as deleted. */
  undeleted(range: ModelRange): ModelRange[] {
    return subtract([range], this.outside(range, this.live('deletion')));
  }

  /** Without what lies in the cells of a table that the range covers: the table is one thing. */
  private outside(range: ModelRange, suggestions: readonly Suggestion[]): Suggestion[] {
    const { schema } = this.model;
    const limit = schema.getLimitElement(range);
    return suggestions.filter((one) => !schema.getLimitElement(one.range).getAncestors().includes(limit));
  }

  /** The next place in that direction with live text or a live break behind it. Never leaves a table cell or the like. */
  skipDeleted(position: ModelPosition, direction: Direction): ModelPosition {
    const { schema } = this.model;
    const limit = schema.getLimitElement(position);
    const deletions = this.live('deletion').filter(({ range }) => schema.getLimitElement(range) === limit && !tableLineKind(range));
    for (;;) {
      const inside = deletions.find(({ range: { start, end } }) =>
        direction === 'backward' ? start.isBefore(position) && !end.isBefore(position) : end.isAfter(position) && !start.isAfter(position),
      );
      if (!inside) return position;
      position = direction === 'backward' ? inside.range.start : inside.range.end;
    }
  }

  /** New content does not belong to the suggestion it was put into, else that one would decide about it. */
  insert(writer: ModelWriter, inserted: ModelRange, recording: boolean): void {
    const { schema } = this.model;
    const range = this.outsideChangedRows(this.withBreak(inserted));
    const limit = schema.getLimitElement(range);
    const around = this.live().filter((one) => one.range.containsRange(range, true) && !one.range.isEqual(range));
    const takesIn = (one: Suggestion) => one.type === 'insertion' && (!recording || one.authorId === this.users.me.id);
    const host = around.find(takesIn);
    const holdsHost = (one: Suggestion) => host && one.type === 'insertion' && one.range.containsRange(host.range, true);
    // a changed table stays whole
    const torn = around.filter((one) => !takesIn(one) && !holdsHost(one) && schema.getLimitElement(one.range) === limit);
    for (const one of torn) this.splitAround(writer, one, range);
    if (recording && !host) this.mark(writer, 'insertion', range);
  }

  /** Own insertions take in what is put into them. */
  isBesideChangedBreak(caret: ModelPosition): boolean {
    const isAround = ({ range: { start, end } }: Suggestion) =>
      !start.isAfter(caret) && !end.isBefore(caret) && (caret.isAtStart ? start.parent !== caret.parent : end.parent !== caret.parent);
    return (
      (caret.isAtStart || caret.isAtEnd) &&
      this.live().some((one) => isAround(one) && (one.type === 'deletion' || one.authorId !== this.users.me.id))
    );
  }

  private splitAround(writer: ModelWriter, one: Suggestion, range: ModelRange): void {
    const isInsertion = one.type === 'insertion';
    const whole = isInsertion ? this.withBreak(one.range) : one.range;
    // an object between two blocks would tear the insertion of their break, and blocks among objects go as a whole
    if (isInsertion && ![range, whole].every(({ start }) => isTextBlock(this.model, start.parent))) return;
    const [first, second] = whole.getDifference(range).filter((part) => !part.isCollapsed);
    if (first) writer.updateMarker(one.name, { range: first });
    if (second) this.add(writer, one.type, second, one);
  }

  /** New blocks take the break to the text before them along. Behind an object, and behind others that do so, they go as a whole. */
  private withBreak(range: ModelRange): ModelRange {
    const { model } = this;
    const { start } = range;
    const { end } = insideBlocks(model, range);
    if (![start.nodeBefore, start.nodeAfter, end.parent].every((node) => isTextBlock(model, node))) return range;
    const goesAsWhole = (other: ModelRange) =>
      other.start.parent === start.parent && other.start.isBefore(start) && !other.end.isBefore(start);
    if (this.live('insertion').some((one) => goesAsWhole(one.range))) return range;
    return model.createRange(model.createPositionAt(start.nodeBefore!, 'end'), end);
  }

  /** Rows or columns that this user had inserted go for good. */
  deleteTableLines(writer: ModelWriter, range: ModelRange): void {
    const isIn = (suggestions: Suggestion[]) => suggestions.some((one) => coversLines(this.editor, one.range, range));
    if (isIn(this.mine('insertion'))) this.remove(writer, range, false);
    else if (!isIn(this.live('deletion'))) this.mark(writer, 'deletion', this.outsideChangedRows(range));
  }

  /** A column's mark lies on cells of one row. It would go with a changed row; discarding all leaves the deleted ones. */
  outsideChangedRows(range: ModelRange): ModelRange {
    if (tableLineKind(range) !== 'tableCell') return range;
    const rows = (type?: SuggestionType) => this.live(type).flatMap((one) => (tableLineKind(one.range) === 'tableRow' ? one.range : []));
    return sameColumnsOutside(this.editor, range, rows()) ?? sameColumnsOutside(this.editor, range, rows('insertion')) ?? range;
  }

  /** Marks as deleted, but really removes what this user had inserted. Answers the places before and behind. */
  delete(writer: ModelWriter, selected: ModelRange): Record<Direction, ModelPosition> {
    const range = this.withOneBreak(selected);
    const before = ModelLivePosition.fromPosition(range.start, 'toPrevious'),
      behind = ModelLivePosition.fromPosition(range.end, 'toNext');
    const own = this.outside(range, this.mine('insertion'))
      .flatMap((one) => range.getIntersection(one.range) ?? [])
      // the end of a new paragraph is none of what stands behind it
      .filter((part) => !part.getWalker({ ignoreElementEnd: true }).next().done);
    for (const part of subtract(
      this.undeleted(range),
      own.map((hole) => ({ range: hole })),
    ))
      this.mark(writer, 'deletion', part);
    for (const part of own.sort((a, b) => (a.start.isBefore(b.start) ? 1 : -1))) this.remove(writer, part, false); // last first: the others stay in place
    this.join(writer, before, behind);
    before.detach();
    behind.detach();
    return { backward: before.toPosition(), forward: behind.toPosition() };
  }

  /** Whole paragraphs go with a break, the one before them if there is one: `foo|^bar^|baz` leaves `foo{|bar}|baz`. */
  private withOneBreak(selected: ModelRange): ModelRange {
    const { model } = this;
    const { start, end } = selected;
    const inside = insideBlocks(model, selected);
    if (inside.start.isEqual(start) || inside.end.isEqual(end)) return inside;
    const [previous, next] = [start.nodeBefore, end.nodeAfter];
    if (isTextBlock(model, previous)) return model.createRange(model.createPositionAt(previous, 'end'), inside.end);
    return isTextBlock(model, next) ? model.createRange(inside.start, model.createPositionAt(next, 0)) : inside;
  }

  /** Accepts or discards in one undo step. */
  settle(suggestions: readonly Suggestion[], accept: boolean): void {
    const { markers } = this.model;
    this.model.change((writer) => {
      const unmark = (some: readonly Suggestion[]) => {
        for (const { name } of some) if (markers.has(name)) writer.removeMarker(name);
      };
      const going = suggestions.filter((one) => one.isInContent && one.type === (accept ? 'deletion' : 'insertion')).reverse();
      const isInLine = ({ range: { start, end } }: Suggestion) => start.parent === end.parent && isTextBlock(this.model, start.parent);
      const others = going.filter((one) => !isInLine(one));
      const inLine = going.filter(isInLine).map(({ range }) => range);
      // each step of the engine looks at every mark that is left
      unmark(suggestions.filter((one) => !others.includes(one)));
      inLine.sort((a, b) => (a.start.isBefore(b.start) ? 1 : -1)); // last first: the others stay in place
      for (const range of inLine) this.remove(writer, range, false);
      // a line that several authors deleted is empty by now: its break goes as if one had; what lay in a removed column went with it
      for (const one of others) if (markers.has(one.name) && one.isInContent) this.remove(writer, one.range, accept);
      unmark(others);
    });
  }

  /** The first block keeps its format; where a deletion is accepted the engine chooses, as it does without tracking. */
  private remove(writer: ModelWriter, range: ModelRange, asEngine: boolean): void {
    const first = range.start.parent,
      last = range.end.parent;
    for (const one of this.live()) {
      if (!range.containsRange(one.range, true)) continue;
      const isColumn = tableLineKind(range) === 'tableRow' && tableLineKind(one.range) === 'tableCell';
      const elsewhere = isColumn && sameColumnsOutside(this.editor, one.range, [range]);
      if (elsewhere) writer.updateMarker(one.name, { range: elsewhere });
      else writer.removeMarker(one.name); // else undo brings it back empty
    }
    if (tableLineKind(range)) return removeTableLines(this.editor, range);
    const joins = first !== last && isTextBlock(this.model, first) && isTextBlock(this.model, last);
    if (asEngine || (joins && first.parent !== last.parent)) {
      this.recorder.runDirectly(() =>
        this.model.deleteContent(writer.createSelection(range), { doNotFixSelection: true, doNotResetEntireContent: true }),
      );
      return;
    }
    writer.remove(range);
    if (first === last && isTextBlock(this.model, first)) return;
    const edge = isTextBlock(this.model, first) ? writer.createPositionAfter(first) : range.start;
    this.withdrawIntoText(writer, edge, joins);
    if (joins) writer.merge(edge);
  }

  /** Where an object is gone or two blocks are about to join, marks that reached there from text end with that text. */
  private withdrawIntoText(writer: ModelWriter, edge: ModelPosition, joins: boolean): void {
    for (const { name, range } of this.live()) {
      const { start, end } = range;
      const isOfWholeBlocks = start.parent === end.parent;
      if ((isOfWholeBlocks && !joins) || (!start.isEqual(edge) && !end.isEqual(edge))) continue;
      const inside = insideBlocks(this.model, range);
      if (inside.start.isBefore(inside.end)) writer.updateMarker(name, { range: inside });
      else writer.removeMarker(name);
    }
  }

  /** Grows a suggestion of this user that touches the range: one record per letter would fill suggestions.json. */
  mark(writer: ModelWriter, type: SuggestionType, range: ModelRange): void {
    for (const one of this.mine(type)) if (range.containsRange(one.range, true)) writer.removeMarker(one.name);
    const mine = this.mine(type).filter((one) => this.isBeside(one, range));
    const before = mine.find((one) => one.range.end.isEqual(range.start));
    const behind = mine.find((one) => one.range.start.isEqual(range.end));
    const whole = writer.createRange(before?.range.start ?? range.start, behind?.range.end ?? range.end);
    if (before && behind) writer.removeMarker(behind.name);
    const kept = before ?? behind;
    if (kept) writer.updateMarker(kept.name, { range: whole });
    else this.add(writer, type, whole);
  }

  /** Touches the range and may grow over it: what lies inside another's insertion does not grow out of that. */
  private isBeside(one: Suggestion, range: ModelRange): boolean {
    if (!one.range.end.isEqual(range.start) && !one.range.start.isEqual(range.end)) return false;
    if (one.type === 'deletion') return true;
    return this.live('insertion')
      .filter((other) => other.name !== one.name && !other.range.isEqual(range))
      .every((other) => other.range.containsRange(one.range, true) === other.range.containsRange(range, true));
  }

  private add(writer: ModelWriter, type: SuggestionType, range: ModelRange, original?: Suggestion): void {
    writer.addMarker(this.record(type, original), { range, usingOperation: true, affectsData: true });
  }

  /** Names the marker of a new record. A part of another suggestion keeps that one's author. */
  record(type: SuggestionType, original?: Pick<Suggestion, 'id' | 'authorId'>): string {
    const id = uid();
    this.recorder.adapter?.addSuggestion({
      id,
      type,
      hasComments: false,
      originalSuggestionId: original?.id ?? null,
      data: null,
      attributes: {},
    });
    return suggestionMarkerName(type, id, original?.authorId ?? this.users.me.id);
  }

  /** Joins suggestions of one author and type that came to touch. */
  private join(writer: ModelWriter, from: ModelPosition, to: ModelPosition): void {
    for (const type of ['insertion', 'deletion'] as const) {
      const near = this.live(type).filter(({ range }) => !range.end.isBefore(from) && !range.start.isAfter(to));
      near
        .sort((a, b) => (a.range.start.isBefore(b.range.start) ? -1 : 1))
        .reduce((last, next) => {
          if (last === next || last.authorId !== next.authorId || !this.isBeside(last, next.range)) return next;
          const range = writer.createRange(last.range.start, next.range.end);
          writer.removeMarker(next.name);
          writer.updateMarker(last.name, { range });
          return last;
        }, near[0]!);
    }
  }
}

function subtract(ranges: ModelRange[], holes: readonly { range: ModelRange }[]): ModelRange[] {
  return holes
    .reduce((left, hole) => left.flatMap((range) => range.getDifference(hole.range)), ranges)
    .filter((range) => !range.isCollapsed);
}
