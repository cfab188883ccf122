/** XML parts of a Word file: read, changed and written back, without the library's whole model of the document. */
import type { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import { replaceInvalidXmlCharacters } from '../../common/text/invalid-xml-characters.ts';
import { parseXml } from '../../docx-library/dom/parse-xml.ts';
import { readXml, XML_DECLARATION } from '../../docx-library/package/package-parts.ts';

export const CONTENT_TYPES = '[Content_Types].xml';

/** The fallback stands in for a part that a file may lack. */
export async function getXml(archive: ZipArchive, path: string, fallback?: string): Promise<Document> {
  const xml = (await readXml(archive.file(path))) ?? fallback;
  if (xml === undefined) throw new Error(`Could not find ${path} in zip file`);
  return parseXml(xml);
}

/** A text from elsewhere may hold characters that would make the whole part unreadable. */
export function putXml(archive: ZipArchive, path: string, part: Document): void {
  const xml = new XMLSerializer().serializeToString(part.documentElement);
  archive.file(path, XML_DECLARATION + replaceInvalidXmlCharacters(xml, ''), { compression: 'DEFLATE' });
}

export const partsOfType = (contentTypes: Document, types: readonly string[]): { readonly path: string; readonly type: string }[] =>
  Array.from(contentTypes.querySelectorAll('*|Override'), (override) => ({
    path: (override.getAttribute('PartName') ?? '').replace(/^\//, ''),
    type: override.getAttribute('ContentType') ?? '',
  })).filter(({ type }) => types.includes(type));
