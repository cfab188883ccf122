/**
 * An empty Visio package for a number of sheets. It holds what Visio's format asks for and no more: a style sheet that every shape starts
 * from, masters for line ends and dashes, and pages.
 */
import { ZipArchive } from '../../../../lib/zip-archive/zip-archive.ts';
import { letterPortrait, sheetMargins, type PageMetrics } from '../../cells/page-metrics.ts';
import { RELATIONSHIPS, VISIO } from './vsdx-record.ts';

/**
 * Names of the masters. A shape picks one by name, as in USE("Hollow circle end"), so the name in
 * its formula and that of the master must be the same.
 */
export const LINE_ENDS = { arrow: 'Arrow end', filledCircle: 'Solid circle end', hollowCircle: 'Hollow circle end' } as const;
export const LINE_PATTERNS = { dashes: 'Dashes', smallDots: 'Small dots', largeDots: 'Large dots' } as const;

/**
 * Namespaces and types are plain names that programs compare letter by letter; nothing is loaded
 * from them.
 */
const TYPES = 'http://schemas.openxmlformats.org/package/2006/content-types';
const LINKS = 'http://schemas.openxmlformats.org/package/2006/relationships';
const PROPERTIES = 'http://schemas.openxmlformats.org/officeDocument/2006/extended-properties';
const VARIANTS = 'http://schemas.openxmlformats.org/officeDocument/2006/docPropsVTypes';
const VISIO_LINKS = 'http://schemas.microsoft.com/visio/2010/relationships';

/** Flags of a master that is a line end, or a line pattern; both grow with the line. */
const IS_LINE_END = 0x402;
const IS_LINE_PATTERN = 0x41;

/**
 * In shares of width and height, so that one outline serves each size. Four curves make the
 * circle: X and Y are the end of a quarter, A and B its first control point, C and D its second.
 * The usual factor for a quarter circle, 0.552, gives 0.5 + 0.5 * 0.552 = 0.776, and 0.224 on the
 * other side.
 */
const CIRCLE = [
  ['RelMoveTo', { X: 1, Y: 0.5 }],
  ['RelCubBezTo', { X: 0.5, Y: 1, A: 1, B: 0.776, C: 0.776, D: 1 }],
  ['RelCubBezTo', { X: 0, Y: 0.5, A: 0.224, B: 1, C: 0, D: 0.776 }],
  ['RelCubBezTo', { X: 0.5, Y: 0, A: 0, B: 0.224, C: 0.224, D: 0 }],
  ['RelCubBezTo', { X: 1, Y: 0.5, A: 0.776, B: 0, C: 1, D: 0.224 }],
] as const;
/**
 * The tip points to the right, away from the line, which comes from the left.
 */
const TRIANGLE = [
  ['RelMoveTo', { X: 0, Y: 0 }],
  ['RelLineTo', { X: 1, Y: 0.5 }],
  ['RelLineTo', { X: 0, Y: 1 }],
  ['RelLineTo', { X: 0, Y: 0 }],
] as const;
const BAR = [
  ['RelMoveTo', { X: 0, Y: 0 }],
  ['RelLineTo', { X: 1, Y: 0 }],
  ['RelLineTo', { X: 1, Y: 1 }],
  ['RelLineTo', { X: 0, Y: 1 }],
  ['RelLineTo', { X: 0, Y: 0 }],
] as const;

/** `size` and `center` in inches at the thinnest line; the line ends in the middle of the master's page, and comes from the left. */
interface Pattern {
  readonly name: string;
  readonly flags: number;
  /**
   * Side of the master's square page. For a line pattern it is also the length after which the
   * pattern repeats.
   */
  readonly page: number;
  readonly size: readonly [number, number];
  /**
   * Only across; drawPattern puts the outline at half the height of the page, where the line runs.
   */
  readonly center: number;
  readonly rows: readonly (readonly [string, Readonly<Record<string, number>>])[];
  /**
   * White inside with an outline, instead of black without one.
   */
  readonly isHollow?: boolean;
}

/**
 * The place in this list gives a master its number, its file name and its relationship, so these
 * stay in step when an entry is added. The arrow reaches from 0.06 - 0.04 = 0.02 to 0.1, the
 * middle of its page, so its tip is where the line ends. The circles have their centre there. A
 * dash of 0.055 on a page of 0.09 leaves a gap of 0.035.
 */
