/** An empty drawing with the settings, colours and fonts of another one. */

export class CdxmlError extends Error {}

const TEMPLATE = `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE CDXML SYSTEM "http://www.cambridgesoft.com/xml/cdxml.dtd">
<CDXML><colortable/><fonttable/><page id="3" BoundingBox="0 0 540 720" HeaderPosition="36" FooterPosition="36" PrintTrimMarks="yes" HeightPages="1" WidthPages="1"/></CDXML>`;

const parse = (text: string): Document => new DOMParser().parseFromString(text, 'application/xml');

export function normalizeCdxml(text: string): string {
  if (!/<cdxml[^]*<\/cdxml>/i.test(text)) throw new CdxmlError('Invalid cdxml.');
  const [source, root] = [text, TEMPLATE].map((each) => parse(each).getElementsByTagName('CDXML')[0]);
  if (!source || !root) throw new CdxmlError('Invalid cdxml: missing root <CDXML> element.');
  for (const { name, value } of source.attributes) if (value) root.setAttribute(name, value);
  for (const name of ['colortable', 'fonttable']) {
    const table = source.getElementsByTagName(name)[0];
    if (table) root.getElementsByTagName(name)[0]!.replaceWith(root.ownerDocument.importNode(table, true));
  }
  return new XMLSerializer().serializeToString(root);
}
