/** How a new claim begins: "The valve of claim 1", in the words in which its neighbours begin. */
import { textAt } from '../../common/text/element-text.ts';
import { getClaimSubject } from '../../claim-language/claims/claim-subject.ts';
import { cutTextFrom } from '../../claim-language/visible-text.ts';
import { tagHtml } from '../../document-services/base/tag-rendering.ts';
import { isAboutAnother } from '../../document-services/claims/claim-references.ts';
import type { Claim } from '../../document-services/claims/claim.ts';
import { readContent } from '../../editor/fields/copy-content.ts';
import { TAG_SELECTOR } from '../../editor/tag-data.ts';

/** The first words of a claim that depends on the parent. */
export function openChildClaim(parent: Claim): HTMLElement {
  const model = parent.isIndependent || isAboutAnother(parent) ? parent.children.find((child) => !isAboutAnother(child)) : parent;
  return (model && openLike(model, parent)) || openWithSubject(parent);
}

/** The first paragraph of the claim up to its reference, which leads to the new parent if there is one. */
export function openLike(claim: Claim, parent?: Claim): HTMLElement | undefined {
  const first = firstParagraph(claim);
  const { value } = claim.parentTag?.tagData ?? {};
  const reference = Array.from(first?.querySelectorAll<HTMLElement>(TAG_SELECTOR) ?? []).find(({ dataset }) => dataset.value === value);
  if (!first || !reference) return undefined;
  const before = first.ownerDocument.createRange();
  before.setStart(first, 0);
  before.setEndAfter(reference);
  const end = before.toString().length;
  cutTextFrom(first, end);
  if (parent) reference.replaceWith(tagHtml(parent));
  return first;
}

function openWithSubject(parent: Claim): HTMLElement {
  const opening = document.createElement('p');
  const first = firstParagraph(parent);
  const text = first?.textContent ?? '';
  const [article] = /^\s*(?:(?:an?|the)\s+)?/i.exec(text)!;
  const subject = getClaimSubject(text);
  const place = text.toLowerCase().indexOf(subject.toLowerCase(), article.length);
  const found = place < 0 ? undefined : textAt(first!, place, subject.length);
  opening.append('The ', found?.cloneContents() ?? 'thing', ' of ', tagHtml(parent));
  return opening;
}

function firstParagraph({ domContainer }: Claim): HTMLElement | undefined {
  const first = readContent(domContainer).querySelector('p, li');
  const paragraph = document.createElement('p');
  paragraph.append(...(first?.childNodes ?? []));
  return first ? paragraph : undefined;
}
