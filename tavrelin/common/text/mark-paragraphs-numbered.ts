/** Stored texts from before their paragraphs said whether they are numbered: all that say something and are not kept from it. */
export function markParagraphsNumbered(root: ParentNode): void {
  for (const paragraph of root.querySelectorAll('p:not([data-do-not-number])'))
    if (paragraph.textContent.trim()) paragraph.setAttribute('data-is-numbered', 'true');
}
