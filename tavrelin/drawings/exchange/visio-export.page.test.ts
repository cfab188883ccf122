/*
 * Draws sheets through the services of an open document, exports them as a Visio file or as SVG,
 * and compares the result with fixed expectations. The Visio file is checked by the project's own
 * import, by LibreOffice Draw and as plain XML. Most tests share one drawing, so a change to its
 * words, widths or order of cells has to be followed through their expectations.
 */
import { expect, test } from 'vitest';
import { commands } from 'vitest/browser';
import { setupPage } from '../../../tests/page.ts';
import { bytesToBase64 } from '../../common/files/base64.ts';
import { openDocument } from '../../document-services/session/testing/open-document.ts';
import { parse } from '../../docx-library/dom/dom-nodes.ts';
import type { ElementAttributes, LinkAttributes } from '../cells/cell-attributes.ts';
import type { ElementCell } from '../cells/cell.ts';
import type { DrawingsService } from '../figures/drawings-service.ts';
import type { Figure } from '../figures/figure.ts';
import { exportVsdx } from './visio-export.ts';
import { exportSheetAsVisioSvg } from './visio-svg-writer.ts';
import { getVisioPages } from './visio/import-visio-page.ts';
import type { VisioShapeItem } from './visio/visio-items.ts';

setupPage();

/**
 * Only a box added with `addToPart` gets a number: the valve below has none in the expectations,
 * the pump gets 102 and the tank 104.
 */
const box = (figure: Figure, x: number, y: number, attributes: Partial<ElementAttributes> = {}, addToPart = false): ElementCell =>
  figure.addElement({ position: { x, y }, size: { width: 160, height: 60 }, ...attributes }, { addToPart });
const join = (figure: Figure, from: ElementCell, to: ElementCell, attributes: Partial<LinkAttributes> = {}) =>
  figure.addLink({ source: { id: from.id }, target: { id: to.id }, ...attributes }, { addToPart: false });

/** A sheet with a valve, a pump and a turned tank, which three links join; and a landscape one. */
async function drawSheets() {
  const { services } = await openDocument();
  const { drawings, parts } = services;
  const [figure] = drawings.addSheet().figures as [Figure];
  const valve = box(figure, 60, 60, { label: '<p>valve &lt; 3 bar</p>', strokeStyle: 'dotted', fillStyle: 'grid' });
  const pump = box(figure, 400, 300, {}, true);
  // The pump is the only box added to a part so far, so the first part is its own. The tank's part
  // stays without a name.
  parts.parts[0]!.name = '<p>pump, main</p>';
  // Its number stands outside, so label and number are two texts: read back, "104" and "tank" are
  // two items.
  const tank = box(figure, 100, 600, { label: '<p>tank</p>', angle: 30, outsideNumbers: true, leadLineArrow: 'arrow' }, true);
  // The widths 4 and 2 of the dashed links lie on both sides of the limit of 3 in `setLine`, which
  // gives them different patterns.
  join(figure, valve, pump, { label: '<p>flow</p>', linkStart: 'hollowCircle', linkEnd: 'none', strokeStyle: 'dashed', strokeWidth: 4 });
  join(figure, pump, tank, { routing: 'curved', strokeStyle: 'dashed', strokeWidth: 2 });
  join(figure, valve, tank, { routing: 'oneSideLeft' });
  box(drawings.addSheet({ landscape: true }).figures[0]!, 60, 60, { label: '<p>second sheet</p>' });
  // Last, because it copies names and numbers once; a box added later would not get them.
  showNames(drawings);
  return services;
}

/** As windows do that show drawings. */
function showNames(drawings: DrawingsService): void {
  for (const { element, label } of drawings.figures) element.label = label;
  for (const cell of drawings.cells) {
    const part = drawings.partForCell(cell);
    if (part) Object.assign(cell, { partName: part.name, partNumber: part.fullNumber });
  }
}

async function writeSheets() {
  const { drawings } = await drawSheets();
  const { file, failedSheets } = await exportVsdx(drawings);
  expect(failedSheets).toEqual([]);
  return file;
}

const wordsOf = ({ refSign, modelAttrs: { label = '' } }: VisioShapeItem): string => `${label} ${refSign}`.trim();

