/**
 * Blanks around pasted text: one between words, none at the edges of a paragraph or before a full stop.
 * Edits through the model's own functions, so that tracked changes see them.
 */
import type { Editor, Model, ModelDocumentFragment, ModelElement, ModelNode, ModelPosition, ModelRange } from 'ckeditor5';
import { isAutoSyncMarkerName } from '../marker-names.ts';
import { struckRanges } from '../tagging/struck-text.ts';

const BLANK = /\s/;
const BLANK_OR_CLOSING = /[\s,;:.)\]}]/;
const BLANK_OR_OPENING = /[\s([{]/;

/** The range must be a live one: it is used while the text around it changes. */
export function ensureProperSpacing(editor: Editor, inserted: ModelRange): void {
  if (inserted.isCollapsed) return;
  const { model } = editor;
  model.change(() => {
    const beforeEnd = before(inserted.end);
    const afterEnd = after(behindStruck(model, inserted.end));
    if (beforeEnd && afterEnd) {
      if (BLANK.test(beforeEnd) && BLANK_OR_CLOSING.test(afterEnd)) remove(editor, inserted.end, -1);
      else if (!BLANK_OR_OPENING.test(beforeEnd) && !BLANK_OR_CLOSING.test(afterEnd)) insertBlank(editor, inserted.end);
    }
    const beforeStart = before(beforeStruck(model, inserted.start));
    const afterStart = after(inserted.start);
    if (beforeStart && afterStart) {
      if (BLANK_OR_OPENING.test(beforeStart) && BLANK.test(afterStart)) remove(editor, inserted.start, 1);
      else if (!BLANK_OR_OPENING.test(beforeStart) && !BLANK_OR_CLOSING.test(afterStart)) insertBlank(editor, inserted.start);
    }
    for (const end of ['start', 'end'] as const) trimBlocksAt(editor, () => inserted[end]);
  });
}

/** Where words were taken out, one blank is enough, and there is none before a full stop. */
export function closeGap(editor: Editor, place: ModelPosition): void {
  const { model } = editor;
  const start = beforeStruck(model, place);
  const following = after(behindStruck(model, place));
  if (place.root.rootName !== '$graveyard' && BLANK.test(before(start)) && (!following || BLANK_OR_CLOSING.test(following)))
    remove(editor, start, -1);
}

function trimBlocksAt(editor: Editor, position: () => ModelPosition): void {
  const { model } = editor;
  const trim = (place: ModelPosition, offset: -1 | 1) => {
    if (BLANK.test((offset < 0 ? before : after)(place)) && !isSynced(editor, place, offset)) remove(editor, place, offset);
  };
  const trimBlock = (block: ModelNode | null, edge: 0 | 'end') => {
    if (isElement(block)) trim(model.createPositionAt(block, edge), edge ? -1 : 1);
  };
  if (!model.schema.checkChild(position(), '$text')) {
    trimBlock(position().nodeAfter, 0);
    trimBlock(position().nodeBefore, 'end');
    return;
  }
  const { parent } = position();
  if (!isElement(parent)) return;
  if (beforeStruck(model, position()).isAtStart) {
    trim(position(), 1);
    trimBlock(parent.previousSibling, 'end');
  }
  if (behindStruck(model, position()).isAtEnd) {
    trim(position(), -1);
    trimBlock(parent.nextSibling, 0);
  }
}

/** While changes are tracked, what the new text replaces still stands beside it: `{steel}[copper] valve`. */
function beforeStruck(model: Model, place: ModelPosition): ModelPosition {
  return struckRanges(model).find(({ start, end }) => end.isEqual(place) && start.parent === place.parent)?.start ?? place;
}
function behindStruck(model: Model, place: ModelPosition): ModelPosition {
  return struckRanges(model).find(({ start, end }) => start.isEqual(place) && end.parent === place.parent)?.end ?? place;
}

/** The one character there, or nothing beside an object and at the edge of a block. */
function before({ textNode, nodeBefore, offset }: ModelPosition): string {
  if (textNode) return textNode.data.charAt(offset - textNode.startOffset! - 1);
  let node = nodeBefore;
  while (node?.is('element', 'markerPlaceholder')) node = node.previousSibling;
  return node?.is('$text') ? node.data.slice(-1) : '';
}

function after({ textNode, nodeAfter, offset }: ModelPosition): string {
  if (textNode) return textNode.data.charAt(offset - textNode.startOffset!);
  let node = nodeAfter;
  while (node?.is('element', 'markerPlaceholder')) node = node.nextSibling;
  return node?.is('$text') ? node.data.charAt(0) : '';
}

/** Leaves text with a marker's end in front of it alone: it may be the copy of a field. */
function remove({ model }: Editor, position: ModelPosition, offset: -1 | 1): void {
  if (!(position.textNode ?? (offset < 0 ? position.nodeBefore : position.nodeAfter))?.is('$text')) return;
  model.deleteContent(model.createSelection(characterAt(model, position, offset)), { doNotAutoparagraph: true });
}

function insertBlank({ model }: Editor, position: ModelPosition): void {
  model.change((writer) => model.insertContent(writer.createText(' '), position));
}

/** Copies of other fields keep their exact text. */
function isSynced({ model }: Editor, position: ModelPosition, offset: -1 | 1): boolean {
  return [...model.markers.getMarkersIntersectingRange(characterAt(model, position, offset))].some(({ name }) =>
    isAutoSyncMarkerName(name),
  );
}

function characterAt(model: Model, position: ModelPosition, offset: -1 | 1): ModelRange {
  const other = position.getShiftedBy(offset);
  return offset < 0 ? model.createRange(other, position) : model.createRange(position, other);
}

const isElement = (node: ModelNode | ModelDocumentFragment | null): node is ModelElement => !!node?.is('element');
