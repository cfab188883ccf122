/** Makes the smallest package that holds a Word document, of the markup of its paragraphs. */
import { ZipArchive } from '../lib/zip-archive/zip-archive.ts';

export function makeWordFile(paragraphs: readonly string[]): Promise<Uint8Array> {
  const standard = 'http://schemas.openxmlformats.org';
  const type = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml';
  return new ZipArchive()
    .file(
      '[Content_Types].xml',
      `<Types xmlns="${standard}/package/2006/content-types"><Override PartName="/word/document.xml" ContentType="${type}"/></Types>`,
    )
    .file('_rels/.rels', `<Relationships xmlns="${standard}/package/2006/relationships"/>`)
    .file(
      'word/document.xml',
      `<w:document xmlns:w="${standard}/wordprocessingml/2006/main"><w:body>${paragraphs.join('')}</w:body></w:document>`,
    )
    .generateAsync({ compression: 'DEFLATE' });
}
