/** One tagged stretch of text: neighbouring text nodes whose `tagData` has the same id. */
import type { ModelElement, ModelNode, ModelText } from 'ckeditor5';
import { getAllDescendants } from '../model-text.ts';
import type { TagData } from '../tag-data.ts';
import type { Tag as TagView } from '../taggable.ts';
import { TextFragment } from './text-fragment.ts';

export class Tag extends TextFragment implements TagView {
  readonly tagData: TagData;

  /** From any of its nodes. */
  constructor(node: ModelNode) {
    const tagData = tagDataOf(node);
    if (!tagData) throw new Error('Cannot create Tag object from non-tag node');
    const nodes = [node];
    for (let next = node.previousSibling; tagDataOf(next)?.id === tagData.id; next = next!.previousSibling) nodes.unshift(next!);
    for (let next = node.nextSibling; tagDataOf(next)?.id === tagData.id; next = next!.nextSibling) nodes.push(next!);
    super(nodes);
    this.tagData = tagDataOf(this.firstNode)!;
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
export function getTags(element: ModelElement): Tag[] {
  const tags: Tag[] = [];
  for (const node of getAllDescendants(element)) {
    const data = tagDataOf(node);
    if (data && tagDataOf(node.previousSibling)?.id !== data.id) tags.push(new Tag(node));
  }
  return tags;
}

function tagDataOf(node: ModelNode | null | undefined): TagData | undefined {
  return node?.is('$text') ? (node.getAttribute('tagData') as TagData | undefined) : undefined;
}
