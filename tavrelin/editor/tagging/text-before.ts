/** The text between the start of a block and a place in it, without what is struck: what typing shortcuts look at. */
import type { Model, ModelPosition, ModelRange } from 'ckeditor5';
import { withoutStruckText } from './struck-text.ts';
import { isTagText } from './tag.ts';

interface TextBeforeOptions {
  /** Off: the text begins behind the last tag. Default on. */
  readonly includeTags?: boolean;
  /** Off: the text begins behind the last label's name. Default off. */
  readonly includeLabels?: boolean;
}

export interface TextBefore {
  readonly text: string;
  readonly range: ModelRange;
  /** Where these letters stand; nothing when struck text stands among them, or an object among or behind them. */
  getRange(start: number, end?: number): ModelRange | undefined;
}

export function getTextBeforePosition(
  model: Model,
  position: ModelPosition,
  { includeTags = true, includeLabels = false }: TextBeforeOptions = {},
): TextBefore {
  const block = position.getAncestors().findLast((ancestor) => ancestor.is('element') && model.schema.isBlock(ancestor));
  const whole = model.createRange(block ? model.createPositionAt(block, 0) : position, position);
  let text = '';
  let { start } = whole;
  /** Letters in a row, and how many others are behind them. None before the last object: there places cannot be counted. */
  const runs: { readonly end: ModelPosition; readonly behind: number; length: number }[] = [];
  let isBehindObject = false;
  search: for (const part of withoutStruckText(model, whole).reverse()) {
    const run = { end: part.end, behind: text.length, length: 0 };
    for (const { item, nextPosition } of part.getWalker({ direction: 'backward' })) {
      if (!item.is('$textProxy')) {
        isBehindObject = true;
        continue;
      }
      if ((!includeTags && isTagText(item.textNode)) || (!includeLabels && item.parent!.is('element', 'label'))) {
        start = nextPosition.getShiftedBy(item.data.length);
        break search;
      }
      text = item.data + text;
      if (isBehindObject) continue;
      if (!run.length) runs.push(run);
      run.length += item.data.length;
    }
  }
  const { length } = text;
  return {
    text,
    range: model.createRange(start, position),
    getRange(from, to = length) {
      const run = runs.find(({ behind, length: size }) => length - to >= behind && length - from <= behind + size);
      return run && model.createRange(run.end.getShiftedBy(run.behind + from - length), run.end.getShiftedBy(run.behind + to - length));
    },
  };
}