const PATTERNS: readonly Pattern[] = [
  { name: LINE_ENDS.arrow, flags: IS_LINE_END, page: 0.2, size: [0.08, 0.06], center: 0.06, rows: TRIANGLE },
  { name: LINE_ENDS.filledCircle, flags: IS_LINE_END, page: 0.2, size: [0.06, 0.06], center: 0.1, rows: CIRCLE },
  { name: LINE_ENDS.hollowCircle, flags: IS_LINE_END, page: 0.2, size: [0.06, 0.06], center: 0.1, rows: CIRCLE, isHollow: true },
  { name: LINE_PATTERNS.dashes, flags: IS_LINE_PATTERN, page: 0.09, size: [0.055, 0.0139], center: 0.045, rows: BAR },
  { name: LINE_PATTERNS.smallDots, flags: IS_LINE_PATTERN, page: 0.04, size: [0.0139, 0.0139], center: 0.02, rows: CIRCLE },
  { name: LINE_PATTERNS.largeDots, flags: IS_LINE_PATTERN, page: 0.06, size: [0.0139, 0.0139], center: 0.03, rows: CIRCLE },
];

/**
 * Values go into the attributes as they are, so they must not hold quotes, "&" or "<".
 */
const cells = (values: Readonly<Record<string, string | number>>): string =>
  Object.entries(values)
    .map(([name, value]) => `<Cell N="${name}" V="${value}"/>`)
    .join('');

/**
 * Row numbers of a geometry start at 1, while those of characters and paragraphs below start at 0.
 */
const rows = (list: Pattern['rows']): string =>
  list.map(([type, values], index) => `<Row T="${type}" IX="${index + 1}">${cells(values)}</Row>`).join('');

/**
 * Declares the prefix "r" for the "r:id" of pages and masters. Blanks are preserved, as the line
 * break at the end of a text counts.
 */
const root = (name: string, content: string): string =>
  `<${name} xmlns="${VISIO}" xmlns:r="${RELATIONSHIPS}" xml:space="preserve">${content}</${name}>`;

/**
 * Numbers follow the order of the targets. listPage and listMaster count in the same way from 1,
 * so both sides must go through the same list in the same order.
 */
const links = (type: string, targets: readonly string[]): string =>
  `<Relationships xmlns="${LINKS}">${targets
    .map((target, index) => `<Relationship Id="rId${index + 1}" Type="${VISIO_LINKS}/${type}" Target="${target}"/>`)
    .join('')}</Relationships>`;

/** All cells that shapes may leave out. Without them each program falls back on values of its own. */
const NO_STYLE = cells({
  ...{
    LineWeight: 0.01,
    LineColor: '#000000',
    LinePattern: 1,
    LineCap: 0,
    BeginArrow: 0,
    EndArrow: 0,
    BeginArrowSize: 2,
    EndArrowSize: 2,
    Rounding: 0,
  },
  ...{ FillForegnd: '#ffffff', FillBkgnd: '#ffffff', FillPattern: 1, ShdwPattern: 0 },
  ...{ LeftMargin: 0, RightMargin: 0, TopMargin: 0, BottomMargin: 0, VerticalAlign: 1, TextBkgnd: 0, TextDirection: 0 },
});

/**
 * 0.1667 inch is 12 points or 16 pixels, the same size that drawText falls back on.
 */
const CHARACTER = cells({ Font: 'Arial', Color: '#000000', Style: 0, Case: 0, Pos: 0, Size: 0.1667 });
/**
 * Centred, with lines of 1.2 times the letters' height; drawText takes the same values where a
 * paragraph says nothing.
 */
const PARAGRAPH = cells({ HorzAlign: 1, SpLine: -1.2 });

interface PrintedSheet {
  readonly pageMetrics: PageMetrics;
}

