/** Passages of response templates as HTML for the editor. */
import { adaptHighlights } from '../../docx-import/word-paragraph.ts';
import type { Docx } from '../../docx-library/docx.ts';
import { ooxmlToCssCounterStyle } from '../../docx-library/formatting/counter-formats.ts';
import { OoxmlMarkerData } from '../../docx-library/formatting/marker-data.ts';
import { wordHtmlClasses, wpToHtml } from '../../docx-library/word-html.ts';
import { continueNumberingStart } from '../../editor/list-numbering.ts';

const headings = ['h2', 'h3', 'h4'];

/** By our styles or Word's own, whose names are English in all its languages; also by styles that rest on them. */
function headingTag(docx: Docx, paragraph: Element): string | undefined {
  const { styleId } = docx.computeParagraphStyle(paragraph);
  const names = docx.stylex.getStyleChain(styleId).map((style) => style.querySelector(':scope > *|name')?.getAttribute('w:val'));
  const [, level] = /^(?:KelvoHeading|heading )([1-3])$/im.exec([styleId, ...names].join('\n')) ?? [];
  return headings[Number(level) - 1];
}

/** One element per paragraph, without list numbers: the editor counts by itself. */
export const wpElementsToHtmlElements = (docx: Docx, paragraphs: readonly Element[]): HTMLElement[] =>
  paragraphs.map((paragraph) => {
    const { p } = wpToHtml(docx, paragraph, 0);
    adaptHighlights(p); // prompts stand out until they are answered
    const [first] = p.children;
    if (first?.classList.contains(wordHtmlClasses.autoNumber)) {
      const next = first.nextSibling;
      first.remove();
      if (next?.nodeType === Node.TEXT_NODE && !next.textContent!.trim()) next.remove();
    }
    const name = headingTag(docx, paragraph);
    if (!name) return p;
    const heading = document.createElement(name);
    for (const attribute of p.attributes) heading.setAttribute(attribute.name, attribute.value);
    heading.append(...p.childNodes);
    return heading;
  });

export function blocksToHtml(docx: Docx, blocks: readonly Element[]): string {
  const writer = new ListWriter(docx);
  for (const block of blocks) {
    if (block.localName === 'tbl') writer.root.append(tableToHtml(docx, block));
    else writer.add(block, wpElementsToHtmlElements(docx, [block])[0]!);
  }
  return writer.root.innerHTML;
}

/** Paragraphs that Word counts become lists of the editor, one within the other. A list that was interrupted goes on counting. */
class ListWriter {
  readonly root = document.createElement('div');
  private readonly docx: Docx;
  /** From the outermost list to the one that was written last. */
  private lists: HTMLElement[] = [];
  private readonly begun = new Set<string | undefined>();
  private readonly counts = new Map<string | undefined, readonly number[]>();

  constructor(docx: Docx) {
    this.docx = docx;
  }

  add(paragraph: Element, element: HTMLElement): void {
    const { isNumbered, numId, ilvl = 0 } = this.docx.getListDefinition(paragraph);
    const marker = this.docx.getMarkerData(paragraph);
    const counts = this.count(numId, ilvl);
    const isCompound = marker.levels.length > 1; // "2.1" is nothing that the editor can count, so it stands as text
    if (isCompound && element.localName === 'p') element.prepend(`${withCounts(marker, counts)} `);
    if (!isNumbered || isCompound || !marker.toString() || element.localName !== 'p') {
      this.root.append(element);
      return;
    }
    if (this.lists[0] !== this.root.lastElementChild) this.lists = [];
    const depth = Math.min(ilvl, this.lists.length);
    this.lists.length = Math.min(this.lists.length, depth + 1);
    const [name, style] = marker.isBullet ? ['ul', ''] : ['ol', ooxmlToCssCounterStyle(marker.formats[ilvl])];
    if (this.lists[depth]?.localName !== name) {
      const list = document.createElement(name);
      list.style.listStyleType = style;
      if (!depth && name === 'ol' && this.begun.has(numId)) list.setAttribute('start', String(continueNumberingStart));
      (this.lists[depth - 1]?.lastElementChild ?? this.root).append(list);
      this.lists[depth] = list;
    }
    this.begun.add(numId);
    const item = document.createElement('li');
    item.append(...element.childNodes);
    this.lists[depth]!.append(item);
  }

  /** How many stand before it, on its own and the outer levels. The library cannot tell: it is given copies, which stand nowhere. */
  private count(list: string | undefined, level: number): readonly number[] {
    const counts = (this.counts.get(list) ?? []).slice(0, level + 1);
    counts[level] = (counts[level] ?? -1) + 1;
    this.counts.set(list, counts);
    return counts;
  }
}

const withCounts = ({ levelText, counterData }: OoxmlMarkerData, counts: readonly number[]): OoxmlMarkerData =>
  new OoxmlMarkerData(
    levelText,
    counterData.map((counter) => ({ ...counter, offset: counts[counter.level - 1] ?? 0 })),
    { lowestStart: 0 },
  );

const childrenOf = (element: Element, name: string): Element[] => [...element.children].filter(({ localName }) => localName === name);

function tableToHtml(docx: Docx, table: Element): HTMLTableElement {
  const element = document.createElement('table');
  for (const row of childrenOf(table, 'tr')) {
    const cells = element.insertRow();
    for (const cell of childrenOf(row, 'tc')) cells.insertCell().append(...wpElementsToHtmlElements(docx, childrenOf(cell, 'p')));
  }
  return element;
}
