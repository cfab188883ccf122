/** Boilerplate inserts from the first worksheet of a workbook: the name in column A, the text in column B, no header. */
import { makeBoilerplate, type BoilerplateInsert } from './boilerplate-insert.ts';
import { readFirstWorksheet, type SheetCell, type SheetRow, type TextFont } from './worksheet.ts';

/** Fails with a message for the user. Texts stay texts: "<b>" in a cell is no markup. */
export async function importListFromXlsx(file: Blob): Promise<BoilerplateInsert[]> {
  const rows = await readRows(file);
  if (!rows) throw new Error("That file doesn't appear to have any XLSX content");
  if (!rows.length) throw new Error('That file seems to have an empty first worksheet');
  return rows.flatMap(({ font, cells }) => {
    const content = contentOf(cells.get('B'));
    if (!content) return [];
    const paragraph = document.createElement('p');
    paragraph.append(inFont(content, font, ['b', 'i', 'u', 's', 'sup', 'sub']));
    return [makeBoilerplate(cells.get('A')?.text ?? '', paragraph.outerHTML)];
  });
}

async function readRows(file: Blob): Promise<readonly SheetRow[] | undefined> {
  try {
    return await readFirstWorksheet(new Uint8Array(await file.arrayBuffer()));
  } catch (error) {
    throw new Error("That doesn't appear to be an XLSX file", { cause: error });
  }
}

/** Nothing for a row that is left out. */
function contentOf(cell: SheetCell | undefined): Node | undefined {
  if (!cell) return undefined;
  const { kind, text, runs, formula } = cell;
  if (formula) return document.createTextNode(!text || text === '0' || text === 'false' ? formula : text);
  if ((kind !== 'text' && kind !== 'number') || !text || (kind === 'number' && text === '0')) return undefined;
  const content = document.createDocumentFragment();
  for (const run of runs ?? [{ text, font: {} }])
    content.append(inFont(document.createTextNode(run.text), run.font, ['s', 'u', 'i', 'b', 'sup', 'sub']));
  return content;
}

const isSet: Record<string, (font: TextFont) => boolean | undefined> = {
  b: ({ bold }) => bold,
  i: ({ italic }) => italic,
  u: ({ underline }) => underline,
  s: ({ strike }) => strike,
  sup: ({ vertAlign }) => vertAlign === 'superscript',
  sub: ({ vertAlign }) => vertAlign === 'subscript',
};

/** Wraps the content in the font's elements, the first name outermost. */
function inFont(content: Node, font: TextFont, names: readonly string[]): Node {
  return names.reduceRight((inner, name) => {
    if (!isSet[name]!(font)) return inner;
    const element = document.createElement(name);
    element.append(inner);
    return element;
  }, content);
}