/** Pages are of letter size, also for drawings on A4. */
export function buildVsdxTemplate(sheets: readonly PrintedSheet[]): ZipArchive {
  // Numbered from 1, which VsdxPage.write relies on to find the file of its page.
  const pages = sheets.map((_, index) => `page${index + 1}.xml`);
  const masters = PATTERNS.map((_, index) => `master${index + 1}.xml`);
  const archive = new ZipArchive();
  // The XML declaration has to be the very first thing in a file, so nothing may stand before it.
  const add = (path: string, xml: string) => archive.file(path, `<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n${xml}`);

  // Has to list each part that is added below, hence the same two lists of names.
  add('[Content_Types].xml', contentTypes(pages, masters));
  add('_rels/.rels', packageLinks());
  add('docProps/app.xml', appProperties(pages.length));
  add(
    'visio/document.xml',
    root(
      'VisioDocument',
      `<DocumentSettings TopPage="0" DefaultTextStyle="0" DefaultLineStyle="0" DefaultFillStyle="0"/><StyleSheets>` +
        `<StyleSheet ID="0" NameU="No Style" Name="No Style">${NO_STYLE}<Section N="Character"><Row IX="0">${CHARACTER}</Row></Section>` +
        `<Section N="Paragraph"><Row IX="0">${PARAGRAPH}</Row></Section></StyleSheet></StyleSheets>`,
    ),
  );
  // The relationships of a part stand in the folder "_rels" beside it, under its name with ".rels"
  // added. Their targets count from the folder of the part.
  add('visio/_rels/document.xml.rels', documentLinks());
  add('visio/masters/masters.xml', root('Masters', PATTERNS.map(listMaster).join('')));
  add('visio/masters/_rels/masters.xml.rels', links('master', masters));
  for (const [index, pattern] of PATTERNS.entries()) add(`visio/masters/${masters[index]}`, root('MasterContents', drawPattern(pattern)));
  add('visio/pages/pages.xml', root('Pages', sheets.map(listPage).join('')));
  add('visio/pages/_rels/pages.xml.rels', links('page', pages));
  // VsdxPage.write opens these files again and puts its shapes before the sheet number, so
  // "Shapes" has to stay the first element of the page.
  for (const [index, { pageMetrics }] of sheets.entries())
    add(
      `visio/pages/${pages[index]}`,
      root('PageContents', `<Shapes>${sheetNumber(`${index + 1}/${sheets.length}`, pageMetrics)}</Shapes>`),
    );
  return archive;
}

/**
 * Extensions give the type of relationships and pictures, so that pages can add pictures later
 * without a change here. Each other part is named with its own type, which goes before the general
 * one for "xml".
 */
function contentTypes(pages: readonly string[], masters: readonly string[]): string {
  // Names of parts start from the root of the package, with a slash, unlike the paths in the
  // archive.
  const part = (path: string, type: string) => `<Override PartName="/${path}" ContentType="application/${type}+xml"/>`;
  return (
    `<Types xmlns="${TYPES}"><Default Extension="rels" ContentType="application/vnd.openxmlformats-package.relationships+xml"/>` +
    `<Default Extension="xml" ContentType="application/xml"/><Default Extension="png" ContentType="image/png"/>` +
    `<Default Extension="jpeg" ContentType="image/jpeg"/>` +
    part('visio/document.xml', 'vnd.ms-visio.drawing.main') +
    part('visio/masters/masters.xml', 'vnd.ms-visio.masters') +
    masters.map((name) => part(`visio/masters/${name}`, 'vnd.ms-visio.master')).join('') +
    part('visio/pages/pages.xml', 'vnd.ms-visio.pages') +
    pages.map((name) => part(`visio/pages/${name}`, 'vnd.ms-visio.page')).join('') +
    part('docProps/app.xml', 'vnd.openxmlformats-officedocument.extended-properties') +
    '</Types>'
  );
}

const packageLinks = () =>
  `<Relationships xmlns="${LINKS}"><Relationship Id="rId1" Type="${VISIO_LINKS}/document" Target="visio/document.xml"/>` +
  `<Relationship Id="rId2" Type="${RELATIONSHIPS}/extended-properties" Target="docProps/app.xml"/></Relationships>`;

/**
 * These numbers count within one file of relationships, so they may be the same as those of the
 * package.
 */
const documentLinks = () =>
  `<Relationships xmlns="${LINKS}"><Relationship Id="rId1" Type="${VISIO_LINKS}/masters" Target="masters/masters.xml"/>` +
  `<Relationship Id="rId2" Type="${VISIO_LINKS}/pages" Target="pages/pages.xml"/></Relationships>`;

/**
 * The size of the second vector has to match its number of titles, and the titles match the names
 * that listPage gives.
 */
