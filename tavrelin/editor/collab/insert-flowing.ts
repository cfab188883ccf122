/**
 * Inserts pasted blocks by letting the first flow into the caret's block and the last into what follows the caret.
 * The engine (49.2) splits the block and merges it again; undoing that after a later edit elsewhere throws
 * ("merge-operation-how-many-invalid"), with or without track changes.
 */
import type {
  Model,
  ModelDocumentFragment,
  ModelDocumentSelection,
  ModelElement,
  ModelItem,
  ModelNode,
  ModelPosition,
  ModelRange,
  ModelSelection,
  ModelWriter,
} from 'ckeditor5';
import { isTextBlock } from '../fields/model-text.ts';

export type AnySelection = ModelSelection | ModelDocumentSelection;
export type Content = ModelItem | ModelDocumentFragment;

/** With `keepBlock` the caret's block keeps its format, so that taking the content out again restores it exactly. */
export function insertFlowing(
  model: Model,
  writer: ModelWriter,
  content: Content,
  selection: AnySelection,
  keepBlock: boolean,
): ModelRange {
  const start = selection.anchor!,
    block = start.parent as ModelElement;
  const [first, last] = content.is('documentFragment')
    ? [content.getChild(0), content.getChild(content.childCount - 1)]
    : [content as ModelNode];
  const insert = (part: ModelDocumentFragment, at?: ModelPosition): ModelPosition => {
    // not the document's selection: the engine would take a single table for one to spread over the cells around the caret
    const spot = model.createSelection(at ?? selection);
    if (part.isEmpty) return spot.anchor!;
    const { end } = model.insertContent(part, spot);
    selectAs(writer, selection, spot);
    return end;
  };
  const takeText = (from: ModelElement): ModelDocumentFragment => {
    const fragment = writer.createDocumentFragment();
    for (const node of [...from.getChildren()]) writer.append(node as never, fragment);
    return fragment;
  };
  const hasMarkers = content.is('documentFragment') && content.markers.size > 0;
  if (hasMarkers || !first || !isTextBlock(model, block)) return model.insertContent(content as never, selection);
  if (!isTextBlock(model, first)) {
    // an object replaces an empty block
    if (keepBlock && block.isEmpty && first.is('element') && !model.schema.isInline(first))
      selectAs(writer, selection, writer.createPositionAfter(block));
    return model.insertContent(content as never, selection);
  }
  if (start.isAtStart && !keepBlock) copyFormat(writer, first, block);
  let end = insert(takeText(first));
  if (!last || last === first || !content.is('documentFragment')) return writer.createRange(start, end);
  writer.remove(first);
  writer.split(end);
  const rest = block.nextSibling as ModelElement;
  if (isTextBlock(model, last)) {
    writer.remove(last);
    insert(content, writer.createPositionBefore(rest));
    copyFormat(writer, last, rest);
    end = insert(takeText(last), writer.createPositionAt(rest, 0));
  } else {
    end = insert(content, writer.createPositionBefore(rest));
    if (rest.isEmpty) writer.remove(rest);
    else end = writer.createPositionAt(rest, 0);
  }
  return writer.createRange(start, end);
}

/** A whole cell's content begins before its paragraph; the letters are meant. */
export function insideBlocks(model: Model, { start, end }: ModelRange): ModelRange {
  const [first, last] = [start.nodeAfter, end.nodeBefore];
  return model.createRange(
    isTextBlock(model, first) ? model.createPositionAt(first, 0) : start,
    isTextBlock(model, last) ? model.createPositionAt(last, 'end') : end,
  );
}

export function selectAs(writer: ModelWriter, target: AnySelection, selection: AnySelection | ModelPosition): void {
  if (target.is('documentSelection')) writer.setSelection(selection as ModelSelection);
  else (target as ModelSelection).setTo(selection as ModelSelection);
}

function copyFormat(writer: ModelWriter, from: ModelElement, to: ModelElement): void {
  if (to.name !== from.name) writer.rename(to, from.name);
  writer.clearAttributes(to);
  writer.setAttributes(from.getAttributes(), to);
}
