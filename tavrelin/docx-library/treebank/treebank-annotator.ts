/** Writes findings of parsed texts into the Word document that the texts came from: comments with links, and tracked changes. */
import { fuzzyFind, type FoundText } from '../../claim-language/fuzzy-find.ts';
import { getValidationAuthor } from '../../claim-language/validation-authors.ts';
import { validatorKeys } from '../../claim-language/validator-keys.ts';
import { CommentsAnnotator } from '../annotations/comments-annotator.ts';
import type { DocxAnnotations } from '../annotations/docx-annotations.ts';
import { TrackChangesAnnotator } from '../annotations/track-changes-annotator.ts';
import type { Docx } from '../docx.ts';
import { makeIdIterator, type IdIterator } from '../id-iterator.ts';
import { cloneElement } from '../ooxml-functions.ts';
import { ooxmlLibraryConfig } from '../package/library-config.ts';
import type { DecoratedDocx } from '../patent/decorated-docx.ts';
import { makeTextRun, setRunText } from '../run-text.ts';
import { readMarkup } from './comment-markup.ts';
import type { Treebank } from './treebank.ts';
import type { TreebankElement } from './treebank-element.ts';
import type { TreebankPhrase } from './treebank-phrase.ts';

/** By a key or its name. Words of the user's own lists are none of a Word file. */
export function authorForValidator(validator: string): string | undefined {
  const key = Object.hasOwn(validatorKeys, validator) ? validatorKeys[validator as keyof typeof validatorKeys] : validator;
  if (key === validatorKeys.profanity || key === validatorKeys.acronym) return undefined;
  return (Object.values(validatorKeys) as readonly string[]).includes(key) ? getValidationAuthor(key)!.name : 'Unknown Author';
}

export abstract class TreebankAnnotator<Texts extends Treebank = Treebank> {
  readonly treebank: Texts;
  readonly idIterator: IdIterator;
  abstract readonly decoratedDocx: DecoratedDocx;
  /** Those that hold the words of the finding. */
  abstract getRunList(annotation: Element): readonly Element[];

  constructor(treebank: Texts, idIterator = makeIdIterator()) {
    this.treebank = treebank;
    this.idIterator = idIterator;
  }

  get docx(): Docx {
    return this.decoratedDocx.docx;
  }
  get structureAnnotator(): DocxAnnotations {
    return this.decoratedDocx.annotator;
  }

  /** Gives those that could not be written. */
  insertCommentsAndSuggestions(...validators: readonly string[]): Element[] {
    const annotations = this.treebank.annotationsByValidator(...validators);
    const ofType = (type: string) => annotations.filter((annotation) => read(annotation, 'type') === type);
    // later text first, so that the places of earlier findings stay right
    const placeOf = (annotation: Element) => parseInt(read(annotation, 'paragraphId'), 10) - Number(read(annotation, 'start')) / 10_000;
    const suggestions = ofType('suggestion').sort((one, other) => placeOf(one) - placeOf(other));
    return [
      ...collectFailures(ofType('comment'), (annotation) => this.insertComment(annotation)),
      ...collectFailures(suggestions, (annotation) => this.insertSuggestion(annotation)),
    ];
  }

  insertComment(annotation: Element): void {
    const content = Array.from(readMarkup(read(annotation, 'comment')).childNodes, (node) =>
      node instanceof Element ? this.makeReference(node) : makeTextRun(node.textContent),
    );
    const annotator = this.getCommentAnnotator(annotation);
    const runs = this.getRunList(annotation);
    if (runs.length) annotator.annotateElements(runs[0]!, runs.at(-1)!, content.flat());
  }
  /** To a phrase, or to a whole paragraph. */
  private makeReference(reference: Element): readonly Element[] {
    const phrase = reference.localName === 'phrase' ? this.getTreebankPhrase(reference.id) : undefined;
    const sourceId =
      phrase?.sourceId ?? reference.getAttribute('sourceId') ?? this.getTreebankParagraphElement(reference.id)?.sourceId ?? '';
    const anchorText = this.getAnchorText(sourceId);
    const paragraph = this.getParagraph(sourceId);
    if (!paragraph) {
      if (anchorText) return [makeTextRun(anchorText)];
      ooxmlLibraryConfig.logger(`Could not insert reference to sourceId "${sourceId}".`);
      return [];
    }
    const text = phrase?.text ?? this.decoratedDocx.getNonDeletedText(paragraph, { ignoreAutoNumber: true });
    const { bookmarkManager } = this.decoratedDocx;
    const bookmarked = bookmarkManager.bookmarkRuns(paragraph, { text, ...(phrase?.charOffsets ?? { start: 0, end: text.length }) });
    return [bookmarkManager.makeHyperlink(bookmarked.bookmarkStart, { anchorText, tooltip: bookmarked.text })];
  }

