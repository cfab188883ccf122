/** Writes Word comments and replies, with the entries that newer versions of Word keep of them in other parts. */
import { docx$ } from '../dom/docx-query.ts';
import { DocxAnnotator, type AnnotationAttributes } from './docx-annotator.ts';
import type { DOMArray } from '../dom/dom-array.ts';
import {
  findChildByTag,
  getOoxAttr,
  makeRunStyle,
  ooxmlEl,
  randomLongHex,
  setOoxAttr,
  toElements,
  type Elements,
} from '../ooxml-functions.ts';
import { makeTextRun } from '../run-text.ts';

export class CommentsAnnotator extends DocxAnnotator {
  static createParaId(): string {
    return randomLongHex();
  }
  static createDurableId(): string {
    return randomLongHex();
  }

  get commentsDocument(): Document {
    return this.docx.documents.comments;
  }
  get commentsExtendedDocument(): Document {
    return this.docx.documents.commentsExtended;
  }
  get commentsIdsDocument(): Document {
    return this.docx.documents.commentsIds;
  }
  get commentsExtensibleDocument(): Document {
    return this.docx.documents.commentsExtensible;
  }

  /** Finds the comments of any author. */
  override get attrSelector(): string {
    return `[*|id^="${this.idIterator.prefix}"]`;
  }
  override newAnnotationAttrs(date = new Date()): AnnotationAttributes {
    const attributes = super.newAnnotationAttrs(date);
    return this.setDate ? { ...attributes, utcDate: this.formatUtcDate(date) } : attributes;
  }

  /** `content` are runs and links, or text. Gives the comment's id. */
  annotateElements(first: Element, last: Element, content: string | Elements, attributes = this.newAnnotationAttrs()): number | string {
    const id = this.appendComment(content, attributes);
    first.before(this.makeCommentStart(id));
    last.after(...this.makeCommentEnd(id));
    return id;
  }

  /** Without a range; with a parent, a reply. */
  appendComment(content: string | Elements, attributes = this.newAnnotationAttrs(), parentId?: number | string): number | string {
    const paragraphId = CommentsAnnotator.createParaId();
    const paragraph = ooxmlEl('p', { 'w14:paraId': paragraphId });
    const properties = ooxmlEl('pPr');
    properties.append(ooxmlEl('pStyle', { val: 'CommentText' }));
    const reference = ooxmlEl('r');
    reference.append(makeRunStyle('CommentReference'), ooxmlEl('annotationRef'));
    paragraph.append(properties, reference, ...(typeof content === 'string' ? [makeTextRun(content)] : toElements(content)));

    const { utcDate, ...own } = attributes;
    const comment = ooxmlEl('comment', own);
    comment.append(paragraph);
    if (utcDate) {
      const durableId = CommentsAnnotator.createDurableId();
      const ids = { 'w16cid:paraId': paragraphId, 'w16cid:durableId': durableId };
      this.docx.wCommentsIds.append(ooxmlEl('w16cid:commentId', ids));
      this.docx.wCommentsExtensible.append(
        ooxmlEl('w16cex:commentExtensible', { 'w16cex:durableId': durableId, 'w16cex:dateUtc': utcDate }),
      );
    }
    const entry = ooxmlEl('w15:commentEx', { 'w15:paraId': paragraphId, 'w15:done': 0 });
    const parent = parentId === undefined ? null : this.#findComment(parentId);
    if (parent) setOoxAttr(entry, 'w15:paraIdParent', this.#ensureParagraphId(parent));
    this.docx.wComments.append(comment);
    this.docx.wCommentsExtended.append(entry);
    return attributes.id;
  }

  makeCommentStart(id: number | string): Element {
    return ooxmlEl('commentRangeStart', { id });
  }
  /** End of the range and the reference run. */
  makeCommentEnd(id: number | string): DOMArray {
    const run = ooxmlEl('r');
    const properties = makeRunStyle('CommentReference');
    properties.append(ooxmlEl('vanish'));
    run.append(properties, ooxmlEl('commentReference', { id }));
    return docx$([ooxmlEl('commentRangeEnd', { id }), run]);
  }

  /** From the end: a reply mostly follows what it answers. */
  #findComment(id: number | string): Element | null {
    let comment = this.docx.wComments.lastElementChild;
    while (comment && comment.getAttribute('w:id') !== String(id)) comment = comment.previousElementSibling;
    return comment;
  }
  /** Older files have no ids on the paragraphs of their comments. */
  #ensureParagraphId(comment: Element): string {
    const paragraph = comment.lastElementChild ?? findChildByTag(comment, 'w:p')!;
    const known = getOoxAttr(paragraph, 'w14:paraId');
    if (known) return known;
    const created = CommentsAnnotator.createParaId();
    setOoxAttr(paragraph, 'w14:paraId', created);
    this.docx.wCommentsExtended.append(ooxmlEl('w15:commentEx', { 'w15:paraId': created, 'w15:done': 0 }));
    return created;
  }
}
