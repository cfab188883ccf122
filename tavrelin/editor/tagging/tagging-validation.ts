/** A tag whose letters, subscript or superscript were edited is no tag any more. Looks only at what a change touched. */
import { Plugin, type DifferItem, type ModelNode, type ModelPosition, type ModelText } from 'ckeditor5';
import { getTags, isTagText, Tag } from './tag.ts';
import { structuresEqual } from './text-fragment.ts';

export class TaggingValidation extends Plugin {
  static get pluginName() {
    return 'TaggingValidation' as const;
  }

  init(): void {
    const { model } = this.editor;
    model.document.registerPostFixer((writer) => {
      let hasChanged = false;
      for (const tag of touchedTags(model.document.differ.getChanges())) {
        const structure = tag.getStructure({ ignoreCase: true });
        const { tagData } = tag;
        if (tagData.structure && structuresEqual(tagData.structure, structure)) continue;
        hasChanged = true;
        const range = tag.createRange(model);
        // on all of its text, so that no part lives on when the tag is torn apart
        if (tagData.structure) writer.removeAttribute('tagData', range);
        else writer.setAttribute('tagData', { ...tagData, structure }, range);
      }
      return hasChanged;
    });
  }
}

function touchedTags(changes: readonly DifferItem[]): Iterable<Tag> {
  const tags = new Map<ModelText, Tag>();
  const add = (tag: Tag) => tags.set(tag.firstNode, tag);
  for (const change of changes) {
    if (change.type === 'attribute') {
      for (const node of nodesAround(change.range.start, change.range.end.offset)) if (isTagText(node)) add(new Tag(node));
      continue;
    }
    if (!('position' in change)) continue;
    const { position } = change;
    const end = position.offset + (change.type === 'insert' ? change.length : 0);
    for (const node of nodesAround(position, end)) {
      if (isTagText(node)) add(new Tag(node));
      else if (node.is('element') && node.startOffset! >= position.offset && node.startOffset! < end) getTags(node).forEach(add);
    }
  }
  return tags.values();
}

/** From the node that ends at or holds the start to the one that begins at the end. */
function* nodesAround(start: ModelPosition, end: number): Generator<ModelNode> {
  for (let node = start.textNode ?? start.nodeBefore ?? start.nodeAfter; node && node.startOffset! <= end; node = node.nextSibling)
    yield node;
}
