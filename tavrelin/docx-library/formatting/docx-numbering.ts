/** The number or bullet that Word prints before a paragraph. Kept once read: numbers do not follow later edits. */
import { CachedComputer } from './cached-computer.ts';
import { eachLevel, formatCounter, getOoxmlNumberFormat, isOoxmlNumberFormat, ooxmlToCssCounterStyle } from './counter-formats.ts';
import type { DocxDocuments } from '../docx.ts';
import { ListCounters, type LevelCounter } from './list-counters.ts';
import { findAbstractNum, findLevel, findNum, findOverridingLevel } from './list-definitions.ts';
import { OoxmlMarkerData } from './marker-data.ts';
import { findChildByTag, getOoxAttr, paragraphIsDeleted } from '../ooxml-functions.ts';
import { collectNeighbours } from '../run-walker.ts';
import { StyleInspectors } from './style-inspectors.ts';

/** Definition of the list that a paragraph belongs to. */
export interface ListDefinition {
  /** "0" when not numbered. */
  readonly numId: string;
  /** "-1" when not numbered; absent for a level of its own. */
  readonly abstractNumId?: string;
  readonly ilvl: number;
  /**
   * Also true for a list that lacks the paragraph's level; `numId` is then still "0".
   */
  readonly isNumbered: boolean;
  /** Printed left of the page's edge, so nobody sees it. */
  readonly isOffPage: boolean;
  /** Start numbers by level. */
  readonly overrides: Readonly<Record<number, number | null>>;
  readonly pStyle?: string;
  readonly $pPr?: Element;
}

export interface LevelProperties {
  readonly ilvl: number;
  readonly abstractNumId?: string;
  readonly start: number;
  /** One that we can write, or empty. */
  readonly numFmt: string;
  readonly lvlText: string;
  /** 1-based level whose change restarts this one; 0: never. */
  readonly lvlRestart: number;
  readonly isLgl: boolean;
  readonly pStyle?: string;
  readonly pPr?: Element;
}

/** What a paragraph has of a list, before the page is looked at. */
interface Numbering {
  readonly numId: string;
  /** None for a list that lacks the level. */
  readonly level: Element | undefined;
  /**
   * By 0-based level, as they stood before this paragraph; empty when `level` is missing.
   */
  readonly counters: readonly (LevelCounter | undefined)[];
}

const notNumbered: ListDefinition = {
  numId: '0',
  ilvl: 0,
  abstractNumId: '-1',
  isNumbered: false,
  isOffPage: false,
  overrides: {},
  pStyle: '',
};

/** `leftMargin` is that of the page, in twips. */
export class DocxNumbering extends CachedComputer {
  readonly documents: DocxDocuments;
  readonly #getParagraphs: () => readonly Element[];
  /**
   * Filled in one pass at the first question. A paragraph that maps to undefined has been looked
   * at and has no number.
   */
  #numbered: Map<Element, Numbering | undefined> | undefined;

  constructor(documents: DocxDocuments, getParagraphs: () => readonly Element[]) {
    super();
    this.documents = documents;
    this.#getParagraphs = getParagraphs;
  }

  override clearCache(): void {
    super.clearCache();
    // Cached markers and definitions are made from this map, so both must go together.
    this.#numbered = undefined;
  }

