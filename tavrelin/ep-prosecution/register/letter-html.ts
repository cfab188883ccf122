/** A European office action with its marks: objections, cited documents, Articles and Rules, claims, section numbers. */
import { findLabeledRanges } from '../../claim-language/number-ranges.ts';
import { formatList } from '../../claim-language/format-list.ts';
import { textAt } from '../../common/text/element-text.ts';
import { classifyEpIssueStatement, epIssueEndSpan, epIssueStartSpan } from '../../document-services/prosecution/ep-statement.ts';
import { findEpIssueCategory } from '../../document-services/prosecution/ep-issue-categories.ts';
import {
  citedArtClass,
  issueIdAt,
  officeActionAttributes,
  officeActionClasses,
} from '../../prosecution/office-action/office-action-markers.ts';
import { wrapText } from '../../prosecution/office-action/wrap-text.ts';
import { epTextAttributes, markElement, newPage, splitParagraphs, wholeWord, wrapMarks, type TextMark } from './marked-text.ts';
import type { IssueAnalysisData, SearchOpinionData } from './understood-data.ts';

const SECTION_NUMBER_CLASS = 'section-number';

/** Stands in the page, not in the document that keeps its body. */
const STYLES = `
.section-number { margin-right: 1ch; }
p:has(> .section-number) { padding-left: 3ch; text-indent: -3ch; }
.js-pin-cite { background: #eef6ee; }
.ui-issue-statement { background: #fdf3e1; }
.js-cited-art { background: #e9f1fb; }
.citation-short-ref { font-style: italic; }
[${epTextAttributes.authority}], [${epTextAttributes.claimNumbers}] { text-decoration: underline; text-decoration-color: #c5cbd3; }
`;

/** `analyses` belong to the issues of the same places; null where the analysis failed. */
export function letterToHtml(
  text: string,
  { priorArtCitations, issuesRaised }: Pick<SearchOpinionData, 'priorArtCitations' | 'issuesRaised'>,
  analyses: readonly (IssueAnalysisData | null)[],
): string {
  const page = newPage();
  const style = page.createElement('style');
  style.textContent = STYLES;
  page.head.append(style);
  page.body.append(...readSections(text).map(({ number, content }) => paragraphOf(page, number, content)));
  markIssues(page.body, issuesRaised, analyses); // first: a mark that begins with a sentence must be inside
  const references = [...new Set(priorArtCitations.map(({ shortReference }) => shortReference.trim()))].filter(Boolean);
  for (const paragraph of page.body.children) markReferences(paragraph, references);
  return page.documentElement.outerHTML;
}

/** The number of a section stands in the margin, which makes it a line or a paragraph of its own. */
function readSections(text: string): { readonly number?: string; readonly content: string }[] {
  const sections: { number?: string; content: string }[] = [];
  let waiting: string | undefined;
  const paragraphs = splitParagraphs(text.replace(/^---\n[^]*?\n---\n/, ''));
  for (const [index, paragraph] of paragraphs.entries()) {
    const [, number, content] = /^(\d{1,2}(?:\.\d{1,2}){0,4})(?:\n(?=\S)([^]*))?$/.exec(paragraph) ?? [];
    if (number && !content && index < paragraphs.length - 1 && !waiting) {
      waiting = number;
      continue;
    }
    const own = waiting ?? (content && number);
    sections.push({ ...(own && { number: own }), content: waiting ? paragraph : (content ?? paragraph) });
    waiting = undefined;
  }
  return sections;
}

function paragraphOf(page: Document, number: string | undefined, content: string): HTMLElement {
  const paragraph = page.createElement('p');
  if (number) paragraph.append(markElement(page, { class: SECTION_NUMBER_CLASS }, number), ' ');
  let before = '';
  for (const line of content.split('\n')) {
    const isDivided = /\p{L}-$/u.test(before) && /^\p{L}/u.test(line); // "subject-" and "matter"
    // without white space, the last word of a line would be one with the first of the next
    if (before) paragraph.append(isDivided ? '' : '\n', page.createElement('br'));
    paragraph.append(line);
    before = line;
  }
  return paragraph;
}

const KIND = String.raw`(?:[Aa]rt(?:icles?|ikeln?|s?\.)?|Rules?|Regeln?|R\.|[Rr]ègles?)`;
const ITEM = String.raw`\d{1,3}[a-z]?(?:\s?\(\w{1,3}\))*`;
const AND = String.raw`(?:,\s?|\s?[-–]\s?|\s(?:and|or|to|und|oder|et|ou|in (?:combination|conjunction) with)\s)`;
/** "Articles 54(1), (2) and 56 EPC", and never from one authority to the "EPC" of a later sentence. */
const EPC_AUTHORITY = new RegExp(
  String.raw`\b${KIND}\s?${ITEM}(?:${AND}(?:${KIND}\s?)?(?:${ITEM}|\(\w{1,3}\))){0,12}\s(?:EPC|EPÜ|CBE)\b`,
  'g',
);

