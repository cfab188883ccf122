/** Accepts the amendments marked in a claim's HTML: inserted text stays, deleted text goes, and broken clauses are joined again. */
import { textNodes } from '../../common/text/text-nodes.ts';
import type { HtmlClaim } from './html-claimset.ts';

/** "a housing; and" */
const clauseEnd = /[,.;:]\s*(?:and\s*)?$/;
const onlyClauseEnd = /^\s*[,.;:]\s*(?:and\s*)?$/;

export function acceptAmendments(claim: HtmlClaim): void {
  for (const inserted of claim.getInsertedElements()) inserted.replaceWith(...inserted.childNodes);

  const losers = new Set<HTMLElement>();
  const remains = new Set<HTMLElement>();
  for (const deleted of claim.getDeletedElements()) {
    const paragraph = deleted.closest('p');
    const before = paragraph?.textContent ?? '';
    deleted.replaceWith(...(/^\s.*\s$/s.test(deleted.textContent) ? [' '] : []));
    const after = paragraph?.textContent ?? '';
    if (!paragraph) continue;
    if (!after.trim() && !paragraph.querySelector('img')) claim.removeP(paragraph);
    else if (clauseEnd.test(before) && !clauseEnd.test(after)) losers.add(paragraph);
    else if (onlyClauseEnd.test(after)) remains.add(paragraph);
  }
  // from the end, so that a paragraph has taken in the next before it is taken in itself
  for (const paragraph of [...losers].reverse()) moveBody(claim, paragraph.nextElementSibling, paragraph);
  for (const paragraph of remains) moveBody(claim, paragraph, paragraph.previousElementSibling);

  for (const body of claim.getClaimBodies()) tidyBodyWhitespace(body);
  joinReferences(claim.getClaimRefs());
}

/** Does nothing unless both are paragraphs of the claim that hold a body. */
function moveBody(claim: HtmlClaim, from: Element | null, to: Element | null): void {
  const [source, target] = [from, to].map((block) => {
    const isOwn = block?.matches('p') && claim.blocks.includes(block as HTMLElement);
    return isOwn ? claim.getClaimBodies([block as HTMLElement])[0] : undefined;
  });
  if (!source || !target) return;
  target.append(' ', ...source.childNodes); // a blank too many is tidied away
  claim.removeP(from as HTMLElement);
}

function tidyBodyWhitespace(body: HTMLElement): void {
  const texts = textNodes(body);
  const first = texts.find(({ data }) => data);
  if (first) first.data = first.data.trimStart();
  texts.forEach((text, index) => {
    if (/^[\s.,;:]/.test(texts[index + 1]?.data ?? '')) text.data = text.data.trimEnd();
  });
  for (const text of texts) if (!text.data) text.remove();
}

/** Amending may have cut a reference in two. References with text between them stay apart. */
function joinReferences(references: readonly HTMLElement[]): void {
  let current: HTMLElement | undefined;
  for (const reference of references) {
    if (current && current.nextSibling === reference) {
      current.append(...reference.childNodes);
      reference.remove();
    } else {
      current = reference;
    }
  }
}
