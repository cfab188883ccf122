/** Fills the citation tables of a disclosure statement, and cleans a Word file before it leaves the program. */
import type { DecoratedDocx } from '../patent/decorated-docx.ts';
import type { DocxZip } from './docx-zip.ts';
import { formatDate } from '../templates/field-format.ts';
import { ooxmlLibraryConfig } from './library-config.ts';
import { ooxmlEl } from '../ooxml-functions.ts';
import { makeTextRun } from '../run-text.ts';
import { insertInOrder } from '../dom/schema-order.ts';
import { w } from '../dom/selector-makers.ts';

/** Empty where unknown. */
export interface IdsCitation {
  /** "US", another office, or empty for documents that are no patents. */
  readonly countryCode: string;
  readonly prettyDocId: string;
  /** ISO 8601. */
  readonly publicationDate: string;
  readonly assignee: string;
  /** Used for documents that are no patents. */
  readonly cite: string;
  readonly style?: 'italic';
}

/** In the instructions of the fields that one row of each table holds. */
export const IDS_PLACEHOLDER = 'PLACEHOLDER';

interface Row {
  readonly values: readonly string[];
  readonly style: IdsCitation['style'];
}

/**
 * The template has three tables: patents of the United States, other patents, other documents.
 * `onLeftOut` gets the number of citations for which it has none, so that the user can be warned.
 */
export async function populateIdsDocument(
  docxZip: DocxZip,
  citations: readonly IdsCitation[],
  onLeftOut?: (count: number) => void,
): Promise<DocxZip> {
  const patents = citations.filter(({ countryCode }) => countryCode).map((citation) => ({ citation, row: describePatent(citation) }));
  const tables: readonly Row[][] = [
    patents.filter(({ citation }) => citation.countryCode === 'US').map(({ row }) => row),
    patents.filter(({ citation }) => citation.countryCode !== 'US').map(({ row }) => row),
    citations.filter(({ countryCode }) => !countryCode).map(({ cite, style }) => ({ values: [cite], style })),
  ];
  const { wDocument } = docxZip.docx;
  const missing = tables.filter((rows) => !fillNextTable(wDocument, rows)).flat().length;
  if (missing) {
    ooxmlLibraryConfig.logger(`The template of the disclosure statement has no table for ${missing} citations.`);
    onLeftOut?.(missing);
  }
  docxZip.updateZip();
  return docxZip;
}

const describePatent = ({ prettyDocId, publicationDate, assignee, style }: IdsCitation): Row => ({
  values: [prettyDocId.replace(/[^\s\w]/g, '').replace(/\s+/g, '-'), formatDate(publicationDate, 'MM-DD-YYYY') ?? '', assignee],
  style,
});

const findPlaceholder = (root: Element, tagName: 'tr' | 'r'): Element | undefined =>
  [...root.querySelectorAll(w`${tagName}:has(instrText)`)].find((element) => element.textContent.includes(IDS_PLACEHOLDER));

/** False when no table is left. A table that was filled has no placeholders any more. */
function fillNextTable(document: Element, rows: readonly Row[]): boolean {
  const template = findPlaceholder(document, 'tr');
  for (const { values, style } of rows) {
    const row = template?.cloneNode(true) as Element | undefined;
    for (const value of values) if (row) fillNextField(row, value, style);
    if (row) template!.before(row);
  }
  template?.remove();
  return template !== undefined;
}

function fillNextField(row: Element, value: string, style: Row['style']): void {
  const instruction = findPlaceholder(row, 'r');
  if (!instruction) return;
  const isMark = (element: Element, type: string) =>
    [...element.querySelectorAll(w`fldChar`)].some((mark) => mark.getAttribute('w:fldCharType') === type);
  const nodes = [instruction];
  while (!isMark(nodes[0]!, 'begin') && nodes[0]!.previousElementSibling) nodes.unshift(nodes[0]!.previousElementSibling);
  while (!isMark(nodes.at(-1)!, 'end') && nodes.at(-1)!.nextElementSibling) nodes.push(nodes.at(-1)!.nextElementSibling!);

  const result = nodes.slice(1, -1).find((element) => element.querySelector(w`t`));
  if (result) {
    const texts = [...result.querySelectorAll(w`t`)];
    texts[0]!.before(...makeTextRun(value).querySelectorAll(w`t`));
    for (const text of texts) text.remove();
    if (style === 'italic') for (const properties of result.querySelectorAll(w`rPr`)) insertInOrder(properties, ooxmlEl('i'));
  }
  for (const node of nodes) if (node !== result) node.remove();
}

/** The claims' marks go, their text stays; the file can be opened and read anew. */
export async function prepDocxForOutput(docxZip: DocxZip, decoratedDocx: DecoratedDocx): Promise<DocxZip> {
  decoratedDocx.undecorate();
  docxZip.updateZip(decoratedDocx.docx);
  return docxZip;
}
