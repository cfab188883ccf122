/**
 * Puts the response that the user wrote into the place of the template's passages. Letterhead and signature block stay, and so does
 * everything else before the first and behind the last passage. Whatever the text refers to comes along under free names.
 */
import type { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import type { SpecSection } from '../../document-services/spec/spec-section.ts';
import { wordNamespace } from '../../docx-library/dom/namespaces.ts';
import { emptyParts, locateParts, type PartData } from '../../docx-library/package/package-parts.ts';
import { findAllBookmarks, type Bookmark } from '../../docx-library/templates/word-bookmarks.ts';
import type { SectionIndex } from '../../export/serialize-docx.ts';
import { takeBookmarkId } from './bookmark-ids.ts';
import { mergeNumbering, mergeStyles, renameStyles, renumberLists, setWordAttribute } from './merge-styles.ts';
import { SOURCE_BOOKMARK_OPTION } from './response-sections.ts';
import { endSection, findSectionBreaks } from './section-breaks.ts';
import { CLAIMS_BOOKMARK, CLAIMS_PREFACE_BOOKMARK, openPassages, parseBookmarkName, sectionIssueGroup } from './template-bookmarks.ts';
import { moveLinks, renewDrawingIds } from './move-links.ts';
import { WordAdditions } from './word-additions.ts';
import { getXml, putXml } from './word-archive.ts';

/** Changes the template. `sectionIndex` tells which elements of the exported body each section of the document became. */
export async function mergeResponseIntoTemplate(
  exported: ZipArchive,
  template: ZipArchive,
  sectionIndex: SectionIndex,
  isClaimsOnly: boolean,
): Promise<void> {
  const [from, to] = [await locateParts(exported), await locateParts(template)];
  const read = async (kind: keyof PartData, fallback?: string) =>
    [await getXml(exported, from[kind].path, fallback), await getXml(template, to[kind].path, fallback)] as const;

  const [lists, ownLists] = await read('numbering.xml', emptyParts.numbering);
  const [styles, ownStyles] = await read('styles.xml');
  const [text, ownText] = await read('document.xml');
  const [settings, ownSettings] = await read('settings.xml');

  openPassages(ownText);
  const passages = findAllBookmarks(ownText).filter(isReplaced);
  const newLists = mergeNumbering(lists, ownLists);
  const newStyles = mergeStyles(styles, ownStyles, newLists, findBodyStyle(passages));
  const sections = takeSections(text, ownText, sectionIndex, isClaimsOnly);
  const elements = sections.flatMap((section) => section.elements);
  for (const element of elements) {
    renumberLists(element, newLists);
    renameStyles(element, newStyles);
  }
  const additions = await WordAdditions.open(template);
  await moveLinks(elements, { archive: exported, parts: from }, additions);
  renewDrawingIds(elements, ownText);
  const { path, contentType = '', relationshipType = '' } = to['numbering.xml'];
  if (!template.file(path)) additions.addPart(path, contentType, relationshipType);
  additions.write();

  useTemplateBanners(elements, ownText);
  insertSections(ownText, passages, sections, isClaimsOnly);
  raiseCompatibility(settings, ownSettings);
  putXml(template, path, ownLists);
  putXml(template, to['styles.xml'].path, ownStyles);
  putXml(template, to['document.xml'].path, ownText);
  putXml(template, to['settings.xml'].path, ownSettings);
}

/** The style of most text in the passages that are to be replaced; nothing for the template's default. */
function findBodyStyle(passages: readonly Bookmark[]): string | undefined {
  const texts = passages.filter((bookmark) => bookmark.getName() !== CLAIMS_BOOKMARK);
  const paragraphs = texts.flatMap((bookmark) => bookmark._getContentNodes()).filter(({ pNode }) => pNode.localName === 'p');
  const lengths = new Map<string | undefined, number>([[undefined, 0]]);
  for (const { pNode } of paragraphs) {
    const style = pNode.querySelector(':scope > *|pPr > *|pStyle')?.getAttribute('w:val') ?? undefined;
    lengths.set(style, (lengths.get(style) ?? 0) + pNode.textContent.length);
  }
  return [...lengths].reduce((longest, next) => (next[1] > longest[1] ? next : longest))[0];
}

interface MovedSection {
  /** The passage of the template that it was made from. */
  readonly bookmark: string | undefined;
  readonly elements: readonly Element[];
}

/** What is to come, in the order of the document. */
function takeSections(text: Document, ownText: Document, sectionIndex: SectionIndex, isClaimsOnly: boolean): MovedSection[] {
  const body = [...text.documentElement.firstElementChild!.children].filter(({ localName }) => localName !== 'sectPr');
  return [...sectionIndex].flatMap(([section, { start, end }]) => {
    const bookmark = bookmarkOf(section);
    if (isClaimsOnly && bookmark !== undefined && bookmark !== CLAIMS_PREFACE_BOOKMARK) return [];
    const elements = body.slice(start, end).map((element) => ownText.importNode(element, true) as Element);
    renewBookmarks(elements, ownText);
    if (bookmark && elements[0]) setBookmark(elements[0], bookmark);
    return { bookmark: section.proxyType ? CLAIMS_BOOKMARK : bookmark, elements };
  });
}

function bookmarkOf({ proxyType, options }: SpecSection): string | undefined {
  const name = options[SOURCE_BOOKMARK_OPTION];
  return proxyType || typeof name !== 'string' ? undefined : name;
}

function renewBookmarks(elements: readonly Element[], part: Document): void {
  const ids = new Map<string | null, string>();
  for (const mark of elements.flatMap((element) => [...element.querySelectorAll('*|bookmarkStart, *|bookmarkEnd')])) {
    const old = mark.getAttribute('w:id');
    if (!ids.has(old)) ids.set(old, takeBookmarkId(part));
    setWordAttribute(mark, 'id', ids.get(old)!);
  }
}

/** The template's fields, such as page references, find their passage by it. */
function setBookmark(element: Element, name: string): void {
  const part = element.ownerDocument;
  const [start, end] = ['bookmarkStart', 'bookmarkEnd'].map((tagName) => part.createElementNS(wordNamespace, `w:${tagName}`));
  const id = takeBookmarkId(part);
  setWordAttribute(start!, 'id', id);
  setWordAttribute(start!, 'name', name);
  setWordAttribute(end!, 'id', id);
  let before = element.querySelector('*|r');
  while (before && before.parentElement !== element) before = before.parentElement;
  element.insertBefore(start!, before);
  element.append(end!);
}

/** Pages in landscape or columns are sections of their own, and what stands before them belongs to the first. */
function useTemplateBanners(sections: readonly Element[], ownText: Document): void {
  const own = ownText.querySelector('*|sectPr');
  const banners = [...(own?.children ?? [])].filter(isBanner);
  for (const [index, properties] of sections.flatMap((element) => [...element.querySelectorAll('*|sectPr')]).entries()) {
    for (const banner of [...properties.children].filter(isBanner)) banner.remove();
    properties.prepend(...banners.map((banner) => banner.cloneNode(true)));
    const firstPage = index ? null : own?.querySelector(':scope > *|titlePg');
    if (firstPage && !properties.querySelector(':scope > *|titlePg')) properties.append(firstPage.cloneNode(true));
  }
}
const isBanner = ({ localName }: Element): boolean => localName === 'headerReference' || localName === 'footerReference';

function isReplaced(bookmark: Bookmark): boolean {
  const name = parseBookmarkName(bookmark.getName());
  return name.kind === 'claims' || name.kind === 'flexSection' || (name.kind === 'issueSection' && name.group === sectionIssueGroup);
}

function insertSections(ownText: Document, passages: readonly Bookmark[], sections: readonly MovedSection[], isClaimsOnly: boolean): void {
  const body = ownText.documentElement.firstElementChild!;
  const elements = sections.flatMap((section) => section.elements);
  const breaks = isClaimsOnly ? [] : findSectionBreaks(ownText, passages);
  const placeholders = findPlaceholders(passages);
  const [first, last] = [placeholders[0], placeholders.at(-1)];
  if (isClaimsOnly && first)
    for (const child of [...first.parentElement!.children])
      if (!placeholders.includes(child) && child.localName !== 'sectPr') child.remove(); // page size, margins and header stay
  if (first && last) {
    while (first !== last && first.nextElementSibling !== last) first.nextElementSibling!.remove();
    if (first !== last) first.remove();
    last.replaceWith(...elements);
  } else {
    const end = body.lastElementChild;
    if (end?.localName === 'sectPr') end.before(...elements);
    else body.append(...elements);
  }
  for (const { properties, followers } of breaks) {
    const next = sections.find(({ bookmark = '', elements: [start] }) => start && followers.includes(bookmark))?.elements[0];
    const before = next ? next.previousElementSibling : elements.at(-1);
    if (before) endSection(before, properties);
  }
  removeLoneMarks(ownText);
}

/** Marks of bookmarks, comments and moved text go when their other end went with a passage. */
function removeLoneMarks(ownText: Document): void {
  const kinds = ['bookmark', 'commentRange', 'moveFromRange', 'moveToRange', 'perm'];
  const marks = [...ownText.querySelectorAll(kinds.map((kind) => `*|${kind}Start, *|${kind}End`).join())];
  const pairs = Map.groupBy(marks, (mark) => `${mark.localName.replace(/(?:Start|End)$/, '')} ${mark.getAttribute('w:id')}`);
  for (const [mark, ...others] of pairs.values()) if (!others.length) mark!.remove();
}

/** Empty paragraphs in place of the passages. Those inside a table, where no other passage is, stay there. */
function findPlaceholders(passages: readonly Bookmark[]): Element[] {
  const placeholders = passages
    .flatMap((bookmark) => {
      const paragraphs = bookmark._getContentNodes().map(({ pNode }) => pNode);
      const [first, last] = [paragraphs[0], paragraphs.at(-1)];
      if (!first?.isConnected || !last?.isConnected) return []; // it stood in a passage that is gone
      const placeholder = bookmark.xmlDoc.createElementNS(wordNamespace, 'w:p');
      first.before(placeholder);
      while (placeholder.nextElementSibling !== last) placeholder.nextElementSibling!.remove();
      last.remove();
      bookmark.unBookmark();
      return [placeholder];
    })
    .filter((placeholder) => placeholder.isConnected)
    .sort((a, b) => (a.compareDocumentPosition(b) & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 1));
  const places = [...Map.groupBy(placeholders, (placeholder) => placeholder.parentElement).values()];
  return places.reduce((most, place) => (place.length > most.length ? place : most), []);
}

/** Word lays text out as older versions did when the file says so. */
function raiseCompatibility(settings: Document, ownSettings: Document): void {
  const find = (part: Document) =>
    [...part.querySelectorAll('*|compatSetting')].find((element) => element.getAttribute('w:name') === 'compatibilityMode');
  const own = find(ownSettings);
  const wanted = find(settings)?.getAttribute('w:val') ?? '15';
  if (own && Number(wanted) > Number(own.getAttribute('w:val'))) setWordAttribute(own, 'val', wanted);
}
