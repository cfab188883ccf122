/** Finds the claims of a Word document and puts our content controls around them and around their labels, statuses, bodies and references. */
import { claimRangePattern, numbersBetween } from '../../claim-language/claims/claim-labels.ts';
import { decorateClaimParagraphs, type ClaimDecoration } from '../../claim-language/claims/claim-paragraphs.ts';
import { findClaimReference } from '../../claim-language/claims/claim-references.ts';
import { doubleBracketPattern } from '../../claim-language/claims/double-brackets.ts';
import { SectionTag } from '../../claim-language/section-tag.ts';
import { makeClaimNumberTag, OoxmlClaimTags } from './claim-tags.ts';
import type { ClaimDecorationOptions, DecoratedDocx } from './decorated-docx.ts';
import { markRunDeleted, runIsDeleted } from '../annotations/deleted-runs.ts';
import type { DocxAnnotation } from '../annotations/docx-annotations.ts';
import { ooxmlEl, setSectionContent } from '../ooxml-functions.ts';
import { cutRuns, cutRunsAt } from '../run-texts.ts';
import { paragraphInlineItems } from '../run-walker.ts';
import { deepSplit } from '../word-markup.ts';

interface FoundClaim {
  readonly label: string;
  readonly paragraphs: Element[];
}

/** Without a heading "CLAIMS" this tells claims from the numbered clauses of a contract. */
const claimWording = /\bclaims?\s+\d|\bcompris(?:es|ing)\b|\((?:original|new|amended|previously|currently|cancel|withdrawn)/i;

export function decorateClaims(document: DecoratedDocx, options: ClaimDecorationOptions = {}): void {
  const { ignoreAutoNumber = false, treatDeletionsAsEmpty = true } = options;
  /** Those that we wrote tell by their styles, and need no heading. */
  const isOwn = (paragraph: Element) => document.stylex.computeParagraphStyle(paragraph).styleId?.match(/^Kelvo\w*Claim/) != null;
  const belowHeading = document.getContentParagraphsBySection([SectionTag.claimsSection]);
  const ofClaims = belowHeading.length ? belowHeading : between(document.getVisibleParagraphs(), isOwn);
  const paragraphs = ofClaims.length ? ofClaims : document.getVisibleParagraphs();
  if (!ofClaims.length && !paragraphs.some((paragraph) => claimWording.test(paragraph.textContent))) return;
  for (const paragraph of paragraphs) markDoubleBracketDeletions(document, paragraph);

  const getText = (paragraph: Element) => document.getNonDeletedText(paragraph, { ignoreAutoNumber, treatDeletionsAsEmpty });
  const claims: FoundClaim[] = [];
  decorateClaimParagraphs(
    paragraphs.filter((paragraph) => !document.isEmpty(paragraph, { treatDeletionsAsEmpty })),
    {
      getText,
      isEmpty: () => false,
      shouldContinueDecorating: (paragraph) => paragraph.closest('*|tc') !== null || isOwn(paragraph),
      isInTableOf: (paragraph, first) => !!paragraph.closest('*|tc') && !first.closest('*|tc'),
    },
    (paragraph, claim) => {
      // "claim [[2]]1" refers to claim 1, whatever else deletions count for
      const searched = document
        .getNonDeletedText(paragraph, { ignoreAutoNumber })
        .replace(claim.label, '')
        .replace(claim.status ?? '', '');
      if (claim.elementIndex === 0) claims.push({ label: claim.label, paragraphs: [] });
      claims.at(-1)!.paragraphs.push(paragraph);
      const body = claim.elementIndex === 0 ? markFirstParagraph(document, paragraph, claim, options) : markItems(document, paragraph);
      if (body) markReference(document, body, findClaimReference(searched).claimReference);
      setSectionContent(document, paragraph, SectionTag.claimsSection);
    },
  );

  if (options.keepDeletedClaims && claims.length)
    for (const paragraph of paragraphs.slice(paragraphs.indexOf(claims[0]!.paragraphs[0]!))) {
      const label = cutDeletedLabel(document, paragraph);
      if (!label) continue;
      markFirstParagraph(document, paragraph, { label, status: undefined, elementIndex: 0 });
      setSectionContent(document, paragraph, SectionTag.claimsSection);
      claims.push({ label, paragraphs: [paragraph] });
    }
  const beginnings = new Set(claims.map(({ paragraphs: [first] }) => first));
  for (const claim of claims) {
    const rest = paragraphs.slice(paragraphs.indexOf(claim.paragraphs.at(-1)!) + 1);
    const end = rest.findIndex((paragraph) => beginnings.has(paragraph) || !isDeletedClause(document, paragraph));
    closeClaim(document, { ...claim, paragraphs: [...claim.paragraphs, ...rest.slice(0, end < 0 ? undefined : end)] });
  }
  if (!claims.length && !ignoreAutoNumber) decorateClaims(document, { ...options, ignoreAutoNumber: true });
}

/** At the end of a claim, too, it is still there until the change is accepted. */
function isDeletedClause(document: DecoratedDocx, paragraph: Element): boolean {
  const text = document.getNonDeletedText(paragraph, { treatDeletionsAsEmpty: false }).trim();
  return document.isEmpty(paragraph) && !!text && !/^(?:claim )?\d/i.test(text);
}

/** Takes out the "3. " of a claim that was deleted as a whole: the application writes it itself. */
function cutDeletedLabel(document: DecoratedDocx, paragraph: Element): string | undefined {
  if (!document.isEmpty(paragraph)) return undefined;
  const read = (ignoreAutoNumber: boolean) => document.getNonDeletedText(paragraph, { ignoreAutoNumber, treatDeletionsAsEmpty: false });
  const label = deletedLabel.exec(read(false))?.[0];
  if (label && read(true).startsWith(label)) cutDeletedText([paragraph], label.length);
  return label;
}

const deletedLabel = /^\s*(?:claim\s+)?\d+\s*[.):]\s*(?=\S)/i;

