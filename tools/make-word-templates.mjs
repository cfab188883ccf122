/**
 * Writes two Word files where the program has them:
 * `style-template.docx`, from which documents take the styles and lists that they lack. Its text shows every style and is never read.
 * `publication.docx`, into which published patents are written. Its one paragraph is the place for the text.
 *
 *     node tools/make-word-templates.mjs
 */
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { strToU8, zipSync } from 'fflate';

const FONT = 'Times New Roman';
/** A date in the zip that never changes, so that the same styles give the same file. */
const DATE = new Date('2026-01-01T12:00:00');

/**
 * Lengths in twips (1440 to the inch), sizes in half points, `line` in 240ths of a line.
 * Every style is complete in itself but for the font, so that a new margin or size for the text changes no heading or table.
 */
const styles = [
  // Text at 12 points and one and a half lines meets the rules of all three offices.
  { id: 'KelvoNormal', name: 'Kelvo Normal', after: 120, line: 360, size: 24, sample: 'Text without a paragraph number.' },
  {
    id: 'KelvoParagraph',
    name: 'Kelvo Numbered Paragraph',
    list: 1,
    after: 120,
    line: 360,
    size: 24,
    sample:
      'Text of the specification. The number is bold, stands in brackets, and is part of the first line, so that the lines that follow begin at the margin.',
  },
  {
    id: 'KelvoTitle',
    name: 'Kelvo Title',
    next: 'KelvoHeading1',
    align: 'center',
    after: 240,
    line: 360,
    size: 24,
    caps: true,
    keepNext: true,
    sample: 'Fluid coupling with a wear sensor',
  },
  // Headings of sections: capitals, neither bold nor underlined (37 CFR 1.77(c)).
  {
    id: 'KelvoHeading1',
    name: 'Kelvo Heading 1',
    next: 'KelvoParagraph',
    outline: 0,
    align: 'center',
    before: 240,
    after: 120,
    line: 360,
    size: 24,
    caps: true,
    keepNext: true,
    sample: 'Technical Field',
  },
  {
    id: 'KelvoHeading2',
    name: 'Kelvo Heading 2',
    next: 'KelvoParagraph',
    outline: 1,
    before: 240,
    after: 120,
    line: 360,
    size: 24,
    bold: true,
    keepNext: true,
    sample: 'First example',
  },
  {
    id: 'KelvoHeading3',
    name: 'Kelvo Heading 3',
    next: 'KelvoParagraph',
    outline: 2,
    before: 120,
    after: 120,
    line: 360,
    size: 24,
    bold: true,
    italic: true,
    keepNext: true,
    sample: 'The valve',
  },
  {
    id: 'KelvoHeading4',
    name: 'Kelvo Heading 4',
    next: 'KelvoParagraph',
    outline: 3,
    before: 120,
    after: 120,
    line: 360,
    size: 24,
    italic: true,
    keepNext: true,
    sample: 'Materials of the valve',
  },
  {
    id: 'KelvoHeading5',
    name: 'Kelvo Heading 5',
    next: 'KelvoParagraph',
    outline: 4,
    before: 120,
    after: 120,
    line: 360,
    size: 24,
    underline: true,
    keepNext: true,
    sample: 'Steel',
  },
  {
    id: 'KelvoNumbered',
    name: 'Kelvo Numbered List',
    list: 2,
    after: 60,
    line: 360,
    size: 24,
    sample:
      'First item of a list, which goes on for more than a single line so that the second line stands under the first word of the first',
  },
  { id: 'KelvoBullet', name: 'Kelvo Bulleted List', list: 3, after: 60, line: 360, size: 24, sample: 'An item of another list' },
  {
    id: 'KelvoCode',
    name: 'Kelvo Code',
    after: 120,
    line: 240,
    size: 20,
    font: 'Courier New',
    sample: 'if pressure > limit then close(valve)',
  },
  // Single lines: one and a half would add half the height of a picture above it.
  {
    id: 'KelvoImageCaption',
    name: 'Kelvo Picture and Caption',
    align: 'center',
    before: 120,
    after: 120,
    line: 240,
    size: 24,
    keepNext: true,
    sample: 'Table 1: Pressures',
  },
  // A quarter of an inch in all between a formula and the text (37 CFR 1.58(c)).
  {
    id: 'KelvoEquation',
    name: 'Kelvo Equation',
    next: 'KelvoNormal',
    align: 'center',
    before: 240,
    after: 360,
    line: 240,
    size: 24,
    sample: 'p = F / A',
  },
  { id: 'KelvoTableHeader', name: 'Kelvo Table Header', before: 40, after: 40, line: 240, size: 22, bold: true, keepNext: true },
  { id: 'KelvoTableCell', name: 'Kelvo Table Cell', before: 40, after: 40, line: 240, size: 22 },
  // The number of a claim is text; the tab stop is for the status that may follow it.
  {
    id: 'KelvoClaimLvl0',
    name: 'Kelvo Claim',
    next: 'KelvoClaimLvl1',
    before: 240,
    line: 360,
    size: 24,
    tabs: [['left', 720]],
    sample: '1. A fluid coupling for joining a hose to a tank that holds a liquid under pressure, the fluid coupling comprising:',
  },
  // Each element of a claim is indented (37 CFR 1.75(i)).
  ...[1, 2, 3, 4, 5, 6].map((level) => ({
    id: `KelvoClaimLvl${level}`,
    name: `Kelvo Claim Level ${level}`,
    left: 720 * level,
    line: 360,
    size: 24,
    sample:
      level === 1
        ? 'a valve body that has an inlet, an outlet, and a seat between the inlet and the outlet, the seat being conical;'
        : `an element of level ${level};`,
  })),
  {
    id: 'KelvoNumberedClaim',
    name: 'Kelvo Numbered List in Claims',
    list: 4,
    line: 360,
    size: 24,
    sample: 'an item of a list in a claim; and',
  },
  { id: 'KelvoBulletClaim', name: 'Kelvo Bulleted List in Claims', list: 5, line: 360, size: 24, sample: 'an item without number.' },
  {
    id: 'KelvoHeader',
    name: 'Kelvo Header',
    line: 240,
    size: 20,
    tabs: [
      ['center', 4680],
      ['right', 9360],
    ],
  },
  { id: 'KelvoFooter', name: 'Kelvo Footer', align: 'center', line: 240, size: 20 },
  { id: 'KelvoPageNumber', name: 'Kelvo Page Number', type: 'character', size: 20 },
  { id: 'KelvoFilename', name: 'Kelvo File Name', type: 'character', size: 16 },
  { id: 'KelvoTable', name: 'Kelvo Table', type: 'table' },
];