  /** Never fails: a list that cannot be numbered gets the empty marker. */
  getMarkerData(paragraph: Element, leftMargin: number): OoxmlMarkerData {
    return this.cacheOrCompute(['getNumberText', paragraph], () => this.#makeMarker(paragraph, leftMargin));
  }
  isNumbered(paragraph: Element, leftMargin: number): boolean {
    return this.getListDefinition(paragraph, leftMargin).isNumbered;
  }

  getListDefinition(paragraph: Element, leftMargin: number): ListDefinition {
    return this.cacheOrCompute(['numberx.getListDefinition', paragraph], () => {
      const numbering = this.#findNumbering(paragraph);
      if (!numbering) return notNumbered;
      const { numId, level } = numbering;
      // The list is known but lacks the level: the defaults stay, and the paragraph is still a
      // list item, though without a number to print.
      if (!level) return { ...notNumbered, isNumbered: true };
      const { abstractNumId, ilvl, pStyle, pPr } = this.readWLvlProps(level);
      const isOffPage = this.numberIsOffPage(paragraph, leftMargin, level);
      return { numId, abstractNumId, ilvl, pStyle, isNumbered: true, isOffPage, $pPr: pPr, overrides: this.getLvlOverrides(numId) };
    });
  }

  numberIsOffPage(paragraph: Element, leftMargin: number, level = this.findWlvl(paragraph)): boolean {
    if (!level) return false;
    const style = StyleInspectors.inspectPPr(this.documents, level);
    // Indents are asked of the level, not of the paragraph. With a margin of 1440, an indent of 0
    // and a hanging indent of 1500, the sum is -60: off the page. Exactly 0 is still on it.
    return leftMargin + (style.getAttr('marginLeft') ?? 0) + (style.getAttr('firstLine') ?? 0) < 0;
  }

  /** The level that numbers the paragraph, or another one of its list. */
  findWlvl(paragraph: Element, levelIndex?: number): Element | undefined {
    const level = StyleInspectors.inspectPPr(this.documents, paragraph).findContributorForType('numberingStyle')?.subjectEl;
    if (!level || levelIndex === undefined || Number(level.getAttribute('w:ilvl')) === levelIndex) return level;
    return this.#findLevelOfList(this.findNumId(paragraph) ?? '', levelIndex);
  }
  findNumId(paragraph: Element): string | undefined {
    // The id was read as a number, so 0 comes out as the string "0", which is not empty and needs
    // a test of its own.
    return StyleInspectors.inspectPPr(this.documents, paragraph).getAttr('numId')?.toString();
  }

  /** The items that the paragraph's number counts on from, at the level, and the number that the first of them had. */
  findListMembers(
    paragraph: Element,
    _leftMargin: number,
    levelIndex = 0,
  ): { readonly startNumber: number; readonly prevListMembers: readonly Element[] } {
    const numbering = this.#findNumbering(paragraph);
    if (!numbering) return { startNumber: 1, prevListMembers: [] };
    const counter = numbering.counters[levelIndex];
    // An implied level lost its first number to a deeper item that came before it. With a start of
    // 1, its first real item had 2.
    const startNumber = this.#getStart(numbering, levelIndex) + (counter?.isImplied ? 1 : 0);
    // `members` is shared between paragraphs and grows with later items; the first `count` are
    // those before this paragraph.
    return { startNumber, prevListMembers: counter?.members.slice(0, counter.count) ?? [] };
  }

  findNum(numId: string): Element | undefined {
    return findNum(this.documents.numbering, numId) ?? undefined;
  }
  getLvlOverrides(numId: string): Record<number, number | null> {
    const overrides = [...(this.findNum(numId)?.children ?? [])].filter((child) => child.tagName === 'w:lvlOverride');
    return Object.fromEntries(
      overrides.map((override) => {
        const start = getOoxAttr(findChildByTag(override, 'w:startOverride'), 'w:val');
        return [Number(override.getAttribute('w:ilvl')), start === null ? null : Number(start)];
      }),
    );
  }

  /**
   * Without a level the defaults hold: level 0, start 1, no format, no text. The restart level
   * defaults to `ilvl`, which read as 1-based is the level just above: for `ilvl` 2, the second
   * level. For `ilvl` 0 it gives 0, so nothing restarts the top level.
   */
  readWLvlProps(level: Element | undefined): LevelProperties {
    return this.cacheOrCompute(['readWLvlProps', level], () => {
      const read = (name: string) => getOoxAttr(findChildByTag(level, `w:${name}`), 'w:val');
      const ilvl = Number(level?.getAttribute('w:ilvl') ?? 0);
      return {
        ilvl,
        abstractNumId: level?.parentElement?.getAttribute('w:abstractNumId') ?? undefined,
        start: Number(read('start') ?? 1),
        numFmt: findUsableFormat(level),
        lvlText: read('lvlText') ?? '',
        lvlRestart: Number(read('lvlRestart') ?? ilvl),
        isLgl: findChildByTag(level, 'w:isLgl') !== null,
        pStyle: read('pStyle') ?? undefined,
        pPr: findChildByTag(level, 'w:pPr') ?? undefined,
      };
    });
  }

  #makeMarker(paragraph: Element, leftMargin: number): OoxmlMarkerData {
    const numbering = this.#findNumbering(paragraph);
    // A paragraph with a break and no text prints no marker, though it was counted with the
    // others.
    const isBreak = numbering && paragraph.querySelector('*|br') && !paragraph.querySelector('*|t');
    if (!numbering?.level || isBreak || this.getListDefinition(paragraph, leftMargin).isOffPage) return new OoxmlMarkerData();
    const { ilvl, isLgl, lvlText, numFmt } = this.readWLvlProps(numbering.level);
    if (numFmt === 'none') return new OoxmlMarkerData();
    // Characters from U+00A0 up often mean something in a symbol font alone, so they become a
    // plain bullet: U+F0B7 gives "•", while "o" stays.
    if (numFmt === 'bullet') return new OoxmlMarkerData(lvlText.replace(/[\u00a0-\uffff]/g, '•'));

    // A set, since the text may name a level twice and `OoxmlMarkerData` throws on a duplicate.
    const digits = new Set(Array.from(eachLevel(lvlText), (match) => Number(match.groups!.level)));
    const counters = Array.from(digits, (level) => {
      const index = level - 1;
      const counter = numbering.counters[index];
      const start = this.#getStart(numbering, index);
      const next = start + (counter?.count ?? 0) + (counter?.isImplied ? 1 : 0);
      // The paragraph's own level takes the next number; the others show the last one given, or
      // their start when unused. For "%1.%2" on `ilvl` 1, with starts of 1, three items on level 0
      // and none yet on level 1, that is 4 - 1 = 3 and 1: "3.1".
      const value = index === ilvl ? next : Math.max(next - 1, start);
      const own = index === ilvl ? numbering.level : this.#findLevelOfList(numbering.numId, index);
      // `isLgl` turns each counter of the marker to decimal, the paragraph's own level included.
      return { start, offset: value - start, level, format: getOoxmlNumberFormat(isLgl ? 'decimal' : this.readWLvlProps(own).numFmt) };
    });
    return new OoxmlMarkerData(lvlText, counters, { lowestStart: 0 });
  }

