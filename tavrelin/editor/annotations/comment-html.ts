/** Comments are written as plain lines and stored as HTML paragraphs. */
export function toCommentHtml(text: string): string {
  // A document of its own holds the paragraphs, and `textContent` escapes what was typed, so "<b>"
  // is stored as "&lt;b&gt;".
  const holder = document.implementation.createHTMLDocument().body;
  for (const line of text.trim().split('\n')) holder.append(Object.assign(holder.ownerDocument.createElement('p'), { textContent: line }));
  return holder.innerHTML;
}

export function fromCommentHtml(html: string): string {
  const { body } = new DOMParser().parseFromString(html, 'text/html');
  // Paragraphs nested in list items yield several line ends, which are collapsed below.
  for (const end of body.querySelectorAll('br, p, li, div')) end.after('\n');
  return body.textContent.replace(/\n{2,}/g, '\n').trim();
}