function appProperties(count: number): string {
  const titles = Array.from({ length: count }, (_, index) => `<vt:lpstr>Page-${index + 1}</vt:lpstr>`).join('');
  return (
    `<Properties xmlns="${PROPERTIES}" xmlns:vt="${VARIANTS}"><Application>Microsoft Visio</Application><HeadingPairs><vt:vector size="2" baseType="variant">` +
    `<vt:variant><vt:lpstr>Pages</vt:lpstr></vt:variant><vt:variant><vt:i4>${count}</vt:i4></vt:variant></vt:vector></HeadingPairs>` +
    `<TitlesOfParts><vt:vector size="${count}" baseType="lpstr">${titles}</vt:vector></TitlesOfParts></Properties>`
  );
}

function listPage({ pageMetrics: { isLandscape } }: PrintedSheet, index: number): string {
  // In centimetres; 2.54 of them make an inch, which the cells below want.
  const margins = sheetMargins[isLandscape ? 'landscape' : 'portrait'];
  // The sides are swapped for landscape as well as the print orientation set, since the drawing
  // uses the one and the printer the other.
  const sheet = cells({
    ...{ PageWidth: isLandscape ? 11 : 8.5, PageHeight: isLandscape ? 8.5 : 11, PageScale: 1, DrawingScale: 1, DrawingSizeType: 0 },
    ...{ PageLeftMargin: margins.left / 2.54, PageRightMargin: margins.right / 2.54 },
    ...{ PageTopMargin: margins.top / 2.54, PageBottomMargin: margins.bottom / 2.54, PrintPageOrientation: isLandscape ? 2 : 1 },
  });
  const name = `Page-${index + 1}`;
  // The ID of a page starts at 0, but its relationship at 1: the first page has ID 0 and "rId1".
  return `<Page ID="${index}" NameU="${name}" Name="${name}"><PageSheet LineStyle="0" FillStyle="0" TextStyle="0">${sheet}</PageSheet><Rel r:id="rId${index + 1}"/></Page>`;
}

/**
 * Unlike pages, masters have IDs from 1. The name is what the formulas of the shapes refer to.
 */
function listMaster({ name, flags, page }: Pattern, index: number): string {
  const sheet = cells({ PageWidth: page, PageHeight: page, PageScale: 1, DrawingScale: 1 });
  return (
    `<Master ID="${index + 1}" NameU="${name}" Name="${name}" PatternFlags="${flags}" Hidden="0">` +
    `<PageSheet LineStyle="0" FillStyle="0" TextStyle="0">${sheet}</PageSheet><Rel r:id="rId${index + 1}"/></Master>`
  );
}

/** Black takes the colour of the line that uses the pattern; white stays. */
function drawPattern({ page, size: [width, height], center, rows: outline, isHollow }: Pattern): string {
  // With the local pin at half of the size, the pin is the centre of the outline.
  const place = cells({ PinX: center, PinY: page / 2, Width: width, Height: height, LocPinX: width / 2, LocPinY: height / 2 });
  // A hollow end hides the line under it with its white fill and shows only the outline. The
  // others are black areas, which an outline would make larger.
  const paint = cells({ FillForegnd: isHollow ? '#ffffff' : '#000000', LinePattern: isHollow ? 1 : 0 });
  return `<Shapes><Shape ID="1" Type="Shape" LineStyle="0" FillStyle="0" TextStyle="0">${place}${paint}<Section N="Geometry" IX="0">${rows(outline)}</Section></Shape></Shapes>`;
}

/** At the top of the drawing, which is its right edge in landscape; a drawing on A4 reaches further. */
function sheetNumber(text: string, { isLandscape, clientSize }: PageMetrics): string {
  // Compares the long sides, so that the turn of the sheet does not matter.
  const [long, usual] = [clientSize, letterPortrait.clientSize].map(({ width, height }) => Math.max(width, height)) as [number, number];
  // In inches from the lower or left edge: a drawing that is 96 pixels longer than on letter paper
  // has its number at 10.89 instead of 9.89.
  const top = 9.89 + (long - usual) / 96;
  // The angle of -1.57 is a quarter turn clockwise, so in landscape the number reads downwards
  // along the right edge.
  const [x, y, angle] = isLandscape ? [top, 4.05, -1.57] : [4.45, top, 0];
  const place = cells({ PinX: x, PinY: y, Width: 1, Height: 0.3, LocPinX: 0.5, LocPinY: 0.15, Angle: angle });
  // VsdxPage.write replaces the ID with the next free number, as its own shapes count from 1 too.
  // The line break closes the only line and does not add another.
  return `<Shape ID="1" Type="Shape" LineStyle="0" FillStyle="0" TextStyle="0">${place}<Text>${text}\n</Text></Shape>`;
}
