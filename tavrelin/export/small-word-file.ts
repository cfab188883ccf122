/** A Word file of paragraphs under one heading, for what is no application. */
import { namespaces } from '../docx-library/dom/namespaces.ts';
import { WordStyleIds } from '../docx-library/formatting/word-style-ids.ts';
import { makeWordPackage } from './word-package.ts';

/** Its styles are "heading1" and "normal". */
export async function smallWordFile(paragraphs: readonly Element[]): Promise<Blob> {
  const serialise = (element: Element) => new XMLSerializer().serializeToString(element);
  const document = `<w:document xmlns:w="${namespaces.w}"><w:body>${paragraphs.map(serialise).join('')}<w:sectPr/></w:body></w:document>`;
  const zip = makeWordPackage(document, { styles: stylesXml() });
  const type = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document';
  return new Blob([await zip.generateAsync({ compression: 'DEFLATE' })], { type });
}

function stylesXml(): string {
  const { heading1, normal } = WordStyleIds;
  return `<w:styles xmlns:w="${namespaces.w}"><w:style w:type="paragraph" w:default="1" w:styleId="${normal}"><w:name w:val="Normal"/><w:rPr><w:rFonts w:ascii="Times New Roman" w:hAnsi="Times New Roman" w:cs="Times New Roman"/><w:sz w:val="24"/></w:rPr></w:style><w:style w:type="paragraph" w:styleId="${heading1}"><w:name w:val="heading 1"/><w:basedOn w:val="${normal}"/><w:next w:val="${normal}"/><w:pPr><w:keepNext/><w:jc w:val="center"/><w:outlineLvl w:val="0"/></w:pPr><w:rPr><w:b/></w:rPr></w:style></w:styles>`;
}
