/** The body of the page's document. */
export function getDocumentBody(): HTMLElement {
  return document.body;
}
