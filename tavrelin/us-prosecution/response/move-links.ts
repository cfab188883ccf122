/** Moves text from one Word file into another, with the pictures, objects and addresses that it refers to. */
import type { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import { namespaces } from '../../docx-library/dom/namespaces.ts';
import { parseXml } from '../../docx-library/dom/parse-xml.ts';
import type { PartData } from '../../docx-library/package/package-parts.ts';
import { readRelationships, type Relationship } from '../../docx-library/package/package-relationships.ts';
import type { WordAdditions } from './word-additions.ts';

export interface LinkSource {
  readonly archive: ZipArchive;
  readonly parts: PartData;
}

/** The elements stand in their new document already. */
export async function moveLinks(elements: readonly Element[], { archive, parts }: LinkSource, additions: WordAdditions): Promise<void> {
  const relationships = new Map(
    readRelationships(parts['document.xml.rels'].xml, parts['document.xml'].path).map((relationship) => [relationship.id, relationship]),
  );
  const types = parseXml(parts['[Content_Types].xml'].xml!);
  const copy = async ({ type, target, path }: Relationship): Promise<string> => {
    const file = path && archive.file(path);
    if (!path || !file) return additions.addRelationship(type, target, 'External');
    const [folder = '', name = ''] = path.split('/').slice(-2);
    const extension = name.slice(name.lastIndexOf('.'));
    const isPicture = folder === 'media';
    return additions.addFile(
      { folder, name: isPicture ? 'image' : 'object', extension, contentType: contentTypeOf(types, path), bytes: await file.bytes() },
      type,
    );
  };
  const ids = new Map<string, string>();
  const links = elements.flatMap((element) => [element, ...element.querySelectorAll('*')].flatMap(linksOf));
  for (const link of links) {
    const relationship = relationships.get(link.value);
    if (!relationship) continue;
    if (!ids.has(link.value)) ids.set(link.value, await copy(relationship));
    link.value = ids.get(link.value)!;
  }
}

/** Headers and footers are those of the template. */
const linksOf = (element: Element): Attr[] =>
  /^(?:header|footer)Reference$/.test(element.localName)
    ? []
    : [...element.attributes].filter(({ namespaceURI }) => namespaceURI === namespaces.r);

function contentTypeOf(types: Document, path: string): string {
  const extension = path.slice(path.lastIndexOf('.') + 1).toLowerCase();
  const declarations = [...types.querySelectorAll('*|Override, *|Default')];
  const own = declarations.find((element) => element.getAttribute('PartName') === `/${path}`);
  const general = declarations.find((element) => element.getAttribute('Extension')?.toLowerCase() === extension);
  return (own ?? general)?.getAttribute('ContentType') ?? 'application/octet-stream';
}

/** Word mixes up drawings and embedded objects of one id. */
export function renewDrawingIds(elements: readonly Element[], part: Document): void {
  const drawings = Array.from(part.querySelectorAll('*|docPr'), (drawing) => Number(drawing.getAttribute('id')) || 0);
  let next = Math.max(0, ...drawings) + 1;
  const shapes = new Set(Array.from(part.getElementsByTagNameNS(namespaces.v, 'shape'), (shape) => shape.getAttribute('id')));
  for (const element of elements.flatMap((each) => [...each.querySelectorAll('*|docPr, *|shape, *|OLEObject')])) {
    if (element.localName === 'docPr') element.setAttribute('id', String(next++));
    const name = element.localName === 'OLEObject' ? 'ShapeID' : 'id';
    const id = element.getAttribute(name);
    if (element.localName !== 'docPr' && shapes.has(id)) element.setAttribute(name, `${id}_response`);
  }
}
