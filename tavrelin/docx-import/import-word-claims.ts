/** The claims of a Word document become claims of a stored document, with their comments and tracked changes. */
import { captureException } from '../common/report.ts';
import type { ParagraphMapEntry } from '../document-services/base/text-places.ts';
import type { DecoratedDocx } from '../docx-library/patent/decorated-docx.ts';
import { OoxmlClaimset } from '../docx-library/patent/ooxml-claimset.ts';
import type { OoxmlClaim } from '../docx-library/patent/ooxml-claim.ts';
import { claimTextClass, OoxmlClaimTags, STARTBODY } from '../docx-library/patent/claim-tags.ts';
import { wordHtmlClasses, type WordAnnotation, type WordChange } from '../docx-library/word-html.ts';
import { claimLevels } from '../editor/claim-editing.ts';
import { DocxAnnotationImporter } from './docx-annotation-importer.ts';
import type { MissingContentHandler } from './missing-content.ts';
import type { QvZip } from './qv-zip.ts';
import { isFiller, TableWriter } from './word/table-writer.ts';
import { adaptHighlights, convertWordParagraph } from './word-paragraph.ts';
import { QvZipClaim, type QvClaimset } from './zip-claimset.ts';

export interface ClaimsImportOptions {
  /** All three are on when absent. */
  readonly withClaimTags?: boolean;
  readonly skipMissingClaims?: boolean;
  readonly trackChanges?: boolean;
}

export interface ImportedClaims {
  readonly claimset: QvClaimset;
  readonly annotations: ReadonlyMap<QvZipClaim, readonly WordAnnotation[]>;
  readonly skippedAnnotations: ReadonlyMap<QvZipClaim, readonly WordAnnotation[]>;
  readonly claimParagraphs: ReadonlySet<Element>;
  readonly paragraphMap: readonly ParagraphMapEntry[];
}

/** A paragraph on its way. */
interface ClaimParagraph {
  readonly claim: QvZipClaim;
  readonly index: number;
  readonly p: HTMLElement;
  readonly annotations: readonly WordAnnotation[];
}

export async function importWordClaims(
  zip: QvZip,
  document: DecoratedDocx,
  annotator?: DocxAnnotationImporter,
  handlers: readonly MissingContentHandler[] = [],
  paragraphMap: readonly ParagraphMapEntry[] = [],
  { withClaimTags = true, skipMissingClaims = true, trackChanges = true }: ClaimsImportOptions = {},
): Promise<ImportedClaims> {
  const wordClaims = new OoxmlClaimset(document);
  wordClaims.acceptLabelChanges();
  wordClaims.acceptStatusChanges();
  const claimset = await zip.getClaimset();
  const importer = annotator ?? (await DocxAnnotationImporter.new(zip));
  const map = [...paragraphMap];
  const claimParagraphs = new Set<Element>();
  const paragraphs: ClaimParagraph[] = [];
  const numbers = new Map<number, number>();

  const addClaim = async (status: string): Promise<QvZipClaim> => {
    const claim = await QvZipClaim.new(claimset, await zip.ensureClaimPath(claimset.makeGUID(), status));
    await claimset.pushClaim(claim);
    return claim;
  };
  const write = async (wordClaim: OoxmlClaim, claim: QvZipClaim): Promise<void> => {
    const tables = new TableWriter(document.docx, importer.changedRows);
    const written: HTMLElement[] = [];
    let index = 0;
    for (const wp of wordClaim.paragraphList) {
      const { p: whole, annotations } = await readParagraph(document, wp, index, zip, { trackChanges, handlers });
      if (isFiller(wp, whole, annotations)) {
        claimParagraphs.add(wp);
        continue;
      }
      const cell = tables.findCell(wp, claim.document.body);
      map.push({ ooxmlId: document.getParagraphId(wp) ?? '', kvSectionPath: claim.path, kvIndex: index });
      for (const { p, annotations: own } of splitClauses(whole, annotations)) {
        (cell ?? claim.document.body).append(p);
        if (!cell && index) written.push(p);
        claimset.setParagraphId(p, `${claim.path}:${index}`);
        // a label over several numbers has one text, whose comments count once
        paragraphs.push({ claim, index, p, annotations: claimParagraphs.has(wp) ? [] : own });
        index++;
      }
      claimParagraphs.add(wp);
    }
    setLevels(written);
  };

  const present = new Set(wordClaims.claimNumbers);
  let last = 0;
  for (const wordClaim of wordClaims.claims) {
    for (const number of wordClaim.numbers) {
      for (let gap = last + 1; !skipMissingClaims && gap < number; gap++) if (!present.has(gap)) await addClaim('not_entered');
      const claim = await addClaim(wordClaim.statusKey);
      await write(wordClaim, claim);
      numbers.set(number, claim.claimNumber);
      last = number;
    }
  }

  for (const { p } of paragraphs)
    replaceReferences(p, (text) => (withClaimTags ? claimset.createAndProcessClaimRefTag(text, numbers) : text));
  const annotations = new Map<QvZipClaim, WordAnnotation[]>();
  const skippedAnnotations = new Map<QvZipClaim, WordAnnotation[]>();
  for (const paragraph of paragraphs) {
    const skipped = await annotate(paragraph, importer, withClaimTags ? claimset : undefined);
    const add = (lists: Map<QvZipClaim, WordAnnotation[]>, found: readonly WordAnnotation[]) =>
      lists.set(paragraph.claim, [...(lists.get(paragraph.claim) ?? []), ...found]);
    add(annotations, paragraph.annotations);
    if (skipped.length) add(skippedAnnotations, skipped);
  }
  return { claimset, annotations, skippedAnnotations, claimParagraphs, paragraphMap: map };
}

