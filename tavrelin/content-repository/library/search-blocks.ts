/** The pieces of text that the library's search finds: a paragraph, a term, a part, and what names a document. */
import { SectionHeadingIdentifier, SectionTag } from '../../claim-language/section-tag.ts';
import { htmlToPlainText } from '../../common/text/html-text.ts';
import shellBridge from '../../common/shell-bridge.ts';
import {
  getBriefDescFieldId,
  getDetailedDescFieldId,
  getFieldId,
  getPartFieldId,
  getTermFieldId,
  type FieldId,
} from '../../document-services/base/field-ids.ts';
import type { RepositoryContents } from './stored-contents.ts';

export interface SearchLocator {
  /** Of the stored document. */
  readonly filePath: string;
  readonly fieldId: FieldId;
  /** Among all top-level elements of the field. */
  readonly blockIndex: number;
}

export interface SearchBlock {
  readonly locator: SearchLocator;
  readonly textContent: string;
  /** The heading under which hits are shown; also the key of a filter. */
  readonly metaSection: string;
  /** Before the hit: "Title: ", "3." */
  readonly displayPrefix: string;
  /** Order in the file; below 0 for its name, title and docket number. */
  readonly displaySortKey: number;
}

export interface SearchResult extends SearchBlock {
  /** Safe HTML of the text around the hits. */
  readonly highlighted: string;
  readonly occurrenceCount: number;
}

export const searchSections = {
  meta: 'Meta',
  briefDescription: 'Brief Description',
  detailedDescription: 'Detailed Description',
  claims: 'Claims',
  terms: 'Terms/Definitions',
  parts: 'Parts',
} as const;

const sectionLabels: Partial<Record<SectionTag, string>> = {
  [SectionTag.crossReferenceSection]: 'Cross Reference',
  [SectionTag.sequenceListingSection]: 'Sequence Listing',
  [SectionTag.fieldSection]: 'Field',
  [SectionTag.backgroundSection]: 'Background',
  [SectionTag.briefSummarySection]: 'Brief Summary',
  [SectionTag.briefDescriptionSection]: 'Brief Description',
  [SectionTag.detailedDescriptionSection]: 'Detailed Description',
  [SectionTag.claimsSection]: 'Claims',
  [SectionTag.abstractSection]: 'Abstract',
};

interface Text {
  readonly fieldId: FieldId;
  readonly text: string;
  readonly section: string;
  readonly blockIndex?: number;
  readonly prefix?: string;
}

/** Text by text, so that the page can get its turn between two. */
export function* cutSearchBlocks(filePath: string, contents: RepositoryContents): Generator<SearchBlock> {
  let displaySortKey = -3; // the texts of the document itself begin with 0
  for (const { fieldId, text, section, blockIndex = 0, prefix = '' } of textsOf(filePath, contents)) {
    const locator = { filePath, fieldId, blockIndex };
    yield { locator, textContent: text, metaSection: section, displayPrefix: prefix, displaySortKey: displaySortKey++ };
  }
}

function* textsOf(filePath: string, { caseData, spec, figuresList, claims, termsList, partsList }: RepositoryContents): Generator<Text> {
  const { basename, extname } = shellBridge.system.path;
  const section = searchSections.meta;
  yield { section, fieldId: 'meta:filePath', text: basename(filePath, extname(filePath)), prefix: 'Filename: ' };
  yield { section, fieldId: 'meta:title', text: htmlToPlainText(caseData.title), prefix: 'Title: ' };
  yield { section, fieldId: 'meta:docket', text: caseData.docketNumber, prefix: 'Docket: ' };

  for (const section of spec) yield* paragraphsOf(getFieldId(section), section.html);
  const { figures } = figuresList;
  for (const figure of figures) yield* paragraphsOf(getBriefDescFieldId(figure), figure.briefDescription, searchSections.briefDescription);
  for (const figure of figures)
    yield* paragraphsOf(getDetailedDescFieldId(figure), figure.detailedDescription, searchSections.detailedDescription);
  for (const [index, claim] of claims.claims.entries())
    yield* paragraphsOf(getFieldId(claim), claim.html, searchSections.claims, `${index + 1}.`);

  for (const term of termsList.terms) {
    const text = [term.html, term.definition].map(htmlToPlainText).filter(Boolean).join(' — ');
    if (hasWord(text)) yield { fieldId: getTermFieldId(term), text, section: searchSections.terms, prefix: 'Term: ' };
  }
  for (const part of partsList.parts) {
    const text = `${htmlToPlainText(part.name)} ${part.fullNumber}`;
    yield { fieldId: getPartFieldId(part), text, section: searchSections.parts, prefix: 'Part: ' };
  }
}

/** Without a label, the section's own heading gives it. Headings are no hits of their own. */
function* paragraphsOf(fieldId: FieldId, html: string, label?: string, prefix?: string): Generator<Text> {
  const elements = [...new DOMParser().parseFromString(html, 'text/html').body.children];
  const section = label ?? sectionLabel(elements);
  for (const [blockIndex, element] of elements.entries()) {
    const text = element.textContent.replaceAll('\u00a0', ' ');
    if (hasWord(text) && !/^H[1-3]$/.test(element.tagName)) yield { fieldId, text, section, blockIndex, ...(prefix && { prefix }) };
  }
}

const hasWord = (text: string): boolean => /[\p{L}\p{N}_]/u.test(text);

function sectionLabel(elements: readonly Element[]): string {
  const identifier = new SectionHeadingIdentifier();
  let unknown: string | undefined;
  for (const { textContent } of elements) {
    const text = textContent.trim();
    const tag = identifier.identifyHeading(text);
    const label = tag && sectionLabels[tag];
    if (label) return label;
    if (tag) unknown ??= text;
  }
  return unknown ?? 'Spec';
}
