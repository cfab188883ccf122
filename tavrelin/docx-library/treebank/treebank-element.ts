/** An element of a parsed text. It keeps nothing but the element, which is walked and changed as any other of an XML document. */
import { stemWord } from '../../claim-language/stem-word.ts';
import { isNounTag, isVerbTag, labelOf } from './labels.ts';

/** In the text of the paragraph. */
export interface TextSpan {
  readonly start: number;
  readonly end: number;
}

/** What parsers write for brackets, which mean something to them. */
export const escapeCodes: Readonly<Record<string, string>> = {
  '-LRB-': '(',
  '-RRB-': ')',
  '-LSB-': '[',
  '-RSB-': ']',
  '-LCB-': '{',
  '-RCB-': '}',
};

/** A stored text may hold ids that an earlier run gave. */
let nextId = Date.now();

export class TreebankElement {
  readonly element: Element;

  constructor(element: Element) {
    this.element = element;
    element.id ||= `tbEl__${nextId++}`;
  }

  get id(): string {
    return this.element.id;
  }
  /** Elements are found by selectors, in which an id cannot be a number. */
  set id(id: string) {
    if (/^\d+$/.test(id)) throw new Error(`invalid id: ${id}`);
    this.element.id = id;
  }
  get treebank(): Element {
    return this.element.closest('treebank')!;
  }
  get paragraph(): Element {
    return this.element.closest('paragraph')!;
  }
  get sentence(): Element {
    return this.element.closest('sentence')!;
  }
  get paragraphId(): string {
    return new TreebankElement(this.paragraph).id;
  }
  get sentenceId(): string {
    return new TreebankElement(this.sentence).id;
  }
  get sourceId(): string {
    return this.paragraph.getAttribute('sourceId') ?? '';
  }
  set sourceId(id: string) {
    this.paragraph.setAttribute('sourceId', id);
  }

  get tokens(): readonly Element[] {
    return [...this.element.getElementsByTagName('token')];
  }
  get charOffsets(): TextSpan {
    const { element } = this;
    const before = element.ownerDocument.createRange();
    before.setStart(this.paragraph, 0);
    before.setEndBefore(element);
    const start = before.toString().length;
    return { start, end: start + element.textContent.length };
  }
  charOffsetsForToken(token: Element): TextSpan {
    return this.tokens.includes(token) ? new TreebankElement(token).charOffsets : { start: -1, end: -1 };
  }

  get partOfSpeech(): string {
    return labelOf(this.element);
  }
  set partOfSpeech(label: string) {
    this.element.setAttribute('pos', label.toLowerCase());
  }
  get isNoun(): boolean {
    return isNounTag(this.partOfSpeech);
  }
  get isVerb(): boolean {
    return isVerbTag(this.partOfSpeech);
  }
  get type(): 'punct' | 'space' | 'word' | 'unknown' {
    const type = this.element.getAttribute('type');
    return type === 'punct' || type === 'space' || type === 'word' ? type : 'unknown';
  }
  set type(type: string) {
    this.element.setAttribute('type', type.toLowerCase());
  }
  get tagName(): string {
    return this.element.tagName;
  }
  get isToken(): boolean {
    return this.tagName === 'token';
  }
  get isWord(): boolean {
    return this.isToken && this.type === 'word';
  }
  get isSpace(): boolean {
    return this.isToken && this.type === 'space';
  }

  get text(): string {
    return this.element.textContent;
  }
  set text(text: string) {
    if (!this.isToken) throw new Error(`can't set text on a ${this.type} element`);
    this.element.textContent = escapeCodes[text] ?? text;
  }
  get word(): string {
    return this.text.replace(/\s+/g, ' ').toLowerCase().trim();
  }
  get stem(): string {
    return stemWord(this.word);
  }

  copyAs<Other>(Wrapper: new (element: Element) => Other): Other {
    return new Wrapper(this.element);
  }
  /** Not in the tree yet. */
  clone(): this {
    const copy = this.element.cloneNode(true) as Element;
    copy.removeAttribute('id');
    return new (this.constructor as new (element: Element) => this)(copy);
  }
}
