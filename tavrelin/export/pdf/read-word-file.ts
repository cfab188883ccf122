/** Reads a Word file for printing: what its styles, lists, tables and sections make of the text. Only what our exports write is known. */
import { captureException } from '../../common/report.ts';
import { Docx } from '../../docx-library/docx.ts';
import { ommlToMathML } from '../../docx-library/omml-to-mathml.ts';
import { findChildByTag, findDescendantByTags, getOoxAttr } from '../../docx-library/ooxml-functions.ts';
import { parseXml } from '../../docx-library/dom/parse-xml.ts';
import { readRelationships, relationshipsPathOf } from '../../docx-library/package/package-relationships.ts';
import { readPageMargins, readPageNumbers, readPageSize } from '../../docx-library/page-sections.ts';
import { readAllTexts } from '../../docx-library/run-texts.ts';
import { readSymbol } from '../../docx-library/symbol-fonts.ts';
import { mathmlToSvg } from '../../editor/formulas/mathml-to-svg.ts';
import { pause } from '../../common/in-steps.ts';
import type { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import type { Size } from '../../drawings/cells/cell-attributes.ts';
import { convertSvgToPng } from '../word-images.ts';
import { fontFamilyOf } from './pdf-fonts.ts';
import type {
  Banners,
  Block,
  CellLine,
  ParagraphBlock,
  Piece,
  PicturePiece,
  PrintedSection,
  TabStop,
  TableBlock,
  TableCell,
  TextLook,
} from './print-blocks.ts';

const TWIPS = 20;
const EMU = 12_700;
/** Formulas are drawn as bitmaps of 360 dots per inch. */
const DOTS_PER_POINT = 5;
/** Bytes. */
const LARGE_PICTURE = 100_000;
/** Superscript and subscript, in sizes of the text. */
const SMALL = 0.65;
const RISE = { superscript: 0.35, subscript: -0.15 };

/** Content that is missing is marked, for the reader to see it. */
const highlights: Readonly<Record<string, string | undefined>> = { yellow: '#ffff00', green: '#00ff00', blue: '#9fc5ff', red: '#ff8080' };

export class WordFileReader {
  /** All that occur. */
  readonly looks = new Map<string, TextLook>();
  private readonly zip: ZipArchive;
  private readonly docx: Docx;
  private readonly parts = new Map<string, string>();

  private constructor(zip: ZipArchive, docx: Docx) {
    this.zip = zip;
    this.docx = docx;
  }

  static async open(zip: ZipArchive): Promise<WordFileReader> {
    const reader = new WordFileReader(zip, await Docx.loadFromZipFile(zip));
    for (const { path } of zip.entries.filter(({ path }) => path.endsWith('.rels'))) {
      const source = path.replace('_rels/', '').replace(/\.rels$/, '');
      for (const { id, path: target } of readRelationships(await zip.file(relationshipsPathOf(source))?.text(), source))
        if (target) reader.parts.set(id, target);
    }
    return reader;
  }

  async readSections(): Promise<PrintedSection[]> {
    const sections: PrintedSection[] = [];
    let elements: Element[] = [];
    const finish = async (properties: Element | null) => {
      sections.push(await this.readSection(elements, properties, sections.at(-1)));
      elements = [];
    };
    for (const element of this.docx.body.children) {
      if (element.localName === 'sectPr') await finish(element);
      else {
        elements.push(element);
        const end = findDescendantByTags(element, 'w:pPr', 'w:sectPr');
        if (end) await finish(end);
      }
    }
    return sections;
  }

  private async readSection(
    elements: readonly Element[],
    properties: Element | null,
    before: PrintedSection | undefined,
  ): Promise<PrintedSection> {
    const { width, height } = readPageSize(properties);
    const margins = readPageMargins(properties);
    const { start, format = 'decimal' } = readPageNumbers(properties);
    const numbers = findChildByTag(properties, 'w:pgNumType');
    const columns = findChildByTag(properties, 'w:cols');
    const hasFirstPage = !!findChildByTag(properties, 'w:titlePg');
    return {
      blocks: await this.readBlocks(elements),
      width: width / TWIPS,
      height: height / TWIPS,
      margins: Object.fromEntries(Object.entries(margins).map(([side, length]) => [side, length / TWIPS])) as PrintedSection['margins'],
      banners: (await this.readBanners(properties, 'default')) ?? before?.banners ?? { header: [], footer: [] },
      firstPage: hasFirstPage ? ((await this.readBanners(properties, 'first')) ?? { header: [], footer: [] }) : undefined,
      columns: Number(getOoxAttr(columns, 'w:num')) || 1,
      columnGap: Number(getOoxAttr(columns, 'w:space')) / TWIPS,
      isContinuous: getOoxAttr(findChildByTag(properties, 'w:type'), 'w:val') === 'continuous',
      firstNumber: getOoxAttr(numbers, 'w:start') === null ? undefined : start,
      numberFormat: format,
      hasLineNumbers: !!findChildByTag(properties, 'w:lnNumType'),
    };
  }

  /** Undefined for a section that has those of the one before. */
  private async readBanners(section: Element | null, type: 'default' | 'first'): Promise<Banners | undefined> {
    const references = [...(section?.children ?? [])].filter(
      (child) => /^(?:header|footer)Reference$/.test(child.localName) && getOoxAttr(child, 'w:type') === type,
    );
    if (!references.length) return undefined;
    const read = async (kind: string) => {
      const reference = references.find(({ localName }) => localName === `${kind}Reference`);
      const path = this.parts.get(getOoxAttr(reference ?? null, 'r:id') ?? '');
      const xml = path && (await this.zip.file(path)?.text());
      return xml ? this.readBlocks([...parseXml(xml).documentElement.children]) : [];
    };
    return { header: await read('header'), footer: await read('footer') };
  }

  private async readBlocks(elements: readonly Element[]): Promise<Block[]> {
    const blocks: Block[] = [];
    for (const element of elements) {
      await pause();
      if (element.localName === 'p') blocks.push(await this.readParagraph(element));
      else if (element.localName === 'tbl') blocks.push(await this.readTable(element));
    }
    return blocks;
  }

  private async readParagraph(paragraph: Element): Promise<ParagraphBlock> {
    const { docx } = this;
    const format = docx.stylex.inspectParagraphStyle(paragraph);
    const read = format.getParAttrs({ withDefault: true });
    const points = (twips: number | null) => (twips ?? 0) / TWIPS;
    const look = this.lookOf(format.getRunAttrs({ withDefault: true }));
    const pieces = await this.readPieces(paragraph);
    const setting = (name: string) =>
      format._contributors.map(({ subjectEl }) => findDescendantByTags(subjectEl, 'w:pPr', name)).find(Boolean);
    const isOn = (name: string) => {
      const element = findDescendantByTags(paragraph, 'w:pPr', name) ?? setting(name);
      return !!element && !/^(?:0|false|off)$/.test(getOoxAttr(element, 'w:val') ?? '');
    };
    const alignment = { start: 'left', center: 'center', end: 'right', both: 'justify' } as const;
    return {
      pieces: [...this.readMarker(paragraph, look), ...pieces],
      look,
      alignment: alignment[read.justification as keyof typeof alignment] ?? 'left',
      left: points(read.marginLeft),
      right: points(read.marginRight),
      firstLine: points(read.firstLine),
      above: points(read.spaceAbove),
      below: points(read.spaceBelow),
      spacing: (read.spaceLine || 240) / 240,
      tabStops: (format.getAttr('tabStops') ?? []).flatMap(({ type, position }): TabStop[] =>
        type === 'clear' ? [] : [{ type: type === 'center' || type === 'right' ? type : 'left', position: position / TWIPS }],
      ),
      keepsNext: isOn('w:keepNext'),
      startsPage: isOn('w:pageBreakBefore'),
    };
  }

  /** Number or bullet of a list's item. */
  private readMarker(paragraph: Element, look: TextLook): Piece[] {
    const { docx } = this;
    const marker = docx.getMarkerData(paragraph);
    const { listLevelText, listCounterFontName, listCounterFontSize, listCounterBold, listCounterItalic } = docx.stylex
      .inspectParagraphStyle(paragraph)
      .getListAttrs();
    const bullet = (listLevelText ?? '').replace(/[\uf000-\uf8ff]/g, (sign) => readSymbol(sign.charCodeAt(0), listCounterFontName));
    const text = marker.isBullet && marker.levelText ? bullet : marker.toString();
    if (!text) return [];
    const own = {
      ...{ bold: listCounterBold ?? look.bold, italic: listCounterItalic ?? look.italic },
      size: listCounterFontSize ?? look.size,
      family: listCounterFontName && !marker.isBullet ? fontFamilyOf(listCounterFontName) : look.family,
    };
    return [{ text: `${text}\t`, look: this.shareLook({ ...look, ...own, underline: false, strike: false }) }];
  }

  private lookOf(format: ReturnType<Docx['getWrStyle']>): TextLook {
    const shift = format.vertAlign === 'superscript' || format.vertAlign === 'subscript' ? format.vertAlign : undefined;
    const size = format.fontSize ?? 12;
    return this.shareLook({
      family: fontFamilyOf(format.fontName),
      bold: !!format.bold,
      italic: !!format.italic,
      size: shift ? size * SMALL : size,
      underline: !!format.underlined,
      strike: !!format.deleted,
      rise: shift ? size * RISE[shift] : 0,
      highlight: highlights[format.highlightColor ?? ''],
    });
  }

  /** Neighbours that look the same are printed as one text. */
  private shareLook(look: TextLook): TextLook {
    const key = JSON.stringify(look);
    const known = this.looks.get(key);
    if (!known) this.looks.set(key, look);
    return known ?? look;
  }

  private async readPieces(paragraph: Element): Promise<Piece[]> {
    const pieces: Piece[] = [];
    for (const run of this.docx.getRuns(paragraph)) {
      if (run.localName === 'oMath') pieces.push(...(await this.drawFormula(run)));
      else {
        const format = this.docx.stylex.inspectRunStyle(run).getRunAttrs({ withDefault: true });
        if (format.hidden) continue;
        const look = this.lookOf(format);
        if (/^\s*PAGE\b/.test(getOoxAttr(run.closest('*|fldSimple'), 'w:instr') ?? '')) pieces.push({ look });
        else {
          const text = readAllTexts(this.docx, run)
            .map((each) => each.text)
            .join('');
          if (text) pieces.push({ text: format.allCaps || format.smallCaps ? text.toUpperCase() : text, look });
          for (const drawing of run.querySelectorAll('*|drawing')) pieces.push(...(await this.readPicture(drawing)));
        }
      }
    }
    return pieces;
  }

  private async readPicture(drawing: Element): Promise<PicturePiece[]> {
    const extent = drawing.querySelector('*|extent');
    const path = this.parts.get(getOoxAttr(drawing.querySelector('*|blip'), 'r:embed') ?? '');
    const bytes = path && (await this.zip.file(path)?.bytes());
    if (!bytes || !extent) return [];
    const [width, height] = ['cx', 'cy'].map((name) => Number(extent.getAttribute(name)) / EMU) as [number, number];
    const picture = await makePrintable(bytes, { width, height }, path);
    return [{ picture, width, height, depth: 0, isOver: !!drawing.querySelector('*|anchor') }];
  }

  /** One that cannot be drawn is printed as its letters. */
  private async drawFormula(formula: Element): Promise<Piece[]> {
    const look = this.lookOf(this.docx.stylex.inspectRunStyle(formula).getRunAttrs({ withDefault: true }));
    const math = ommlToMathML(formula);
    if (!math) return [];
    try {
      const svg = await mathmlToSvg(math.outerHTML, formula.closest('*|oMathPara') ? 'block' : 'inline');
      const [, top, width, height] = /viewBox="([^"]*)"/
        .exec(svg)![1]!
        .split(' ')
        .map((length) => (Number(length) / 1000) * look.size);
      const black = new Blob([svg.replace('<svg ', '<svg color="black" ')], { type: 'image/svg+xml' });
      const picture = await convertSvgToPng(black, { width: width! * DOTS_PER_POINT, height: height! * DOTS_PER_POINT });
      return [{ picture, width: width!, height: height!, depth: height! + top!, isOver: false }];
    } catch (error) {
      captureException(error);
      return [{ text: formula.textContent, look }];
    }
  }

  private async readTable(table: Element): Promise<TableBlock> {
    const widths = Array.from(
      table.querySelectorAll(':scope > *|tblGrid > *|gridCol'),
      (column) => Number(getOoxAttr(column, 'w:w')) / TWIPS,
    );
    const rows: { cells: TableCell[]; isHeading: boolean }[] = [];
    /** Cells that may go on in the next row, by their first column. */
    const open = new Map<number, { rows: number }>();
    for (const row of table.querySelectorAll(':scope > *|tr')) {
      const cells: TableCell[] = [];
      let column = 0;
      for (const element of row.querySelectorAll(':scope > *|tc')) {
        const properties = findChildByTag(element, 'w:tcPr');
        const span = Number(getOoxAttr(findChildByTag(properties, 'w:gridSpan'), 'w:val')) || 1;
        const merge = findChildByTag(properties, 'w:vMerge');
        const above = merge && getOoxAttr(merge, 'w:val') !== 'restart' && open.get(column);
        if (above) above.rows++;
        else {
          const cell = {
            blocks: await this.readBlocks([...element.children]),
            left: sum(widths.slice(0, column)),
            width: sum(widths.slice(column, column + span)),
            rows: 1,
            lines: readLines(findChildByTag(properties, 'w:tcBorders')),
            placement: (getOoxAttr(findChildByTag(properties, 'w:vAlign'), 'w:val') ?? 'top') as TableCell['placement'],
          };
          cells.push(cell);
          open.set(column, cell);
        }
        column += span;
      }
      rows.push({ cells, isHeading: !!findDescendantByTags(row, 'w:trPr', 'w:tblHeader') });
    }
    return { rows };
  }
}

