/** Gives HTML made from a decorated Word document the classes by which HTML claims are read. */
import { claimSpanClasses } from '../../claim-language/claims/html-claimset.ts';
import { OoxmlClaimTags, STARTBODY } from './claim-tags.ts';
import type { DocxAnnotations } from '../annotations/docx-annotations.ts';
import { parse } from '../dom/dom-nodes.ts';
import { wordHtmlClasses } from '../word-html.ts';

const BODY_START = `.${STARTBODY}`;
const NUMBER = `.${wordHtmlClasses.autoNumber}`;

export function decorateHtml(html: string, paragraphs: readonly Element[], annotator: DocxAnnotations): string {
  const { body } = parse(html, 'text/html');
  const blocks = [...body.querySelectorAll('p')];
  if (blocks.length !== paragraphs.length) {
    throw new Error(`expected ${blocks.length} visible paragraphs, but found ${paragraphs.length}`);
  }
  blocks.forEach((block, index) => {
    const tags = annotator.getAnnotationForElement(paragraphs[index]!)?.tagsArray.filter((tag) => tag.includes(OoxmlClaimTags.claim)) ?? [];
    if (tags.length) arrangeClaim(block, tags);
  });
  for (const element of body.querySelectorAll('[class^="claim"]')) {
    const classes = Array.from(element.classList, (name) => (name.startsWith('claim') ? `js-${toWords(name)}` : name));
    element.className = classes.join(' ');
  }
  for (const mark of body.querySelectorAll(`[class^="${wordHtmlClasses.missingContent}"]`)) {
    mark.setAttribute('data-bookmark', mark.className);
    mark.removeAttribute('class');
  }
  for (const block of blocks) {
    joinLabels(block);
    makeBody(block);
    for (const part of block.querySelectorAll(`.${claimSpanClasses.status}, .${claimSpanClasses.label}`)) {
      if (!/^\s/.test(part.nextSibling?.textContent ?? '')) part.after(' ');
    }
  }
  return body.innerHTML;
}

/** "claimBodyStart" gives "claim-body-start". */
const toWords = (name: string): string => name.replace(/[A-Z\d]+/g, (part) => `-${part.toLowerCase()}`);

/** Puts the mark of the body's beginning after the status, and a list number that is no label into the body. */
function arrangeClaim(block: Element, tags: readonly string[]): void {
  block.classList.add(...tags.map((tag) => `js-${tag}`));
  const number = block.querySelector(NUMBER);
  const status = block.querySelector('.claimStatus');
  if (number && status) {
    number.classList.remove(wordHtmlClasses.autoNumber);
    number.classList.add(claimSpanClasses.label);
  }
  let start = block.querySelector(BODY_START);
  if (!start) {
    start = block.ownerDocument.createElement('span');
    start.className = STARTBODY;
    if (status) status.after(start);
    else block.prepend(start);
  }
  if (!number || status) return;
  const moved: Node[] = [];
  for (let node: Node | null = number; node && node !== start; node = node.nextSibling) moved.push(node);
  if (moved.at(-1)?.nextSibling === start) start.after(...moved);
}

function joinLabels(block: Element): void {
  const [first, ...others] = block.querySelectorAll(`.${claimSpanClasses.label}`);
  if (!first) return;
  for (const label of others) {
    first.append(...label.childNodes);
    label.remove();
  }
  const text = first.textContent;
  if (text === text.trimEnd()) return;
  first.textContent = text.trimEnd();
  first.after(' ');
}

function makeBody(block: Element): void {
  const start = block.querySelector(`.js-${toWords(STARTBODY)}`);
  if (!start) return;
  const body = block.ownerDocument.createElement('span');
  body.className = claimSpanClasses.body;
  while (start.nextSibling) body.append(start.nextSibling);
  if (!body.textContent.trim()) body.replaceChildren();
  start.replaceWith(body);
}
