/** The body of the page's document. @public */
export function getDocumentBody(): HTMLElement {
  return document.body;
}
