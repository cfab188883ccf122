/** Finds the parts of a Word package that the library works with, and stands in for those that a package lacks. */
import type { ZipArchive, ZipEntry } from '../../../lib/zip-archive/zip-archive.ts';
import { TreeVersion } from '../../common/text/tree-version.ts';
import { parse } from '../dom/dom-nodes.ts';
import { ooxmlLibraryConfig } from './library-config.ts';
import { namespaces } from '../dom/namespaces.ts';
import { parseXml } from '../dom/parse-xml.ts';
import { folderOf, readRelationships, relationshipsPathOf, type Relationship } from './package-relationships.ts';

export type DocxPart =
  | 'document'
  | 'styles'
  | 'numbering'
  | 'comments'
  | 'commentsExtended'
  | 'commentsExtensible'
  | 'commentsIds'
  | 'theme'
  | 'header'
  | 'footer'
  | 'footnotes'
  | 'endnotes';

export interface PartEntry {
  /** Where the part lies in this package; the main document may have another name. */
  readonly path: string;
  readonly contentType?: string;
  readonly relationshipType?: string;
  /** As it was when the package was opened, or the empty part. */
  readonly xml?: string;
}

const word = (name: string) => `application/vnd.openxmlformats-officedocument.wordprocessingml.${name}+xml`;
const standard = (name: string) => `http://schemas.openxmlformats.org/officeDocument/2006/relationships/${name}`;
const microsoft = (year: string, name: string) => `http://schemas.microsoft.com/office/${year}/relationships/${name}`;

/** Known parts, by the file name that they usually have. */
const kinds = {
  '[Content_Types].xml': {},
  'document.xml': { contentType: word('document.main') },
  'document.xml.rels': {},
  'styles.xml': { contentType: word('styles'), relationshipType: standard('styles') },
  'numbering.xml': { contentType: word('numbering'), relationshipType: standard('numbering') },
  'theme1.xml': { contentType: 'application/vnd.openxmlformats-officedocument.theme+xml' },
  'settings.xml': { contentType: word('settings') },
  'comments.xml': { contentType: word('comments'), relationshipType: standard('comments') },
  'commentsExtended.xml': { contentType: word('commentsExtended'), relationshipType: microsoft('2011', 'commentsExtended') },
  'commentsExtensible.xml': { contentType: word('commentsExtensible'), relationshipType: microsoft('2018/08', 'commentsExtensible') },
  'commentsIds.xml': { contentType: word('commentsIds'), relationshipType: microsoft('2016/09', 'commentsIds') },
  'people.xml': { contentType: word('people'), relationshipType: microsoft('2011', 'people') },
  'custom.xml': { contentType: 'application/vnd.openxmlformats-officedocument.custom-properties+xml' },
  'header1.xml': { contentType: word('header') },
  'footer1.xml': { contentType: word('footer') },
  'footnotes.xml': { contentType: word('footnotes') },
  'endnotes.xml': { contentType: word('endnotes') },
} as const satisfies Record<string, Omit<PartEntry, 'path'>>;

export type PartKind = keyof typeof kinds;
export type PartData = Readonly<Record<PartKind, PartEntry>>;
export const isPartKind = (name: string): name is PartKind => Object.hasOwn(kinds, name);

export const XML_DECLARATION = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n';

const declarations = Object.entries(namespaces)
  .slice(0, 18)
  .map(([prefix, uri]) => `xmlns:${prefix}="${uri}"`)
  .join(' ');

/** A root without content. The last two prefixes are declared where they are used. */
function makeEmptyPart(root: string): string {
  const prefix = root.split(':')[0] as keyof typeof namespaces;
  const own = Object.keys(namespaces).indexOf(prefix) < 18 ? '' : ` xmlns:${prefix}="${namespaces[prefix]}"`;
  return `${XML_DECLARATION}<${root} ${declarations}${own} mc:Ignorable="w14 w15 wp14"/>`;
}

export const emptyParts: Readonly<Record<DocxPart | 'people', string>> = {
  document: makeEmptyPart('w:document').replace('/>', '><w:body/></w:document>'),
  styles: makeEmptyPart('w:styles'),
  numbering: makeEmptyPart('w:numbering'),
  comments: makeEmptyPart('w:comments'),
  commentsExtended: makeEmptyPart('w15:commentsEx'),
  commentsExtensible: makeEmptyPart('w16cex:commentsExtensible'),
  commentsIds: makeEmptyPart('w16cid:commentsIds'),
  theme: makeEmptyPart('a:theme'),
  header: makeEmptyPart('w:hdr'),
  footer: makeEmptyPart('w:ftr'),
  footnotes: makeEmptyPart('w:footnotes'),
  endnotes: makeEmptyPart('w:endnotes'),
  people: makeEmptyPart('w15:people'),
};

/** Tell whether a part has changed since it was parsed. */
export const partVersions = new WeakMap<Document, TreeVersion>();

export function parsePart(part: DocxPart, xml?: string): Document {
  const tree = parseOrReplace(part, xml);
  partVersions.set(tree, new TreeVersion(tree));
  return tree;
}

