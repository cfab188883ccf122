/**
 * A sample Word file in which the user changes the look of the document, one sample for each style, and the way back from it.
 * Each sample stands in a locked control that names its style.
 */
import type { CaseDataService } from '../document-services/base/case-data-service.ts';
import type { ServicesManager } from '../document-services/session/services-manager.ts';
import type { StylesService } from '../document-services/spec/styles-service.ts';
import { DocxAnnotations } from '../docx-library/annotations/docx-annotations.ts';
import { WordStyleIds, type WordStyleKey } from '../docx-library/formatting/word-style-ids.ts';
import { ooxmlEl } from '../docx-library/ooxml-functions.ts';
import { DocxZip } from '../docx-library/package/docx-zip.ts';
import { makeTextRun } from '../docx-library/run-text.ts';
import { resolveDocumentStyles } from './document-styles.ts';
import { buildWordDocument, makeWordParagraph } from './word-document.ts';

export interface StyledServices extends Pick<ServicesManager, 'inTurn'> {
  readonly caseData: Pick<CaseDataService, 'pagePixelDimensions'>;
  readonly styles: StylesService;
}

const change = (what: string, paragraph = 'this paragraph') =>
  `Change the appearance of ${paragraph} and save the docx file to change the appearance of ${what}.`;
const claimPart = (which: string, end = ';') =>
  `change the appearance of this paragraph and save the docx file to change the appearance of ${which} claim paragraphs${end}`;
const these = 'these paragraphs';

const samples: readonly (readonly [WordStyleKey, string])[] = [
  ['title', 'This is how the Application Title will appear'],
  ['heading1', 'This is how Heading 1 will appear'],
  [
    'paragraph',
    `This is how "Numbered Paragraph" body paragraphs will appear in the specification. ${change('all body paragraphs')} NOTE: This style is not used when paragraph numbering is disabled in Document Settings.`,
  ],
  ['heading2', 'This is how Heading 2 will appear'],
  [
    'normal',
    `This is how unnumbered "Normal Text" body paragraphs will appear in the specification. ${change('all unnumbered body paragraphs')}`,
  ],
  ['heading3', 'This is how Heading 3 will appear'],
  ['heading4', 'This is how Heading 4 will appear'],
  ['heading5', 'This is how Heading 5 will appear'],
  ['code', `This is how blocks of code will appear in the specification. ${change('all code blocks')}`],
  [
    'bulletedList',
    `This is how bulleted lists will appear in the specification. ${change('all bulleted lists in the specification', these)}`,
  ],
  [
    'numberedList',
    `This is how numbered lists will appear in the specification. ${change('all numbered lists in the specification', these)}`,
  ],
  ['imageCaption', 'This is how image captions will appear in the specification'],
  ['table', ''],
  [
    'claimLevel0',
    'Claim 1. Change the appearance of this paragraph and save the docx file to change the appearance of all claim preambles:',
  ],
  ['claimLevel1', claimPart('non-indented')],
  ['claimLevel2', claimPart('once-indented')],
  ['claimLevel3', claimPart('twice-indented')],
  ['claimLevel4', claimPart('three-times-indented')],
  ['claimLevel5', claimPart('four-times-indented')],
  ['claimLevel6', claimPart('five-times-indented', '.')],
  ['claimBulletedList', `This is how bulleted lists will appear in the claims. ${change('all bulleted lists in the claims', these)}`],
  ['claimNumberedList', `This is how numbered lists will appear in the claims. ${change('all numbered lists in the claims', these)}`],
];
const cells: readonly (readonly [WordStyleKey, string])[] = [
  ['tableHeader', 'This is how table headers will appear in the specification'],
  ['tableCell', `This is how table cells will appear in the specification. ${change('all table cells')}`],
];

const TWIPS_PER_PIXEL = 15;

export async function createStyleEditorDocx({ styles, caseData }: StyledServices): Promise<DocxZip> {
  const { width, height } = caseData.pagePixelDimensions;
  const zip = buildWordDocument(
    {
      pageSize: { width: width * TWIPS_PER_PIXEL, height: height * TWIPS_PER_PIXEL },
      header: [makeSample('header', 'This is how headers will appear.')],
      footer: [makeSample('footer', 'This is how footers will appear.')],
      sections: [
        { isLandscape: false, columns: 1, children: samples.map(([key, text]) => (key === 'table' ? makeTable() : makeSample(key, text))) },
      ],
    },
    await resolveDocumentStyles(styles),
  );
  const docxZip = await DocxZip.loadFromZip(zip);
  const { body, wDefaultHeader, wDefaultFooter } = docxZip.docx;
  const annotator = new DocxAnnotations(docxZip.docx);
  const lock = (elements: Iterable<Element>, keys: readonly WordStyleKey[]) => {
    for (const [index, element] of [...elements].entries())
      if (keys[index]) annotator.newAnnotationForElement(element, WordStyleIds[keys[index]], { lock: true });
  };
  // the cells first: their table moves into a control of its own
  lock(
    body.querySelectorAll('*|tc > *|p'),
    cells.map(([key]) => key),
  );
  lock(
    body.children,
    samples.map(([key]) => key),
  );
  lock(wDefaultHeader.children, ['header']);
  lock(wDefaultFooter.children, ['footer']);
  docxZip.docx.deleteCaches();
  docxZip.updateZip();
  return docxZip;
}

const makeSample = (key: WordStyleKey, text: string): Element => makeWordParagraph(WordStyleIds[key], makeTextRun(text));

/** One column, half as wide as the text. */
function makeTable(): Element {
  const [table, properties, grid] = [ooxmlEl('tbl'), ooxmlEl('tblPr'), ooxmlEl('tblGrid')];
  properties.append(ooxmlEl('tblStyle', { val: WordStyleIds.table }), ooxmlEl('tblW', { w: 2500, type: 'pct' }));
  grid.append(ooxmlEl('gridCol', { w: 4680 }));
  const rows = cells.map(([key, text]) => {
    const [row, cell] = [ooxmlEl('tr'), ooxmlEl('tc')];
    cell.append(makeSample(key, text));
    row.append(cell);
    return row;
  });
  table.append(properties, grid, ...rows);
  return table;
}
