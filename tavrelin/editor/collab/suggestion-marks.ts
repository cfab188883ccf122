/**
 * How the marks of tracked changes grow, split, join and end. One change is one marker with one range.
 *
 * Always true: no two insertions overlap, nor two deletions. A deletion may cover another author's insertion, `{foo[bar]}`. An
 * insertion may lie inside another one only among new objects, `[<T>|[foo]|<U>]`, since those can only be discarded as a whole.
 *
 * Cases are written as in the tests: `[inserted]`, `{deleted}`, `|` a paragraph break, `^` the caret, `<a;b>` a table.
 */
import { ModelLivePosition, ModelRange, uid, type Editor, type Model, type ModelPosition, type ModelWriter } from 'ckeditor5';
import { isTextBlock } from '../fields/model-text.ts';
import { suggestionMarkerName, type SuggestionType } from '../marker-names.ts';
import type { SuggestionStore } from '../tracked-changes.ts';
import { insideBlocks } from './insert-flowing.ts';
import { LiveSuggestions, subtract, type Direction } from './live-suggestions.ts';
import type { Suggestion } from './suggestion.ts';
import { coversLines, removeTableLines, sameColumnsOutside, tableLineKind } from './table-lines.ts';
import { Users } from './users.ts';

interface Recorder {
  readonly adapter: SuggestionStore | null;
  runDirectly(run: () => void): void;
}

export class SuggestionMarks {
  readonly live: LiveSuggestions;
  private readonly editor: Editor;
  private readonly model: Model;
  private readonly recorder: Recorder;

  constructor(editor: Editor, recorder: Recorder) {
    this.editor = editor;
    this.model = editor.model;
    this.recorder = recorder;
    this.live = new LiveSuggestions(editor, (one, accept) => this.settle([one], accept));
  }

  private get myId(): string {
    return this.editor.plugins.get(Users).me.id;
  }

  // New text

  /**
   * Marks new content. It never belongs to the change of somebody else that it was put into, which would then decide about it:
   * X typed into `[foo]` of another author gives `[f][X][oo]`, and typed into `{foo}` it gives `{f}[X]{oo}`.
   * An author's own insertion simply grows. Without recording, new text leaves the changes around it as well.
   */
  insert(writer: ModelWriter, inserted: ModelRange, recording: boolean): void {
    const { schema } = this.model;
    const range = this.outsideChangedRows(this.withBreakBefore(inserted));
    const limit = schema.getLimitElement(range);
    const around = this.live.at(range).filter((one) => one.range.containsRange(range, true) && !one.range.isEqual(range));
    const takesIn = (one: Suggestion) => one.type === 'insertion' && (!recording || one.authorId === this.myId);
    const host = around.find(takesIn);
    const holdsHost = (one: Suggestion) => host && one.type === 'insertion' && one.range.containsRange(host.range, true);
    // text in a cell does not tear the change of its table
    const torn = around.filter((one) => !takesIn(one) && !holdsHost(one) && schema.getLimitElement(one.range) === limit);
    for (const one of torn) this.splitAround(writer, one, range);
    if (recording && !host) this.mark(writer, 'insertion', range);
  }

  /**
   * The parts before and behind the range become two changes. Two cases are left whole, with the new content inside: an object
   * between two paragraphs, which would tear the insertion of their break, and paragraphs among objects, which only go together.
   */
  private splitAround(writer: ModelWriter, one: Suggestion, range: ModelRange): void {
    const isInsertion = one.type === 'insertion';
    const whole = isInsertion ? this.withBreakBefore(one.range) : one.range;
    if (isInsertion && ![range, whole].every(({ start }) => isTextBlock(this.model, start.parent))) return;
    const [first, second] = whole.getDifference(range).filter((part) => !part.isCollapsed);
    if (first) writer.updateMarker(one.name, { range: first });
    if (second) this.add(writer, one.type, second, one);
  }

  /**
   * Paragraphs that were put behind `foo` are marked with the break before them, `foo[|bar]`: discarding the mark leaves `foo`.
   * Behind a table there is no break to take along, so they are marked from their beginning to their end, `<T>|[bar]`.
   * That also holds for a paragraph behind such ones: its break is the end of their mark, `<T>|[bar|][baz]`.
   */
  private withBreakBefore(range: ModelRange): ModelRange {
    const { model } = this;
    const { start } = range;
    const { end } = insideBlocks(model, range);
    if (![start.nodeBefore, start.nodeAfter, end.parent].every((node) => isTextBlock(model, node))) return range;
    const holdsBreak = (other: ModelRange) =>
      other.start.parent === start.parent && other.start.isBefore(start) && !other.end.isBefore(start);
    if (this.live.at(range, 'insertion').some((one) => holdsBreak(one.range))) return range;
    return model.createRange(model.createPositionAt(start.nodeBefore!, 'end'), end);
  }

