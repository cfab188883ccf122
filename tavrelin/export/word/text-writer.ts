/** Writes one text as paragraphs and tables of Word, with a marker wherever a comment or tracked change begins or ends. */
import type { ModelElement, ModelNode, ModelText } from 'ckeditor5';
import { pause } from '../../common/in-steps.ts';
import { captureException } from '../../common/report.ts';
import { insertInOrder } from '../../docx-library/dom/schema-order.ts';
import { WordStyleIds, type WordStyleId } from '../../docx-library/formatting/word-style-ids.ts';
import { makeNumPr, ooxmlEl } from '../../docx-library/ooxml-functions.ts';
import type { Size } from '../../drawings/cells/cell-attributes.ts';
import { getAllDescendants } from '../../editor/fields/model-text.ts';
import type { MediaFile } from '../../editor/media-file.ts';
import { MARKER_PLACEHOLDER, markerGroup, markerGroups } from '../../editor/marker-names.ts';
import { claimParagraphStyle } from '../claims-in-word.ts';
import type { ContentBlock, ContentKind } from '../content-block.ts';
import { writeFormula } from '../equations.ts';
import type { ExportEditor } from '../export-editors.ts';
import { keepBreak, makeMarkerElement } from '../kelvo-marker.ts';
import { COLUMN_GAP, makeWordParagraph, pageNumberField } from '../word-document.ts';
import { imageToDocxRuns, type ImageRunOptions } from '../word-images.ts';
import {
  createStyledTextRun,
  highlightColors,
  missingContentParagraph,
  missingContentRun,
  textAttributeToRunOption,
  type HighlightColor,
  type RunStyleName,
} from '../word-runs.ts';
import { writeChemistryObject } from './chemistry-object.ts';
import { ListNumbering } from './list-numbering.ts';
import { writeTable } from './table-writer.ts';
import type { WordExport } from './word-export.ts';

export interface TextOptions {
  /** The page's size, in twips. */
  readonly docDimensions: Size;
  /** Number and status of a claim; its paragraphs have the styles of claims. */
  readonly claimsPrepend?: readonly Element[];
  /** Holds for all its text. */
  readonly runStyleOverride?: RunStyleName | undefined;
  /** Holds for plain paragraphs. */
  readonly style?: WordStyleId;
}

/** What the cell of a table gives to its blocks. */
export interface CellOptions {
  readonly style: WordStyleId;
  readonly alignment: string | undefined;
  readonly docDimensions: Size;
}

/** In twips: as much as styles leave above one. */
const ROOM_BELOW_TABLE = 120;

const alignments: Readonly<Record<string, string>> = { center: 'center', right: 'right', justify: 'both', left: 'left' };
const blockStyles: Readonly<Record<string, WordStyleId>> = {
  ...{ heading1: WordStyleIds.heading1, heading2: WordStyleIds.heading2, heading3: WordStyleIds.heading3 },
  ...{ heading4: WordStyleIds.heading4, heading5: WordStyleIds.heading5, code: WordStyleIds.code },
  ...{ header: WordStyleIds.header, footer: WordStyleIds.footer, figureCaption: WordStyleIds.imageCaption },
};

export class TextWriter {
  readonly text: ExportEditor;
  readonly options: TextOptions;
  private readonly export: WordExport;
  private readonly lists: ListNumbering;
  /** Stands before the first paragraph. */
  private prefix: readonly Element[];
  /** Markers that begin between two blocks begin with the next one. */
  private waiting: Element[] = [];
  /** Those that begin within a text, by name. */
  private readonly begun = new Map<string, Element>();
  private last: Element | undefined;
  private columns = 1;

  constructor(text: ExportEditor, wordExport: WordExport, options: TextOptions) {
    this.text = text;
    this.export = wordExport;
    this.options = options;
    this.prefix = options.claimsPrepend ?? [];
    this.lists = new ListNumbering(wordExport, !!options.claimsPrepend);
  }

  /** One block for each stretch with the same number of text columns. */
  async write(): Promise<ContentBlock[]> {
    const blocks: ContentBlock[] = [];
    const finish = async (nodes: readonly ModelNode[], columns: number) => {
      if (!nodes.length) return;
      this.columns = columns;
      const isEmpty = !nodes.some((node) => this.hasContent(node));
      blocks.push({ isEmpty, columns, children: await this.writeBlocks(nodes) });
    };
    let nodes: ModelNode[] = [];
    for (const node of this.text.content.getChildren()) {
      const [content] = node.is('element', 'pageColumns') ? node.getChildren() : [];
      if (!content?.is('element')) {
        nodes.push(node);
        continue;
      }
      await finish(nodes, 1);
      await finish([...content.getChildren()], parseInt(String((node as ModelElement).getAttribute('columnCount')), 10) || 1);
      nodes = [];
    }
    await finish(nodes, 1);
    this.last?.append(...this.waiting);
    return blocks;
  }

