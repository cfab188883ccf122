/** Reduces HTML to its text with subscript and superscript. */

const KEPT = new Set(['SUB', 'SUP']);

/** What stays has no attributes: the result is shown in menus and put into pages. */
export function stripHtmlExceptSubSup(html: string): string {
  if (!/[<>&\u00a0]/.test(html)) return html;
  const { body } = new DOMParser().parseFromString(`<body>${html}`, 'text/html');
  reduce(body);
  return body.innerHTML;
}

function reduce(parent: Element): void {
  for (const node of [...parent.childNodes]) {
    if (node.nodeType === Node.COMMENT_NODE) node.remove();
    if (!(node instanceof Element)) continue;
    if (KEPT.has(node.tagName)) {
      for (const element of [node, ...node.querySelectorAll('*')])
        for (const name of element.getAttributeNames()) element.removeAttribute(name);
    } else {
      reduce(node);
      node.replaceWith(...node.childNodes);
    }
  }
}
