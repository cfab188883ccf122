/** Gives the lists of a text their numbers. Word counts together what names one numbering instance, wherever it stands. */
import type { ModelElement, ModelNode } from 'ckeditor5';
import { normalizeListStyle, type ListStyle } from '../../common/text/list-styles.ts';
import { captureException } from '../../common/report.ts';
import { WordStyleIds, type WordStyleId } from '../../docx-library/formatting/word-style-ids.ts';
import { getOoxAttr } from '../../docx-library/ooxml-functions.ts';
import { CLAIM_LEVEL_ATTRIBUTE } from '../../editor/claim-editing.ts';
import { continuesNumbering, numericAttribute } from '../../editor/list-numbering.ts';
import { MARKER_PLACEHOLDER } from '../../editor/marker-names.ts';
import { claimParagraphStyle } from '../claims-in-word.ts';
import { addNumberingInstance, type LevelOverride } from '../document-styles.ts';
import type { WordExport } from './word-export.ts';

export interface ListPlace {
  readonly style: WordStyleId;
  readonly numId: number;
  readonly ilvl: number;
}

type ListKind = 'numbered' | 'bulleted';

/** One list as the page shows it: inside another item, a new one begins. */
interface List {
  readonly kind: ListKind;
  readonly indent: number;
  readonly look: Level;
  readonly instance: Instance;
}
interface Level {
  /** Absent where the definition's own counts. */
  readonly numFmt?: string | undefined;
  readonly start: number;
}
interface Instance {
  readonly style: WordStyleId;
  /** How far the clause in which the list stands is indented, in twips. */
  readonly indent: number;
  readonly levels: Map<number, Level>;
  readonly items: Map<ModelElement, number>;
}

const formats: Partial<Readonly<Record<ListStyle, string>>> = {
  decimal: 'decimal',
  'decimal-leading-zero': 'decimalZero',
  'lower-latin': 'lowerLetter',
  'upper-latin': 'upperLetter',
  'lower-roman': 'lowerRoman',
  'upper-roman': 'upperRoman',
  none: 'none',
};

export class ListNumbering {
  private readonly export: Pick<WordExport, 'styles' | 'hooks'>;
  private readonly isInClaim: boolean;
  private readonly places = new Map<ModelElement, ListPlace>();
  /** The last number of each style, since a list can go on from an earlier one. */
  private readonly lastNumbers = new Map<ListStyle, number>();

  constructor(wordExport: ListNumbering['export'], isInClaim: boolean) {
    this.export = wordExport;
    this.isInClaim = isInClaim;
  }

  /** Ask for the items in their order. */
  placeOf(item: ModelElement): ListPlace {
    const known = this.places.get(item);
    if (known) return known;
    const items = itemsFrom(item);
    this.export.hooks.onListItems?.(items);
    for (const instance of this.group(items)) this.writeInstance(instance);
    return this.places.get(item)!;
  }

  private group(items: readonly ModelElement[]): Set<Instance> {
    const instances = new Set<Instance>();
    const open: List[] = [];
    for (const item of items) {
      const indent = numericAttribute(item, 'listIndent');
      const kind = item.getAttribute('listType') === 'numbered' ? 'numbered' : 'bulleted';
      const numFmt = this.formatOf(item, kind);
      while (open.length && open.at(-1)!.indent > indent) open.pop();
      let list = open.at(-1);
      if (list?.indent !== indent || list.kind !== kind || list.look.numFmt !== numFmt) {
        if (list?.indent === indent) open.pop();
        const look = { numFmt, start: this.startOf(item) };
        list = { kind, indent, look, instance: this.instanceFor(item, kind, indent, look, open.at(-1)) };
        open.push(list);
        instances.add(list.instance);
      }
      list.instance.items.set(item, indent);
      if (!indent && kind === 'numbered') this.count(item, list);
    }
    return instances;
  }

