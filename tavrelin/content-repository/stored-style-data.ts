/** What the look of a stored document is made from. */
import type { CaseData } from '../document-services/base/stored-case-data.ts';
import type { PageStyles } from '../document-services/spec/stored-styles.ts';
import type { EditorStyleData } from '../docx-library/editor-style-rules.ts';

export function styleDataOf(
  contents: { readonly styles: PageStyles; readonly caseData: CaseData } | undefined,
): EditorStyleData | undefined {
  if (!contents) return undefined;
  const { stylesXml = '', numberingXml = '', headerXml = '', footerXml = '', margins, pageNumber } = contents.styles;
  const pageNumbers = { pageNumberStart: pageNumber.start, pageNumberFmt: pageNumber.format };
  return {
    styles: { styleXml: stylesXml, numberingXml, headerXml, footerXml, margins, ...pageNumbers },
    paragraphNumbering: contents.caseData.enableParagraphNumbering,
  };
}
