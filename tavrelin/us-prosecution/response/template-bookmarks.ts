/** Bookmark names of response templates: they tell which passage is repeated per claim or issue, and which becomes a section. */
import { findAllBookmarks, type Bookmark } from '../../docx-library/templates/word-bookmarks.ts';

export const CLAIMS_BOOKMARK = 'claims';
export const flexSectionBookmarkPrefix = 'flexSection_';
export const responseSectionBookmarkPrefix = 'responseSection_';
/** The only text of a response that just amends claims. */
export const CLAIMS_PREFACE_BOOKMARK = 'flexSection_claims_preface';
/** The group whose sections become sections of the response; others are filled in place. */
export const sectionIssueGroup = 'issueSection';

export type BookmarkName =
  | { readonly kind: 'claims' | 'unknown' }
  | { readonly kind: 'flexSection' | 'responseSection'; readonly key: string }
  | ({ readonly kind: 'issueSection' | 'issueType' } & IssueBookmarkName);

export interface IssueBookmarkName {
  /** "issueSection" */
  readonly group: string;
  /** "issueSection_remarks" */
  readonly section: string;
  /** "103", "112_a"; "112" takes both kinds. Empty for the section itself. */
  readonly type: string;
}

export function parseBookmarkName(name: string): BookmarkName {
  if (name === CLAIMS_BOOKMARK) return { kind: 'claims' };
  if (name.startsWith(flexSectionBookmarkPrefix)) return { kind: 'flexSection', key: name.slice(flexSectionBookmarkPrefix.length) };
  if (name.startsWith(responseSectionBookmarkPrefix)) {
    return { kind: 'responseSection', key: name.slice(responseSectionBookmarkPrefix.length) };
  }
  if (!/^issue[A-Z]/.test(name)) return { kind: 'unknown' };
  const pieces = name.split('_');
  const names = { group: pieces[0]!, section: `${pieces[0]}_${pieces[1] ?? ''}`, type: pieces.slice(2).join('_') };
  return { kind: names.type ? 'issueType' : 'issueSection', ...names };
}

export type IssueBookmark = Bookmark & IssueBookmarkName & { readonly name: string };

/** In document order. */
export interface SortedBookmarks {
  readonly claims: Bookmark | undefined;
  readonly flexSections: readonly Bookmark[];
  readonly issueSections: readonly IssueBookmark[];
  readonly issueTypes: readonly IssueBookmark[];
  readonly responseSections: readonly Bookmark[];
  readonly unknown: readonly Bookmark[];
}

const isOfKind =
  (kind: BookmarkName['kind']) =>
  (bookmark: Bookmark): boolean =>
    parseBookmarkName(bookmark.getName()).kind === kind;

export const isClaimsBookmark = isOfKind('claims');
export const isFlexSectionBookmark = isOfKind('flexSection');
export const isIssueSectionBookmark = isOfKind('issueSection');
export const isIssueTypeBookmark = isOfKind('issueType');
export const isResponseSectionBookmark = isOfKind('responseSection');

/** The same bookmark, with what its name says. */
export function enrichIssueBookmark(bookmark: Bookmark): IssueBookmark {
  const name = bookmark.getName();
  const { group, section, type } = parseBookmarkName(name) as IssueBookmarkName;
  return Object.assign(bookmark, { name, group, section, type });
}

export const sortBookmarks = (bookmarks: readonly Bookmark[]): SortedBookmarks => ({
  claims: bookmarks.findLast(isClaimsBookmark),
  flexSections: bookmarks.filter(isFlexSectionBookmark),
  issueSections: bookmarks.filter(isIssueSectionBookmark).map(enrichIssueBookmark),
  issueTypes: bookmarks.filter(isIssueTypeBookmark).map(enrichIssueBookmark),
  responseSections: bookmarks.filter(isResponseSectionBookmark),
  unknown: bookmarks.filter(isOfKind('unknown')),
});

/**
 * Takes apart the content controls and links that a passage of the template covers: passages are copied by paragraphs and runs, so
 * what stands in them would be lost.
 */
export function openPassages(part: Document): void {
  const passages = findAllBookmarks(part).filter((bookmark) => parseBookmarkName(bookmark.getName()).kind !== 'unknown');
  const { DOCUMENT_POSITION_PRECEDING: before, DOCUMENT_POSITION_FOLLOWING: behind, DOCUMENT_POSITION_CONTAINED_BY: inside } = Node;
  for (const wrapper of part.querySelectorAll('*|sdt, *|hyperlink, *|smartTag')) {
    const isCovered = passages.some(({ startNode, endNode }) => {
      const [start, end] = [startNode, endNode].map((mark) => wrapper.compareDocumentPosition(mark)) as [number, number];
      return !(start & end & inside) && !!(start & (before | inside)) && !!(end & (behind | inside));
    });
    if (isCovered) wrapper.replaceWith(...(wrapper.querySelector(':scope > *|sdtContent') ?? wrapper).children);
  }
}
