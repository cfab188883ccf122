/** The page that each paragraph of a Word document stands on. Lengths are twips, 0 for what is missing. */
import { findChildByTag, findDescendantByTags, getOoxAttr } from './ooxml-functions.ts';

export interface WordPageMargins {
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
  readonly left: number;
  readonly header: number;
  readonly footer: number;
  readonly gutter: number;
}

export class PageSections {
  readonly #byParagraph = new Map<Element, Element | null>();
  readonly #first: Element | null;

  /** The last paragraph of a section holds its properties; those of the last section stand in the body. */
  constructor(body: Element, paragraphs: readonly Element[]) {
    let section = findChildByTag(body, 'w:sectPr');
    for (const paragraph of paragraphs.toReversed()) {
      section = findDescendantByTags(paragraph, 'w:pPr', 'w:sectPr') ?? section;
      this.#byParagraph.set(paragraph, section);
    }
    this.#first = section;
  }

  /** Other elements count to the first section. */
  find(paragraph: Element): Element | null {
    return this.#byParagraph.has(paragraph) ? this.#byParagraph.get(paragraph)! : this.#first;
  }
}

export function readPageSize(section: Element | null): { readonly width: number; readonly height: number } {
  const size = findChildByTag(section, 'w:pgSz');
  return { width: readLength(size, 'w'), height: readLength(size, 'h') };
}

export function readPageMargins(section: Element | null): WordPageMargins {
  const margins = findChildByTag(section, 'w:pgMar');
  const read = (side: string) => readLength(margins, side);
  return {
    top: read('top'),
    right: read('right'),
    bottom: read('bottom'),
    left: read('left'),
    footer: read('footer'),
    gutter: read('gutter'),
    header: read('header'),
  };
}

/** Nothing for a section that says nothing of them. */
export function readPageNumbers(section: Element | null): { readonly start?: number; readonly format?: string } {
  const numbers = findChildByTag(section, 'w:pgNumType');
  return numbers
    ? { start: parseInt(getOoxAttr(numbers, 'w:start') ?? '', 10) || 1, format: getOoxAttr(numbers, 'w:fmt') || 'decimal' }
    : {};
}

const readLength = (element: Element | null, name: string): number => parseInt(getOoxAttr(element, `w:${name}`) ?? '', 10) || 0;
