/**
 * Finds content in a text. Strictly it tells whether a copy still equals its source, loosely it finds plain text that reads the same.
 * Content may begin and end in the middle of a paragraph: its first and last paragraph stand for their text alone.
 */
import type { Model, ModelDocumentFragment, ModelElement, ModelNode, ModelPosition, ModelRange, ModelText } from 'ckeditor5';
import type { TagData } from '../tag-data.ts';
import { isTextBlock } from '../fields/model-text.ts';

/** The range that equals the content and begins at the position, or beside it when it stands at the edge of a block. */
export function matchSyncedContent(
  fragment: ModelDocumentFragment,
  model: Model,
  position: ModelPosition,
  loose = false,
): ModelRange | undefined {
  const start = atEdgeOfBlock(model, position, fragment.getChild(0));
  const end = new Matcher(model, fragment, start, loose).matchChildren(fragment, start);
  return end && model.createRange(start, end);
}

function atEdgeOfBlock(model: Model, position: ModelPosition, first: ModelNode | null): ModelPosition {
  const { parent } = position;
  if (!isTextBlock(model, parent) || (first && !isBlock(model, first))) return position;
  if (position.isAtStart) return model.createPositionBefore(parent);
  const isEmptyParagraph = first?.is('element', 'paragraph') && first.isEmpty;
  return position.isAtEnd && !isEmptyParagraph ? model.createPositionAfter(parent) : position;
}

class Matcher {
  private readonly model: Model;
  private readonly fragment: ModelDocumentFragment;
  private readonly start: ModelPosition;
  private readonly loose: boolean;

  constructor(model: Model, fragment: ModelDocumentFragment, start: ModelPosition, loose: boolean) {
    this.model = model;
    this.fragment = fragment;
    this.start = start;
    this.loose = loose;
  }

  /** Gives the position behind what was matched. */
  matchChildren(parent: Parent, start: ModelPosition): ModelPosition | undefined {
    let at: ModelPosition | undefined = start;
    for (let index = 0; at && index < parent.childCount; index++) {
      const node = parent.getChild(index)!;
      at = node.is('$text') ? this.matchText(node, at) : this.matchElement(node as ModelElement, at);
    }
    return at;
  }

  private matchText(wanted: ModelText, at: ModelPosition): ModelPosition | undefined {
    let node = at.textNode ?? at.nodeAfter;
    let offset = at.textNode ? at.offset - at.textNode.startOffset! : 0;
    for (let rest = this.read(wanted.data); rest; offset = 0) {
      if (!node?.is('$text')) return undefined;
      const text = this.read(node.data.slice(offset, offset + rest.length));
      if (!rest.startsWith(text) || !this.haveSameAttributes(node, wanted)) return undefined;
      rest = rest.slice(text.length);
      node = node.nextSibling;
    }
    return at.getShiftedBy(wanted.data.length);
  }

  private matchElement(wanted: ModelElement, at: ModelPosition): ModelPosition | undefined {
    const { model, fragment } = this;
    const node = at.nodeAfter;
    const isEdge = (edge: ModelNode | null) => edge === wanted && wanted.name === 'paragraph';
    const [isFirst, isLast] = [isEdge(fragment.getChild(0)), isEdge(fragment.getChild(fragment.childCount - 1))];
    let inside = at;
    if (node?.is('element') && (isBlock(model, node) || !isFirst)) {
      const isObject = model.schema.isObject(node);
      if (isFirst || isLast) {
        if (isObject) return undefined;
      } else {
        if (node.name !== wanted.name || !this.haveSameAttributes(node, wanted)) return undefined;
        if (isObject) return model.createPositionAfter(node);
      }
      inside = model.createPositionAt(node, 0);
    } else if (!isFirst) return undefined;

    const end = this.matchChildren(wanted, inside);
    const parent = inside.parent as ModelElement;
    if (end?.isAtEnd && (inside !== at || isTextBlock(model, parent))) return model.createPositionAfter(parent);
    return isLast ? end : undefined;
  }

  private read(text: string): string {
    return this.loose ? text.replaceAll('\u00a0', ' ') : text;
  }

  private haveSameAttributes(node: ModelNode, wanted: ModelNode): boolean {
    const isStyled = !this.goesOnList(node);
    return this.describe(node, isStyled) === this.describe(wanted, isStyled);
  }

  /** All items of a list have one style: the older ones give it to a copy that goes on their list. */
  private goesOnList(node: ModelNode): boolean {
    const isLike = (other: ModelNode | null): other is ModelNode =>
      !!other?.is('element', 'listItem') && other.getAttribute('listType') === node.getAttribute('listType');
    let first = node;
    while (isLike(first.previousSibling)) first = first.previousSibling;
    return first !== node && this.model.createPositionBefore(first).isBefore(this.start);
  }

  private describe(node: ModelNode, isStyled: boolean): string {
    const attributes: [string, unknown][] = [];
    for (const [name, value] of node.getAttributes()) {
      if (name === 'listStyle' && !isStyled) continue;
      if (name !== 'tagData') {
        if (!ownOfThePlace.has(name)) attributes.push([name, value]);
      } else if (!this.loose) {
        const { type, value: object, rendering = 'default' } = value as TagData;
        attributes.push([name, [type, object, rendering]]);
      }
    }
    return JSON.stringify(attributes.sort(([a], [b]) => (a < b ? -1 : 1)));
  }
}

type Parent = Pick<ModelElement | ModelDocumentFragment, 'childCount' | 'getChild'>;

/** Numbers of paragraphs and ids of list items are no part of the content. */
const ownOfThePlace = new Set(['doNotNumber', 'isNumbered', 'listItemId']);

const isBlock = ({ schema }: Model, node: ModelNode): boolean => node.is('element') && !schema.isInline(node);
