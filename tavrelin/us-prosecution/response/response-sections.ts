/** Passages of the template become sections that the user edits. A section remembers its bookmark: there its text goes back to. */
import type { USIssue } from '../../document-services/prosecution/office-action-issue.ts';
import { fixedLayout } from '../../document-services/spec/fixed-layout.ts';
import type { SectionTemplate } from '../../document-services/spec/spec-service.ts';
import { Docx } from '../../docx-library/docx.ts';
import { findAllBookmarks, type Bookmark } from '../../docx-library/templates/word-bookmarks.ts';
import type { Package } from '../package/package.ts';
import { collateBasicFields } from './collate-template-data.ts';
import { fillIssueGroup, getIssueGroups } from './fill-issues.ts';
import { fillBasicFields } from './fill-template.ts';
import { CLAIMS_PREFACE_BOOKMARK, openPassages, parseBookmarkName, sectionIssueGroup } from './template-bookmarks.ts';
import type { BasicFields } from './template-data.ts';
import { markClaimFields, readClaimFields, tagClaimFields } from './live-claim-fields.ts';
import { blocksToHtml } from './word-paragraphs.ts';

export interface TextResponseSection {
  readonly title: string;
  readonly html: string;
  readonly pageBreakBefore?: boolean;
  /** Where the text goes back to. */
  readonly bookmarkName?: string;
}

type ClaimsSection = Extract<SectionTemplate, { readonly proxyType: string }>;
/** The claims are a section template of the document. */
export type ResponseSection = ClaimsSection | TextResponseSection;

/** Option of the section that remembers its bookmark. */
export const SOURCE_BOOKMARK_OPTION = 'sourceBookmarkName';

const titles: Readonly<Record<string, string>> = {
  specification: 'Specification amendments',
  claims_preface: 'Claims amendments',
  abstract: 'Abstract amendments',
  drawings: 'Drawings amendments',
  examiner_interview: 'Examiner interview',
  remarks_intro: 'Remarks',
};

/** `key` is the bookmark's name without its prefix. */
export function flexSectionTitle(key: string): string {
  if (Object.hasOwn(titles, key)) return titles[key]!;
  const words = key.replaceAll('_', ' ');
  return words.charAt(0).toUpperCase() + words.slice(1) || 'Section';
}

const claimsSection = fixedLayout.find((section) => 'proxyType' in section && section.proxyType === 'claims') as ClaimsSection;

/** Every passage of the template that the user is to edit, in the order of the template. */
export async function generateResponseSections(
  template: Uint8Array,
  fields: BasicFields,
  issues: readonly USIssue[],
): Promise<ResponseSection[]> {
  const docx = await Docx.fromZipBuffer(template);
  const { document: part } = docx.documents;
  openPassages(part);
  const groups = getIssueGroups(part);
  for (const group of groups) if (group !== sectionIssueGroup) fillIssueGroup(part, group, issues);
  const ofIssues = groups.includes(sectionIssueGroup) ? generateIssueStatementSections(docx, issues, fields) : undefined;
  return findAllBookmarks(part).flatMap((bookmark): readonly ResponseSection[] => {
    const bookmarkName = bookmark.getName();
    const name = parseBookmarkName(bookmarkName);
    if (name.kind === 'claims') return [claimsSection];
    if (name.kind === 'issueSection') return ofIssues?.get(bookmarkName) ?? [];
    if (name.kind !== 'flexSection') return [];
    const blocks = bookmark.cloneContents();
    fillPassage(part, blocks, fields);
    return [
      { title: flexSectionTitle(name.key), html: passageToHtml(docx, blocks, fields), pageBreakBefore: beginsPage(bookmark), bookmarkName },
    ];
  });
}

function fillPassage(part: Document, blocks: readonly Element[], fields: BasicFields): void {
  markClaimFields(part, blocks, fields);
  fillBasicFields(part, blocks, fields, { replaceFields: true });
}
const passageToHtml = (docx: Docx, blocks: readonly Element[], fields: BasicFields): string =>
  tagClaimFields(blocksToHtml(docx, blocks), fields);

