/** The blocks of a claim: its preamble and its clauses, with their levels. */
import type { ModelElement, ModelNode, ModelWriter } from 'ckeditor5';
import { CLAIM_LEVEL_ATTRIBUTE, claimLevels, type ClaimLevel } from '../claim-editing.ts';

export const isListItem = (node: ModelNode | null): node is ModelElement => !!node?.is('element', 'listItem');

/** Paragraphs and list items, the preamble first. */
export function claimBlocks(root: ModelElement): ModelElement[] {
  return Array.from(root.getChildren()).filter((node): node is ModelElement => node.is('element', 'paragraph') || isListItem(node));
}

/** 0 without a level. */
export const levelOf = (block: ModelElement): number => claimLevels.indexOf(block.getAttribute(CLAIM_LEVEL_ATTRIBUTE) as ClaimLevel) + 1;

/** What stands deeper than the last level gets that one. */
export function setLevel(writer: ModelWriter, block: ModelElement, level: number): void {
  if (level) writer.setAttribute(CLAIM_LEVEL_ATTRIBUTE, claimLevels[level - 1] ?? claimLevels.at(-1), block);
  else writer.removeAttribute(CLAIM_LEVEL_ATTRIBUTE, block);
}

/** Neighbouring items of one type are one list. */
const belongsTo = (item: ModelElement, node: ModelNode | null): node is ModelElement =>
  isListItem(node) && node.getAttribute('listType') === item.getAttribute('listType');

export const startsList = (item: ModelElement): boolean => !belongsTo(item, item.previousSibling);

export function listFrom(first: ModelElement): ModelElement[] {
  const items = [first];
  for (let next = first.nextSibling; belongsTo(first, next); next = next.nextSibling) items.push(next);
  return items;
}