/** Other formats are unknown to PDF, and of a large PNG the page would be busy for seconds. Nobody sees more than 300 dots per inch. */
async function makePrintable(bytes: Uint8Array, { width, height }: Size, path: string): Promise<Uint8Array> {
  const isJpeg = /\.jpe?g$/i.test(path);
  if (isJpeg || (/\.png$/i.test(path) && bytes.length < LARGE_PICTURE)) return bytes;
  const image = await createImageBitmap(new Blob([bytes as BlobPart]));
  const scale = Math.min(1, (width * 300) / 72 / image.width, (height * 300) / 72 / image.height);
  const canvas = new OffscreenCanvas(Math.ceil(image.width * scale), Math.ceil(image.height * scale));
  const context = canvas.getContext('2d')!;
  context.fillStyle = 'white';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.drawImage(image, 0, 0, canvas.width, canvas.height);
  image.close();
  const picture = await canvas.convertToBlob({ type: 'image/jpeg', quality: 0.95 });
  return new Uint8Array(await picture.arrayBuffer());
}

const sum = (numbers: readonly number[]): number => numbers.reduce((total, number) => total + number, 0);

function readLines(borders: Element | null): TableCell['lines'] {
  return Object.fromEntries(
    [...(borders?.children ?? [])].flatMap((border): [string, CellLine][] => {
      const [style, size, color] = ['w:val', 'w:sz', 'w:color'].map((name) => getOoxAttr(border, name) ?? '');
      if (style === 'none' || style === 'nil') return [];
      const width = Number(size) / 8 || 0.5;
      const dash = style === 'dashed' ? [4 * width, 2 * width] : style === 'dotted' ? [width, width] : [];
      return [[border.localName, { width, color: /^[\da-f]{6}$/i.test(color!) ? `#${color}` : '#000000', dash }]];
    }),
  );
}