const hasPageBreak = (run: Element | undefined): boolean =>
  Array.from(run?.querySelectorAll('*|br') ?? []).some((lineBreak) => lineBreak.getAttribute('w:type') === 'page');

/** Whether a page break stands right before it, or its first paragraph asks for a new page. */
function beginsPage(bookmark: Bookmark): boolean {
  const { startNode } = bookmark;
  const isInside = startNode.parentElement?.localName === 'p';
  const runBefore = isInside && siblingsBefore(startNode).find(({ localName }) => localName === 'r');
  if (runBefore) return hasPageBreak(runBefore);
  const [before] = siblingsBefore(isInside ? startNode.parentElement! : startNode).filter(
    ({ localName }) => !localName.startsWith('bookmark'),
  );
  const first = bookmark._getContentNodes()[0]?.pNode;
  return hasPageBreak([...(before?.querySelectorAll('*|r') ?? [])].at(-1)) || !!first?.querySelector(':scope > *|pPr > *|pageBreakBefore');
}

/** The nearest first. */
function siblingsBefore(element: Element): Element[] {
  const siblings: Element[] = [];
  for (let at = element.previousElementSibling; at; at = at.previousElementSibling) siblings.push(at);
  return siblings;
}

/** By the name of the bookmark: introduction, one section for each issue, conclusion. */
export function generateIssueStatementSections(
  docx: Docx,
  issues: readonly USIssue[],
  fields: BasicFields,
): Map<string, TextResponseSection[]> {
  const { document: part } = docx.documents;
  const groups = fillIssueGroup(part, sectionIssueGroup, issues, { requireUnknownBookmark: true });
  return new Map(
    groups.map(({ sectionBookmark, issueData }) => {
      const sections = issueData.map(({ issue, nodes }): TextResponseSection => {
        const title = `${issue.displayCategory} - ${issue.formatClaims() || 'issue'}`;
        fillPassage(part, nodes, fields);
        return { title, html: passageToHtml(docx, nodes, fields) };
      });
      const own = new Set(issueData.flatMap(({ nodes }) => nodes));
      const paragraphs = sectionBookmark._getContentNodes().map(({ pNode }) => pNode);
      const start = paragraphs.findIndex((paragraph) => own.has(paragraph));
      const others = paragraphs.filter((paragraph) => !own.has(paragraph));
      fillPassage(part, others, fields);
      const [introduction, conclusion] = [others.slice(0, start), others.slice(start)];
      const title = readClaimFields(introduction[0]?.textContent ?? '', fields).trim();
      const last = sections.at(-1)!;
      if (conclusion.some(({ textContent }) => textContent.trim()))
        sections.push({ title: title && `${title} - Conclusion`, html: passageToHtml(docx, conclusion, fields) });
      else sections[sections.length - 1] = { ...last, html: last.html + passageToHtml(docx, conclusion, fields) };
      if (introduction.length) sections.unshift({ title, html: passageToHtml(docx, introduction, fields) });
      return [sectionBookmark.name, sections];
    }),
  );
}

/** Replaces the document's sections. A response that only amends claims has no others. */
export async function loadResponseSections(
  responsePackage: Pick<Package, 'services' | 'issues' | 'templateFile' | 'isClaimsOnly'>,
): Promise<void> {
  const { services, issues, templateFile, isClaimsOnly } = responsePackage;
  if (!templateFile) throw new Error('Cannot load response sections without template file');
  const sections = await generateResponseSections(templateFile.arrayBuffer, collateBasicFields(responsePackage), issues);
  const { spec } = services;
  for (const section of spec.dynamicSections) spec.deleteSection(section);
  for (const section of sections) {
    if ('proxyType' in section) await spec.addSectionFromTemplate(section);
    else if (!isClaimsOnly || section.bookmarkName === CLAIMS_PREFACE_BOOKMARK) {
      const { title, html: content, pageBreakBefore = false, bookmarkName } = section;
      const options = bookmarkName ? { pageBreakBefore, [SOURCE_BOOKMARK_OPTION]: bookmarkName } : {};
      await spec.addSectionFromTemplate({ title, options, featureConfigName: 'unnumbered', content });
    }
  }
}
