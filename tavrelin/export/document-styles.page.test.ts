import { trackedObject } from '@ember/reactive/collections';
import { expect, onTestFinished, test, vi } from 'vitest';
import { docxStylesToCssRules } from '../docx-library/formatting/style-css-rules.ts';
import { addNumberingInstance, resolveDocumentStyles, type DocumentStyles } from './document-styles.ts';
import { EditorStyleRules } from './editor-style-rules.ts';

const w = 'xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main"';
const sides = { top: 1440, right: 1440, bottom: 1440, left: 1440, header: 720, footer: 720 };
const stylesOf = (style = '', numbering = ''): DocumentStyles => ({
  styleXml: style && `<w:styles ${w}>${style}</w:styles>`,
  numberingXml: numbering && `<w:numbering ${w}>${numbering}</w:numbering>`,
  headerXml: '',
  footerXml: '<broken',
  margins: sides,
  pageNumberStart: 1,
  pageNumberFmt: 'nonsense' as DocumentStyles['pageNumberFmt'],
});
const textOf = (part: Document) => new XMLSerializer().serializeToString(part);
/** The properties of one rule. */
const ruleOf = (rules: readonly string[], selector: string): Record<string, string> =>
  Object.fromEntries(
    rules
      .find((rule) => rule.startsWith(`${selector} {`))!
      .slice(selector.length + 3, -3)
      .split('; ')
      .map((property) => property.split(/: (.*)/s) as [string, string]),
  );

test('a document keeps its styles and gets those that it lacks, each with its list', async () => {
  const own = '<w:style w:type="paragraph" w:styleId="KelvoNumbered"><w:name w:val="Mine"/></w:style>';
  const lists = '<w:abstractNum w:abstractNumId="7"/><w:num w:numId="5"><w:abstractNumId w:val="7"/></w:num>';
  const { stylesDOM, numberingDOM, footerDOM, pageNumberFormat } = await resolveDocumentStyles(stylesOf(own, lists));
  const styles = textOf(stylesDOM);
  expect(styles).toMatch(/w:styleId="KelvoNumbered"><w:name w:val="Mine"\/><w:pPr[^>]*><w:numPr><w:numId w:val="\d+"\/>/);
  expect(styles).toContain('w:styleId="KelvoClaimLvl3"');
  expect(numberingDOM.querySelectorAll('num')).toHaveLength(6);
  expect([footerDOM, pageNumberFormat]).toEqual([null, 'decimal']);
  expect(await resolveDocumentStyles({ ...stylesOf(), pageNumberFmt: 'ordinalText' })).toMatchObject({ pageNumberFormat: 'ordinalText' });
  expect(addNumberingInstance(numberingDOM, null, [undefined, { numFmt: 'lowerLetter', indent: 1440, start: '3' }])).toBe(11);
  expect(textOf(numberingDOM)).toMatch(
    /<w:lvlOverride w:ilvl="1"><w:startOverride w:val="3"\/><w:lvl w:ilvl="1"><w:numFmt w:val="lowerLetter"\/><w:pPr><w:ind w:left="1440"\/><\/w:pPr><w:start w:val="3"\/>/,
  );
});

test('editors get the look of the styles, and nothing that a document could smuggle in', async () => {
  const { stylesDOM, numberingDOM } = await resolveDocumentStyles(stylesOf());
  const rules = docxStylesToCssRules(textOf(stylesDOM), textOf(numberingDOM), true, sides);
  expect(rules).toHaveLength(30);
  expect(ruleOf(rules, 'h2')).toMatchObject({
    '--editor-content-text-align': 'center',
    '--editor-content-text-transform': 'uppercase',
    '--editor-content-line-height': '1.67em',
  });
  expect(ruleOf(rules, 'p[data-is-numbered]')).toMatchObject({
    '--editor-list-marker-prefix': '"["',
    '--editor-list-marker-suffix': '"]\u00a0"',
    '--editor-list-counter-content': 'counter(spec-paragraphs, decimal-0001)',
  });

  const bullet = '<w:lvl w:ilvl="0"><w:numFmt w:val="bullet"/><w:lvlText w:val="&quot;;} body { display: none"/></w:lvl>';
  const numbering = `<w:numbering ${w}><w:abstractNum w:abstractNumId="1">${bullet}</w:abstractNum><w:num w:numId="1"><w:abstractNumId w:val="1"/></w:num></w:numbering>`;
  const style = `<w:styles ${w}><w:style w:styleId="KelvoBullet"><w:pPr><w:numPr><w:numId w:val="1"/></w:numPr></w:pPr></w:style></w:styles>`;
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(docxStylesToCssRules(style, numbering, false).join('\n'));
  expect(sheet.cssRules).toHaveLength(29);
  expect(Array.from(sheet.cssRules, (rule) => (rule as CSSStyleRule).selectorText)).not.toContain('body');
});

test('a document that opens does not wait for the fonts of the computer, and takes them over when they are known', async () => {
  const fonts = Promise.withResolvers<readonly object[]>();
  vi.stubGlobal('queryLocalFonts', () => fonts.promise);
  onTestFinished(() => void vi.unstubAllGlobals());
  const style = '<w:style w:styleId="KelvoHeading1"><w:rPr><w:rFonts w:ascii="Arial Black"/></w:rPr></w:style>';
  const styles = { ...stylesOf(style), pageNumberStart: 1 };
  const shown = trackedObject({ styles, paragraphNumbering: false });
  const rules = EditorStyleRules.create({}, () => ({ ...shown }));
  const family = () => ruleOf(rules.styleRules!, 'h2')['--editor-content-font-family'];
  await rules.promise;
  expect(family()).toBe('"Arial Black"');
  fonts.resolve([{ fullName: 'Arial Black', family: 'Arial' }]);
  await expect.poll(family).toBe('"Arial"');

  vi.stubGlobal('queryLocalFonts', () => new Promise(() => {}));
  shown.paragraphNumbering = true;
  await expect.poll(() => rules.styleRules!.length).toBe(30);
  expect(family()).toBe('"Arial"');
});
