/** One tagged stretch of text: neighbouring text nodes whose `tagData` has the same id. */
import type { ModelDocumentFragment, ModelElement, ModelNode, ModelText, ModelWriter } from 'ckeditor5';
import { getAllDescendants } from '../fields/model-text.ts';
import { newTagId, type TagData } from '../tag-data.ts';
import type { Tag as TagView } from '../taggable.ts';
import { TextFragment } from './text-fragment.ts';

export class Tag extends TextFragment implements TagView {
  private lastData: TagData;

  /** From any of its nodes. */
  constructor(node: ModelNode) {
    const id = tagDataOf(node)?.id;
    if (!id) throw new Error('Cannot create Tag object from non-tag node');
    const nodes = [node];
    for (let next = node.previousSibling; tagDataOf(next)?.id === id; next = next!.previousSibling) nodes.unshift(next!);
    for (let next = node.nextSibling; tagDataOf(next)?.id === id; next = next!.nextSibling) nodes.push(next!);
    super(nodes);
    this.lastData = tagDataOf(this.firstNode)!;
  }

  /** As it is now; of a former tag, as it was. */
  get tagData(): TagData {
    return (this.lastData = tagDataOf(this.firstNode) ?? this.lastData);
  }
  get id(): string {
    return this.tagData.id;
  }
  get firstNode(): ModelText {
    return this.nodes[0]!;
  }
  get lastNode(): ModelText {
    return this.nodes.at(-1)!;
  }
}

export const isTagText = (node: ModelNode | null | undefined): node is ModelText => !!tagDataOf(node);

/** In document order. */
export function getTags(element: ModelElement | ModelDocumentFragment): Tag[] {
  const tags: Tag[] = [];
  for (const node of getAllDescendants(element)) {
    const id = tagDataOf(node)?.id;
    if (id && tagDataOf(node.previousSibling)?.id !== id) tags.push(new Tag(node));
  }
  return tags;
}

/** For content that was copied: no two places share an id. */
export function regenerateTagIds(writer: ModelWriter, element: ModelElement | ModelDocumentFragment): void {
  for (const { nodes, tagData } of getTags(element)) {
    const renewed = { ...tagData, id: newTagId() };
    for (const node of nodes) writer.setAttribute('tagData', renewed, node);
  }
}

export function tagDataOf(node: ModelNode | null | undefined): TagData | undefined {
  return node?.is('$text') ? (node.getAttribute('tagData') as TagData | undefined) : undefined;
}