  #getStart({ numId, counters }: Numbering, level: number): number {
    const counter = counters[level];
    // A restarted counter holds a start of 0 as mere filler until an item or a deeper level uses
    // it, so its start counts only after this test.
    return counter?.count || counter?.isImplied ? counter.start : this.#getFirstNumber(numId, level);
  }
  #getFirstNumber(numId: string, level: number): number {
    // An override of 0, or one without a number, leaves the start of the level in force.
    const override = this.getLvlOverrides(numId)[level] ?? 0;
    const start = override > 0 ? override : this.readWLvlProps(this.#findLevelOfList(numId, level)).start;
    // Cuts 2.7 to 2, and turns a negative or unreadable start into 0.
    return Math.max(0, Math.trunc(start) || 0);
  }
  #findLevelOfList(numId: string, index: number): Element | undefined {
    return this.cacheOrCompute(
      ['findLevelOfList', numId, index],
      () =>
        findOverridingLevel(findNum(this.documents.numbering, numId), index) ??
        findLevel(findAbstractNum(this.documents, numId), index) ??
        undefined,
    );
  }

  #findNumbering(paragraph: Element): Numbering | undefined {
    this.#numbered ??= this.#numberParagraphs(this.#getParagraphs());
    // `has`, not `get`: undefined is a valid answer and must not set off another count.
    if (this.#numbered.has(paragraph)) return this.#numbered.get(paragraph);
    // one that came in later, or that stands outside the body: text boxes and notes count for themselves
    const paragraphs = this.#getParagraphs();
    // The body is counted again as a whole, since a new paragraph can shift the numbers after it.
    if (paragraphs.includes(paragraph)) this.#numbered = this.#numberParagraphs(paragraphs);
    else
      for (const [neighbour, numbering] of this.#numberParagraphs(collectNeighbours(paragraph))) this.#numbered.set(neighbour, numbering);
    return this.#numbered.get(paragraph);
  }

  /** A deleted paragraph mark joins the paragraph with the next: the first of them is numbered, by the last one's list. */
  #numberParagraphs(paragraphs: readonly Element[]): Map<Element, Numbering | undefined> {
    const formats = new Map<Element, Element | undefined>();
    let kept: Element | undefined;
    // Backwards, so that each paragraph finds the next one whose mark remains, itself included.
    // With A and B deleted and C kept, all three map to C: A gets the number, B and C none.
    // Deleted marks at the very end map to undefined and go unnumbered.
    for (const paragraph of paragraphs.toReversed()) {
      if (!paragraphIsDeleted(paragraph)) kept = paragraph;
      formats.set(paragraph, kept);
    }

    const numbered = new Map<Element, Numbering | undefined>();
    // Fresh counters for each pass; paragraphs must be added in document order.
    const lists = new ListCounters();
    let isJoined = false;
    for (const paragraph of paragraphs) {
      const format = formats.get(paragraph);
      numbered.set(paragraph, isJoined || !format ? undefined : this.#numberParagraph(paragraph, format, lists));
      isJoined = format !== paragraph;
    }
    return numbered;
  }

  #numberParagraph(paragraph: Element, format: Element, lists: ListCounters): Numbering | undefined {
    const numId = this.findNumId(format);
    if (!numId || numId === '0') return undefined;
    const level = this.findWlvl(format);
    // An item without a level is not added, so it moves no counter.
    if (!level) return { numId, level, counters: [] };
    const overrides = Object.entries(this.getLvlOverrides(numId));
    // Lists with the same abstract definition share counters through `abstractId`. The result is
    // the state before this item; `#makeMarker` adds the item itself.
    const counters = lists.add({
      paragraph,
      abstractId: getOoxAttr(findAbstractNum(this.documents, numId), 'w:abstractNumId') ?? numId,
      numId,
      level: Number(level.getAttribute('w:ilvl')),
      overriddenLevels: overrides.filter(([, start]) => start).map(([index]) => Number(index)),
      getStart: (index) => this.#getFirstNumber(numId, index),
      getRestart: (index) => this.readWLvlProps(this.#findLevelOfList(numId, index)).lvlRestart,
    });
    return { numId, level, counters };
  }
}

/** Word stores formats that older programs do not know beside one that they do: the first that we can write counts. */
function findUsableFormat(level: Element | undefined): string {
  // Searched at any depth and in document order, since alternatives may stand inside wrapper
  // elements.
  for (const element of level?.querySelectorAll('*|numFmt') ?? []) {
    const stored = element.getAttribute('w:val');
    const format = stored === 'custom' ? ooxmlToCssCounterStyle(stored, element.getAttribute('w:format')) : stored;
    // A custom format that comes out as decimal is passed over, so that a plain one stored beside
    // it can decide.
    if (stored === 'custom' && format === 'decimal') continue;
    // Tried out on 1: a format that gives no text for it does not count as usable.
    if (format && (format === 'bullet' || format === 'none' || (isOoxmlNumberFormat(format) && formatCounter(format, 1)))) return format;
  }
  return '';
}
