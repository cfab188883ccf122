/**
 * Word styles as CSS, so that editors show text as it will print: for each kind of block one rule of custom properties,
 * which the editors' style sheet reads. A document may come from anywhere: its texts are written as CSS strings.
 */
import { listCounterStyles, LIST_COUNTER } from '../../common/text/list-styles.ts';
import { Docx } from '../docx.ts';
import { ooxmlToCssCounterStyle } from './counter-formats.ts';
import type { Fonts } from './installed-fonts.ts';
import type { StyleAttributes } from './inspector-keys.ts';
import type { LevelTextChunk } from './special-inspectors.ts';
import { getStyleChain } from './style-chain.ts';
import { getDefaultTabs, StyleInspectors } from './style-inspectors.ts';
import { WordStyleIds, type WordStyleKey } from './word-style-ids.ts';

/** In twips. */
export type StyleMargins = Readonly<Partial<Record<'top' | 'right' | 'bottom' | 'left' | 'header' | 'footer', number>>>;

const claimLevels = [2, 3, 4, 5, 6].map((level) => [`.claim-editor p.claim-level-${level}`, `claimLevel${level}` as WordStyleKey] as const);

/** Later rules win over earlier ones of the same weight. */
const blocks: readonly (readonly [selector: string, style: WordStyleKey])[] = [
  ['.application-title p', 'title'],
  ['p.header-paragraph', 'header'],
  ['p.footer-paragraph', 'footer'],
  ['h2', 'heading1'],
  ['h3', 'heading2'],
  ['h4', 'heading3'],
  ['h5', 'heading4'],
  ['h6', 'heading5'],
  ['ul', 'bulletedList'],
  ['ol', 'numberedList'],
  ['pre', 'code'],
  ['p.figure-caption', 'imageCaption'],
  ['table', 'table'],
  ['th', 'tableHeader'],
  ['td', 'tableCell'],
  [':is(.zq-claim, .zq-deleted-claim)', 'claimLevel0'], // for the number and the status beside the text
  ['.claim-editor p', 'claimLevel1'],
  ['.claim-editor p:first-of-type', 'claimLevel0'],
  ...claimLevels,
  ['.claim-editor ul', 'claimBulletedList'],
  ['.claim-editor ol', 'claimNumberedList'],
  ['p', 'normal'],
];

const CONTENT = '.ck-content';
const NO_BREAK_SPACE = '\u00a0';

/** Without `fonts`, the names in the styles count as they are. */
export function docxStylesToCssRules(
  stylesXml: string,
  numberingXml: string,
  paragraphNumbering: boolean,
  { header = 0, footer = 0, bottom = 0 }: StyleMargins = {},
  fonts?: Fonts,
): string[] {
  const { documents } = Docx.loadFromXml({ docXml: EMPTY_DOCUMENT, stylesXml, numberingXml });
  const ruleOf = (selector: string, style: WordStyleKey, counter = LIST_COUNTER) => {
    const inspectors = StyleInspectors.fromStyleChain(documents, getStyleChain(documents.styles, WordStyleIds[style]));
    const attributes = inspectors.getAttrs();
    const level = inspectors.findInspector('listLevelText');
    const properties = [...contentStyles(attributes, fonts), ...markerStyles(attributes, level, fonts, counter)];
    return `${selector} { ${properties.map(([name, value]) => `${name}: ${value};`).join(' ')} }`;
  };
  return [
    ...blocks.map(([selector, style]) => ruleOf(selector, style)),
    ...(paragraphNumbering ? [ruleOf('p[data-is-numbered]', 'paragraph', 'spec-paragraphs')] : []),
    `.header-editor > ${CONTENT} > *:not(div) { --editor-content-first-line-margin-top: ${pixels(header)}; }`,
    `.footer-editor > ${CONTENT} > *:not(div) { --editor-content-last-line-margin-bottom: ${pixels(footer)}; }`,
    `.footer-editor { min-height: ${pixels(bottom)}; }`,
  ];
}

const EMPTY_DOCUMENT =
  '<w:document xmlns:w="http://schemas.openxmlformats.org/wordprocessingml/2006/main"><w:body><w:p/></w:body></w:document>';

type Styles = readonly (readonly [property: string, value: string])[];

const TWIPS_PER_PIXEL = 15;
const pixels = (twips: number | null): string => `${Math.round(((twips ?? 0) / TWIPS_PER_PIXEL) * 100) / 100}px`;
const points = (size: number | null): string => `${size || 12}pt`;

/** Neither a quote nor a line break ends it before its time. */
const cssString = (text: string): string => `"${text.replaceAll(/["\\\n\r\f<]/g, (letter) => `\\${letter.charCodeAt(0).toString(16)} `)}"`;

const fontFamily = (name: string | null, fonts: Fonts | undefined): string =>
  cssString((fonts ? fonts.get(name?.toLowerCase() ?? '') : name) ?? '');