  /**
   * A column is marked by its cells in one row, which must not be a row that is itself inserted or deleted: with that row the
   * mark would go. When every row is changed, a deleted one still serves, since discarding all changes leaves it.
   */
  private outsideChangedRows(range: ModelRange): ModelRange {
    if (tableLineKind(range) !== 'tableCell') return range;
    const rows = (type?: SuggestionType) =>
      this.live.at(range, type).flatMap((one) => (tableLineKind(one.range) === 'tableRow' ? one.range : []));
    return sameColumnsOutside(this.editor, range, rows()) ?? sameColumnsOutside(this.editor, range, rows('insertion')) ?? range;
  }

  // Deleted text

  /**
   * Marks the range as deleted, but really removes what its author had inserted: of `fo^o[bar]ba^z` stays `fo{oba}z`.
   * Answers the places before and behind it, of which the caret takes one.
   */
  delete(writer: ModelWriter, selected: ModelRange): Record<Direction, ModelPosition> {
    const range = this.withOneBreak(selected);
    const before = ModelLivePosition.fromPosition(range.start, 'toPrevious'),
      behind = ModelLivePosition.fromPosition(range.end, 'toNext');
    const own = this.live
      .outsideCells(range, this.live.mineAt(range, 'insertion'))
      .flatMap((one) => range.getIntersection(one.range) ?? [])
      // the mere end of a new paragraph is no part of the text behind it
      .filter((part) => !part.getWalker({ ignoreElementEnd: true }).next().done);
    const others = subtract(
      this.live.undeleted(range),
      own.map((part) => ({ range: part })),
    );
    for (const part of others) this.mark(writer, 'deletion', part);
    // from the last to the first, so that the others stay in place
    for (const part of own.sort((a, b) => (a.start.isBefore(b.start) ? 1 : -1))) this.remove(writer, part, false);
    this.join(writer, before, behind);
    before.detach();
    behind.detach();
    return { backward: before.toPosition(), forward: behind.toPosition() };
  }

  /** Whole paragraphs go with one break, the one before them if there is one: `foo|^bar^|baz` becomes `foo{|bar}|baz`. */
  private withOneBreak(selected: ModelRange): ModelRange {
    const { model } = this;
    const { start, end } = selected;
    const inside = insideBlocks(model, selected);
    if (inside.start.isEqual(start) || inside.end.isEqual(end)) return inside;
    const [previous, next] = [start.nodeBefore, end.nodeAfter];
    if (isTextBlock(model, previous)) return model.createRange(model.createPositionAt(previous, 'end'), inside.end);
    return isTextBlock(model, next) ? model.createRange(inside.start, model.createPositionAt(next, 0)) : inside;
  }

  /** Rows or columns that their deleter had inserted go for good, others are marked. */
  deleteTableLines(writer: ModelWriter, range: ModelRange): void {
    const isIn = (suggestions: Suggestion[]) => suggestions.some((one) => coversLines(this.editor, one.range, range));
    if (isIn(this.live.mineAt(range, 'insertion'))) this.remove(writer, range, false);
    else if (!isIn(this.live.at(range, 'deletion'))) this.mark(writer, 'deletion', this.outsideChangedRows(range));
  }

  // Accepting and discarding

  /**
   * In one undo step. What goes is the text of accepted deletions and of discarded insertions. Changes that touch go as one: of a
   * paragraph that several authors deleted, `foo{|ba}{r}`, no empty one stays.
   */
  settle(suggestions: readonly Suggestion[], accept: boolean): void {
    const { markers } = this.model;
    this.model.change((writer) => {
      const unmark = (some: readonly Suggestion[]) => {
        for (const { name } of some) if (markers.has(name)) writer.removeMarker(name);
      };
      const going = suggestions.filter((one) => one.isInContent && one.type === (accept ? 'deletion' : 'insertion'));
      const lines = going.filter(({ range }) => tableLineKind(range));
      const ranges = joinTouching(going.filter((one) => !lines.includes(one)).map(({ range }) => range));
      // marks first: the engine looks at all that are left with every piece of text it removes
      unmark(suggestions.filter((one) => !lines.includes(one)));
      // from the last to the first, so that the others stay in place
      for (const range of ranges.reverse()) this.remove(writer, accept ? range : this.withWholeParagraph(range), accept);
      // one row or column may go with another
      for (const one of lines) if (markers.has(one.name) && one.isInContent) this.remove(writer, one.range, accept);
      unmark(lines);
    });
  }

  /**
   * When a change before a new paragraph was undone, the mark of that may begin between two blocks: `foo[|bar]` goes with its break,
   * and behind a table, `[<T>|bar]`, the paragraph goes as a whole.
   */
  private withWholeParagraph(range: ModelRange): ModelRange {
    const { model } = this;
    const { end, start } = range;
    if (isTextBlock(model, start.parent) || !isTextBlock(model, end.parent)) return range;
    if (isTextBlock(model, start.nodeBefore)) return model.createRange(model.createPositionAt(start.nodeBefore, 'end'), end);
    return end.isAtEnd ? model.createRange(start, model.createPositionAfter(end.parent)) : range;
  }

