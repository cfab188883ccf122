/**
 * Repairs claims that text recognition read from a PDF: page numbers, broken lines, and letters and brackets
 * that landed outside their struck-through text. There the character styles "deleted" and "inserted" mark amendments.
 */
import { chooseClaimLabelPattern, claimLabelWithStatusPattern } from '../../claim-language/claims/claim-labels.ts';
import type { Docx } from '../docx.ts';
import { cloneWithOnlyProps, findRStyleId, isProperties, makeRunStyle, ooxmlEl, twipsToInches } from '../ooxml-functions.ts';
import { makeTextRun, setRunText } from '../run-text.ts';
import { insertInOrder } from '../dom/schema-order.ts';
import { w } from '../dom/selector-makers.ts';

export function repairRecognisedText(docx: Docx): void {
  docx.noHiddenRuns = true;
  repairFirstClaim(docx);
  removePageMarks(docx);
  joinBrokenClaims(docx);
  for (const hyphen of docx.wDocument.querySelectorAll(w`r > softHyphen`)) hyphen.replaceWith(makeText('-'));
  moveStruckLetters(docx);
  for (const paragraph of docx.getParagraphs()) joinSplitWords(docx, paragraph);
  repairBrackets(docx);
  docx.deleteCaches();
}

/** "l. (Original)", "claim l": otherwise the claim that others depend on would be missing. */
const CLAIM_ONE = /(?<=\bclaims?\s)[lI](?=[\s,.;:]|$)|^[lI](?=\s?[.,]?\s*\((?:current|original|previous|new|withdrawn|cancel))/gi;

function repairFirstClaim(docx: Docx): void {
  for (const { text, el } of docx.getRunTexts(docx.getRuns(docx.body))) {
    const repaired = text.replace(CLAIM_ONE, '1');
    if (repaired !== text) setRunText(el, repaired);
  }
  docx.deleteCaches();
}

const PAGE_NUMBER = /^[-–—([{<\s]*(?:page\s*)*\d{1,3}\.?\s*(?:(?:of|\/)\s*\d{1,3})?[-–—)\]}>\s]*$/i;
const makeText = (text: string): Element => makeTextRun(text).querySelector(w`t`)!;

function removePageMarks(docx: Docx): void {
  for (const paragraph of docx.getParagraphs()) {
    if (PAGE_NUMBER.test(docx.text(paragraph))) paragraph.remove();
    else for (const pageBreak of paragraph.querySelectorAll(w`br[type="page"]`)) pageBreak.replaceWith(makeText(' '));
  }
  docx.deleteCaches();
}

function joinBrokenClaims(docx: Docx): void {
  const paragraphs = docx.getParagraphs();
  const lines = paragraphs.map((paragraph) => docx.text(paragraph));
  const { pattern } = chooseClaimLabelPattern(lines);
  const isClaim = lines.map((line) => pattern.test(line));
  const styles = paragraphs.map((paragraph) => docx.computeParagraphStyle(paragraph));
  const firstClaim = isClaim.indexOf(true);
  const continued = styles.filter((_, index) => firstClaim >= 0 && index > firstClaim && !isClaim[index]);
  const bodyIndent = median(continued.map(({ firstLine }) => firstLine ?? 0));

  /** `end` is the end of the text so far. */
  const isGoingOn = (end: string, first: number, next: number): boolean => {
    if (/[,.;:](?:\s*(?:and\/or|and|or))?\s*$/i.test(end) || docx.getNumberText(paragraphs[next]!)) return false;
    if (isClaim[next] || claimLabelWithStatusPattern.test(lines[next]!)) return false;
    const space = (styles[first]!.spaceBelow ?? 0) + (styles[next]!.spaceAbove ?? 0);
    const difference = Math.abs(bodyIndent - (styles[next]!.firstLine ?? 0));
    return twipsToInches(space) <= 0.1 && !(twipsToInches(bodyIndent) > 0.2 && twipsToInches(difference) < 0.1);
  };

  let first = 0;
  let end = paragraphs[0]?.textContent ?? '';
  for (let next = 1; next < paragraphs.length; next++) {
    const paragraph = paragraphs[next]!;
    const text = paragraph.textContent;
    if (isGoingOn(end, first, next)) {
      joinParagraphs(docx, paragraphs[first]!, paragraph);
      end = `${end.slice(-40)} ${text}`;
    } else {
      first = next;
      end = text;
    }
  }
  docx.deleteCaches();
}

function joinParagraphs(docx: Docx, paragraph: Element, next: Element): void {
  const lastText = [
    ...(docx
      .getRuns(paragraph)
      .at(-1)
      ?.querySelectorAll(w`t`) ?? []),
  ].at(-1);
  if (lastText && !/\w[-–]$/.test(lastText.textContent)) setRunText(lastText, `${lastText.textContent} `);
  paragraph.append(...[...next.children].filter((child) => !isProperties(child)));
  next.remove();
}

function median(values: readonly number[]): number {
  const sorted = values.toSorted((a, b) => a - b);
  return sorted.length ? (sorted[(sorted.length - 1) >> 1]! + sorted[sorted.length >> 1]!) / 2 : 0;
}

const DELETED = 'deleted';

/** The letters e, i, l and t are thin: a line through the text before or after them seems to end too early. */
function moveStruckLetters(docx: Docx): void {
  const struck = [...docx.wDocument.querySelectorAll(w`r > rPr > rStyle`)]
    .filter((style) => style.getAttribute('w:val') === DELETED)
    .map((style) => style.closest(w`r`)!);
  const isPlain = (element: Element | null): element is Element =>
    element?.localName === 'r' && !['deleted', 'inserted'].includes(findRStyleId(element) ?? '');

  for (const run of struck) {
    const next = run.nextElementSibling;
    if (isPlain(next)) {
      const text = next.textContent;
      const following = next.nextElementSibling;
      const isBetween = /^[eilt]+\s+[eilt]*$/.test(text) && following?.localName === 'r' && findRStyleId(following) === DELETED;
      const letters = /^[eilt]+(?=\s)/.exec(text)?.[0];
      if (/^[eilt]+$/.test(text) || isBetween) strike(next);
      else if (letters) {
        next.before(strike(copyWithText(next, letters)));
        setRunText(next, text.slice(letters.length));
      }
    }
    const previous = run.previousElementSibling;
    if (isPlain(previous)) {
      const text = previous.textContent;
      const letters = /(?<=\s)[eilt]+$/.exec(text)?.[0];
      if (/^[eilt]+$/.test(text)) strike(previous);
      else if (letters) {
        previous.after(strike(copyWithText(previous, letters)));
        setRunText(previous, text.slice(0, -letters.length));
      }
    }
  }
}

function copyWithText(run: Element, text: string): Element {
  const copy = cloneWithOnlyProps(run);
  setRunText(copy, text);
  return copy;
}

function strike(run: Element): Element {
  const properties = [...run.children].find(({ localName }) => localName === 'rPr');
  if (!properties) run.prepend(makeRunStyle(DELETED));
  else {
    for (const style of properties.querySelectorAll(w`rStyle`)) style.remove();
    insertInOrder(properties, ooxmlEl('rStyle', { val: DELETED }));
  }
  return run;
}

/** "t" and "he" in two styles become "the" where the longer half is. */
function joinSplitWords(docx: Docx, paragraph: Element): void {
  const runs = docx.getRuns(paragraph);
  const texts = runs.map((run) => run.textContent);
  for (let index = 1; index < runs.length; index++) {
    const run = runs[index]!;
    const previous = run.previousElementSibling;
    if (previous !== runs[index - 1] || findRStyleId(run) === findRStyleId(previous)) continue;
    const left = joinUpTo(texts, index - 1, -1, 2);
    const right = joinUpTo(texts, index, 1, 2);
    if (/(?:^|\W)\w$/.test(left) && /^\w\w/.test(right)) moveText(index - 1, index, texts[index - 1]!.slice(-1));
    else if (/\w\w$/.test(left) && /^\w(?:\W|$)/.test(right)) moveText(index, index - 1, texts[index]!.slice(0, 1));
  }
  function moveText(from: number, to: number, letter: string): void {
    if (!letter) return;
    texts[from] = from < to ? texts[from]!.slice(0, -1) : texts[from]!.slice(1);
    texts[to] = from < to ? letter + texts[to]! : texts[to]! + letter;
    setRunText(runs[from]!, texts[from]!);
    setRunText(runs[to]!, texts[to]!);
  }
  for (const run of runs) {
    const hasContent = [...run.children].some((child) => !isProperties(child) && (child.localName !== 't' || child.textContent));
    if (run.localName === 'r' && !hasContent) run.remove();
  }
}

/** Enough of the texts from there on, in their order, to hold that many characters. */
function joinUpTo(texts: readonly string[], from: number, step: 1 | -1, length: number): string {
  let joined = '';
  for (let index = from; joined.length < length && index >= 0 && index < texts.length; index += step) {
    joined = step > 0 ? joined + texts[index]! : texts[index]! + joined;
  }
  return joined;
}

/** "[[abJJ" is "[[ab]]"; what is closed already stays. */
function repairBrackets(docx: Docx): void {
  for (const { text, el } of docx.getRunTexts(docx.getRuns(docx.body))) {
    const repaired = text.replace(/(\[\[(?![^\][]{0,10}\]\])[^\]]{0,10}?)(?:[JIl1h]{2}|H)(?!\])/g, '$1]]');
    if (repaired !== text) setRunText(el, repaired);
  }
}
