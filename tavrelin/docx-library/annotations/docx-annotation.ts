/** One of our content controls in a Word document: a stretch of it that carries tags. */
import { CONTROL_WORD } from '../patent/claim-tags.ts';
import { findChildByTag, findDescendantByTags, getOoxAttr, matchesAnyOf, ooxmlEl, setOoxAttr } from '../ooxml-functions.ts';

/** One tag, or several joined by commas; a control matches when it has one of them. */
export type TagQuery = string;

export class DocxAnnotation {
  readonly annotation: Element;

  constructor(element: Element | DocxAnnotation) {
    this.annotation = element instanceof DocxAnnotation ? element.annotation : element;
  }

  get length(): number {
    return this.annotation.childElementCount;
  }
  get id(): string | null {
    return getOoxAttr(findDescendantByTags(this.annotation, 'w:sdtPr', 'w:id'), 'w:val');
  }
  get content(): Element | null {
    return findChildByTag(this.annotation, 'w:sdtContent');
  }
  get properties(): Element | null {
    return findChildByTag(this.annotation, 'w:sdtPr');
  }
  get childElements(): readonly Element[] {
    return [...this.annotation.children];
  }

  get placeholder(): Element | null {
    return findDescendantByTags(this.properties, 'w:placeholder', 'w:docPart');
  }
  /** Text that the document holds elsewhere, such as a list number. */
  get placeholderText(): string | null {
    return getOoxAttr(this.placeholder, 'w:val');
  }
  set placeholderText(text: string | null) {
    const placeholder = ooxmlEl('placeholder');
    placeholder.append(ooxmlEl('docPart', { val: text ?? '' }));
    this.properties?.append(placeholder);
  }

  appendChild(...nodes: Node[]): void {
    this.content?.append(...nodes);
  }
  contents(): Element[] {
    return [...(this.content?.children ?? [])];
  }
  children(selector?: string): Element[] {
    return selector ? this.contents().filter((element) => element.matches(selector)) : this.contents();
  }

  /** Words joined by blanks, "qv" first. */
  get tagString(): string {
    return getOoxAttr(this.annotationTagElement, 'w:val') ?? '';
  }
  set tagString(tags: string) {
    const words = new Set([CONTROL_WORD, ...tags.split(/[^\w-]+/).filter(Boolean)]);
    if (this.annotationTagElement) setOoxAttr(this.annotationTagElement, 'val', [...words].join(' '));
  }
  get tagsArray(): readonly string[] {
    return this.tagString.split(/\s+/);
  }
  appendTag(tag: string): void {
    this.tagString = `${this.tagString} ${tag}`;
  }
  hasAnnotationTag(query: TagQuery): boolean {
    return matchesAnyOf(this.tagString, query);
  }

  get annotationTagElement(): Element | null {
    return this.getTagElement(this.annotation);
  }
  getTagElement(element: Element): Element | null {
    return findDescendantByTags(element, 'w:sdtPr', 'w:tag');
  }

  /** The content stays. */
  unwrap(): void {
    this.annotation.replaceWith(...this.contents());
  }
}
