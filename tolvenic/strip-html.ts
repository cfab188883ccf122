/** Reduces HTML to its text with subscript and superscript. */

const KEPT = new Set(['SUB', 'SUP']);

/** What stays has no attributes: the result is shown in menus and put into pages. */
export function stripHtmlExceptSubSup(html: string): string {
  const [, text] = /^(?:<p>)?([^<>&\u00a0]*)(?:<\/p>)?$/.exec(html) ?? [];
  if (text !== undefined) return text; // nearly every name: reading HTML takes a hundred times as long
  const { body } = new DOMParser().parseFromString(`<body>${html}`, 'text/html');
  const comments = body.ownerDocument.createNodeIterator(body, NodeFilter.SHOW_COMMENT);
  for (let comment = comments.nextNode(); comment; comment = comments.nextNode()) (comment as Comment).remove();
  reduce(body);
  return body.innerHTML;
}

function reduce(parent: Element): void {
  for (const node of [...parent.children]) {
    if (KEPT.has(node.tagName)) {
      for (const element of [node, ...node.querySelectorAll('*')])
        for (const name of element.getAttributeNames()) element.removeAttribute(name);
    } else {
      reduce(node);
      node.replaceWith(...(node.tagName === 'BR' ? [' '] : node.childNodes));
    }
  }
}