/** Without the label and status of the claim, which the application writes itself. Text that can't be converted arrives bare. */
async function readParagraph(
  document: DecoratedDocx,
  wp: Element,
  index: number,
  zip: QvZip,
  options: Parameters<typeof convertWordParagraph>[4],
): Promise<Pick<ClaimParagraph, 'p' | 'annotations'>> {
  try {
    const { p, annotations } = await convertWordParagraph(document, wp, index, zip, options);
    adaptHighlights(p);
    const removed = cutLabel(p, index === 0);
    return { p, annotations: annotations.map((annotation) => moveLeft(annotation, removed)) };
  } catch (error) {
    captureException(error);
    const p = window.document.createElement('p');
    p.textContent = document.docx.text(wp, { ignoreAutoNumber: index === 0 });
    return { p, annotations: [] };
  }
}

/** A line break that ends a clause is a new paragraph: texts have no other line breaks. Those within a sentence become blanks. */
function splitClauses(whole: HTMLElement, annotations: readonly WordAnnotation[]): Pick<ClaimParagraph, 'p' | 'annotations'>[] {
  const hasBreak = ({ locator, ...rest }: WordAnnotation) => `${locator.text}${'text' in rest ? rest.text : ''}`.includes('\r');
  if (annotations.some(hasBreak)) return [{ p: whole, annotations }];
  const clauses = [whole];
  for (const lineBreak of whole.querySelectorAll('br')) {
    const clause = clauses.at(-1)!;
    const range = window.document.createRange();
    range.selectNodeContents(clause);
    range.setEndBefore(lineBreak);
    if (!/[.;:](?:\s+(?:and|or))?\s*$/.test(range.toString())) continue;
    range.setStartAfter(lineBreak);
    range.setEndAfter(clause.lastChild!);
    if (!range.toString().trim()) continue;
    const next = clause.cloneNode() as HTMLElement;
    next.append(range.extractContents());
    clauses.push(next);
  }
  let end = 0;
  return clauses.map((p) => {
    const start = end;
    const breaks = [...p.querySelectorAll('br')];
    end += p.textContent.length + breaks.length; // each counts as a letter
    // what is inserted comes into the text later, and counts too
    for (const each of annotations)
      if (each.type === 'insertion' && each.locator.offset >= start && each.locator.offset < end) end += each.text!.length;
    if (p !== clauses.at(-1)) breaks.at(-1)!.remove();
    const isHere = ({ locator: { offset } }: WordAnnotation) => offset >= start && (offset < end || p === clauses.at(-1));
    return { p, annotations: annotations.filter(isHere).map((annotation) => moveLeft(annotation, start)) };
  });
}

/** Gives the number of characters taken out. */
function cutLabel(p: HTMLElement, isFirst: boolean): number {
  const start = p.querySelector(`.${STARTBODY}`);
  if (!start && !isFirst) return 0;
  const number = p.querySelector(`.${wordHtmlClasses.autoNumber}`);
  if (start && number && !isFirst) start.after(number);
  const label = window.document.createRange();
  label.selectNodeContents(p);
  if (start) label.setEndAfter(start);
  const { length } = label.toString();
  label.deleteContents();
  return length;
}