test('a written Visio file reads back with the same words, signs and links', async () => {
  const file = await writeSheets();
  const pages = await getVisioPages(await file.generateAsync({ compression: 'DEFLATE' }));
  const read = pages.map(({ landscape, figNums, shapeAttrs, links }) => {
    const nameOf = (id?: string) => wordsOf(shapeAttrs.find(({ modelAttrs }) => modelAttrs.id === id)!);
    return {
      landscape,
      captions: figNums.map(({ modelAttrs }) => modelAttrs.label),
      words: shapeAttrs.map(wordsOf),
      links: links.map(({ modelAttrs: { source, target, label = '' } }) => `${nameOf(source!.id)} ${label}> ${nameOf(target!.id)}`),
    };
  });
  // The import returns small letters, though the file holds capitals such as FLOW. A link without
  // a label has just a space before the sign: "pump, main 102 > 104".
  expect(read).toEqual([
    {
      landscape: false,
      captions: ['fig. 1'],
      words: ['valve < 3 bar', 'pump, main 102', '104', 'tank'],
      links: ['valve < 3 bar flow> pump, main 102', 'pump, main 102 > 104', 'valve < 3 bar > 104'],
    },
    { landscape: true, captions: ['fig. 2'], words: ['second sheet'], links: [] },
  ]);
});

test('LibreOffice Draw shows the same pages and words', async ({ skip }) => {
  const bytes = await (await writeSheets()).generateAsync();
  const xml = await commands.convertWithOffice(bytesToBase64(bytes), 'vsdx', 'fodg');
  // `skip` ends the test by throwing, so `xml` is not null below.
  if (xml === null) skip('LibreOffice Draw is not installed');
  const pages = Array.from(parse(xml!, 'text/xml').querySelectorAll('*|drawing > *|page'), (one) =>
    Array.from(one.querySelectorAll('*|p'), ({ textContent }) => textContent.trim())
      .filter(Boolean)
      .toSorted(),
  );
  expect(pages).toEqual([
    ['1/2', '104', 'FIG. 1', 'FLOW', 'PUMP, MAIN 102', 'TANK', 'VALVE < 3 BAR'],
    ['2/2', 'FIG. 2', 'SECOND SHEET'],
  ]);
});

test('shapes are named after their parts, and lines have the ends and dashes of the sheet', async () => {
  const page = parse(await (await writeSheets()).file('visio/pages/page1.xml')!.text(), 'text/xml');
  // The valve belongs to no part and so has no `Name`. Comma and space of "pump, main" become one
  // underscore; the tank's nameless part leaves the one before its number.
  expect(Array.from(page.querySelectorAll('Shape[Name]'), (shape) => shape.getAttribute('Name'))).toEqual(['pump_main_102', '_104']);
  const connectors = page.querySelectorAll('Shapes > Shape:has(> Cell[N="ObjType"])');
  const cellsOf = (shape: Element) =>
    ['BeginArrow', 'EndArrow', 'LinePattern', 'LineCap', 'LineWeight'].map((name) => {
      // Only the shape's own cells count, not those of nested shapes. A formula wins, since the
      // value beside `USE` is the same for every master; a missing cell counts as 0.
      const cell = shape.querySelector(`:scope > Cell[N="${name}"]`);
      return cell?.getAttribute('F') ?? Number(Number(cell?.getAttribute('V') ?? 0).toFixed(3));
    });
  // The weights are widths divided by 72: 4 gives 0.056, 2 gives 0.028, and the link without a
  // width counts as 1 and gives 0.014. For that link `setLine` writes no pattern, hence the 0.
  expect(Array.from(connectors, cellsOf)).toEqual([
    ['USE("Hollow circle end")', 0, 'USE("Dashes")', 2, 0.056],
    [0, 'USE("Arrow end")', 2, 2, 0.028],
    [0, 'USE("Arrow end")', 0, 2, 0.014],
  ]);
});

test('a picture that cannot be had names its sheet; the rest of the sheet is written', async () => {
  const { drawings } = await drawSheets();
  const imageData = { href: '/nowhere.png', width: 1, height: 1 };
  // The address leads nowhere, so writing this cell throws. Index 1 is the sheet with number 2,
  // which is what `failedSheets` reports.
  box(drawings.sheets[1]!.figures[0]!, 300, 300, { shape: 'rasterImageNew', imageData });
  const { file, failedSheets } = await exportVsdx(drawings);
  expect(failedSheets).toEqual([2]);
  expect(await file.file('visio/pages/page2.xml')!.text()).toContain('SECOND SHEET');
});