/** By number of the list in `styles`. Nine levels each: the texts and formats recur when there are fewer. */
const lists = [
  // Four digits in bold and brackets, then a gap of about four blanks (37 CFR 1.52(b)(6)). The text begins at the margin.
  { style: 'KelvoParagraph', formats: ['0001'], texts: ['[%]'], left: 0, step: 0, hanging: 0, tab: 900, bold: true },
  { style: 'KelvoNumbered', formats: ['decimal', 'lowerLetter', 'lowerRoman'], texts: ['%.'], left: 720, step: 360, hanging: 360 },
  { style: 'KelvoBullet', formats: ['bullet'], texts: ['•', '–'], left: 720, step: 360, hanging: 360 },
  { style: 'KelvoNumberedClaim', formats: ['lowerLetter', 'lowerRoman', 'decimal'], texts: ['(%)'], left: 1260, step: 540, hanging: 540 },
  { style: 'KelvoBulletClaim', formats: ['bullet'], texts: ['-'], left: 1080, step: 360, hanging: 360 },
];

const W = 'xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main"';
const xml = (text) => `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n${text}`;
const escape = (text) => text.replace(/[&<>"]/g, (mark) => `&#${mark.charCodeAt(0)};`);
/** An element whose attributes without value are left out; nothing when none is left. */
const element = (name, attributes) => {
  const given = Object.entries(attributes).filter(([, value]) => value !== undefined);
  return given.length ? `<w:${name}${given.map(([key, value]) => ` w:${key}="${escape(String(value))}"`).join('')}/>` : '';
};
const value = (name, val) => element(name, { val });
const flag = (name, isOn) => (isOn ? `<w:${name}/>` : '');
const fonts = (font) => element('rFonts', { ascii: font, hAnsi: font, eastAsia: font, cs: font });

/** The order of the children is that of the schema: Word refuses others. */
const runProperties = ({ font, bold, italic, caps, size, underline }) =>
  `<w:rPr>${font ? fonts(font) : ''}${flag('b', bold)}${flag('bCs', bold)}${flag('i', italic)}${flag('iCs', italic)}${flag('caps', caps)}` +
  `${value('sz', size)}${value('szCs', size)}${underline ? value('u', 'single') : ''}</w:rPr>`;

const tabStops = (tabs) => (tabs ? `<w:tabs>${tabs.map(([val, pos]) => element('tab', { val, pos })).join('')}</w:tabs>` : '');

const paragraphProperties = ({ keepNext, list, tabs, before = 0, after = 0, line, left, align, outline }) =>
  `<w:pPr>${flag('keepNext', keepNext)}${list ? `<w:numPr>${value('numId', list)}</w:numPr>` : ''}${tabStops(tabs)}` +
  `${element('spacing', { before, after, line, lineRule: 'auto' })}${list ? '' : element('ind', { left: left ?? 0, firstLine: 0 })}` +
  `${value('jc', align ?? 'left')}${value('outlineLvl', outline)}</w:pPr>`;

function styleXml(style, place) {
  const { id, name, type = 'paragraph', next } = style;
  const isBase = id === 'KelvoNormal';
  const basedOn = { character: 'DefaultParagraphFont', table: 'TableNormal' }[type] ?? (isBase ? undefined : 'KelvoNormal');
  const head = `<w:style w:type="${type}" w:customStyle="1" w:styleId="${id}">${value('name', name)}${value('basedOn', basedOn)}${value('next', next)}`;
  const rank = `${value('uiPriority', place + 1)}<w:qFormat/>`;
  if (type === 'table') {
    const margins = `<w:tblCellMar><w:left w:w="108" w:type="dxa"/><w:right w:w="108" w:type="dxa"/></w:tblCellMar>`;
    return `${head}${value('uiPriority', place + 1)}<w:tblPr><w:tblInd w:w="0" w:type="dxa"/>${margins}</w:tblPr></w:style>`;
  }
  if (type === 'character') return `${head}${rank}${runProperties(style)}</w:style>`;
  return `${head}${rank}${paragraphProperties(style)}${runProperties({ ...style, font: style.font ?? (isBase ? FONT : undefined) })}</w:style>`;
}

/** The text of a publication has Word's own styles. */
const plainStyles =
  '<w:style w:type="paragraph" w:default="1" w:styleId="Normal"><w:name w:val="Normal"/><w:qFormat/><w:pPr><w:spacing w:after="120" w:line="300" w:lineRule="auto"/></w:pPr></w:style>' +
  '<w:style w:type="paragraph" w:styleId="Heading1"><w:name w:val="heading 1"/><w:basedOn w:val="Normal"/><w:next w:val="Normal"/><w:qFormat/><w:pPr><w:keepNext/><w:spacing w:before="240"/><w:outlineLvl w:val="0"/></w:pPr><w:rPr><w:b/><w:bCs/></w:rPr></w:style>' +
  `<w:style w:type="table" w:styleId="TableGrid"><w:name w:val="Table Grid"/><w:basedOn w:val="TableNormal"/><w:tblPr><w:tblBorders>${['top', 'left', 'bottom', 'right', 'insideH', 'insideV'].map((side) => element(side, { val: 'single', sz: 4, space: 0, color: 'auto' })).join('')}</w:tblBorders></w:tblPr></w:style>`;

const stylesPart = (ownStyles) =>
  xml(
    `<w:styles ${W}><w:docDefaults><w:rPrDefault><w:rPr>${fonts(FONT)}${value('sz', 24)}${value('szCs', 24)}` +
      `<w:lang w:val="en-US" w:eastAsia="en-US" w:bidi="ar-SA"/></w:rPr></w:rPrDefault><w:pPrDefault/></w:docDefaults>` +
      '<w:style w:type="character" w:default="1" w:styleId="DefaultParagraphFont"><w:name w:val="Default Paragraph Font"/><w:semiHidden/></w:style>' +
      '<w:style w:type="table" w:default="1" w:styleId="TableNormal"><w:name w:val="Normal Table"/><w:semiHidden/><w:tblPr><w:tblInd w:w="0" w:type="dxa"/>' +
      '<w:tblCellMar><w:top w:w="0" w:type="dxa"/><w:left w:w="108" w:type="dxa"/><w:bottom w:w="0" w:type="dxa"/><w:right w:w="108" w:type="dxa"/></w:tblCellMar></w:tblPr></w:style>' +
      '<w:style w:type="numbering" w:default="1" w:styleId="NoList"><w:name w:val="No List"/><w:semiHidden/></w:style>' +
      `${ownStyles}</w:styles>`,
  );

/** Word has four digits only as a custom format. The prefix is declared in place, since lists are copied into other documents. */
const numberFormat = (format) =>
  format !== '0001'
    ? value('numFmt', format)
    : '<mc:AlternateContent><mc:Choice xmlns:w14="http://schemas.microsoft.com/office/word/2010/wordml" Requires="w14"><w:numFmt w:val="custom" w:format="0001, 0002, 0003, ..."/></mc:Choice>' +
      '<mc:Fallback><w:numFmt w:val="decimal"/></mc:Fallback></mc:AlternateContent>';

function levelXml(list, level) {
  const { style, formats, texts, left, step, hanging, tab, bold } = list;
  const text = texts[level % texts.length].replace('%', `%${level + 1}`);
  const indent = element('ind', hanging ? { left: left + step * level, hanging } : { left, firstLine: 0 });
  return (
    `<w:lvl w:ilvl="${level}">${value('start', 1)}${numberFormat(formats[level % formats.length])}${level ? '' : value('pStyle', style)}` +
    `${value('suff', 'tab')}${value('lvlText', text)}${value('lvlJc', 'left')}<w:pPr>${tabStops(tab && [['num', tab]])}${indent}</w:pPr>` +
    `${bold ? '<w:rPr><w:b/><w:bCs/></w:rPr>' : ''}</w:lvl>`
  );
}

const numberingPart = xml(
  `<w:numbering ${W} xmlns:mc="http://schemas.openxmlformats.org/markup-compatibility/2006">` +
    lists
      .map((list, index) => {
        const levels = [0, 1, 2, 3, 4, 5, 6, 7, 8].map((level) => levelXml(list, level)).join('');
        return `<w:abstractNum w:abstractNumId="${index}">${value('nsid', `4B56${(index + 1).toString(16).padStart(4, '0')}`)}${value('multiLevelType', 'multilevel')}${levels}</w:abstractNum>`;
      })
      .join('') +
    lists.map((_, index) => `<w:num w:numId="${index + 1}">${value('abstractNumId', index)}</w:num>`).join('') +
    '</w:numbering>',
);

const paragraph = (style, text) =>
  `<w:p><w:pPr>${value('pStyle', style)}</w:pPr><w:r><w:t xml:space="preserve">${escape(text)}</w:t></w:r></w:p>`;
const row = (style, texts) =>
  `<w:tr>${texts.map((text) => `<w:tc><w:tcPr><w:tcW w:w="4680" w:type="dxa"/></w:tcPr>${paragraph(style, text)}</w:tc>`).join('')}</w:tr>`;
const table =
  `<w:tbl><w:tblPr>${value('tblStyle', 'KelvoTable')}<w:tblW w:w="9360" w:type="dxa"/></w:tblPr><w:tblGrid><w:gridCol w:w="4680"/><w:gridCol w:w="4680"/></w:tblGrid>` +
  `${row('KelvoTableHeader', ['Valve', 'Pressure'])}${row('KelvoTableCell', ['open', '2 bar'])}</w:tbl>`;
const samples = styles
  .filter(({ sample }) => sample)
  .map(({ id, sample }) => paragraph(id, sample) + (id === 'KelvoImageCaption' ? table : ''));
const field = (instruction) =>
  `<w:r><w:rPr><w:rStyle w:val="KelvoPageNumber"/></w:rPr><w:fldChar w:fldCharType="begin"/></w:r><w:r><w:rPr><w:rStyle w:val="KelvoPageNumber"/></w:rPr><w:instrText>${instruction}</w:instrText></w:r>` +
  '<w:r><w:rPr><w:rStyle w:val="KelvoPageNumber"/></w:rPr><w:fldChar w:fldCharType="end"/></w:r>';

const R = 'http://schemas.openxmlformats.org/officeDocument/2006/relationships';
const relations = (entries) =>
  xml(
    `<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships">${entries.map(([id, type, target]) => `<Relationship Id="${id}" Type="${R}/${type}" Target="${target}"/>`).join('')}</Relationships>`,
  );
const word = 'application/vnd.openxmlformats-officedocument.wordprocessingml';
const parts = { document: 'document.main', styles: 'styles', numbering: 'numbering', header1: 'header', footer1: 'footer' };

const packageOf = (body, stylesXml) => ({
  '[Content_Types].xml': xml(
    '<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/><Default Extension="xml" ContentType="application/xml"/>' +
      `${Object.entries(parts)
        .map(([name, type]) => `<Override PartName="/word/${name}.xml" ContentType="${word}.${type}+xml"/>`)
        .join('')}</Types>`,
  ),
  '_rels/.rels': relations([['rId1', 'officeDocument', 'word/document.xml']]),
  'word/document.xml': xml(
    `<w:document ${W} xmlns:r="${R}"><w:body>${body}<w:sectPr><w:headerReference w:type="default" r:id="rId3"/><w:footerReference w:type="default" r:id="rId4"/>` +
      '<w:pgSz w:w="12240" w:h="15840"/><w:pgMar w:top="1440" w:right="1440" w:bottom="1440" w:left="1440" w:header="720" w:footer="720" w:gutter="0"/></w:sectPr></w:body></w:document>',
  ),
  'word/_rels/document.xml.rels': relations([
    ['rId1', 'styles', 'styles.xml'],
    ['rId2', 'numbering', 'numbering.xml'],
    ['rId3', 'header', 'header1.xml'],
    ['rId4', 'footer', 'footer1.xml'],
  ]),
  'word/styles.xml': stylesXml,
  'word/numbering.xml': numberingPart,
  'word/header1.xml': xml(`<w:hdr ${W}>${body === PLACE ? '<w:p/>' : paragraph('KelvoHeader', 'Docket No. 0000-0001')}</w:hdr>`),
  'word/footer1.xml': xml(`<w:ftr ${W}><w:p><w:pPr>${value('pStyle', 'KelvoFooter')}</w:pPr>${field('PAGE')}</w:p></w:ftr>`),
});

const write = (path, files) =>
  writeFileSync(
    join(import.meta.dirname, '..', path),
    zipSync(Object.fromEntries(Object.entries(files).map(([path, text]) => [path, [strToU8(text), { mtime: DATE }]]))),
  );

const PLACE = '<w:p/>';
const own = styles.map(styleXml).join('');
write(
  'tavrelin/export/assets/style-template.docx',
  packageOf(
    samples.join(''),
    stylesPart('<w:style w:type="paragraph" w:default="1" w:styleId="Normal"><w:name w:val="Normal"/></w:style>' + own),
  ),
);
write('bundle-assets/word-templates/publication.docx', packageOf(PLACE, stylesPart(plainStyles + own)));
