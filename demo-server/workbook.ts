/** A spreadsheet file (.xlsx) of one sheet with text cells. */
import { escapeXml, OFFICE, officeFile, relation } from './office-file.ts';

const SHEETS = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';
const TYPE = 'application/vnd.openxmlformats-officedocument.spreadsheetml';

export function workbook(rows: readonly (readonly string[])[]): Uint8Array {
  const cells = rows.map((row, index) => {
    const cell = (text: string, column: number) =>
      `<c r="${String.fromCharCode(65 + column)}${index + 1}" t="inlineStr"><is><t>${escapeXml(text)}</t></is></c>`;
    return `<row r="${index + 1}">${row.map(cell).join('')}</row>`;
  });
  const types = { 'xl/workbook.xml': `${TYPE}.sheet.main+xml`, 'xl/worksheets/sheet1.xml': `${TYPE}.worksheet+xml` };
  return officeFile('xl/workbook.xml', types, {
    'xl/workbook.xml': `<workbook xmlns="${SHEETS}" xmlns:r="${OFFICE}"><sheets><sheet name="Sheet1" sheetId="1" r:id="r1"/></sheets></workbook>`,
    'xl/_rels/workbook.xml.rels': relation('worksheet', 'worksheets/sheet1.xml'),
    'xl/worksheets/sheet1.xml': `<worksheet xmlns="${SHEETS}"><sheetData>${cells.join('')}</sheetData></worksheet>`,
  });
}
