/** A new Word package: the main document, the parts that it refers to, and what runs refer to. */
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import { escapeMarkup } from '../common/text/element-text.ts';
import { imageMimeTypesMap } from '../common/files/mime-types.ts';
import { computeMediaHash } from '../document-services/base/stored-media.ts';
import { XML_DECLARATION } from '../docx-library/package/package-parts.ts';

const office = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const packaging = 'http://schemas.openxmlformats.org/package/2006';
const formats = 'application/vnd.openxmlformats-officedocument';
const THEME = 'theme';

/** XML by name of the part, such as "styles" or "header1"; the document refers to it by that name, too. */
export type WordParts = Readonly<Record<string, string>>;

/** By file extension. */
const contentTypes = { ...imageMimeTypesMap, '.emf': 'image/x-emf', '.bin': `${formats}.oleObject` } as const;
export type PictureExtension = Exclude<keyof typeof contentTypes, '.bin'>;

interface Link {
  readonly type: 'image' | 'oleObject' | 'hyperlink';
  readonly target: string;
  /** Packed at once: previews of structures have 20 MB each, nearly all of it white. Absent for what lies outside of the package. */
  readonly file?: ZipArchive;
}

/** Pictures and addresses of a document that is being written, by the id that its runs use. Equal ones are there once. */
export class WordLinks {
  private readonly links = new Map<string, Link>();
  private drawings = 0;

  /** For a drawing or an object. */
  nextDrawingId(): number {
    return ++this.drawings;
  }
  async addPicture(bytes: Uint8Array<ArrayBuffer>, extension: PictureExtension): Promise<string> {
    const hash = await computeMediaHash(bytes);
    return this.addFile(`image-${hash}`, 'image', `media/${hash}${extension}`, bytes);
  }
  /** A compound file, which the program that wrote it opens. */
  async addObject(bytes: Uint8Array<ArrayBuffer>): Promise<string> {
    const hash = await computeMediaHash(bytes);
    return this.addFile(`object-${hash}`, 'oleObject', `embeddings/${hash}.bin`, bytes);
  }
  addAddress(target: string): string {
    const known = [...this.links].find(([, link]) => link.type === 'hyperlink' && link.target === target);
    return known?.[0] ?? this.add(`link-${this.links.size + 1}`, { type: 'hyperlink', target });
  }

  /** Those that a part uses. */
  usedIn(xml: string): [id: string, link: Link][] {
    const ids = new Set(Array.from(xml.matchAll(/ r:(?:embed|id)="([^"]*)"/g), ([, id]) => id!));
    return [...this.links].filter(([id]) => ids.has(id));
  }
  get files(): readonly Link[] {
    return [...this.links.values()].filter(({ file }) => file);
  }

  private async addFile(id: string, type: Link['type'], target: string, bytes: Uint8Array): Promise<string> {
    if (this.links.has(id)) return id;
    const packed = await new ZipArchive().file(`word/${target}`, bytes).generateAsync({ compression: 'DEFLATE' });
    return this.add(id, { type, target, file: await ZipArchive.open(packed) });
  }

  private add(id: string, link: Link): string {
    this.links.set(id, link);
    return id;
  }
}

export function makeWordPackage(document: string, parts: WordParts, links = new WordLinks()): ZipArchive {
  const kindOf = (name: string) => name.replace(/\d+$/, '');
  const fileOf = (name: string) => (name === THEME ? 'theme/theme1.xml' : `${name}.xml`);
  const override = (name: string, type: string) => `<Override PartName="/word/${fileOf(name)}" ContentType="${formats}.${type}+xml"/>`;
  const relationship = (id: string, type: string, target: string, mode = '') =>
    `<Relationship Id="${id}" Type="${office}/${type}" Target="${escapeMarkup(target)}"${mode}/>`;
  const relationshipsOf = (xml: string) =>
    links.usedIn(xml).map(([id, { type, target, file }]) => relationship(id, type, target, file ? '' : ' TargetMode="External"'));
  const list = (relationships: readonly string[]) =>
    `<Relationships xmlns="${packaging}/relationships">${relationships.join('')}</Relationships>`;

  const names = Object.keys(parts);
  const extensions = new Set(links.files.map(({ target }) => target.slice(target.lastIndexOf('.')) as keyof typeof contentTypes));
  const defaults = Array.from(
    extensions,
    (extension) => `<Default Extension="${extension.slice(1)}" ContentType="${contentTypes[extension]}"/>`,
  );
  const types = names.map((name) => override(name, name === THEME ? THEME : `wordprocessingml.${kindOf(name)}`));
  const files = {
    '[Content_Types].xml':
      `<Types xmlns="${packaging}/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>` +
      `<Default Extension="xml" ContentType="application/xml"/>${defaults.join('')}` +
      `${override('document', 'wordprocessingml.document.main')}${types.join('')}</Types>`,
    '_rels/.rels': list([relationship('rId1', 'officeDocument', 'word/document.xml')]),
    'word/_rels/document.xml.rels': list([
      ...names.map((name) => relationship(name, kindOf(name), fileOf(name))),
      ...relationshipsOf(document),
    ]),
    'word/document.xml': document,
    ...Object.fromEntries(names.map((name) => [`word/${fileOf(name)}`, parts[name]!])),
  };
  const zip = new ZipArchive();
  for (const [path, xml] of Object.entries(files)) zip.file(path, xml.startsWith('<?xml') ? xml : XML_DECLARATION + xml);
  for (const name of names) {
    const relationships = relationshipsOf(parts[name]!);
    if (relationships.length) zip.file(`word/_rels/${fileOf(name)}.rels`, XML_DECLARATION + list(relationships));
  }
  for (const { file } of links.files) zip.add(file!);
  return zip;
}