  /**
   * Really removes text and the changes inside it. When two paragraphs join, the first keeps its format: that restores it when an
   * insertion is discarded. `asEngine` leaves the choice to the engine, as it is made without tracked changes.
   */
  private remove(writer: ModelWriter, range: ModelRange, asEngine: boolean): void {
    const first = range.start.parent,
      last = range.end.parent;
    for (const one of this.live.at(range)) {
      if (!range.containsRange(one.range, true)) continue;
      // the mark of a column may lie in a row that goes
      const isColumn = tableLineKind(range) === 'tableRow' && tableLineKind(one.range) === 'tableCell';
      const elsewhere = isColumn && sameColumnsOutside(this.editor, one.range, [range]);
      if (elsewhere) writer.updateMarker(one.name, { range: elsewhere });
      else writer.removeMarker(one.name); // undo would bring it back without its text
    }
    if (tableLineKind(range)) return removeTableLines(this.editor, range);
    if (first === last && isTextBlock(this.model, first)) return writer.remove(range);
    const joins = isTextBlock(this.model, first) && isTextBlock(this.model, last);
    if (asEngine || (joins && first.parent !== last.parent)) {
      this.recorder.runDirectly(() =>
        this.model.deleteContent(writer.createSelection(range), { doNotFixSelection: true, doNotResetEntireContent: true }),
      );
      return;
    }
    writer.remove(range);
    const edge = isTextBlock(this.model, first) ? writer.createPositionAfter(first) : range.start;
    this.withdrawIntoText(writer, edge, joins);
    if (joins) writer.merge(edge);
  }

  /**
   * Marks that reached to a place between two paragraphs end with their text: once the table in `{foo<T>}|bar` is gone, that is
   * `{foo}|bar`. Marks of whole paragraphs do so only when these join with others.
   */
  private withdrawIntoText(writer: ModelWriter, edge: ModelPosition, joins: boolean): void {
    for (const { name, range } of this.live.at(writer.createRange(edge))) {
      const { start, end } = range;
      const isOfWholeParagraphs = start.parent === end.parent;
      if ((isOfWholeParagraphs && !joins) || (!start.isEqual(edge) && !end.isEqual(edge))) continue;
      const inside = insideBlocks(this.model, range);
      if (inside.start.isBefore(inside.end)) writer.updateMarker(name, { range: inside });
      else writer.removeMarker(name);
    }
  }

  // Marks

  /**
   * Lets a change of this author that touches the range grow over it, and takes in those inside: `{f}{o}^o` becomes `{foo}`.
   * One record for each letter would fill the document's list of suggestions.
   */
  mark(writer: ModelWriter, type: SuggestionType, range: ModelRange): void {
    for (const one of this.live.mineAt(range, type)) if (range.containsRange(one.range, true)) writer.removeMarker(one.name);
    const mine = this.live.mineAt(range, type).filter((one) => this.live.isBeside(one, range));
    const before = mine.find((one) => one.range.end.isEqual(range.start));
    const behind = mine.find((one) => one.range.start.isEqual(range.end));
    const whole = writer.createRange(before?.range.start ?? range.start, behind?.range.end ?? range.end);
    if (before && behind) writer.removeMarker(behind.name);
    const kept = before ?? behind;
    if (kept) writer.updateMarker(kept.name, { range: whole });
    else this.add(writer, type, whole);
  }

  /** Makes one change of those that came to touch when the text between them was removed: `{fo}[X]{o}` without X is `{foo}`. */
  private join(writer: ModelWriter, from: ModelPosition, to: ModelPosition): void {
    const between = writer.createRange(from, to);
    for (const type of ['insertion', 'deletion'] as const) {
      const touching = this.live.at(between, type).filter(({ range }) => !range.end.isBefore(from) && !range.start.isAfter(to));
      touching
        .sort((a, b) => (a.range.start.isBefore(b.range.start) ? -1 : 1))
        .reduce((last, next) => {
          if (last === next || last.authorId !== next.authorId || !this.live.isBeside(last, next.range)) return next;
          const range = writer.createRange(last.range.start, next.range.end);
          writer.removeMarker(next.name);
          writer.updateMarker(last.name, { range });
          return last;
        }, touching[0]!);
    }
  }

  private add(writer: ModelWriter, type: SuggestionType, range: ModelRange, original?: Suggestion): void {
    writer.addMarker(this.record(type, original), { range, usingOperation: true, affectsData: true });
  }

  /** Names the marker of a new record. A part of another change keeps that one's author. */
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
    return suggestionMarkerName(type, id, original?.authorId ?? this.myId);
  }
}

function joinTouching(ranges: readonly ModelRange[]): ModelRange[] {
  const joined: ModelRange[] = [];
  for (const range of ranges.toSorted((a, b) => (a.start.isBefore(b.start) ? -1 : 1))) {
    const last = joined.at(-1);
    if (!last || last.end.isBefore(range.start)) joined.push(range);
    else if (last.end.isBefore(range.end)) joined[joined.length - 1] = new ModelRange(last.start, range.end);
  }
  return joined;
}
