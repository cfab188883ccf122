/** Splits paragraphs of a Word document that hold several claim lines, joined by line breaks. */
import { chooseClaimLabelPattern } from '../../claim-language/claims/claim-labels.ts';
import type { Docx } from '../docx.ts';
import { cloneWithOnlyProps, isProperties } from '../ooxml-functions.ts';
import { w } from '../dom/selector-makers.ts';

const BREAK = '*|br';

/** Tells whether the document's claims carry statuses. */
export function ensureClaimParagraphs(docx: Docx): boolean {
  const { pattern, flags } = chooseClaimLabelPattern(docx.text().split('\n'));
  for (const run of docx.wDocument.querySelectorAll(w`r:has(> br):has(> t):not(txbxContent *)`)) separateBreaks(run);

  const runs = [...docx.wDocument.querySelectorAll(w`p > r:has(> br):not(txbxContent *)`)];
  let hasSplit = false;
  for (const run of runs) {
    const paragraph = run.parentElement!;
    if (run.nextElementSibling?.querySelector(BREAK) || docx.isNumbered(paragraph)) continue;
    const after = readAfter(docx, run);
    if (!pattern.test(after.trim()) && !/[.;:](?:\s+and)?$/.test(readBefore(run)) && !/^\s*\t/.test(after)) continue;
    splitParagraph(paragraph, run);
    hasSplit = true;
  }
  if (hasSplit) docx.deleteCaches();
  return !!flags?.statusRequired;
}

/** Longer than any claim's label and status; the paragraph may hold a whole specification. */
const ENOUGH = 300;

function readBefore(run: Element): string {
  let text = '';
  for (let node = run.previousSibling; node && text.length < ENOUGH; node = node.previousSibling)
    text = (node.textContent + text).trimEnd();
  return text;
}
function readAfter(docx: Docx, run: Element): string {
  let text = '';
  for (let next: Element | null = run; next && text.trim().length < ENOUGH; next = next.nextElementSibling) {
    text += docx.getTextOfRuns(docx.getRuns(next));
  }
  return text;
}

/** Each break gets a run of its own, where it stands. */
function separateBreaks(run: Element): void {
  let current = run;
  let isAfterBreak = false;
  for (const [index, child] of [...run.children].filter((element) => !isProperties(element)).entries()) {
    const isBreak = child.matches(BREAK);
    if (index > 0 && (isBreak || isAfterBreak)) {
      const next = cloneWithOnlyProps(run);
      current.after(next);
      current = next;
    }
    if (current !== run) current.append(child);
    isAfterBreak = isBreak;
  }
}

/** The first half keeps the properties. */
function splitParagraph(paragraph: Element, run: Element): void {
  const first = paragraph.cloneNode() as Element;
  for (const name of ['w14:paraId', 'w14:textId']) first.removeAttribute(name); // they must not repeat
  while (paragraph.firstChild !== run) first.append(paragraph.firstChild!);
  run.remove();
  for (const lineBreak of [
    ...(first.lastElementChild?.querySelectorAll(BREAK) ?? []),
    ...(paragraph.firstElementChild?.querySelectorAll(BREAK) ?? []),
  ]) {
    lineBreak.remove();
  }
  paragraph.before(first);
}