const alignments: Readonly<Record<string, string>> = { center: 'center', end: 'right', right: 'right', both: 'justify' };
const verticalAlignments: Readonly<Record<string, string>> = { subscript: 'sub', superscript: 'super' };

function contentStyles(style: StyleAttributes, fonts: Fonts | undefined): Styles {
  const { underlined, deleted, allCaps, smallCaps } = style;
  const lines = [underlined && 'underline', deleted && 'line-through'].filter(Boolean);
  const property = (name: string, value: string) => [`--editor-content-${name}`, value] as const;
  return [
    property('margin-left', pixels(style.marginLeft)),
    property('margin-right', pixels(style.marginRight)),
    property('margin-top', pixels(style.spaceAbove)),
    property('margin-bottom', pixels(style.spaceBelow)),
    property('line-height', `${(Math.max(style.spaceLine ?? 240, 1) / 216).toFixed(2)}em`),
    property('vertical-align', verticalAlignments[style.vertAlign ?? ''] ?? 'baseline'),
    property('text-align', alignments[style.justification ?? ''] ?? 'start'),
    property('font-weight', style.bold ? 'bold' : 'normal'),
    property('font-style', style.italic ? 'italic' : 'normal'),
    property('text-decoration-line', lines.join(' ') || 'none'),
    property('font-family', fontFamily(style.fontName, fonts)),
    property('font-size', points(style.fontSize)),
    property('text-indent', pixels(style.firstLine)),
    property('text-transform', allCaps ? 'uppercase' : 'none'),
    property('font-variant', smallCaps && !allCaps ? 'small-caps' : 'normal'),
  ];
}

interface LevelText {
  readonly chunks: readonly LevelTextChunk[];
  getBulletChar(): string;
}

function markerStyles(style: StyleAttributes, level: LevelText, fonts: Fonts | undefined, counter: string): Styles {
  const { listNumberFormat: format, listCustomNumberFormat: custom, numId, listCounterHidden } = style;
  const property = (name: string, value: string) => [`--editor-list-marker-${name}`, value] as const;
  if (listCounterHidden || !format || numId === 0)
    return [property('width', '0'), ...['bullet', 'prefix', 'suffix'].map((name) => property(name, '""'))];

  const look = [
    property('font-family', fontFamily(style.listCounterFontName, fonts)),
    property('font-size', points(style.listCounterFontSize)),
    property('font-weight', style.listCounterBold ? 'bold' : 'normal'),
    property('font-style', style.listCounterItalic ? 'italic' : 'normal'),
    property('text-decoration-line', style.listCounterUnderlined ? 'underline' : 'none'),
  ];
  if (format === 'bullet')
    return [...look, property('bullet', cssString(level.getBulletChar())), property('width', markerWidth(style, '', ''))];

  const { chunks } = level;
  const constant = (chunk: LevelTextChunk | undefined) => (chunk?.type === 'constant' ? chunk.value : '');
  const prefix = constant(chunks[0]);
  const suffix = chunks.length > 1 || !prefix ? constant(chunks.at(-1)) : '';
  const isBare = !prefix && !suffix && custom === 'none';
  return [
    ...look,
    property('prefix', cssString(prefix)),
    ...listCounterStyles(ooxmlToCssCounterStyle(format, custom), counter),
    property('suffix', cssString(isBare ? suffix : suffix + NO_BREAK_SPACE)),
    property('width', markerWidth(style, prefix, suffix)),
  ];
}

/** From the marker to the text: up to the next tab stop, as Word has it, or nothing where the marker hangs out. */
function markerWidth(style: StyleAttributes, prefix: string, suffix: string): string {
  const { listNumberFormat: format, listCustomNumberFormat: custom, firstLine, marginLeft, tabStops } = style;
  const digits =
    format === 'decimalZero'
      ? 2
      : /decimal|letter|roman/i.test(format!)
        ? 1
        : format === 'custom'
          ? (/^0{2,4}1/.exec(custom ?? '')?.[0].length ?? 0)
          : 0;
  const letters = prefix.length + suffix.length + digits;
  const estimate = letters * 0.75 * (style.listCounterFontSize || 12) * 0.75;
  const indent = (firstLine ?? 0) / TWIPS_PER_PIXEL;
  const margin = (marginLeft ?? 0) / TWIPS_PER_PIXEL;
  if (indent < -estimate) return '0';
  const stops = tabStops?.length ? tabStops : getDefaultTabs(15);
  const stop = stops
    .filter(({ type }) => ['num', 'start', 'left'].includes(type))
    .find(({ position }) => position / TWIPS_PER_PIXEL > estimate + indent + margin);
  return stop ? pixels(stop.position - (marginLeft ?? 0)) : `calc(${Math.ceil(letters)}ch + ${pixels(firstLine)})`;
}