  insertSuggestion(annotation: Element): void {
    if (read(annotation, 'remove')) this.suggestReplacementTextRun(annotation);
    else this.suggestNewTextRun(annotation);
  }
  suggestNewTextRun(annotation: Element): void {
    const annotator = this.getSuggestionAnnotator(annotation);
    const last = this.getRunList(annotation).at(-1);
    if (last) insertAfter(annotator, last, read(annotation, 'insert'));
  }
  suggestReplacementTextRun(annotation: Element): void {
    this.replaceRuns(this.getSuggestionAnnotator(annotation), this.getRunList(annotation), read(annotation, 'insert'));
  }
  /** An empty text only deletes, and runs without text have nothing to delete. */
  protected replaceRuns(annotator: TrackChangesAnnotator, runs: readonly Element[], text: string): void {
    if (!runs.length) return;
    if (!this.docx.getTextOfRuns(runs)) insertAfter(annotator, runs[0]!, text);
    else if (text) annotator.replaceElement(runs, withText(runs[0]!, text));
    else annotator.trackDeletion(runs);
  }

  getParagraph(sourceId: string): Element | undefined {
    return this.decoratedDocx.getParagraph(sourceId);
  }
  getTreebankPhrase(id: string): TreebankPhrase | undefined {
    return this.treebank.getPhraseById(id);
  }
  getTreebankParagraphElement(id: string): TreebankElement | undefined {
    return this.treebank.getParagraphElement(id);
  }
  getSourceId(annotation: Element): string {
    return this.getTreebankParagraphElement(read(annotation, 'paragraphId'))?.sourceId ?? '';
  }
  /** "¶[0012]": the paragraph's number, from its list or typed. */
  getAnchorText(sourceId: string, document = this.decoratedDocx): string {
    const paragraph = document.getParagraph(sourceId);
    const typed = () => /^\s*(\[(?:para\s*)?0{0,3}\d{1,4}\])/i.exec(document.getVisibleText(paragraph!))?.[1];
    return `¶${(paragraph && (document.getNumberText(paragraph) || typed())) ?? sourceId}`.trim();
  }

  getCommentAnnotator(annotation: Element): CommentsAnnotator {
    return new CommentsAnnotator(this.docx, { author: this.getAuthorForAnnotation(annotation), idIterator: this.idIterator });
  }
  getSuggestionAnnotator(annotation: Element): TrackChangesAnnotator {
    return new TrackChangesAnnotator(this.docx, { author: this.getAuthorForAnnotation(annotation), idIterator: this.idIterator });
  }
  getAuthorForAnnotation(annotation: Element): string {
    const validator = read(annotation, 'validator');
    const author = authorForValidator(validator);
    if (!author) throw new Error(`no author for validator: "${validator}"`);
    return author;
  }

  /** The document may read a little otherwise than the parsed text. */
  dejitterAnnotationText(annotation: Element, text: string): FoundText | undefined {
    const sought = read(annotation, 'anchorText') || read(annotation, 'remove') || read(annotation, 'preceding');
    const expected = { start: Number(read(annotation, 'start')), end: Number(read(annotation, 'end')) };
    const found = sought ? fuzzyFind(sought, text, expected) : undefined;
    if (!found) ooxmlLibraryConfig.logger(`Could not fuzzily find "${sought}" in "${text}"`);
    return found;
  }
}

export const read = (annotation: Element, name: string): string => annotation.getAttribute(name) ?? '';

export const collectFailures = (findings: readonly Element[], write: (finding: Element) => void): Element[] =>
  findings.filter((finding) => {
    try {
      write(finding);
      return false;
    } catch {
      return true;
    }
  });

function insertAfter(annotator: TrackChangesAnnotator, run: Element, text: string): void {
  const inserted = withText(run, text);
  run.after(inserted);
  annotator.trackInsertion(inserted);
}
function withText(run: Element, text: string): Element {
  const copy = cloneElement(run);
  setRunText(copy, text);
  return copy;
}
