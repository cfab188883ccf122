/** Reads the first worksheet of an Excel workbook: values with their kind, and the fonts of rows and of parts of a text. */
import { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import { xmlFault } from '../text/xml-fault.ts';

export interface TextFont {
  readonly bold?: boolean;
  readonly italic?: boolean;
  readonly underline?: boolean;
  readonly strike?: boolean;
  readonly vertAlign?: 'superscript' | 'subscript';
}

export interface TextRun {
  readonly text: string;
  readonly font: TextFont;
}

export interface SheetCell {
  readonly kind: 'text' | 'number' | 'boolean' | 'error' | 'date';
  readonly text: string;
  /** Only of texts with fonts of their own. */
  readonly runs?: readonly TextRun[] | undefined;
  /** What the value is computed from. */
  readonly formula?: string | undefined;
  /** For a cell that holds a picture: where the workbook tells which. */
  readonly valueMetadata?: number | undefined;
}

export interface SheetRow {
  /** As the program that made the workbook shows it. Empty rows may be left out of the file. */
  readonly number: number;
  /** Style of the row as a whole. */
  readonly font: TextFont;
  /** By column letters. */
  readonly cells: ReadonlyMap<string, SheetCell>;
}

/** Number formats of dates and times that files name by number alone. */
const DATE_FORMATS = new Set([14, 15, 16, 17, 18, 19, 20, 21, 22, 45, 46, 47]);

export interface Worksheet {
  /** Where its part stands in the workbook. */
  readonly path: string;
  readonly rows: readonly SheetRow[];
}

/** undefined when the workbook has no worksheet. Fails when the bytes are no workbook. */
export async function readFirstWorksheet(bytes: Uint8Array): Promise<readonly SheetRow[] | undefined> {
  return (await readWorksheet(await ZipArchive.open(bytes)))?.rows;
}

/** Empty for a part that the workbook lacks. Fails on a damaged one. */
export const readPart = async (archive: ZipArchive, path: string): Promise<Document> =>
  parseXml(path, (await archive.file(path)?.text()) ?? '<none/>');

export async function readWorksheet(archive: ZipArchive): Promise<Worksheet | undefined> {
  const part = (path: string) => readPart(archive, path);
  if (!archive.file('xl/workbook.xml')) throw new Error('The archive holds no workbook');
  const sheet = all(await part('xl/workbook.xml'), 'sheet')[0];
  const id = sheet?.getAttribute('r:id');
  const relation = all(await part('xl/_rels/workbook.xml.rels'), 'Relationship').find((element) => element.getAttribute('Id') === id);
  const target = relation?.getAttribute('Target');
  if (!target) return undefined;

  const strings = all(await part('xl/sharedStrings.xml'), 'si');
  const styles = readStyles(await part('xl/styles.xml'));
  const path = new URL(target, 'zip:///xl/').pathname.slice(1);
  const rows = all(await part(path), 'row').map((row, index) => ({
    number: Number(row.getAttribute('r') ?? index + 1),
    font: row.getAttribute('customFormat') === '1' ? styles.fontOf(row.getAttribute('s')) : {},
    cells: new Map(
      all(row, 'c').map((cell) => {
        const valueMetadata = Number(cell.getAttribute('vm')) || undefined;
        const content = readCell(cell, strings, styles.isDate);
        return [/^[A-Z]*/.exec(cell.getAttribute('r') ?? '')![0], valueMetadata ? { ...content, valueMetadata } : content] as const;
      }),
    ),
  }));
  return { path, rows };
}

function readCell(cell: Element, strings: readonly Element[], isDate: (style: string | null) => boolean): SheetCell {
  const value = all(cell, 'v')[0]?.textContent ?? '';
  const formula = all(cell, 'f')[0]?.textContent || undefined;
  switch (cell.getAttribute('t')) {
    case 's':
      return { ...readText(strings[Number(value)]), formula };
    case 'inlineStr':
      return { ...readText(all(cell, 'is')[0]), formula };
    case 'str':
      return { kind: 'text', text: value, formula };
    case 'b':
      return { kind: 'boolean', text: value === '1' ? 'true' : 'false', formula };
    case 'e':
      return { kind: 'error', text: value, formula };
    default: {
      const kind = value === '' ? 'text' : isDate(cell.getAttribute('s')) ? 'date' : 'number';
      return { kind, text: kind === 'number' ? String(Number(value)) : value, formula };
    }
  }
}

function readText(element: Element | undefined): SheetCell {
  const runs = element ? all(element, 'r').map((run) => ({ text: textOf(run), font: readFont(all(run, 'rPr')[0]) })) : [];
  if (runs.length) return { kind: 'text', text: runs.map(({ text }) => text).join(''), runs };
  return { kind: 'text', text: element ? textOf(element) : '' };
}

/** Without the pronunciation that East Asian texts carry. */
function textOf(element: Element): string {
  const parts = all(element, 't').filter((text) => text.parentElement?.localName !== 'rPh');
  return parts.map(({ textContent }) => textContent).join('');
}

function readStyles(styles: Document) {
  const formats = all(all(styles, 'cellXfs')[0], 'xf');
  const fonts = all(all(styles, 'fonts')[0], 'font');
  const codes = new Map(all(styles, 'numFmt').map((format) => [format.getAttribute('numFmtId'), format.getAttribute('formatCode') ?? '']));
  const formatOf = (style: string | null) => formats[Number(style ?? 0)];
  return {
    fontOf: (style: string | null) => readFont(fonts[Number(formatOf(style)?.getAttribute('fontId') ?? 0)]),
    isDate: (style: string | null): boolean => {
      const id = formatOf(style)?.getAttribute('numFmtId') ?? '0';
      // letters in quotes, after a backslash or in brackets are no parts of a date
      return DATE_FORMATS.has(Number(id)) || /[dmyhs]/i.test((codes.get(id) ?? '').replace(/"[^"]*"|\\.|\[[^\]]*\]/g, ''));
    },
  };
}

function readFont(font: Element | undefined): TextFont {
  const valueOf = (name: string) => {
    const element = font && all(font, name)[0];
    return element ? (element.getAttribute('val') ?? 'on') : 'none';
  };
  const isOn = (name: string) => !['none', '0', 'false'].includes(valueOf(name));
  const position = valueOf('vertAlign');
  return {
    bold: isOn('b'),
    italic: isOn('i'),
    underline: isOn('u'),
    strike: isOn('strike'),
    ...((position === 'superscript' || position === 'subscript') && { vertAlign: position }),
  };
}

/** A damaged part is not read at all: the parser would give all that stands before the fault. */
function parseXml(path: string, text: string): Document {
  const page = new DOMParser().parseFromString(text, 'application/xml');
  const fault = xmlFault(page);
  if (fault) throw new Error(`${path} is damaged. ${fault}`);
  return page;
}

export function all(root: Element | Document | undefined, name: string): Element[] {
  return root ? [...root.getElementsByTagNameNS('*', name)] : [];
}
