/**
 * Which tracked changes there are at a place in the text, and what of it is still live.
 * Cases are written as in the tests: `[inserted]`, `{deleted}`, `|` a paragraph break, `^` the caret, `<a;b>` a table.
 */
import type { Editor, Model, ModelPosition, ModelRange } from 'ckeditor5';
import { isTextBlock } from '../fields/model-text.ts';
import { markerGroups, type SuggestionType } from '../marker-names.ts';
import { markersAt } from '../markers/markers-at.ts';
import { Suggestion } from './suggestion.ts';
import { tableLineKind } from './table-lines.ts';
import { Users } from './users.ts';

export type Direction = 'forward' | 'backward';

export class LiveSuggestions {
  private readonly model: Model;
  private readonly users: Users;
  private readonly settle: (suggestion: Suggestion, accept: boolean) => void;

  constructor({ model, plugins }: Editor, settle: LiveSuggestions['settle']) {
    this.model = model;
    this.users = plugins.get(Users);
    this.settle = settle;
  }

  /** Also those of text that is gone and that undo could bring back. */
  all(): Suggestion[] {
    return Array.from(this.model.markers.getMarkersGroup(markerGroups.suggestion), (marker) => new Suggestion(marker, this.settle));
  }

  /** Every change that may touch the range; some that do not are among them. */
  at(range: ModelRange, type?: SuggestionType): Suggestion[] {
    const group = type ? `${markerGroups.suggestion}:${type}` : markerGroups.suggestion;
    return markersAt(this.model, range, group)
      .map((marker) => new Suggestion(marker, this.settle))
      .filter(({ isInContent }) => isInContent);
  }

  /** Those of the user who is writing. */
  mineAt(range: ModelRange, type: SuggestionType): Suggestion[] {
    return this.at(range, type).filter(({ authorId }) => authorId === this.users.me.id);
  }

  /** The parts of a range that are not marked as deleted: `f` and `bar` of `f{oo}bar`. */
  undeleted(range: ModelRange): ModelRange[] {
    return subtract([range], this.outsideCells(range, this.at(range, 'deletion')));
  }

  /** A table that the range covers is one thing: changes in its cells, as in `foo<a;{b}>bar`, do not count. */
  outsideCells(range: ModelRange, suggestions: readonly Suggestion[]): Suggestion[] {
    const { schema } = this.model;
    const limit = schema.getLimitElement(range);
    return suggestions.filter((one) => !schema.getLimitElement(one.range).getAncestors().includes(limit));
  }

  /**
   * Where live text goes on, beyond all deleted text beside the position: backward from `fo{o|}{ba}^r` that is `fo^`.
   * The way never leads out of a table cell or into one.
   */
  skipDeleted(position: ModelPosition, direction: Direction): ModelPosition {
    const { model } = this;
    const { schema } = model;
    const limit = schema.getLimitElement(position);
    const isAround = ({ range }: Suggestion) => {
      const { start, end } = range;
      const isThere =
        direction === 'backward' ? start.isBefore(position) && !end.isBefore(position) : end.isAfter(position) && !start.isAfter(position);
      return isThere && schema.getLimitElement(range) === limit && !tableLineKind(range);
    };
    for (;;) {
      const deletion = this.at(model.createRange(position), 'deletion').find(isAround);
      if (!deletion) return position;
      position = direction === 'backward' ? deletion.range.start : deletion.range.end;
    }
  }

  /**
   * A triple click selects up to the start of the next paragraph and does not mean that break: `^foo|^bar` is read as `^foo^|bar`.
   * That is the engine's rule; here deleted text does not count. When nothing else is selected, the break is meant after all, and
   * so it is when the selection covers the whole text.
   */
  withoutEmptyTail(range: ModelRange): ModelRange {
    const { model } = this,
      { start } = range,
      end = this.skipDeleted(range.end, 'backward');
    const isEmpty = (part: ModelRange) => !this.undeleted(part).some((live) => model.hasContent(live, { ignoreMarkers: true }));
    if (!end.isAtStart || !isTextBlock(model, end.parent) || !end.isAfter(start) || end.parent === start.parent || isEmpty(range))
      return range;
    const all = model.createSelection(model.createRange(this.skipDeleted(start, 'backward'), this.skipDeleted(range.end, 'forward')));
    if (all.containsEntireContent(model.schema.getLimitElement(all))) return range;
    const selection = model.createSelection(model.createRange(start, end));
    model.modifySelection(selection, { direction: 'backward' });
    const newEnd = selection.getLastPosition()!;
    return isEmpty(model.createRange(newEnd, end)) ? model.createRange(start, newEnd) : range;
  }

  /** The break at the caret is part of a change that new text must not join: `foo{|}^bar`, or `foo[|]^bar` of another author. */
  isBesideChangedBreak(caret: ModelPosition): boolean {
    const isAround = ({ range: { start, end } }: Suggestion) =>
      !start.isAfter(caret) && !end.isBefore(caret) && (caret.isAtStart ? start.parent !== caret.parent : end.parent !== caret.parent);
    return (
      (caret.isAtStart || caret.isAtEnd) &&
      this.at(this.model.createRange(caret)).some((one) => isAround(one) && (one.type === 'deletion' || one.authorId !== this.users.me.id))
    );
  }

  /**
   * Whether a change touches the range and may grow over it. An insertion among new objects, which lies inside another author's,
   * does not grow out of that one: in `[<T>|[foo]]^` of two authors the inner one ends with the outer one.
   */
  isBeside(one: Suggestion, range: ModelRange): boolean {
    if (!one.range.end.isEqual(range.start) && !one.range.start.isEqual(range.end)) return false;
    if (one.type === 'deletion') return true;
    return this.at(range, 'insertion')
      .filter((other) => other.name !== one.name && !other.range.isEqual(range))
      .every((other) => other.range.containsRange(one.range, true) === other.range.containsRange(range, true));
  }
}

/** What is left of the ranges outside all holes. */
export function subtract(ranges: ModelRange[], holes: readonly { readonly range: ModelRange }[]): ModelRange[] {
  return holes
    .reduce((left, hole) => left.flatMap((range) => range.getDifference(hole.range)), ranges)
    .filter((range) => !range.isCollapsed);
}
