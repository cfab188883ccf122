/** The first worksheet of an Excel workbook with the pictures in its cells: those that lie over a cell, and those that are its value. */
import { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import { imageMimeTypesMap } from './mime-types.ts';
import { all, readPart, readWorksheet, type SheetRow } from './worksheet.ts';

export interface CellImage {
  readonly data: Uint8Array;
  /** In small letters, with its dot. */
  readonly ext: string;
  /** Content type; empty for one that pages cannot show. */
  readonly type: string;
}

export class XlsxWorkbook {
  readonly rows: readonly SheetRow[];
  private readonly archive: ZipArchive;
  /** Paths of pictures, by cell: "B3". */
  private readonly pictures: ReadonlyMap<string, string>;

  private constructor(archive: ZipArchive, rows: readonly SheetRow[], pictures: ReadonlyMap<string, string>) {
    this.archive = archive;
    this.rows = rows;
    this.pictures = pictures;
  }

  /** Fails when the file is no workbook or has no sheet. */
  static async fromFile(file: Blob): Promise<XlsxWorkbook> {
    const archive = await ZipArchive.open(new Uint8Array(await file.arrayBuffer()));
    const sheet = await readWorksheet(archive);
    if (!sheet) throw new Error('No worksheet found in the xlsx document');
    const values = await readValuePictures(archive, sheet.rows);
    const anchored = await readAnchoredPictures(archive, sheet.path);
    return new XlsxWorkbook(archive, sheet.rows, new Map([...values, ...anchored])); // what lies over a cell is what the user sees
  }

  /** `row` as Excel shows it, from 1. */
  async getImageForCell(col: string, row: number): Promise<CellImage | undefined> {
    const path = this.pictures.get(`${col}${row}`);
    const data = path && (await this.archive.file(path)?.bytes());
    if (!data) return undefined;
    const ext = /\.[^./]*$/.exec(path)?.[0].toLowerCase() ?? '';
    return { data, ext, type: (imageMimeTypesMap as Readonly<Record<string, string>>)[ext] ?? '' };
  }
}

/** Targets of a part's relationships, by id. */
async function readTargets(archive: ZipArchive, path: string): Promise<ReadonlyMap<string, string>> {
  const relations = await readPart(archive, path.replace(/[^/]*$/, '_rels/$&.rels'));
  return new Map(
    all(relations, 'Relationship').map((relation) => [
      relation.getAttribute('Id') ?? '',
      decodeURI(new URL(relation.getAttribute('Target') ?? '', `zip:///${path}`).pathname.slice(1)),
    ]),
  );
}

async function readAnchoredPictures(archive: ZipArchive, sheetPath: string): Promise<readonly (readonly [cell: string, path: string])[]> {
  const drawing = all(await readPart(archive, sheetPath), 'drawing')[0]?.getAttribute('r:id');
  const path = drawing && (await readTargets(archive, sheetPath)).get(drawing);
  if (!path) return [];
  const page = await readPart(archive, path);
  const targets = await readTargets(archive, path);
  const anchors = [...all(page, 'twoCellAnchor'), ...all(page, 'oneCellAnchor')].reverse(); // the first of several over one cell counts
  return anchors.flatMap((anchor) => {
    const from = all(anchor, 'from')[0];
    const [column, row] = ['col', 'row'].map((name) => parseInt(all(from, name)[0]?.textContent ?? '', 10)) as [number, number];
    const picture = targets.get(all(all(anchor, 'pic')[0], 'blip')[0]?.getAttribute('r:embed') ?? '');
    return picture && !Number.isNaN(column + row) ? [[`${columnLetters(column)}${row + 1}`, picture] as const] : [];
  });
}

/** 0 is A, 26 is AA. */
export function columnLetters(column: number): string {
  const letter = String.fromCharCode(65 + (column % 26));
  return column < 26 ? letter : columnLetters(Math.floor(column / 26) - 1) + letter;
}

/** Each step names the place in the next part. */
async function readValuePictures(
  archive: ZipArchive,
  rows: readonly SheetRow[],
): Promise<readonly (readonly [cell: string, path: string])[]> {
  const cells = rows.flatMap(({ number, cells: own }) =>
    [...own].flatMap(([column, { valueMetadata }]) => (valueMetadata ? [{ cell: `${column}${number}`, valueMetadata }] : [])),
  );
  if (!cells.length) return [];
  const lowest = Math.min(...cells.map(({ valueMetadata }) => valueMetadata));
  const relationsPath = 'xl/richData/richValueRel.xml';
  const [metadata, values, relations] = await Promise.all(
    ['xl/metadata.xml', 'xl/richData/rdrichvalue.xml', relationsPath].map((path) => readPart(archive, path)),
  );
  const targets = await readTargets(archive, relationsPath);
  const entries = all(all(metadata, 'valueMetadata')[0], 'rc');
  return cells.flatMap(({ cell, valueMetadata }) => {
    const value = all(values, 'rv')[Number(entries[valueMetadata - lowest]?.getAttribute('v') ?? NaN)];
    const relation = all(relations, 'rel')[parseInt(all(value, 'v')[0]?.textContent ?? '', 10)];
    const path = targets.get(relation?.getAttribute('r:id') ?? '');
    return path ? [[cell, path] as const] : [];
  });
}
