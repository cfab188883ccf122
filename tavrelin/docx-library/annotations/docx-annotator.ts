/** What the writers of comments and tracked changes share: an author, ids that can be recognised, and dates as Word writes them. */
import type { Docx } from '../docx.ts';
import { makeIdIterator, type IdIterator } from '../id-iterator.ts';

export interface AnnotatorOptions {
  /** Annotators of one document share it, so that no id occurs twice. */
  readonly idIterator?: IdIterator;
  /** "QV Claim Assistant" when absent. */
  readonly author?: string;
  /** On when absent. */
  readonly setDate?: boolean;
  /** Minutes, positive west of Greenwich; Word wants local time. */
  readonly timezoneOffset?: number;
}

/** A type, since elements take their attributes from it. */
export type AnnotationAttributes = {
  readonly id: number | string;
  readonly author: string;
  readonly date?: string;
  /** Comments only. */
  readonly utcDate?: string;
};

const inSeconds = (milliseconds: number): string => new Date(milliseconds).toISOString().replace(/\.\d+/, '');

export class DocxAnnotator {
  readonly docx: Docx;
  readonly idIterator: IdIterator;
  readonly author: string;
  readonly setDate: boolean;
  readonly timezoneOffset: number;

  constructor(
    docx: Docx,
    {
      idIterator = makeIdIterator(),
      author = 'QV Claim Assistant',
      setDate = true,
      timezoneOffset = new Date().getTimezoneOffset(),
    }: AnnotatorOptions = {},
  ) {
    this.docx = docx;
    this.idIterator = idIterator;
    this.author = author;
    this.setDate = setDate;
    this.timezoneOffset = timezoneOffset;
  }

  /** Finds what this annotator wrote. */
  get attrSelector(): string {
    const author = this.author.replace(/["\\]/g, '\\$&').replaceAll('\n', '\\a ');
    return `[*|id^="${this.idIterator.prefix}"][*|author="${author}"]`;
  }

  /** Local time, although it ends in "Z". */
  formatDate(date: Date): string {
    return this.setDate ? inSeconds(date.getTime() - this.timezoneOffset * 60_000) : '';
  }
  protected formatUtcDate(date: Date): string {
    return inSeconds(date.getTime());
  }

  newAnnotationAttrs(date = new Date()): AnnotationAttributes {
    const attributes = { id: this.idIterator.next().value, author: this.author };
    return this.setDate ? { ...attributes, date: this.formatDate(date) } : attributes;
  }
}
