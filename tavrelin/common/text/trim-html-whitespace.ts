/** Trims an HTML fragment: each paragraph by itself, else the whole. Paragraphs without text go, pictures in them too. */
import { textNodes } from './text-nodes.ts';

export function trimHtmlWhitespace(html: string): string {
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  const paragraphs = body.querySelectorAll('p');
  for (const container of paragraphs.length ? paragraphs : [body]) {
    const nodes = textNodes(container);
    trimUntilText(nodes, (text) => text.trimStart());
    trimUntilText(nodes.reverse(), (text) => text.trimEnd());
  }
  for (const paragraph of paragraphs) if (!paragraph.textContent!.trim()) paragraph.remove();
  return body.innerHTML;
}

/** Trims a fragment as a whole and keeps all elements. */
export function trimHtml(html: string): string {
  const { body } = new DOMParser().parseFromString(`<body>${html}`, 'text/html');
  const nodes = textNodes(body);
  trimUntilText(nodes, (text) => text.trimStart());
  trimUntilText(nodes.reverse(), (text) => text.trimEnd());
  return body.innerHTML;
}

function trimUntilText(nodes: readonly Text[], trim: (text: string) => string): void {
  for (const node of nodes) {
    node.data = trim(node.data);
    if (node.data) return;
    node.remove();
  }
}
