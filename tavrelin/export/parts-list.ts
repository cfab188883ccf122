/** The numbered parts of a document as a Word file of their own. */
import type Owner from '@ember/owner';
import type { ModelTextProxy } from 'ckeditor5';
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import { replaceInvalidXmlCharacters } from '../common/invalid-xml-characters.ts';
import { captureException } from '../common/report.ts';
import type { SystemMessages } from '../common/status-message.ts';
import { namespaces } from '../docx-library/dom/namespaces.ts';
import { WordStyleIds } from '../docx-library/formatting/word-style-ids.ts';
import { makeTextRun } from '../docx-library/run-text.ts';
import type { DocumentPart, PartsService } from '../drawings/figures/parts-service.ts';
import type FileService from '../services/file.ts';

interface PartsDocument {
  readonly parts: Pick<PartsService, 'parts'>;
}

/** Asks where to save it. */
export async function exportPartsList(owner: Owner, services: PartsDocument): Promise<void> {
  try {
    await (owner.lookup('service:file') as FileService).exportFileAs.perform(await partsListToDocxBlob(services), 'parts_list.docx');
  } catch (error) {
    captureException(error);
    (owner.lookup('service:system-message') as SystemMessages).error('Failed to export parts list.');
  }
}

export async function partsListToDocxBlob({ parts: { parts } }: PartsDocument): Promise<Blob> {
  const { heading1, normal } = WordStyleIds;
  const paragraphs = [
    paragraph(heading1, [makeTextRun('LISTING OF DRAWING ELEMENTS')]),
    paragraph(normal, []),
    ...parts.map((part) => paragraph(normal, [makeTextRun(`${part.fullNumber} `), ...nameRuns(part)])),
  ];
  const zip = new ZipArchive();
  for (const [path, content] of Object.entries(packageFiles(paragraphs.join('')))) zip.file(path, content);
  const type = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document';
  return new Blob([await zip.generateAsync({ compression: 'DEFLATE' })], { type });
}

function nameRuns({ domContainer: { modelRange } }: DocumentPart): Element[] {
  const texts = [...modelRange.getItems()].filter((item): item is ModelTextProxy => item.is('$textProxy'));
  return texts.map((text) => {
    const has = (attribute: string) => text.hasAttribute(attribute);
    return makeTextRun(replaceInvalidXmlCharacters(text.data, ' '), {
      ...{ bold: has('bold'), italic: has('italic'), underline: has('underline'), strike: has('strikethrough') },
      ...{ subscript: has('subscript'), superscript: has('superscript') },
    });
  });
}

function paragraph(style: string, runs: readonly Element[]): string {
  const content = runs.map((run) => new XMLSerializer().serializeToString(run)).join('');
  return `<w:p><w:pPr><w:pStyle w:val="${style}"/></w:pPr>${content}</w:p>`;
}

function packageFiles(body: string): Readonly<Record<string, string>> {
  const { heading1, normal } = WordStyleIds;
  const w = `xmlns:w="${namespaces.w}"`;
  const office = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
  const packaging = 'http://schemas.openxmlformats.org/package/2006';
  const main = 'application/vnd.openxmlformats-officedocument.wordprocessingml';
  return {
    '[Content_Types].xml': `<Types xmlns="${packaging}/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Override PartName="/word/document.xml" ContentType="${main}.document.main+xml"/><Override PartName="/word/styles.xml" ContentType="${main}.styles+xml"/></Types>`,
    '_rels/.rels': `<Relationships xmlns="${packaging}/relationships"><Relationship Id="rId1" Type="${office}/officeDocument" Target="word/document.xml"/></Relationships>`,
    'word/_rels/document.xml.rels': `<Relationships xmlns="${packaging}/relationships"><Relationship Id="rId1" Type="${office}/styles" Target="styles.xml"/></Relationships>`,
    'word/styles.xml': `<w:styles ${w}><w:style w:type="paragraph" w:default="1" w:styleId="${normal}"><w:name w:val="Normal"/><w:rPr><w:rFonts w:ascii="Times New Roman" w:hAnsi="Times New Roman" w:cs="Times New Roman"/><w:sz w:val="24"/></w:rPr></w:style><w:style w:type="paragraph" w:styleId="${heading1}"><w:name w:val="heading 1"/><w:basedOn w:val="${normal}"/><w:next w:val="${normal}"/><w:pPr><w:keepNext/><w:jc w:val="center"/><w:outlineLvl w:val="0"/></w:pPr><w:rPr><w:b/></w:rPr></w:style></w:styles>`,
    'word/document.xml': `<w:document ${w}><w:body>${body}<w:sectPr/></w:body></w:document>`,
  };
}
