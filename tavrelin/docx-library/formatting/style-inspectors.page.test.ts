import { expect, test } from 'vitest';
import { docx$ } from '../dom/docx-query.ts';
import type { StyleAttributes } from './inspector-keys.ts';
import { ooxmlEl } from '../ooxml-functions.ts';
import { w } from '../dom/selector-makers.ts';
import { getStyleChain } from './style-chain.ts';
import { StyleInspectors } from './style-inspectors.ts';
import { makeDocx, p, part, r } from '../testing/make-docx.ts';

const style = (id: string, content: string, basedOn = '') =>
  `<w:style w:styleId="${id}">${basedOn && `<w:basedOn w:val="${basedOn}"/>`}${content}</w:style>`;
const run = (properties: string) => `<w:rPr>${properties}</w:rPr>`;
const strike = '<w:strike/>';

test.each([
  ['bold', run('<w:b w:val="0"/>'), run('<w:b/>'), false],
  ['bold', '', run('<w:b/>'), true],
  ['deleted', run('<w:rStyle w:val="NoStrike"/>'), run(strike), true],
  ['underlined', run('<w:u w:val="none"/>'), run('<w:u w:val="single"/>'), false],
  ['inserted', run('<w:u/>'), '', false],
  ['fontSize', run('<w:sz w:val="25"/>'), '', 12.5],
  ['fontName', '', '', 'Calibri'],
  ['fontName', run('<w:rFonts w:ascii="Arial" w:asciiTheme="minorHAnsi"/>'), '', 'Arial'],
] as const)('%s of a run with %s over a paragraph style with %s', (key, own, ofStyle, value) => {
  const theme =
    '<a:themeElements><a:fontScheme><a:majorFont><a:latin typeface="Cambria"/></a:majorFont>' +
    '<a:minorFont><a:latin typeface="Calibri"/></a:minorFont></a:fontScheme></a:themeElements>';
  const docx = makeDocx(p(`<w:r>${own}<w:t>x</w:t></w:r>`, '<w:pStyle w:val="P"/>'), {
    styles:
      '<w:docDefaults><w:rPrDefault><w:rPr><w:rFonts w:asciiTheme="minorHAnsi"/></w:rPr></w:rPrDefault></w:docDefaults>' +
      style('P', ofStyle) +
      style('NoStrike', run('<w:strike w:val="false"/>')),
    themeXml: part('a:theme', theme),
  });
  expect(docx.stylex.inspectRunStyle(docx.getRuns(docx.body)[0]).getAttr(key)).toBe(value);
});

test('a paragraph has the formats of its styles, and of "Normal" without one', () => {
  const styles =
    style('Normal', '<w:pPr><w:jc w:val="right"/></w:pPr>') +
    style('A', '<w:pPr><w:ind w:left="720" w:hanging="360"/><w:tabs><w:tab w:val="left" w:pos="720"/></w:tabs></w:pPr>', 'B') +
    style('B', `<w:pPr><w:outlineLvl w:val="1"/></w:pPr>${run('<w:b/>')}`, 'A');
  const own =
    '<w:pStyle w:val="A"/><w:tabs><w:tab w:val="center" w:pos="720"/><w:tab w:val="left" w:pos="2000"/></w:tabs><w:ind w:start="100"/>';
  const docx = makeDocx(p('x') + p('x', own), { styles });
  const [normal, styled] = docx.getParagraphs().map((paragraph) => docx.stylex.inspectParagraphStyle(paragraph));
  expect(normal!.getAttr('justification')).toBe('end');
  const { marginLeft, firstLine, outlineLevel, justification, spaceLine } = styled!.getParAttrs({ withDefault: true });
  expect({ marginLeft, firstLine, outlineLevel, justification, spaceLine, bold: styled!.getAttr('bold') }).toEqual({
    marginLeft: 100,
    firstLine: -360,
    outlineLevel: 'lvl2',
    justification: 'start',
    spaceLine: null,
    bold: true,
  });
  expect(styled!.getAttr('tabStops')).toEqual([
    { type: 'center', position: 720 },
    { type: 'left', position: 2000 },
  ]);
  expect(
    styled!
      .getAttr('tabStops', { withDefault: true })!
      .map(({ position }) => position)
      .slice(1, 4),
  ).toEqual([2000, 2160, 2880]);
  expect(getStyleChain(docx.documents.styles, 'A')).toHaveLength(2);
});

