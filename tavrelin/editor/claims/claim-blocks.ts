/** The blocks of a claim: its preamble and its clauses, with their levels. */
import type { ModelElement, ModelNode } from 'ckeditor5';
import { CLAIM_LEVEL_ATTRIBUTE, claimLevels, type ClaimLevel } from '../claim-editing.ts';

export const isListItem = (node: ModelNode | null): node is ModelElement => !!node?.is('element', 'listItem');

/** Paragraphs and list items, the preamble first. */
export function claimBlocks(root: ModelElement): ModelElement[] {
  return Array.from(root.getChildren()).filter((node): node is ModelElement => node.is('element', 'paragraph') || isListItem(node));
}

/** 0 without a level. */
export const levelOf = (block: ModelElement): number => claimLevels.indexOf(block.getAttribute(CLAIM_LEVEL_ATTRIBUTE) as ClaimLevel) + 1;

/** Nothing for 0; what stands deeper than the last level gets that one. */
export const levelName = (level: number): ClaimLevel | undefined =>
  level > 0 ? (claimLevels[level - 1] ?? claimLevels.at(-1)) : undefined;

/** Neighbouring items of one list type. */
export function listAround(item: ModelElement): ModelElement[] {
  const belongs = (node: ModelNode | null) => isListItem(node) && node.getAttribute('listType') === item.getAttribute('listType');
  const items = [item];
  while (belongs(items[0]!.previousSibling)) items.unshift(items[0]!.previousSibling as ModelElement);
  while (belongs(items.at(-1)!.nextSibling)) items.push(items.at(-1)!.nextSibling as ModelElement);
  return items;
}
