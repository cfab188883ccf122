/** Reads who may respond from the first worksheet of a workbook. */
import { readFirstWorksheet } from '../../common/files/worksheet.ts';
import type { AttorneyRecord } from '../../document-services/prosecution/prosecution-package-service.ts';
import { defaultFieldOrder, type ImportAttorneysFromXlsx } from '../data-workbook.ts';

/** Columns have the fields that the first row names. Without such names they are in the default order, and the first row is an attorney. */
export const importAttorneysFromXlsx: ImportAttorneysFromXlsx = async (workbook) => {
  const rows = await readFirstWorksheet(workbook).catch((error: unknown) => {
    throw new Error("That doesn't appear to be an XLSX file", { cause: error });
  });
  if (!rows) throw new Error("That file doesn't appear to have any XLSX content");
  if (!rows.length) throw new Error('That file seems to have an empty first worksheet');
  const header = Array.from(rows[0]!.cells, ([column, { text }]) => [column, text.trim()] as const);
  const named = header.filter(([, text]) => isField(text));
  const inOrder = defaultFieldOrder.map((field, index) => [String.fromCharCode(65 + index), field] as const);
  const fields = new Map<string, string>(named.length ? named : inOrder);
  return rows.slice(named.length ? 1 : 0).map(({ cells }): AttorneyRecord => {
    const values = Array.from(cells, ([column, { text }]) => [fields.get(column), text]).filter(([field, text]) => field && text);
    return Object.fromEntries(values);
  });
};

const isField = (text: string): boolean => (defaultFieldOrder as readonly string[]).includes(text);