function cutDeletedText(elements: readonly Element[], length: number): void {
  for (const text of elements.flatMap((element) => [...element.querySelectorAll('*|delText')])) {
    const { textContent: whole } = text;
    text.textContent = whole.slice(length);
    length = Math.max(0, length - whole.length);
  }
}

/** From the first that is wanted to the last. */
const between = (elements: readonly Element[], isWanted: (element: Element) => boolean): Element[] =>
  elements.slice(elements.findIndex(isWanted), elements.findLastIndex(isWanted) + 1);

/** Label, status and body. Each has a control, also when the document holds no text for it. */
function markFirstParagraph(
  document: DecoratedDocx,
  paragraph: Element,
  { label, status }: ClaimDecoration,
  { keepDeletedClaims = false }: ClaimDecorationOptions = {},
): DocxAnnotation | undefined {
  const { annotator, docx } = document;
  const isKept = (run: Element) => !runIsDeleted(docx, run);
  const findRuns = (text: string): Element[] => {
    const runs = document.ensureRunBoundsForText(paragraph, text, isKept);
    return runs.length ? runs : document.ensureRunBoundsForText(paragraph, text.trim(), isKept);
  };

  const isTyped = document.getNonDeletedText(paragraph, { ignoreAutoNumber: true }).trim().startsWith(label.trim());
  const labelRuns = isTyped ? findRuns(label) : [];
  // the first word may be deleted: it is not the label's, nor is the blank behind it
  const runs = document.getVisibleRuns(paragraph);
  const isBehindDeletion = (run: Element) => !isKept(runs[runs.indexOf(run) - 1] ?? run);
  while (labelRuns[1] && !docx.getTextOfRuns(labelRuns.slice(-1)).trim() && isBehindDeletion(labelRuns.at(-1)!)) labelRuns.pop();
  if (labelRuns.length) {
    const control = wrapRuns(document, paragraph, labelRuns, OoxmlClaimTags.label).annotation;
    if (keepDeletedClaims && !status) control.after(...takeOldText(control));
  } else {
    const control = annotator.makeAnnotation(OoxmlClaimTags.label, { placeholder: label.trim() }).annotation;
    const [firstRun] = docx.getRuns(paragraph);
    if (firstRun) topOf(paragraph, firstRun).before(control);
    else paragraph.append(control);
  }

  const statusRuns = status ? findRuns(status) : [];
  let body = runsAfter(document, paragraph, (statusRuns.length ? statusRuns : labelRuns).at(-1));
  if (statusRuns.length) wrapRuns(document, paragraph, statusRuns, OoxmlClaimTags.status);
  else {
    const run = ooxmlEl('r');
    if (body[0]) deepSplit(paragraph, body[0]).before(run);
    else paragraph.append(run);
    annotator.newAnnotationForElement(run, OoxmlClaimTags.status);
  }

  if (!body.length) {
    body = [ooxmlEl('r')];
    paragraph.append(body[0]!);
  }
  const marks = /^[-;:.\s]+/.exec(docx.getTextOfRuns(body.slice(0, 1)))?.[0];
  if (marks && isKept(body[0]!) && !docx.stylex.inspectRunStyle(body[0]).getAttr('inserted')) {
    const rest = docx.splitWr(marks.length, body.slice(0, 1));
    body = [...(rest ? [rest] : []), ...body.slice(1)];
  }
  return body.length ? wrapRuns(document, paragraph, body, OoxmlClaimTags.body) : undefined;
}

