/** Word documents for tests: written as markup, or read from a file of the `fixtures` folder. */
import { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import { DocxZip } from '../package/docx-zip.ts';
import { Docx, type DocxXml } from '../docx.ts';
import { namespaces } from '../dom/namespaces.ts';

const declarations = Object.entries(namespaces)
  .filter(([prefix]) => prefix !== 'qv')
  .map(([prefix, uri]) => `xmlns:${prefix}="${uri}"`)
  .join(' ');

export const part = (root: string, content: string): string => `<${root} ${declarations}>${content}</${root}>`;

/** `body` is the content of `w:body`; `styles` and `numbering` that of their parts. */
export const makeDocx = (
  body: string,
  { styles = '', numbering = '', ...others }: { styles?: string; numbering?: string } & DocxXml = {},
): Docx =>
  Docx.loadFromXml({
    docXml: part('w:document', `<w:body>${body}</w:body>`),
    stylesXml: part('w:styles', styles),
    numberingXml: part('w:numbering', numbering),
    ...others,
  });

/** A paragraph of plain text, or of other markup; a tag such as "ListParagraph" names its style. */
export const p = (text: string, properties = ''): string =>
  `<w:p>${properties && `<w:pPr>${properties}</w:pPr>`}${text.startsWith('<') ? text : text && r(text)}</w:p>`;
export const r = (text: string, properties = ''): string =>
  `<w:r>${properties && `<w:rPr>${properties}</w:rPr>`}<w:t xml:space="preserve">${text}</w:t></w:r>`;

const files = import.meta.glob<string>('../fixtures/*.docx', { query: '?url', import: 'default', eager: true });
export const fixtureNames = Object.keys(files).map((path) => path.slice('../fixtures/'.length));

export async function loadFixture(name: string): Promise<Uint8Array<ArrayBuffer>> {
  const response = await fetch(files[`../fixtures/${name}`]!);
  return new Uint8Array(await response.arrayBuffer());
}
export const openDocx = async (bytes: Uint8Array): Promise<DocxZip> => DocxZip.loadFromZip(await ZipArchive.open(bytes));

/** A package with only what a package needs, as other programs write them. */
export const makePackage = (body: string, parts: Readonly<Record<string, string | Uint8Array>> = {}): Promise<Uint8Array<ArrayBuffer>> => {
  const zip = new ZipArchive();
  const files = {
    '[Content_Types].xml':
      '<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types">' +
      '<Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>' +
      '<Default Extension="xml" ContentType="application/xml"/>' +
      '<Override PartName="/word/document.xml" ContentType="application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml"/>' +
      '</Types>',
    '_rels/.rels':
      '<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">' +
      '<Relationship Id="rId1" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/officeDocument" Target="word/document.xml"/>' +
      '</Relationships>',
    'word/document.xml': part('w:document', `<w:body>${body}</w:body>`),
    ...parts,
  };
  for (const [path, content] of Object.entries(files)) if (content) zip.file(path, content);
  return zip.generateAsync({ compression: 'DEFLATE' });
};