  /** A list inside another of its kind is a level of that one, unless that level looks otherwise already. */
  private instanceFor(item: ModelElement, kind: ListKind, indent: number, look: Level, outer: List | undefined): Instance {
    const known = outer?.instance.levels.get(indent);
    const fits = !known || (known.numFmt === look.numFmt && known.start === look.start);
    const instance = outer?.kind === kind && fits ? outer.instance : this.newInstance(item, kind);
    instance.levels.set(indent, look);
    return instance;
  }
  private newInstance(item: ModelElement, kind: ListKind): Instance {
    const { bulletedList, claimBulletedList, claimNumberedList, numberedList } = WordStyleIds;
    const styles = this.isInClaim
      ? { numbered: claimNumberedList, bulleted: claimBulletedList }
      : { numbered: numberedList, bulleted: bulletedList };
    const indent = item.hasAttribute(CLAIM_LEVEL_ATTRIBUTE) ? this.indentOf(claimParagraphStyle(item)) : 0;
    return { style: styles[kind], indent, levels: new Map(), items: new Map() };
  }

  private formatOf(item: ModelElement, kind: ListKind): string | undefined {
    if (kind === 'bulleted') return undefined;
    const style = item.getAttribute('listStyle');
    if (this.isInClaim && (!style || style === 'default')) return 'lowerLetter';
    return formats[normalizeListStyle(style)];
  }
  private startOf(item: ModelElement): number {
    return continuesNumbering(item) ? (this.lastNumbers.get(styleOf(item)) ?? 0) + 1 : numericAttribute(item, 'listStart') || 1;
  }
  private count(item: ModelElement, { instance, look }: List): void {
    const before = [...instance.items].filter(([, indent]) => !indent).length - 1;
    this.lastNumbers.set(styleOf(item), look.start + before);
  }

  private writeInstance({ style, indent, levels, items }: Instance): void {
    const definition = wordElements(this.export.styles.numberingDOM, 'abstractNum').find(
      (each) => getOoxAttr(each.getElementsByTagName('w:pStyle')[0], 'w:val') === style,
    );
    if (!definition) captureException(`No pStyle element found in numbering XML for ${style}`);
    const overrides = wordElements(definition, 'lvl').map((level, ilvl): LevelOverride | undefined => {
      const { numFmt, start = 1 } = levels.get(ilvl) ?? {};
      const own = getOoxAttr(level.getElementsByTagName('w:numFmt')[0], 'w:val') ?? 'decimal';
      const left = Number(getOoxAttr(level.getElementsByTagName('w:ind')[0], 'w:left')) || 0;
      return {
        ...((indent || (numFmt && numFmt !== own)) && { numFmt: numFmt ?? own }),
        ...(indent && { indent: indent + left }),
        ...(start !== 1 && { start: String(start) }),
      };
    });
    const numId = addNumberingInstance(this.export.styles.numberingDOM, definition, overrides);
    for (const [item, ilvl] of items) this.places.set(item, { style, numId, ilvl });
  }

  private indentOf(styleId: WordStyleId): number {
    const style = wordElements(this.export.styles.stylesDOM, 'style').find((each) => getOoxAttr(each, 'w:styleId') === styleId);
    return Number(getOoxAttr(style?.getElementsByTagName('w:ind')[0], 'w:left')) || 0;
  }
}

const styleOf = (item: ModelElement): ListStyle => normalizeListStyle(item.getAttribute('listStyle'));
const wordElements = (parent: Document | Element | undefined, name: string): Element[] =>
  Array.from(parent?.getElementsByTagName(`w:${name}`) ?? []);

/** With the markers of comments and changes between them. */
function itemsFrom(first: ModelElement): ModelElement[] {
  const items: ModelElement[] = [];
  for (let node: ModelNode | null = first; node; node = node.nextSibling) {
    if (node.is('element', 'listItem')) items.push(node);
    else if (!node.is('element', MARKER_PLACEHOLDER)) break;
  }
  return items;
}
