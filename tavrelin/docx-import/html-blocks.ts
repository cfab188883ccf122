/**
 * The blocks of an entry's HTML: whatever names a place in a stored text counts them, and characters of their text.
 * A list item or cell is one unless paragraphs stand in it. The editor and the import write both forms.
 */
import { textNodes } from '../common/text/text-nodes.ts';

const PARAGRAPHS = 'p, h1, h2, h3, h4, h5, h6, pre, figure:not(.table)';
const BLOCKS = `${PARAGRAPHS}, li:not(:has(> :is(${PARAGRAPHS}))), :is(td, th):not(:has(> :is(${PARAGRAPHS}, ul, ol)))`;

export const listBlocks = (root: ParentNode): Element[] => [...root.querySelectorAll(BLOCKS)];

export const blockOf = (node: Node): Element | null => (node instanceof Element ? node : node.parentElement)?.closest(BLOCKS) ?? null;

/** Without those of lists inside a list item. */
export const blockTextNodes = (block: Element): Text[] =>
  block.localName === 'li' ? textNodes(block).filter((node) => blockOf(node) === block) : textNodes(block);

export const blockText = (block: Element): string =>
  blockTextNodes(block)
    .map(({ data }) => data)
    .join('');
