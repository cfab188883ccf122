/** Tags in the text: how they are kept, written and shown, and the commands that make and change them. Fires "change:tags". */
import {
  AttributeOperation,
  inlineHighlight,
  InsertOperation,
  MarkerOperation,
  ModelLiveRange,
  MoveOperation,
  Plugin,
  type ModelItem,
  type Operation,
  type ViewElement,
} from 'ckeditor5';
import { readTagSpan, tagSpanAttributes, type TagData } from '../tag-data.ts';
import type { Tag } from '../taggable.ts';
import { renderSteps } from './render-tags.ts';
import { DELETION_GROUP } from './struck-text.ts';
import { getTags, isTagText, tagDataOf } from './tag.ts';
import { addTaggingCommands } from './tagging-commands.ts';

/** Outside bold, italic and links, which would else cut a tag in pieces. */
const PRIORITY = -20;

export class TaggingEditing extends Plugin {
  static get pluginName() {
    return 'TaggingEditing' as const;
  }

  private known: readonly Tag[] = [];
  private isStale = true;

  /** Tags that have not changed stay the same objects: what was found out about them stays true. */
  get tags(): readonly Tag[] {
    if (this.isStale) {
      const known = new Map(this.known.map((tag) => [tag.firstNode, tag]));
      this.known = getTags(this.editor.model.document.getRoot()!).map((tag) => {
        const earlier = known.get(tag.firstNode);
        return earlier?.nodes.length === tag.nodes.length && earlier.nodes.every((node, index) => node === tag.nodes[index])
          ? earlier
          : tag;
      });
      this.isStale = false;
    }
    return this.known;
  }

  init(): void {
    const { model, conversion } = this.editor;
    model.schema.extend('$text', { allowAttributes: 'tagData' });
    conversion.for('upcast').elementToAttribute({
      view: { name: 'span', attributes: { 'data-role': 'tag' } },
      model: { key: 'tagData', value: (span: ViewElement) => readTagSpan((name) => span.getAttribute(name)) },
    });
    // a name such as "R2" is right as its object has it
    for (const [direction, ofView] of Object.entries({ dataDowncast: {}, editingDowncast: { spellcheck: 'false' } }))
      conversion.for(direction as 'dataDowncast').attributeToElement({
        model: 'tagData',
        view: (tagData: TagData | null, { writer }) =>
          tagData &&
          writer.createAttributeElement('span', { ...tagSpanAttributes(tagData), ...ofView }, { priority: PRIORITY, id: tagData.id }),
      });
    inlineHighlight(this.editor, 'tagData', 'span', 'is-current');
    addTaggingCommands(this.editor, () => this.tags);

    const onOperation = (_event: unknown, [operation]: [Operation]) => {
      if (!operation.isDocumentOperation || !touchesTags(operation)) return;
      this.isStale = true;
      this.fire('change:tags', operation);
    };
    this.listenTo(model, 'applyOperation', onOperation, { priority: 'low' });
    this.listenTo(model, 'applyOperation', (_event, [operation]) => this.onDeletionSettled(operation), { priority: 'lowest' });
    this.listenTo(model.document.selection, 'change', () => this.leaveTag());
  }

  /** Typing at the edge of a tag or over all of it does not belong to it; between two of its letters it does. */
  private leaveTag(): void {
    const { model } = this.editor;
    const { selection } = model.document;
    if (!selection.hasAttribute('tagData')) return;
    const { start, end } = selection.getFirstRange()!;
    const id = tagDataOf(start.textNode ?? start.nodeBefore)?.id;
    if (id && id === tagDataOf(end.textNode ?? end.nodeAfter)?.id) return;
    model.enqueueChange({ isUndoable: false }, (writer) => writer.removeSelectionAttribute('tagData'));
  }

  /** While text is marked as deleted its tags are let be; when it comes back they catch up. An undo brings back what was, no more. */
  private onDeletionSettled(operation: Operation): void {
    if (!(operation instanceof MarkerOperation) || operation.newRange || !operation.oldRange || operation.batch!.isUndo) return;
    if (!operation.name.startsWith(DELETION_GROUP) || !holdsTags(operation.oldRange.getItems())) return;
    const live = ModelLiveRange.fromRange(operation.oldRange);
    this.editor.model.enqueueChange(operation.batch!, () => {
      live.detach();
      const range = live.toRange();
      if (range.root.rootName === '$graveyard') return;
      const tags = this.tags.filter((tag) => tag.createRange(this.editor.model).isIntersecting(range));
      for (const step of renderSteps(this.editor, tags)) step();
    });
  }
}

/** Any format: bold on a part of a tag puts new text nodes in place of its old one. */
function touchesTags(operation: Operation): boolean {
  if (operation instanceof AttributeOperation) return operation.key === 'tagData' || holdsTags(operation.range.getItems());
  if (operation instanceof InsertOperation) return holdsTags(operation.nodes);
  if (!(operation instanceof MoveOperation)) return false;
  const start = operation.getMovedRangeStart();
  for (let node = start.nodeAfter; node && node.startOffset! < start.offset + operation.howMany; node = node.nextSibling)
    if (holdsTags([node])) return true;
  return false;
}

function holdsTags(items: Iterable<ModelItem>): boolean {
  for (const item of items) {
    if (isTagText(item.is('$textProxy') ? item.textNode : item)) return true;
    if (item.is('element') && holdsTags(item.getChildren())) return true;
  }
  return false;
}
