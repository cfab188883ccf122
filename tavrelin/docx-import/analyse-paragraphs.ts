/** Reads the paragraphs of a Word document outside its claims: as HTML, and for what they say about figures and sections. */
import { SectionTag } from '../claim-language/section-tag.ts';
import { findReferenceSigns } from '../claim-language/reference-signs.ts';
import { replaceTextRange } from '../common/text/text-offsets.ts';
import { TAGS } from '../docx-library/patent/claim-tags.ts';
import type { DecoratedDocx } from '../docx-library/patent/decorated-docx.ts';
import { wordHtmlClasses, type WordAnnotation } from '../docx-library/word-html.ts';
import { findFigureReferences, type FigureReferenceGroup } from './figure-references.ts';
import type { QvZip } from './qv-zip.ts';
import { highlightParagraph, type ImportedParagraph } from './word/side-paragraphs.ts';
import { adaptHighlights, convertWordParagraph, type ParagraphOptions } from './word-paragraph.ts';

export interface AnalysedParagraph {
  readonly wp: Element;
  /** The document's paragraph that it stands in or below. */
  readonly paragraphId: string;
  readonly p: HTMLElement;
  readonly annotations: readonly WordAnnotation[];
  /** Without its number. */
  readonly text: string;
  readonly figRefs: readonly FigureReferenceGroup[];
  readonly refSigns: readonly { readonly index: number; readonly sign: string }[];
  /** In a Word table, also when it stands below such a paragraph. */
  readonly tableParagraph: Element | undefined;
  readonly section: SectionTag;
  /** Set for our own heading styles. */
  readonly kelvoHeadingLevel: number | null;
  readonly isSectionHeading: boolean;
  readonly isContent: boolean;
}

export async function analyseParagraph(
  document: DecoratedDocx,
  { wp, owner, isTextBox }: ImportedParagraph,
  index: number,
  zip: QvZip,
  options: ParagraphOptions,
): Promise<AnalysedParagraph> {
  const { p, annotations } = await convertWordParagraph(document, wp, index, zip, options);
  if (isTextBox) highlightParagraph(p);
  adaptHighlights(p);
  const numberLength = takeOutNumber(p, annotations);
  const text = p.textContent;
  const section = document.getSectionKey(owner) ?? SectionTag.unknownSection;
  const property = (name: string) => wp === owner && document.getBoolProperty(owner, name, TAGS.specificationPropertyOwner);
  const style = document.docx.stylex.inspectParagraphStyle(wp);
  const alignment = alignments[style.getAttr('justification') ?? ''];
  if (alignment) p.className = alignment;
  const [, level] = /^KelvoHeading(\d)$/.exec(style.getAttr('styleId') ?? '') ?? [];
  const isOwnHeading = section === SectionTag.unknownSection && Number(level) > 1;
  return {
    wp,
    paragraphId: document.getParagraphId(owner) ?? '',
    p,
    annotations: numberLength ? annotations.map((annotation) => moveLeft(annotation, numberLength)) : annotations,
    text,
    figRefs: findFigureReferences(text),
    refSigns: findReferenceSigns(text, true),
    tableParagraph: [wp, owner].find((each) => each.closest('*|tc')),
    section,
    kelvoHeadingLevel: level ? Number(level) : null,
    isSectionHeading: property(TAGS.isSectionHeading) && !isOwnHeading,
    isContent: property(TAGS.isSectionContent),
  };
}

/** Justified text is a matter of the document's styles. */
const alignments: Readonly<Record<string, string>> = { center: 'text-align-center', end: 'text-align-right' };

/**
 * "[0012]" becomes a mark: the application counts anew. A number without brackets may be a step or a quantity. The blank behind a typed one
 * goes, too, but not that behind a word which is inserted there.
 */
function takeOutNumber(p: HTMLElement, annotations: readonly WordAnnotation[]): number {
  const [all = '', number = ''] = /^(\s*\[\d{4,5}\])\s*/.exec(p.textContent) ?? [];
  const automatic = p.querySelector(`.${wordHtmlClasses.autoNumber}`)?.textContent;
  const inserted = annotations.find(({ type, locator }) => type === 'insertion' && locator.offset >= number.length);
  const length = Math.min(all.length, (number && automatic?.length) || Infinity, inserted?.locator.offset ?? Infinity);
  if (length) replaceTextRange(p, 0, length);
  p.setAttribute(length ? 'data-is-numbered' : 'data-do-not-number', 'true');
  return length;
}

function moveLeft(annotation: WordAnnotation, length: number): WordAnnotation {
  const { locator } = annotation;
  return { ...annotation, locator: { ...locator, offset: Math.max(0, locator.offset - length) } } as WordAnnotation;
}