/** A damaged part that a document can do without is left out, and reported. */
function parseOrReplace(part: DocxPart, xml?: string): Document {
  try {
    return parseXml(xml || emptyParts[part]);
  } catch (error) {
    const message = `The part "${part}" of the Word document is damaged: ${(error as Error).message}`;
    if (part === 'document') throw new Error(message, { cause: error });
    ooxmlLibraryConfig.logger(message);
    return parse(emptyParts[part], 'text/xml');
  }
}

export async function readXml(entry: ZipEntry | null): Promise<string | undefined> {
  const bytes = await entry?.bytes();
  if (!bytes) return undefined;
  const mark = (bytes[0]! << 8) | bytes[1]!;
  const encoding = mark === 0xfffe ? 'utf-16le' : mark === 0xfeff ? 'utf-16be' : 'utf-8';
  return new TextDecoder(encoding).decode(bytes).trim();
}

const CONTENT_TYPES = '[Content_Types].xml';

export async function locateParts(zip: ZipArchive): Promise<PartData> {
  const contentTypes = await readXml(zip.file(CONTENT_TYPES));
  if (contentTypes === undefined) throw new Error('Invalid docx file');
  const partsByType = groupParts(parseXml(contentTypes));
  const packageXml = await readXml(zip.file('_rels/.rels'));
  if (packageXml === undefined) throw new Error('Invalid docx file: "_rels/.rels" is missing');
  const packageRelationships = readRelationships(packageXml, '');

  const findPath = (kind: PartKind, usualFolder: string): string => {
    const { contentType = '' }: Partial<PartEntry> = kinds[kind];
    const idOf = (path: string) => packageRelationships.find(({ path: target }) => target === path)?.id ?? '\uffff';
    const [first] = (partsByType.get(contentType) ?? []).toSorted((a, b) => (idOf(a) < idOf(b) ? -1 : idOf(a) > idOf(b) ? 1 : 0));
    return first ?? usualFolder + kind;
  };
  const read = async (kind: PartKind, path: string, emptyXml?: string): Promise<[PartKind, PartEntry]> => [
    kind,
    { ...kinds[kind], path, xml: (await readXml(zip.file(path))) ?? emptyXml },
  ];

  const documentPath = findPath('document.xml', 'word/');
  const folder = folderOf(documentPath);
  const [document, documentRels, ...others] = await Promise.all([
    read('document.xml', documentPath),
    read('document.xml.rels', relationshipsPathOf(documentPath)),
    read('styles.xml', findPath('styles.xml', folder), emptyParts.styles),
    read('numbering.xml', findPath('numbering.xml', folder), emptyParts.numbering),
    read('theme1.xml', findPath('theme1.xml', `${folder}theme/`), emptyParts.theme),
    read('settings.xml', findPath('settings.xml', folder)),
    read('comments.xml', findPath('comments.xml', folder), emptyParts.comments),
    read('commentsExtended.xml', findPath('commentsExtended.xml', folder), emptyParts.commentsExtended),
    read('commentsExtensible.xml', findPath('commentsExtensible.xml', folder), emptyParts.commentsExtensible),
    read('commentsIds.xml', findPath('commentsIds.xml', folder), emptyParts.commentsIds),
    read('people.xml', findPath('people.xml', folder), emptyParts.people),
    read('custom.xml', findPath('custom.xml', 'docProps/')),
    read('footnotes.xml', findPath('footnotes.xml', folder)),
    read('endnotes.xml', findPath('endnotes.xml', folder)),
  ]);
  const { xml: documentXml } = document[1];
  if (!documentXml) throw new Error('Invalid docx file'); // a text of more than 512 MB is read as an empty one

  const relationships = readRelationships(documentRels[1].xml, documentPath);
  const banners = (['header', 'footer'] as const).map((part) => {
    const kind = `${part}1.xml` as const;
    const paths = partsByType.get(kinds[kind].contentType) ?? [];
    const path = paths.length > 1 ? findDefaultBanner(documentXml, part, relationships) : undefined;
    return read(kind, path && paths.includes(path) ? path : (paths[0] ?? folder + kind), emptyParts[part]);
  });
  return Object.fromEntries([
    [CONTENT_TYPES, { path: CONTENT_TYPES, xml: contentTypes }],
    document,
    documentRels,
    ...others,
    ...(await Promise.all(banners)),
  ]) as PartData;
}

/** Paths by content type, without the parts of the glossary. */
function groupParts(contentTypes: Document): Map<string, string[]> {
  const overrides = [...contentTypes.querySelectorAll('*|Override')].map((override) => ({
    type: override.getAttribute('ContentType') ?? '',
    path: (override.getAttribute('PartName') ?? '').replace(/^\//, ''),
  }));
  const groups = Map.groupBy(
    overrides.filter(({ path }) => !path.startsWith('word/glossary/')),
    ({ type }) => type,
  );
  return new Map([...groups].map(([type, parts]) => [type, parts.map(({ path }) => path)]));
}

/** The header or footer that pages have unless the first or the even ones have their own. */
function findDefaultBanner(documentXml: string, part: 'header' | 'footer', relationships: readonly Relationship[]): string | undefined {
  for (const [reference] of documentXml.matchAll(new RegExp(`<w:${part}Reference\\b[^>]*>`, 'g'))) {
    if (!/w:type=["']default["']/.test(reference)) continue;
    const id = /r:id=["']([^"']*)["']/.exec(reference)?.[1];
    return relationships.find((relationship) => relationship.id === id)?.path;
  }
  return undefined;
}
