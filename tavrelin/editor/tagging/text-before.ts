/** The text between the start of a block and a place in it: what typing shortcuts look at. */
import type { Model, ModelPosition, ModelRange } from 'ckeditor5';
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
  /** Where these letters stand; nothing when an object stands among them or behind them. */
  getRange(start: number, end?: number): ModelRange | undefined;
}

export function getTextBeforePosition(
  model: Model,
  position: ModelPosition,
  { includeTags = true, includeLabels = false }: TextBeforeOptions = {},
): TextBefore {
  const block = position.getAncestors().findLast((ancestor) => ancestor.is('element') && model.schema.isBlock(ancestor));
  let text = '';
  let start = position;
  /** Letters since the last object: only for them do places in the text and in the model agree. */
  let tail: number | undefined;
  if (block) {
    start = model.createPositionAt(block, 0);
    for (const { item, nextPosition } of model.createRange(start, position).getWalker({ direction: 'backward' })) {
      if (!item.is('$textProxy')) {
        tail ??= text.length;
        continue;
      }
      if ((!includeTags && isTagText(item.textNode)) || (!includeLabels && item.parent!.is('element', 'label'))) {
        start = nextPosition.getShiftedBy(item.data.length);
        break;
      }
      text = item.data + text;
    }
  }
  const { length } = text;
  return {
    text,
    range: model.createRange(start, position),
    getRange(from, to = length) {
      if (length - from > (tail ?? length)) return undefined;
      return model.createRange(position.getShiftedBy(from - length), position.getShiftedBy(to - length));
    },
  };
}
