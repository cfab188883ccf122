/*
 * Writes a small drawing into a Visio package and checks the result in a real browser. One helper
 * builds the package afresh for each test: shapes from SVG groups, three connectors between them
 * and a second page left as the template makes it. The tests then look at it from different sides:
 * read back by the reader of this folder, as plain XML for the place of a joint and the order of
 * elements, and converted by LibreOffice. The expected numbers follow from the coordinates in the
 * drawing and the paths, so these must change together.
 */
import { commands } from 'vitest/browser';
import { expect, test } from 'vitest';
import { ZipArchive } from '../../../../lib/zip-archive/zip-archive.ts';
import { bytesToBase64 } from '../../../common/files/base64.ts';
import { parse } from '../../../docx-library/dom/dom-nodes.ts';
import { letterLandscape, letterPortrait } from '../../cells/page-metrics.ts';
import { drawVisioPage } from './draw-visio-page.ts';
import { pathCommands } from './path-commands.ts';
import { shapeFromSvg } from './svg-to-vsdx.ts';
import { VisioPackage } from './visio-package.ts';
import { connectorShape } from './vsdx-connector.ts';
import { VsdxPage } from './vsdx-page.ts';
import { buildVsdxTemplate, LINE_ENDS } from './vsdx-template.ts';

const PICTURE = 'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';

/**
 * Each group becomes one shape, in this order. Turned by 90 degrees around 500, 300, the ellipse
 * of 120 by 80 covers x 420 to 500 and y 300 to 420. The mirrored picture reaches from 550 back to
 * 450.
 */
const DRAWING = `
  <g id="box" transform="translate(150 150)">
    <rect width="160" height="80" fill="#fff" stroke="#000" stroke-width="2"/>
    <text text-anchor="middle" font-family="Arial" font-size="16">
      <tspan x="80" y="35">pump housing</tspan><tspan x="80" y="55">with valve <tspan text-decoration="underline">12</tspan></tspan></text>
  </g>
  <g id="oval" transform="translate(500 300) rotate(90)">
    <ellipse cx="60" cy="40" rx="60" ry="40" fill="none" stroke="#000" stroke-dasharray="6 3"/>
    <text x="60" y="45" text-anchor="middle" font-size="16">turned</text>
  </g>
  <g id="picture" transform="translate(550 600) scale(-1 1)"><image width="100" height="60" preserveAspectRatio="none" href="${PICTURE}"/></g>`;

/** A package with an upright and a landscape page; three links join the shapes of the first. */
async function writeDrawing(): Promise<Uint8Array<ArrayBuffer>> {
  const drawing = document.createElement('div');
  drawing.innerHTML = `<svg width="816" height="1056">${DRAWING}</svg>`;
  document.body.append(drawing);
  const archive = buildVsdxTemplate([{ pageMetrics: letterPortrait }, { pageMetrics: letterLandscape }]);
  // Without margins, inches are pixels through 96, with y counted from below: 1056 pixels are 11
  // inches.
  const page = new VsdxPage({ clientSize: { width: 816, height: 1056 }, margins: { left: 0, right: 0, top: 0, bottom: 0 } });
  // The results keep the order of the groups, whichever is finished first.
  const [box, oval, picture] = await Promise.all(
    Array.from(drawing.querySelectorAll<SVGGElement>('g'), async (node) => (await shapeFromSvg(node, page))!),
  );
  drawing.remove();
  // The shapes come first, so that the first connector has index 3, which the line end below
  // relies on. The paths start and end on the edges of the shapes they join; the last has a loose
  // end.
  page.shapes.push(
    ...[box!, oval!, picture!],
    connectorShape(pathCommands('M 310 190 L 460 190 L 460 300'), { source: box, target: oval }, false, page),
    connectorShape(pathCommands('M 230 230 C 230 400 450 400 450 630'), { source: box, target: picture }, true, page),
    connectorShape(pathCommands('M 100 800 L 300 800'), { source: box }, false, page),
  );
  // Refers to the master by its name, which the reader must turn back into "hollowCircle".
  page.shapes[3]!.setOnCell('EndArrow', `USE("${LINE_ENDS.hollowCircle}")`, 254);
  // Only the first page gets shapes; the second keeps nothing but its sheet number.
  await page.write(archive, 1);
  return archive.generateAsync({ compression: 'DEFLATE' });
}

