/**
 * Where new content goes while changes are tracked, so that discarding it gives back exactly the old text.
 * Cases are written as in the tests: `[inserted]`, `{deleted}`, `|` a paragraph break, `^` the caret, `<a;b>` a table.
 */
import type { Editor, Model, ModelElement, ModelNode, ModelPosition, ModelRange, ModelWriter } from 'ckeditor5';
import { isTextBlock } from '../fields/model-text.ts';
import { selectAs, type AnySelection, type Content } from './insert-flowing.ts';
import type { SuggestionMarks } from './suggestion-marks.ts';

type Insert = (content: Content, selection: AnySelection) => ModelRange | undefined;

/** Leaves the selection, which is collapsed, behind the content. `insert` does the work without recording it. */
export function insertTracked({ model }: Editor, marks: SuggestionMarks, content: Content, selection: AnySelection, insert: Insert) {
  return model.change((writer) => {
    const first = content.is('documentFragment') ? content.getChild(0) : (content as ModelNode);
    const start = startOfCellText(writer, first, selection.anchor!);
    if (start) selectAs(writer, selection, start);
    const halves = splitForObject(writer, marks, first, selection.anchor!);
    if (halves) selectAs(writer, selection, writer.createPositionBefore(halves[1]));
    const replaced = findReplaced(model, first, selection.anchor!.parent);
    if (replaced) selectAs(writer, selection, writer.createPositionBefore(replaced));

    let inserted = insert(content, selection);
    if (halves) inserted = writer.createRange(writer.createPositionAt(halves[0], 'end'), writer.createPositionAt(halves[1], 0));
    if (inserted && !inserted.isCollapsed) marks.insert(writer, inserted, true);
    if (replaced) marks.delete(writer, writer.createRangeOn(replaced));
    return inserted;
  });
}

/**
 * Text and paragraphs that are put before the text of a cell begin that text: `<^a>` becomes `<[X]a>`. Between the cell and its
 * first paragraph a mark could not be saved.
 */
function startOfCellText(writer: ModelWriter, first: ModelNode | null, { parent, nodeAfter }: ModelPosition): ModelPosition | undefined {
  const { model } = writer;
  const isBeforeText = !parent.is('rootElement') && !isTextBlock(model, parent) && isTextBlock(model, nodeAfter);
  return isBeforeText && first && (model.schema.isInline(first) || isTextBlock(model, first))
    ? writer.createPositionAt(nodeAfter, 0)
    : undefined;
}

/**
 * A table put at a changed break, `foo{|}^bar`, would tear that in two. So it gets a break of its own, `foo{|}[<T>|]bar`.
 * Answers the two halves of the paragraph between which it is to stand.
 */
function splitForObject(
  writer: ModelWriter,
  marks: SuggestionMarks,
  first: ModelNode | null,
  caret: ModelPosition,
): [ModelElement, ModelElement] | undefined {
  const { model } = writer;
  if (!first?.is('element') || model.schema.isInline(first) || isTextBlock(model, first)) return undefined;
  if (!isTextBlock(model, caret.parent) || !marks.live.isBesideChangedBreak(caret)) return undefined;
  const { range } = writer.split(caret);
  return [range.start.parent as ModelElement, range.end.parent as ModelElement];
}

/**
 * Text flows into an empty paragraph and takes on its format. A list or a heading would lose its own so, and cannot change that of
 * the paragraph, since formats are not recorded. So the paragraph is struck, and they stand before it: `x|^|y` becomes
 * `x[|one|two]{|}|y`.
 */
function findReplaced(model: Model, first: ModelNode | null, block: unknown): ModelElement | undefined {
  const isFormatted = isTextBlock(model, first) && first.name !== 'paragraph';
  return isFormatted && isTextBlock(model, block) && block.isEmpty && block.parent?.is('rootElement') ? block : undefined;
}
