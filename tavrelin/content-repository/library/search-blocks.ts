/** The pieces of text that the library's search finds: a paragraph, a term, a part, and what names a document. */
import { SectionHeadingIdentifier, SectionTag } from '../../claim-language/section-tag.ts';
import { pause } from '../../common/in-steps.ts';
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
import { WordLister, type WordList } from './word-index.ts';

export interface SearchLocator {
  /** Where the stored document is. */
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

/** A text that stands in the HTML of its field as it is: from where to where. It takes no memory of its own then. */
type Place = readonly [start: number, end: number];
type CutText = Omit<Text, 'text'> & { readonly text: string | Place };

/** The texts of a document with their words, as they are kept in the cache. */
export interface SearchTexts {
  readonly texts: readonly CutText[];
  readonly list: WordList;
}

export async function cutSearchTexts(contents: RepositoryContents): Promise<SearchTexts> {
  const htmlOf = htmlByField(contents);
  const lister = new WordLister();
  const texts: CutText[] = [];
  let end = 0;
  for (const { text, ...rest } of textsOf(contents)) {
    if (texts.at(-1)?.fieldId !== rest.fieldId) end = 0;
    const start = htmlOf.get(rest.fieldId)?.indexOf(text, end) ?? -1;
    if (start >= 0) end = start + text.length;
    texts.push({ ...rest, text: start < 0 ? text : [start, end] });
    lister.add(text);
    await pause();
  }
  return { texts, list: lister.finish() };
}

export function toSearchBlocks(filePath: string, contents: RepositoryContents, texts: readonly CutText[]): SearchBlock[] {
  const htmlOf = htmlByField(contents);
  return texts.map(({ fieldId, text, section, blockIndex = 0, prefix = '' }, displaySortKey) => ({
    locator: { filePath, fieldId, blockIndex },
    textContent: typeof text === 'string' ? text : htmlOf.get(fieldId)!.slice(...text),
    metaSection: section,
    displayPrefix: prefix,
    displaySortKey,
  }));
}

const htmlByField = ({ spec, claims }: RepositoryContents): ReadonlyMap<FieldId, string> =>
  new Map([...spec, ...claims.claims].map((field) => [getFieldId(field), field.html]));

/** What names a document. It stands before its texts. */
export function metaBlocks(filePath: string, { caseData }: RepositoryContents): SearchBlock[] {
  const { basename, extname } = shellBridge.system.path;
  const names = [
    ['meta:filePath', 'Filename: ', basename(filePath, extname(filePath))],
    ['meta:title', 'Title: ', htmlToPlainText(caseData.title)],
    ['meta:docket', 'Docket: ', caseData.docketNumber],
  ] as const;
  return names.map(([fieldId, displayPrefix, textContent], index) => ({
    locator: { filePath, fieldId, blockIndex: 0 },
    textContent,
    metaSection: searchSections.meta,
    displayPrefix,
    displaySortKey: index - names.length,
  }));
}

function* textsOf({ spec, figuresList, claims, termsList, partsList }: RepositoryContents): Generator<Text> {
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