test('raised, lowered and struck letters stay so', async () => {
  const { drawings } = (await openDocument()).services;
  box(drawings.addSheet().figures[0]!, 60, 60, { label: '<p>CO<sub>2</sub>m<sup>3</sup><s>old</s></p>' });
  const page = parse(await (await exportVsdx(drawings)).file.file('visio/pages/page1.xml')!.text(), 'text/xml');
  // The label lies in a shape within the element's shape. Its rows are CO, 2, m, 3 and old; a row
  // without either cell gives an empty text.
  const formats = Array.from(page.querySelectorAll('Shape Shape Section[N="Character"] > Row'), (row) =>
    Array.from(row.querySelectorAll('[N="Pos"], [N="Strikethru"]'), (cell) => `${cell.getAttribute('N')} ${cell.getAttribute('V')}`).join(),
  );
  expect(formats).toEqual(['', 'Pos 2', '', 'Pos 1', 'Strikethru 1']);
});

const V = 'http://schemas.microsoft.com/visio/2003/SVGExtensions/';

test('a sheet as SVG has groups, text blocks and line ends of Visio', async () => {
  const { drawings, caseData } = await drawSheets();
  const svgOf = async (index: number) => {
    const { file, failedSheets } = await exportSheetAsVisioSvg(drawings.sheets[index]!);
    expect(failedSheets).toEqual([]);
    return parse(file, 'text/xml').documentElement;
  };
  const svg = await svgOf(0);
  const shapes = Array.from(svg.querySelectorAll(':scope > g > g'), (group) => ({
    context: group.getAttributeNS(V, 'groupContext'),
    inner: Array.from(group.children, ({ localName }) => localName).join(' '),
    words: Array.from(group.querySelectorAll('text'), ({ textContent }) => textContent.trim()).join('|'),
    ends: ['start', 'end'].map((end) => group.querySelector('path')!.getAttribute(`marker-${end}`)),
  }));
  const [element, link] = [
    { context: 'group', inner: 'g g', ends: [null, null] },
    { context: 'shape', inner: 'textBlock path', words: '', ends: [null, 'url(#arrow-end)'] },
  ];
  // Elements come first, the caption among them, then the links. The tank has one inner group more
  // because its number stands outside; only the labelled link has a text.
  expect(shapes).toEqual([
    { ...element, words: 'FIG. 1' },
    { ...element, words: 'VALVE < 3 BAR' },
    { ...element, words: 'PUMP, MAIN 102' },
    { ...element, inner: 'g g g', words: 'TANK|104' },
    { ...link, inner: 'textBlock textRect path rect text', words: 'FLOW', ends: ['url(#circle-o-start)', null] },
    link,
    link,
  ]);
  caseData.isPageSizeA4 = true;
  const turned = await svgOf(1);
  // Fractions of three or more digits are cut off, not rounded: 297 mm at 96 pixels an inch are
  // 1122.5197 and become 1122, while 11.69 stays whole.
  expect(['width', 'height', 'viewBox'].map((name) => turned.getAttribute(name)!.replaceAll(/\.\d{3,}/g, ''))).toEqual([
    '11.69in',
    '8.27in',
    '-37 -94 1122 793',
  ]);
});

test('programs that read SVG 1.1 find flipped pictures, leave clear areas clear, and draw no line ends that are unknown', async () => {
  const { drawings } = (await openDocument()).services;
  const sheet = drawings.addSheet();
  const figure = sheet.figures[0]!;
  const href = 'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
  const picture = box(figure, 60, 60, { shape: 'rasterImageNew', imageData: { href, width: 1, height: 1 }, flipH: true });
  // The type has no `diamond`, hence the cast. A link end that the export does not know has to
  // stay without a marker.
  join(figure, picture, box(figure, 300, 60, { fillStyle: 'transparent' }), { linkEnd: 'diamond' as 'arrow' });
  const svg = parse((await exportSheetAsVisioSvg(sheet)).file, 'text/xml');
  const image = svg.querySelector('image')!;
  // Mirroring alone would put the picture left of its box; the shift by its width brings it back,
  // so that x = 0 goes to 160 and x = 160 to 0.
  expect([image.getAttribute('xlink:href'), image.parentElement!.getAttribute('transform')]).toEqual([
    href,
    'translate(160 0) scale(-1 1)',
  ]);
  expect(svg.querySelectorAll('[fill="transparent"], [marker-end]').length).toBe(0);
});