test('a written drawing reads back the same', async () => {
  const file = await VisioPackage.open(await writeDrawing());
  const [upright, landscape] = file.pages;
  expect([upright, landscape].map((page) => [page!.width, page!.height, page!.isLandscape])).toEqual([
    [8.5, 11, false],
    [11, 8.5, true],
  ]);
  const { svg, cells, connectors } = await drawVisioPage(file, upright!);
  document.body.append(svg);
  const read = Array.from(cells.values(), (cell) => {
    const { x, y, width, height } = cell.getBoundingClientRect();
    // Relative to the SVG, since its own place in the test page does not matter.
    const [left, top] = [x - svg.getBoundingClientRect().x, y - svg.getBoundingClientRect().y];
    const lines = Array.from(cell.querySelectorAll('.v-line'), (line) => line.textContent);
    const underlined = cell.querySelector('[text-decoration]')?.textContent;
    // The signs of the matrix on screen tell whether the picture is mirrored: -1, 1 is a flip from
    // left to right. Cells without an image give no "flip" at all.
    const { a, d } = cell.querySelector('image')?.getScreenCTM() ?? {};
    const flip = a && d && [Math.sign(a), Math.sign(d)];
    return { box: [left, top, width, height].map(Math.round), lines, ...(underlined && { underlined }), ...(flip && { flip }) };
  });
  svg.remove();
  // The written shapes stand before those of the template, so the first three are the ones to
  // compare.
  expect(read.slice(0, 3)).toEqual([
    { box: [150, 150, 160, 80], lines: ['pump housing', 'with valve 12'], underlined: '12' },
    { box: [420, 300, 80, 120], lines: ['turned'] },
    { box: [450, 600, 100, 60], lines: [], flip: [-1, 1] },
  ]);
  const [box, oval, picture] = cells.keys();
  // The elbow comes back as one vertex, at its corner; the curve and the straight line have none.
  const joined = connectors.map(({ source, target, vertices }) => [source.cell, target.cell, target.lineEnd, vertices]);
  expect(joined).toEqual([
    [box, oval, 'hollowCircle', [{ x: 460, y: 190 }]],
    [box, picture, 'none', []],
    [box, undefined, 'none', []],
  ]);
});

test('a link follows the point of a flipped picture that it touches', async () => {
  const archive = await ZipArchive.open(await writeDrawing());
  const page = parse(await archive.file('visio/pages/page1.xml')!.text(), 'text/xml');
  // The first two cells of the control row, X and Y. The picture has only one connector.
  const [x, y] = page.querySelectorAll('Shape[Type="Foreign"] > Section[N="Control"] Cell');
  // The link ends at 450, 630, the left edge on the page. As the picture is mirrored, this is its
  // full width in its own coordinates: 100 / 96 = 1.04. The height is 30 / 96 = 0.31.
  expect([x, y].map((cell) => Number(cell!.getAttribute('V')).toFixed(2))).toEqual(['1.04', '0.31']); // the other way round it would be 0
});

/** From Visio's published schema: what may stand in an element, in this order. */
const ORDER: Readonly<Record<string, readonly string[]>> = {
  PageContents: ['Shapes', 'Connects'],
  Shape: ['Cell', 'Section', 'Shapes', 'Text', 'Data1', 'ForeignData'],
  Section: ['Cell', 'Row'],
  Text: ['cp', 'pp', 'fld'],
  ForeignData: ['Rel'],
};

test('elements stand where the schema of the format wants them', async () => {
  const archive = await ZipArchive.open(await writeDrawing());
  const page = parse(await archive.file('visio/pages/page1.xml')!.text(), 'text/xml');
  const misplaced = Array.from(page.querySelectorAll(Object.keys(ORDER).join()), (parent) => {
    const places = Array.from(parent.children, ({ localName }) => ORDER[parent.localName]!.indexOf(localName));
    // Places may repeat but not fall: Cell, Section, Cell gives 0, 1, 0 and is misplaced. An
    // unknown element has -1. The whole element is kept, so that a failure shows it.
    return places.every((place, index) => place >= 0 && place >= (places[index - 1] ?? 0)) ? '' : parent.outerHTML;
  });
  expect(misplaced.filter(Boolean)).toEqual([]);
});

test('LibreOffice shows the pages, texts and pictures of a written drawing', async ({ skip }) => {
  const xml = await commands.convertWithOffice(bytesToBase64(await writeDrawing()), 'vsdx', 'fodg');
  // Skipping ends the test here, so the text below is never null.
  if (xml === null) skip('LibreOffice Draw is not installed');
  // Any namespace prefix matches, as the elements of this format carry one.
  const pages = parse(xml!, 'text/xml').querySelectorAll('*|drawing > *|page');
  const read = Array.from(pages, (page) => ({
    text: Array.from(page.querySelectorAll('*|p'), (line) => line.textContent.trim()).filter(Boolean),
    pictures: page.querySelectorAll('*|image').length,
  }));
  // "1/2" and "2/2" are the sheet numbers of the template. The first comes last in its page
  // because the written shapes are put before it.
  expect(read).toEqual([
    { text: ['pump housing', 'with valve 12', 'turned', '1/2'], pictures: 1 },
    { text: ['2/2'], pictures: 0 },
  ]);
});