/** Who writes a claim anew, with its number, leaves the old text before the new number. It belongs to the claim. */
function takeOldText(label: Element): Element[] {
  const old: Element[] = [];
  for (let before = label.previousElementSibling; before?.localName === 'del'; before = before.previousElementSibling) old.unshift(before);
  const text = old.map(({ textContent }) => textContent).join('');
  cutDeletedText(old, deletedLabel.exec(text)?.[0].length ?? 0);
  return old;
}

function markItems(document: DecoratedDocx, paragraph: Element): DocxAnnotation | undefined {
  const items = paragraphInlineItems(paragraph);
  return items.length ? wrapRuns(document, paragraph, items, OoxmlClaimTags.body) : undefined;
}

function markReference(document: DecoratedDocx, body: DocxAnnotation, reference: string): void {
  const { docx } = document;
  const content = body.content!;
  const getKept = () => docx.getVisibleRuns(content).filter((run) => !runIsDeleted(docx, run));
  const text = docx.getTextOfRuns(getKept());
  let start = reference ? text.indexOf(reference) : -1;
  while (start >= 0 && /\d/.test(text[start + reference.length] ?? '')) start = text.indexOf(reference, start + 1); // "claim 12"
  if (start < 0) return;
  const [upToEnd, after] = cutRuns(docx, getKept(), start + reference.length);
  const [first] = cutRuns(docx, upToEnd, start)[1];
  const runs = docx.getVisibleRuns(content); // with the deleted ones in between
  if (first)
    wrapRuns(document, content, runs.slice(runs.indexOf(first), after[0] ? runs.indexOf(after[0]) : undefined), OoxmlClaimTags.ref);
}

/** One control around all paragraphs of the claim, with a tag for each number of its label. */
function closeClaim(document: DecoratedDocx, { label, paragraphs }: FoundClaim): void {
  const number = /\d+/.exec(label)?.[0];
  if (number === undefined) return;
  const first = paragraphs[0]!;
  const last = paragraphs.at(-1)!;
  let container = first.parentElement!;
  while (!container.contains(last)) container = container.parentElement!;
  const control = document.annotator.annotateElements(topOf(container, first), topOf(container, last), OoxmlClaimTags.claim)!;
  const end = Number(claimRangePattern.exec(label)?.[2] ?? number);
  for (const covered of numbersBetween(Number(number), end)) control.appendTag(makeClaimNumberTag(covered));
}

/** Tracked changes and other elements around the first and the last run are split where the control begins and ends. */
function wrapRuns(document: DecoratedDocx, container: Element, runs: readonly Element[], tag: string): DocxAnnotation {
  const first = runs[0]!;
  const last = runs.at(-1)!;
  deepSplit(container, last, { after: true });
  deepSplit(container, first);
  return document.annotator.annotateElements(topOf(container, first), topOf(container, last), tag)!;
}

function topOf(container: Element, element: Element): Element {
  let top = element;
  while (top.parentElement && top.parentElement !== container) top = top.parentElement;
  return top;
}

function runsAfter(document: DecoratedDocx, paragraph: Element, last: Element | undefined): Element[] {
  const runs = document.getVisibleRuns(paragraph);
  return last ? runs.slice(runs.indexOf(last) + 1) : runs;
}

/** "a widget [[foo]], and" then reads "a widget, and". */
export function markDoubleBracketDeletions(document: DecoratedDocx, paragraph: Element): void {
  const { docx } = document;
  let runs = document.getVisibleRuns(paragraph);
  if (paragraph.textContent.includes('[')) {
    const deletions = docx.getTextOfRuns(runs).matchAll(new RegExp(doubleBracketPattern, 'g'));
    const edges = [...deletions].flatMap(({ index, 0: text }) => [index, index + text.length]);
    const pieces = cutRunsAt(docx, runs, edges);
    for (const [index, between] of pieces.entries()) if (index % 2) between.forEach(markRunDeleted);
    runs = pieces.flat();
  }
  let kept: Element | undefined;
  for (const [index, run] of runs.entries()) {
    if (!runIsDeleted(docx, run)) {
      kept = run;
      continue;
    }
    const next = runs[index + 1];
    if (!kept || !next || runIsDeleted(docx, next) || /^[^,.;:]/.test(docx.getTextOfRuns([next]))) continue;
    const text = docx.getTextOfRuns([kept]);
    const blanks = text.length - text.trimEnd().length;
    if (blanks) markRunDeleted(docx.splitWr(text.length - blanks, [kept])!);
  }
}