function markReferences(paragraph: Element, references: readonly string[]): void {
  const page = paragraph.ownerDocument;
  const text = paragraph.textContent;
  const marks: TextMark[] = [];
  const add = (start: number, length: number, wrapper: HTMLElement) => marks.push({ start, end: start + length, wrapper });
  const { authority, claimNumbers } = epTextAttributes;
  for (const { 0: match, index } of text.matchAll(EPC_AUTHORITY)) add(index, match.length, markElement(page, { [authority]: 'EPC' }));
  for (const { index, match, label, list } of findLabeledRanges(text))
    if (/^claim/i.test(label)) add(index, match.length, markElement(page, { [claimNumbers]: formatList(list) }));
  if (references.length)
    for (const { 0: id, index } of text.matchAll(new RegExp(references.map(wholeWord).join('|'), 'gu')))
      add(index, id.length, markElement(page, { class: officeActionClasses.citedArtShort }));
  wrapMarks(paragraph, marks);
  for (const name of paragraph.querySelectorAll('.js-cited-art-short')) {
    const id = name.textContent;
    const attributes = { class: `${officeActionClasses.citedArt} ${citedArtClass(id)}`, [officeActionAttributes.citedArtId]: id };
    const citation = markElement(page, attributes);
    name.replaceWith(citation);
    citation.append(name);
  }
}

/**
 * The sentences were copied by a model, in the order of the text as a rule. Two that are the same are two places. One that is out of order
 * is looked for in what comes before, so that no objection goes without an answer.
 */
function markIssues(body: Element, issues: SearchOpinionData['issuesRaised'], analyses: readonly (IssueAnalysisData | null)[]): void {
  const find = sentenceFinder(body.textContent);
  const found: { readonly start: number; readonly end: number; readonly index: number }[] = [];
  let from = 0;
  for (const [index, { issueStatementSentence }] of issues.entries()) {
    const isFree = ({ start, end }: SentencePlace) => found.every((other) => other.end <= start || other.start >= end);
    const places = find(issueStatementSentence).filter(isFree);
    const place = places.find(({ start }) => start >= from) ?? places[0];
    if (!place) continue;
    found.push({ ...place, index });
    from = place.end;
  }
  for (const { start, end, index } of found.sort((one, other) => other.start - one.start)) {
    const id = issueIdAt(index);
    const analysis = analyses[index];
    const category = categoryOf(analysis, issues[index]!.issueStatementSentence);
    const [startSpan, endSpan] = [epIssueStartSpan(id, category, analysis?.claims, analysis?.subject), epIssueEndSpan(id)];
    markIssue(body, { start, end }, startSpan, endSpan);
  }
}

const categoryOf = (analysis: IssueAnalysisData | null | undefined, sentence: string) =>
  analysis?.legalBases.map(findEpIssueCategory).find((category) => category && category.classification !== 'excluded-subject-matter') ??
  classifyEpIssueStatement(sentence);

/** A statement over several paragraphs has no wrapper. */
function markIssue(body: Element, { start, end }: SentencePlace, startSpan: Element, endSpan: Element): void {
  const first = paragraphAt(body, start);
  const last = paragraphAt(body, end - 1);
  if (first.paragraph === last.paragraph) {
    const wrapper = markElement(body.ownerDocument, { class: officeActionClasses.issueStatement });
    wrapText(first.paragraph, { start: start - first.at, end: end - first.at }, wrapper);
    wrapper.before(startSpan);
    wrapper.after(endSpan);
  } else {
    textAt(last.paragraph, end - last.at, 0)!.range.insertNode(endSpan);
    textAt(first.paragraph, start - first.at, 0)!.range.insertNode(startSpan);
  }
}

/** `at`: where the paragraph begins in the text of the body. */
function paragraphAt(body: Element, offset: number): { readonly paragraph: Element; readonly at: number } {
  let at = 0;
  let paragraph = body.firstElementChild!;
  while (at + paragraph.textContent.length <= offset) {
    at += paragraph.textContent.length;
    paragraph = paragraph.nextElementSibling!;
  }
  return { paragraph, at };
}

export interface SentencePlace {
  readonly start: number;
  readonly end: number;
}

/**
 * Finds all places of a sentence. Only letters and digits count: the text has "subject-" and "matter" on two lines, and other quotes and
 * dashes than the copy.
 */
export function sentenceFinder(text: string): (sentence: string) => SentencePlace[] {
  const places: number[] = [];
  let squeezed = '';
  for (const { 0: letters, index } of text.matchAll(/[\p{L}\p{N}]+/gu)) {
    squeezed += letters;
    for (let at = 0; at < letters.length; at++) places.push(index + at);
  }
  return (sentence) => {
    const wanted = sentence.replace(/[^\p{L}\p{N}]+/gu, '');
    const found: SentencePlace[] = [];
    for (let at = wanted ? squeezed.indexOf(wanted) : -1; at >= 0; at = squeezed.indexOf(wanted, at + wanted.length)) {
      const end = places[at + wanted.length - 1]! + 1;
      found.push({ start: places[at]!, end: end + /^[)\]"”'.:;]*/.exec(text.slice(end, end + 10))![0].length });
    }
    return found;
  };
}
