/** Walks the model and reads its text. */
import type { Editor, Model, ModelDocumentFragment, ModelElement, ModelNode, ModelRange, ModelTextProxy } from 'ckeditor5';

/** In document order, a parent before its children. */
export function* getAllDescendants(element: ModelElement | ModelDocumentFragment): Generator<ModelNode> {
  for (const child of element.getChildren()) {
    yield child;
    if (child.is('element')) yield* getAllDescendants(child);
  }
}

/** Every block that begins in the range gives a line break, also the first. */
export function getRangeText(model: Model, range: ModelRange, filter: (text: ModelTextProxy) => boolean = () => true): string {
  let text = '';
  for (const { item } of range.getWalker({ ignoreElementEnd: true })) {
    if (item.is('$textProxy')) text += filter(item) ? item.data : '';
    else if (model.schema.isBlock(item)) text += '\n';
  }
  return text;
}

/** Blanks alone count as nothing, a picture does not. */
export function isElementEmpty({ model: { schema } }: Editor, element: ModelElement): boolean {
  for (const node of getAllDescendants(element)) if (node.is('$text') ? node.data.trim() : schema.isContent(node)) return false;
  return true;
}

export function isTextBlock(model: Model, node: unknown): node is ModelElement {
  const item = node as ModelElement;
  return (
    !!item?.is?.('element') &&
    model.schema.isBlock(item) &&
    !model.schema.isLimit(item) &&
    !model.schema.isObject(item) &&
    model.schema.checkChild(item, '$text')
  );
}

/** One letter for each place in the block: a picture or formula counts as one. */
export const textWithObjects = (block: ModelElement): string =>
  Array.from(block.getChildren(), (node) => (node.is('$text') ? node.data : '\ufffc')).join('');