  /** How long a line is, in twips. */
  get textWidth(): number {
    const { left, right } = this.export.styles.margins;
    return (this.options.docDimensions.width - left - right - (this.columns - 1) * COLUMN_GAP) / this.columns;
  }

  async writeBlocks(nodes: Iterable<ModelNode>, cell?: CellOptions): Promise<Element[]> {
    const blocks: Element[] = [];
    for (const node of nodes) {
      await pause();
      if (node.is('element', MARKER_PLACEHOLDER)) this.placeMarker(node);
      else if (node.is('element', 'table')) {
        this.export.hooks.onTable?.(node);
        // without a paragraph between them, two tables would become one
        if (blocks.at(-1)?.localName === 'tbl') blocks.push(ooxmlEl('p'));
        if (this.prefix.length) blocks.push(this.makeParagraph(WordStyleIds.claimLevel0, []));
        blocks.push(await this.contain('table', () => writeTable(this, node)));
      } else if (node.is('element')) {
        const [first, ...others] = await this.writeBlock(node, cell);
        if (first && !cell && node.name === 'paragraph' && blocks.at(-1)?.localName === 'tbl')
          insertInOrder(first.firstElementChild!, ooxmlEl('spacing', { before: ROOM_BELOW_TABLE }));
        if (first) blocks.push(first, ...others);
      }
    }
    return blocks;
  }

  /** Between two blocks. */
  placeMarker(placeholder: ModelElement): void {
    const { name, startOrEnd } = readPlaceholder(placeholder);
    const isOver = startOrEnd === 'end' && !this.waiting.some((marker) => marker.getAttribute('name') === name);
    const takesBreak = markerGroup(name) === markerGroups.suggestion && (isOver || startOrEnd === 'start');
    const marker = makeMarkerElement({ name, startOrEnd, takesBreak });
    const start = this.begun.get(name);
    if (start) keepBreak(start);
    if (isOver && this.last) this.last.append(marker);
    else this.waiting.push(marker);
  }

  private async writeBlock(element: ModelElement, cell: CellOptions | undefined): Promise<Element[]> {
    const { name } = element;
    const isPicture = name === 'imageBlock';
    const isItem = name === 'listItem';
    if (!isPicture && !isItem && name !== 'paragraph' && !Object.hasOwn(blockStyles, name)) return [];
    const blocks: Element[] = [];
    const isPreamble = name === 'paragraph' && this.prefix.length > 0;
    if (this.prefix.length && !isPreamble) blocks.push(this.makeParagraph(WordStyleIds.claimLevel0, []));
    const write = async () => {
      this.export.hooks.onParagraph?.(element);
      const place = isItem ? this.lists.placeOf(element) : undefined;
      const content = isPicture ? await this.writePicture(element, cell) : await this.writeContent(element, this.stylesAround(element));
      const paragraph = this.makeParagraph(place?.style ?? this.styleOf(element, isPreamble, cell), content);
      const format = paragraph.firstElementChild!;
      if (place) insertInOrder(format, makeNumPr(place.numId, place.ilvl));
      const alignment = alignments[cell?.alignment ?? String(element.getAttribute('alignment'))];
      if (alignment) insertInOrder(format, ooxmlEl('jc', { val: alignment }));
      return paragraph;
    };
    return [...blocks, await this.contain(isItem ? 'list' : 'paragraph', write)];
  }

  private styleOf(element: ModelElement, isPreamble: boolean, cell: CellOptions | undefined): WordStyleId {
    if (element.is('element', 'imageBlock')) return element.hasAttribute('formula') ? WordStyleIds.equation : WordStyleIds.image;
    if (Object.hasOwn(blockStyles, element.name)) return blockStyles[element.name]!;
    if (this.export.styleOverride) return this.export.styleOverride;
    if (cell) return cell.style;
    if (this.options.claimsPrepend) return isPreamble ? WordStyleIds.claimLevel0 : claimParagraphStyle(element);
    if (this.options.style) return this.options.style;
    return this.export.paragraphNumbering && element.getAttribute('isNumbered') ? WordStyleIds.paragraph : WordStyleIds.normal;
  }

  private makeParagraph(style: WordStyleId, content: readonly Element[]): Element {
    const paragraph = makeWordParagraph(style, ...this.prefix, ...this.waiting, ...content);
    this.prefix = [];
    this.waiting = [];
    this.last = paragraph;
    return paragraph;
  }

  private async writeContent(parent: ModelElement, styles: readonly RunStyleName[]): Promise<Element[]> {
    const content: Element[] = [];
    for (const node of parent.getChildren()) {
      if (node.is('$text')) content.push(createStyledTextRun(node.data, [...styles, ...stylesOf(node)], highlightOf(node)));
      else if (node.is('element')) content.push(...(await this.writeObject(node, styles)));
    }
    return content;
  }

