/** Finds labels in content and in operations. */
import {
  AttributeOperation,
  InsertOperation,
  MoveOperation,
  type ModelElement,
  type ModelNode,
  type ModelPosition,
  type Operation,
} from 'ckeditor5';
import { getAllDescendants } from '../fields/model-text.ts';

/** In document order. */
export function getLabels(element: ModelElement): ModelElement[] {
  return [...getAllDescendants(element)].filter(isLabel);
}

/** Whether the operation, still to be applied, brings, takes away or renames a label, or gives it another id. */
export function touchesLabels(operation: Operation): boolean {
  if (operation instanceof InsertOperation) return isInLabel(operation.position) || holdsLabels(operation.nodes);
  if (operation instanceof AttributeOperation) return operation.key === 'labelValue';
  if (!(operation instanceof MoveOperation)) return false;
  const { sourcePosition, howMany } = operation;
  if (isInLabel(sourcePosition)) return true;
  const end = sourcePosition.offset + howMany;
  for (let node = sourcePosition.nodeAfter; node && node.startOffset! < end; node = node.nextSibling) if (holdsLabels([node])) return true;
  return false;
}

const isLabel = (node: unknown): node is ModelElement => (node as ModelNode).is('element', 'label');
const isInLabel = (position: ModelPosition) => position.getAncestors().some(isLabel);

function holdsLabels(nodes: Iterable<ModelNode>): boolean {
  for (const node of nodes) if (isLabel(node) || (node.is('element') && holdsLabels(node.getChildren()))) return true;
  return false;
}
