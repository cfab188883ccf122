import { expect, test } from 'vitest';
import { StylesService } from '../document-services/spec/styles-service.ts';
import { DocxAnnotations } from '../docx-library/annotations/docx-annotations.ts';
import { Docx } from '../docx-library/docx.ts';
import { findStyle } from '../docx-library/formatting/style-chain.ts';
import { ooxmlEl } from '../docx-library/ooxml-functions.ts';
import { findFaults } from '../docx-library/testing/check-docx.ts';
import { reingestStyleEditorDocx } from './reingest-styles.ts';
import { createStyleEditorDocx } from './style-editor-docx.ts';

const textOf = (node: Node) => new XMLSerializer().serializeToString(node);

async function open() {
  const styles = new StylesService();
  const services = { styles, caseData: { pagePixelDimensions: { width: 816, height: 1056 } } };
  const docxZip = await createStyleEditorDocx(services as never);
  const bytes = await docxZip.generateAsync();
  /** As Word would save it. */
  const save = async (change: (paragraphOf: (id: string) => Element, saved: Docx) => void) => {
    const saved = await Docx.fromZipBuffer(bytes);
    const annotator = new DocxAnnotations(saved);
    const roots = [saved.body, saved.wDefaultHeader];
    change((id) => roots.flatMap((root) => annotator.getAnnotatedContent(id, root))[0]!, saved);
    reingestStyleEditorDocx(services, docxZip.docx, saved);
  };
  const styleXml = (id: string) => {
    const style = findStyle(new DOMParser().parseFromString(styles.styleXml, 'application/xml'), id)!;
    return textOf(style).replaceAll(/ xmlns:\w+="[^"]*"/g, '');
  };
  return { styles, bytes, save, styleXml, sample: docxZip.docx };
}

const format = (paragraph: Element, ...formats: Element[]) => paragraph.querySelector('*|pPr')!.append(...formats);
function formatRun(run: Element, ...formats: Element[]): void {
  const properties = ooxmlEl('rPr');
  properties.append(...formats);
  run.prepend(properties);
}

test('the sample file is sound, and holds every style in a control that cannot be deleted', async () => {
  const { bytes, sample, styles, save } = await open();
  expect(await findFaults(bytes)).toEqual([]);
  const controls = new DocxAnnotations(sample).getAnnotations();
  expect(controls).toHaveLength(24);
  expect(controls.every(({ properties }) => properties!.querySelector('*|lock'))).toBe(true);
  await save(() => {});
  expect(styles.styleXml).toBe(''); // saved without a change
});

test('what is changed in Word becomes the look of the document', async () => {
  const { styles, save, styleXml } = await open();
  let changes = 0;
  styles.on('dirty', () => changes++);
  await save((paragraphOf, saved) => {
    format(paragraphOf('KelvoNormal'), ooxmlEl('spacing', { after: 60 }), ooxmlEl('jc', { val: 'both' }));
    formatRun(paragraphOf('KelvoHeading2').querySelector('*|r')!, ooxmlEl('i'));
    paragraphOf('KelvoHeading3').querySelector('*|t')!.textContent = 'TYPED IN CAPITALS';
    formatRun(paragraphOf('KelvoTableCell').querySelector('*|r')!, ooxmlEl('sz', { val: 18 }));
    formatRun(paragraphOf('KelvoHeader').querySelector('*|r')!, ooxmlEl('b'));
    // most of the text is upright
    const caption = paragraphOf('KelvoImageCaption');
    const few = caption.querySelector('*|r')!.cloneNode(true) as Element;
    few.querySelector('*|t')!.textContent = 'few';
    formatRun(few, ooxmlEl('b'));
    caption.append(few);
    // a paragraph of the list loses its number
    const noList = ooxmlEl('numPr');
    noList.append(ooxmlEl('numId', { val: 0 }));
    format(paragraphOf('KelvoBullet'), noList);
    saved.body.querySelector('*|pgMar')!.setAttribute('w:left', '2000');
  });
  expect(styleXml('KelvoNormal')).toMatch(/w:after="60".*w:jc w:val="both"/);
  expect(styleXml('KelvoHeading2')).toContain('<w:i w:val="1"/>');
  expect(styleXml('KelvoHeading3')).toContain('<w:caps w:val="1"/>');
  expect(styleXml('KelvoTableCell')).toContain('<w:sz w:val="18"/>');
  expect(styleXml('KelvoHeader')).toContain('<w:b w:val="1"/>');
  expect(styleXml('KelvoImageCaption')).not.toContain('<w:b w:val="1"/>');
  expect(styleXml('KelvoBullet')).toContain('<w:numId w:val="0"/>');
  expect([styles.margins.left, changes > 0]).toEqual([2000, true]);
});
