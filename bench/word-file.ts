/** The Word files that the benchmarks read, and those that they make. */
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { ZipArchive } from '../lib/zip-archive/zip-archive.ts';

/** KELVO_WORD_FILES names folders with further files, with ":" between them. */
export function listWordFiles(): readonly string[] {
  const own = ['texts', '../tavrelin/docx-library/fixtures'].map((folder) => join(import.meta.dirname, folder));
  return [...own, ...(process.env.KELVO_WORD_FILES?.split(':') ?? [])].flatMap((folder) =>
    readdirSync(folder)
      .filter((name) => name.endsWith('.docx'))
      .map((name) => join(folder, name)),
  );
}

/** The smallest package that holds a Word document, of the markup of its paragraphs. */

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
