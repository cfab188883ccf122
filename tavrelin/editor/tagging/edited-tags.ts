/**
 * A tag edited while changes are tracked is no tag any more, but becomes one again when the edit is discarded.
 * Until then its text carries the attribute `editedTag`, saved as a `span` with `data-role="edited-tag"`.
 */
import {
  ModelLiveRange,
  type Editor,
  type MarkerCollectionUpdateEvent,
  type ModelDocumentFragment,
  type ModelNode,
  type ModelRange,
  type ModelText,
  type ModelWriter,
  type ViewElement,
} from 'ckeditor5';
import { readTagSpan, tagSpanAttributes, type TagData } from '../tag-data.ts';
import { markersAt } from '../markers/markers-at.ts';
import { isTagText } from './tag.ts';
import { lettersOf } from './text-fragment.ts';

const KEY = 'editedTag';
const INSERTION_GROUP = 'suggestion:insertion';

interface EditedTag {
  readonly tagData: TagData;
  /** In lower case, as before the edit. */
  readonly text: string;
}

export function defineEditedTags({ conversion, model }: Editor): void {
  model.schema.extend('$text', { allowAttributes: KEY });
  conversion.for('upcast').elementToAttribute({
    view: { name: 'span', attributes: { 'data-role': 'edited-tag' } },
    model: {
      key: KEY,
      value: (span: ViewElement): EditedTag => ({
        tagData: readTagSpan((name) => span.getAttribute(name)),
        text: span.getAttribute('data-text') ?? '',
      }),
    },
  });
  conversion.for('dataDowncast').attributeToElement({
    model: KEY,
    view: (edited: EditedTag | null, { writer }) =>
      edited &&
      writer.createAttributeElement('span', {
        ...tagSpanAttributes(edited.tagData),
        'data-role': 'edited-tag',
        'data-text': edited.text,
      }),
  });
  // what is typed behind the edited text does not belong to it
  const { selection } = model.document;
  selection.on('change:attribute', () => {
    if (selection.hasAttribute(KEY)) model.enqueueChange({ isUndoable: false }, (writer) => writer.removeSelectionAttribute(KEY));
  });
}

/** Gives the edited text that new text stood in or beside until now. It settles when that is accepted, though its letters stay. */
export function watchNewText({ model }: Editor): () => ModelText[] {
  const textsNear = ({ start, end }: ModelRange): ModelText[] => {
    const inside = Array.from(model.createRange(start, end).getItems(), (item) => (item.is('$textProxy') ? item.textNode : item));
    return [start.textNode ?? start.nodeBefore, ...inside, end.nodeAfter].filter(
      (node): node is ModelText => !!node?.is('$text') && !!editedTagOf(node),
    );
  };
  const settled: ModelLiveRange[] = [];
  model.markers.on<MarkerCollectionUpdateEvent>(`update:${INSERTION_GROUP}`, (_event, _marker, oldRange, newRange) => {
    if (oldRange && !newRange && textsNear(oldRange).length) settled.push(ModelLiveRange.fromRange(oldRange));
  });
  return () =>
    settled.splice(0).flatMap((live) => {
      live.detach();
      return live.root.rootName === '$graveyard' ? [] : textsNear(live);
    });
}

/** Text edited before, and tagged anew since, goes back to its first tag. */
export function rememberTag(writer: ModelWriter, nodes: readonly ModelText[], { structure = [], ...tagData }: TagData): void {
  if (nodes.some(editedTagOf)) return;
  const edited: EditedTag = { tagData, text: lettersOf(structure) };
  for (const node of nodes) writer.setAttribute(KEY, edited, node);
}

/** In a copy there is nothing left to discard. */
export function forgetEdits(writer: ModelWriter, copy: ModelDocumentFragment): void {
  writer.removeAttribute(KEY, writer.createRangeIn(copy));
}

/** Gives true when it changed anything. */
export function settleEditedTag({ model }: Editor, writer: ModelWriter, node: ModelText): boolean {
  const edited = editedTagOf(node);
  if (!edited) return false;
  let [first, last] = [node, node];
  while (editedTagOf(first.previousSibling)?.tagData.id === edited.tagData.id) first = first.previousSibling as ModelText;
  while (editedTagOf(last.nextSibling)?.tagData.id === edited.tagData.id) last = last.nextSibling as ModelText;
  const range = writer.createRange(writer.createPositionBefore(first), writer.createPositionAfter(last));
  const text = Array.from(range.getItems(), (item) => (item.is('$textProxy') ? item.data : '')).join('');
  const isBack = text.toLowerCase() === edited.text;
  const isPending = () =>
    markersAt(model, range, INSERTION_GROUP).some((marker) => {
      const { start, end } = marker.getRange();
      return !start.isAfter(range.end) && !end.isBefore(range.start);
    });
  if (!isBack && isPending()) return false;
  writer.removeAttribute(KEY, range);
  if (isBack && !isTagText(node)) writer.setAttribute('tagData', edited.tagData, range);
  return true;
}

const editedTagOf = (node: ModelNode | null) => node?.getAttribute(KEY) as EditedTag | undefined;
