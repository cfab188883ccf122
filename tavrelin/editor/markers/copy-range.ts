/** Copies a range together with signs at places inside it. The document itself is not touched, so undo and redo notice nothing. */
import type { ModelDocumentFragment, ModelElement, ModelPosition, ModelRange, ModelWriter } from 'ckeditor5';

export interface Sign {
  readonly position: ModelPosition;
  readonly createElement: () => ModelElement;
}

/** Signs at one place keep their order. */
export function copyRange(writer: ModelWriter, range: ModelRange, signs: readonly Sign[]): ModelDocumentFragment {
  const copy = writer.createDocumentFragment();
  const ancestor = range.getCommonAncestor() as ModelElement;
  const depth = ancestor.getPath().length;
  const first = range.start.path[depth]!;
  const last = range.end.path[depth]! + (range.end.parent === ancestor ? 0 : 1);
  const whole = writer.createRange(writer.createPositionAt(ancestor, first), writer.createPositionAt(ancestor, last));
  for (const item of whole.getItems({ shallow: true })) {
    if (item.is('$textProxy')) writer.appendText(item.data, item.getAttributes(), copy);
    else writer.append(writer.cloneElement(item as ModelElement), copy);
  }

  const pathInCopy = (position: ModelPosition) => [position.path[depth]! - first, ...position.path.slice(depth + 1)];
  let end = pathInCopy(range.end);
  const ordered = signs.toSorted((a, b) => (a.position.isEqual(b.position) ? 0 : a.position.isBefore(b.position) ? -1 : 1));
  for (const { position, createElement } of ordered.reverse()) {
    const path = pathInCopy(position);
    writer.insert(createElement(), writer.createPositionFromPath(copy, path));
    end = shifted(end, path);
  }
  cutOff(writer, writer.createRange(writer.createPositionFromPath(copy, end), writer.createPositionAt(copy, 'end')));
  cutOff(writer, writer.createRange(writer.createPositionAt(copy, 0), writer.createPositionFromPath(copy, pathInCopy(range.start))));
  return copy;
}

/** Where a place lies after one element was inserted. */
function shifted(path: readonly number[], inserted: readonly number[]): number[] {
  const level = inserted.length - 1;
  const isMoved = path.length > level && inserted.every((offset, at) => (at < level ? path[at] === offset : path[at]! >= offset));
  return path.map((offset, at) => (isMoved && at === level ? offset + 1 : offset));
}

/** Blocks that lose everything go too. */
function cutOff(writer: ModelWriter, range: ModelRange): void {
  for (const part of range.getMinimalFlatRanges().reverse()) {
    let parent = part.start.parent;
    if (part.isCollapsed) continue;
    writer.remove(part);
    while (parent.is('element') && parent.isEmpty && parent.parent) {
      const emptied = parent;
      parent = parent.parent;
      writer.remove(emptied);
    }
  }
}
