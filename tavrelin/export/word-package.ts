/** A new Word package: the main document and the parts that it refers to. */
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import { XML_DECLARATION } from '../docx-library/package/package-parts.ts';

const office = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const packaging = 'http://schemas.openxmlformats.org/package/2006';
const formats = 'application/vnd.openxmlformats-officedocument';
const THEME = 'theme';

/** XML by name of the part, such as "styles" or "header1"; the document refers to it by that name, too. */
export type WordParts = Readonly<Record<string, string>>;

export function makeWordPackage(document: string, parts: WordParts): ZipArchive {
  const kindOf = (name: string) => name.replace(/\d+$/, '');
  const fileOf = (name: string) => (name === THEME ? 'theme/theme1.xml' : `${name}.xml`);
  const override = (name: string, type: string) => `<Override PartName="/word/${fileOf(name)}" ContentType="${formats}.${type}+xml"/>`;
  const relationship = (name: string) => `<Relationship Id="${name}" Type="${office}/${kindOf(name)}" Target="${fileOf(name)}"/>`;
  const names = Object.keys(parts);
  const types = names.map((name) => override(name, name === THEME ? THEME : `wordprocessingml.${kindOf(name)}`));
  const files = {
    '[Content_Types].xml':
      `<Types xmlns="${packaging}/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>` +
      `<Default Extension="xml" ContentType="application/xml"/>${override('document', 'wordprocessingml.document.main')}${types.join('')}</Types>`,
    '_rels/.rels': `<Relationships xmlns="${packaging}/relationships"><Relationship Id="rId1" Type="${office}/officeDocument" Target="word/document.xml"/></Relationships>`,
    'word/_rels/document.xml.rels': `<Relationships xmlns="${packaging}/relationships">${names.map(relationship).join('')}</Relationships>`,
    'word/document.xml': document,
    ...Object.fromEntries(names.map((name) => [`word/${fileOf(name)}`, parts[name]!])),
  };
  const zip = new ZipArchive();
  for (const [path, xml] of Object.entries(files)) zip.file(path, xml.startsWith('<?xml') ? xml : XML_DECLARATION + xml);
  return zip;
}
