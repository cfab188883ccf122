/** Numbered lists that continue earlier ones. Exports number the items of a group 1, 2, 3 ... across its lists. */
import type { ModelElement, ModelNode } from 'ckeditor5';
import { normalizeListStyle } from '../common/text/list-styles.ts';
import { getAllDescendants } from './fields/model-text.ts';

/** As `listStart`, it continues the list before. */
export const continueNumberingStart = Number.MAX_SAFE_INTEGER;

export const isNumberedListItem = (node: ModelNode | null | undefined): node is ModelElement =>
  !!node?.is('element', 'listItem') && node.getAttribute('listType') === 'numbered';

/** HTML gives numbers as text. */
export function numericAttribute(node: ModelNode, name: string): number {
  const value = node.getAttribute(name);
  return typeof value === 'number' ? value : typeof value === 'string' ? parseInt(value, 10) || 0 : 0;
}

export const continuesNumbering = (item: ModelNode): boolean => numericAttribute(item, 'listStart') === continueNumberingStart;

const styleOf = (item: ModelElement): string => normalizeListStyle(item.getAttribute('listStyle'));

/** Groups of lists of top-level items, in document order. */
export function groupLists(root: ModelElement, { breakAtStyleChanges = true } = {}): ModelElement[][][] {
  const lists: ModelElement[][] = [];
  let list: ModelElement[] = [];
  for (const node of getAllDescendants(root)) {
    if (!isNumberedListItem(node)) continue;
    if (numericAttribute(node, 'listIndent') === 0) {
      if (breakAtStyleChanges && list.length && styleOf(list.at(-1)!) !== styleOf(node)) {
        lists.push(list);
        list = [];
      }
      list.push(node);
    }
    if (isNumberedListItem(node.nextSibling) || !list.length) continue;
    lists.push(list);
    list = [];
  }

  const groups: ModelElement[][][] = [];
  for (const next of lists) {
    const group = groups.at(-1);
    const hasStyle = !breakAtStyleChanges || (group && styleOf(group[0]![0]!) === styleOf(next[0]!));
    if (group && hasStyle && continuesNumbering(next[0]!)) group.push(next);
    else groups.push([next]);
  }
  return groups;
}