test.each<[keyof StyleAttributes, unknown, string]>([
  ['firstLine', -720, '<w:ind w:hanging="720"/>'],
  ['firstLine', 0, '<w:ind w:firstLine="0"/>'],
  ['marginLeft', 300, '<w:ind w:start="300"/>'],
  ['justification', 'center', '<w:jc w:val="center"/>'],
  ['outlineLevel', 'bodyText', '<w:outlineLvl w:val="9"/>'],
  ['numId', 3, '<w:numPr><w:numId w:val="3"/></w:numPr>'],
  ['tabStops', [{ type: 'left', position: 5 }], '<w:tabs><w:tab w:val="left" w:pos="5"/></w:tabs>'],
])('writing %s as %s, and taking it away again', (key, value, xml) => {
  const { documents } = makeDocx('');
  const paragraph = ooxmlEl('p');
  const styles = StyleInspectors.inspectPPr(documents, paragraph);
  const read = () =>
    docx$(paragraph)
      .xml()
      .replace(/ xmlns:\w+="[^"]*"/g, '')
      .replace(/^<w:p><w:pPr>|<\/w:pPr><\/w:p>$/g, '');
  styles.set('direct', key, value as never);
  expect(read()).toBe(xml);
  expect(styles.getAttr(key)).toEqual(value);
  styles.set('direct', key, null);
  expect(paragraph.querySelector(w`ind, jc, outlineLvl, numId, tabs`)).toBeNull();
});

test('setting a run format changes a character style only when it holds nothing else', () => {
  const text = (id: string) => `<w:r><w:rPr><w:rStyle w:val="${id}"/></w:rPr><w:t>x</w:t></w:r>`;
  const styles = style('Only', run(strike)) + style('More', run(`<w:b/>${strike}`));
  const docx = makeDocx(p(text('Only') + text('Only') + text('More') + r('x', '<w:u w:val="single"/>')), { styles });
  const [first, second, third, fourth] = docx.getRuns(docx.body);
  const isDeleted = (element?: Element) => !!docx.getWrStyle(element!).deleted;
  docx.stylex.setWrStyle(first!, 'deleted', false);
  docx.stylex.setWrStyle(third!, 'deleted', false);
  expect([first, second, third].map(isDeleted)).toEqual([false, false, true]);
  expect(docx.stylex.setWrStyle(fourth!, 'underlined', false)).toBe(true);
  expect(fourth!.querySelector(w`u`)!.getAttribute('w:val')).toBe('none');
});

test('fonts that a machine may lack are replaced in the styles of a file that we write', () => {
  const fonts = (attributes: string) => run(`<w:rFonts ${attributes}/>`);
  const styles = style('Normal', fonts('w:ascii="Georgia"')) + style('A', fonts('w:ascii="Odd Font" w:cstheme="minorBidi"'));
  const docx = makeDocx('', { styles });
  docx.stylex.fixFontSupport();
  const found = Array.from(docx.wStyles.querySelectorAll(w`rFonts`), (element) =>
    Array.from(element.attributes, ({ localName, value }) => `${localName} ${value}`)
      .sort()
      .join(', '),
  );
  const every = 'ascii Georgia, cs Georgia, eastAsia Georgia, hAnsi Georgia';
  expect(found).toEqual([every, every, 'ascii Georgia, cs Georgia']);
  expect(makeDocx('').stylex.getDefaultFontSize()).toBe(12);
});