/** A comment may begin with the label. */
function moveLeft(annotation: WordAnnotation, removed: number): WordAnnotation {
  const offset = annotation.locator.offset - removed;
  const locator = { ...annotation.locator, offset: Math.max(0, offset) };
  if (annotation.type === 'comment')
    return { ...annotation, locator: offset < 0 ? { ...locator, text: locator.text.slice(-offset), locatorText: '' } : locator };
  const { metaTag } = annotation;
  return { ...annotation, locator, ...(metaTag && { metaTag: { ...metaTag, tagOffset: metaTag.tagOffset - removed } }) };
}

/** Clauses are indented by level, the outermost with the smallest margin. */
function setLevels(clauses: readonly HTMLElement[]): void {
  const marginOf = ({ style }: HTMLElement) => (parseInt(style.marginLeft, 10) || 0) + (parseInt(style.textIndent, 10) || 0);
  const margins = [...new Set(clauses.map(marginOf))].sort((one, other) => one - other);
  for (const clause of clauses) {
    const level = margins.indexOf(marginOf(clause));
    clause.removeAttribute('style');
    if (level > 0) clause.className = claimLevels[Math.min(level, claimLevels.length) - 1]!;
  }
}

/** Bold or other looks may have cut a reference in pieces. */
function replaceReferences(p: HTMLElement, replace: (text: string) => Node | string): void {
  const range = p.ownerDocument.createRange();
  const pieces = [...p.querySelectorAll(`.${claimTextClass(OoxmlClaimTags.ref)}`)];
  for (const [place, piece] of pieces.entries()) {
    const next = pieces[place + 1];
    if (next) {
      range.setStartAfter(piece);
      range.setEndBefore(next);
    }
    if (next && !range.toString()) {
      next.prepend(...piece.childNodes);
      piece.remove();
    } else piece.replaceWith(replace(piece.textContent));
  }
}

/** "claim 1 or 2" made of "claim 1", but not of "claim 2": there a deletion would stand in the middle of what is left. */
const isOneText = ({ originalText, proposedText }: NonNullable<WordChange['metaTag']>): boolean =>
  originalText.startsWith(proposedText) || proposedText.startsWith(originalText);

/** Gives those for which no place was found. Without a claimset, references are not tagged yet. */
async function annotate(
  { claim, index, p, annotations }: ClaimParagraph,
  importer: DocxAnnotationImporter,
  claimset: QvClaimset | undefined,
): Promise<WordAnnotation[]> {
  const replaced = new Set<string>();
  const skipped: WordAnnotation[] = [];
  let longer = 0;
  for (const annotation of annotations) {
    const place = { path: claim.path, index, block: p };
    const metaTag = annotation.type === 'comment' ? undefined : annotation.metaTag;
    const before = importer.skipped.length;
    if (!metaTag?.tagsArray.includes(OoxmlClaimTags.ref) || (!claimset && isOneText(metaTag))) {
      await importer.place(annotation, importer.prepOoxAnnotation(annotation, { ...place, offsetDelta: longer }));
    } else if (!replaced.has(metaTag.id)) {
      // a reference is replaced as a whole, however little of it was changed, and whether anything was deleted or only inserted
      replaced.add(metaTag.id);
      const { tagOffset, originalText, proposedText } = metaTag;
      const parts = annotations.filter((each): each is WordChange => each.type !== 'comment' && each.metaTag?.id === metaTag.id);
      const prepare = (type: WordChange['type'], offset: number, text: string) =>
        importer.prepOoxAnnotation(
          { ...(parts.find((part) => part.type === type) ?? parts[0]!), type },
          { ...place, offset, text, locatorText: text },
        );
      const start = tagOffset + longer;
      if (originalText) await importer.newDeletion(prepare('deletion', start, originalText));
      if (proposedText) {
        const nodeToInsert = claimset?.createAndProcessClaimRefTag(proposedText) ?? window.document.createTextNode(proposedText);
        await importer.newInsertion({ ...prepare('insertion', start + originalText.length, ''), nodeToInsert });
      }
      const inserted = parts.reduce((sum, { type, text = '' }) => sum + (type === 'insertion' ? text.length : 0), 0);
      longer += proposedText.length - inserted;
    }
    if (importer.skipped.length > before) skipped.push(annotation);
  }
  return skipped;
}
