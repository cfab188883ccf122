/** Where the formats of an element stand: its `w:pPr`, its `w:rPr`, or the list properties inside the former. */
import { closestMatch } from '../dom/dom-nodes.ts';
import { findChildByTag, ooxmlEl } from '../ooxml-functions.ts';
import { insertInOrder } from '../dom/schema-order.ts';

export interface PropertiesSubject {
  readonly element: Element;
  getPropertiesChild(): Element | null;
  ensurePropertiesChild(): Element;
  /** The subject's element itself, or the nearest around it. */
  closest(tagName: string): Element | null;
}

abstract class Subject implements PropertiesSubject {
  abstract readonly element: Element;
  protected abstract readonly tagName: string;
  protected abstract getParent(): Element | null;
  protected abstract ensureParent(): Element;

  getPropertiesChild(): Element | null {
    return findChildByTag(this.getParent(), this.tagName);
  }
  ensurePropertiesChild(): Element {
    const found = this.getPropertiesChild();
    if (found) return found;
    const parent = this.ensureParent();
    const created = ooxmlEl(this.tagName);
    // styles and list levels have other children before their formats
    if (parent.localName === 'p' || parent.localName === 'r') parent.prepend(created);
    else insertInOrder(parent, created);
    return created;
  }
  closest(tagName: string): Element | null {
    return closestMatch(this.element, (element: Element) => element.tagName === tagName);
  }
}

export class ParagraphPropertiesSubject extends Subject {
  readonly element: Element;
  protected readonly tagName = 'w:pPr';

  constructor(element: Element) {
    super();
    this.element = element;
  }
  protected getParent() {
    return this.element;
  }
  protected ensureParent() {
    return this.element;
  }
}

/** For a run, a style or the defaults; over a paragraph's subject, for the paragraph mark. */
export class RunPropertiesSubject extends Subject {
  readonly element: Element;
  readonly #paragraph: ParagraphPropertiesSubject | undefined;
  protected readonly tagName = 'w:rPr';

  constructor(owner: Element | ParagraphPropertiesSubject) {
    super();
    this.#paragraph = owner instanceof ParagraphPropertiesSubject ? owner : undefined;
    this.element = owner instanceof ParagraphPropertiesSubject ? owner.element : owner;
  }
  protected getParent() {
    return this.#paragraph ? this.#paragraph.getPropertiesChild() : this.element;
  }
  protected ensureParent() {
    return this.#paragraph ? this.#paragraph.ensurePropertiesChild() : this.element;
  }
}

export class NumberingPropertiesSubject extends Subject {
  readonly #paragraph: ParagraphPropertiesSubject;
  protected readonly tagName = 'w:numPr';

  constructor(paragraph: ParagraphPropertiesSubject) {
    super();
    this.#paragraph = paragraph;
  }
  get element() {
    return this.#paragraph.element;
  }
  protected getParent() {
    return this.#paragraph.getPropertiesChild();
  }
  protected ensureParent() {
    return this.#paragraph.ensurePropertiesChild();
  }
}