  private async writeObject(element: ModelElement, styles: readonly RunStyleName[]): Promise<Element[]> {
    const own = [...styles, ...stylesOf(element)];
    switch (element.name) {
      case MARKER_PLACEHOLDER: {
        const marker = makeMarkerElement(readPlaceholder(element));
        const { name, startOrEnd } = readPlaceholder(element);
        if (startOrEnd === 'start') this.begun.set(name, marker);
        return [marker];
      }
      case 'mathml':
        return [this.writeFormula(element, 'inline')];
      case 'imageInline':
        return this.writePicture(element);
      case 'emptyDocInfo':
        return element.getAttribute('exportField') === 'page-number' ? [pageNumberField()] : [];
      case 'label': {
        const number = this.export.labelMap.get(String(element.getAttribute('labelValue')));
        const content = await this.writeContent(element, own);
        // looks like the name before it
        if (number) content.findLast(({ localName }) => localName === 'r')?.append(createStyledTextRun(` ${number}`).lastElementChild!);
        return content;
      }
      default:
        return this.writeContent(element, own); // such as a citation
    }
  }

  private async writePicture(element: ModelElement, cell?: CellOptions): Promise<Element[]> {
    if (element.hasAttribute('formula')) return [this.writeFormula(element, 'block')];
    const { chemDataLinking, errors, hooks, links } = this.export;
    const { editor } = this.text;
    const url = editor.execute('getImageSourceUrl', element) as string | null;
    const options = {
      resizeWidth: element.getAttribute('resizedWidth') as string | undefined,
      docDimensions: cell?.docDimensions ?? this.options.docDimensions,
      annotate: annotationOf(element),
    };
    const structure = element.getAttribute('chemdrawSrc') as string | undefined;
    const data = structure && (editor.execute('getChemicalDataForImage', element) as MediaFile | undefined);
    if (data) hooks.onOle?.(data);
    const object = data && !chemDataLinking && (await writeChemistryObject(data, url, this.export, { ...options, isInCell: !!cell }));
    if (object && object !== 'failed') return object;
    const picture = await imageToDocxRuns(url, links, errors, hooks, {
      ...options,
      linkTo: structure ? chemDataLinking?.(structure) : undefined,
    });
    return object ? [missingContentRun('ole'), ...picture] : picture;
  }

  private writeFormula(element: ModelElement, insert: 'inline' | 'block'): Element {
    const formula = String(element.getAttribute('formula') ?? '');
    this.export.hooks.onEquation?.(formula);
    try {
      return writeFormula({ formula, insert, annotation: annotationOf(element) });
    } catch (error) {
      captureException(error);
      this.export.errors.add('equation');
      return missingContentRun('equation');
    }
  }

  /** Amended text over several paragraphs has its look on these. */
  private stylesAround(element: ModelElement): RunStyleName[] {
    const { runStyleOverride } = this.options;
    const around = element.getAncestors({ includeSelf: true }).flatMap((each) => (each.is('element') ? stylesOf(each) : []));
    return runStyleOverride ? [runStyleOverride, ...around] : around;
  }

  private hasContent(node: ModelNode): boolean {
    const { schema } = this.text.editor.model;
    const nodes = node.is('element') ? [node, ...getAllDescendants(node)] : [node];
    return nodes.some((each) => (each.is('$text') ? each.data.trim() !== '' : schema.isContent(each)));
  }

  /** What fails leaves a word for the reader, and the rest is written. */
  private async contain(kind: ContentKind, write: () => Element | Promise<Element>): Promise<Element> {
    try {
      return await write();
    } catch (error) {
      captureException(error);
      this.export.errors.add(kind);
      return missingContentParagraph(kind);
    }
  }
}

const readPlaceholder = (element: ModelElement) => ({
  name: String(element.getAttribute('markerName')),
  startOrEnd: element.getAttribute('whichEnd') as 'start' | 'end',
});

const stylesOf = (node: ModelElement | ModelText): RunStyleName[] =>
  Object.entries(textAttributeToRunOption).flatMap(([attribute, style]) => (node.getAttribute(attribute) ? style : []));
const highlightOf = (node: ModelText): HighlightColor | undefined =>
  highlightColors[node.getAttribute('highlight') as keyof typeof highlightColors];

function annotationOf(element: ModelElement): ImageRunOptions['annotate'] {
  const has = (attribute: string) =>
    element.getAncestors({ includeSelf: true }).some((each) => each.is('element') && each.getAttribute(attribute));
  return has('strikethrough') ? 'strikethrough' : has('underline') ? 'underline' : undefined;
}
