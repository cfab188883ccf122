/*
 * Tests the way from a Visio file to the sheets of a document. The pages are put together from
 * shape markup by the small builders at the top, or come from a fixture; they go through
 * getVisioPages and then makeVisioDrawings, and the expectations look at the resulting sheets,
 * figures, parts and cells. Each test opens a document of its own, so figure numbers start at 1
 * again and parts don't carry over.
 */
import { expect, test } from 'vitest';
import { setupPage } from '../../../tests/page.ts';
import { openDocument } from '../../document-services/session/testing/open-document.ts';
import type { ElementCell, LinkCell } from '../cells/cell.ts';
import { makeVisioDrawings } from './visio-import.ts';
import { getVisioPages } from './visio/import-visio-page.ts';
import { loadFixture, outline, shape, writePages } from './visio/testing/make-visio.ts';

setupPage();

/**
 * Ends on the corner where it starts, so it is a closed outline, the kind that may hold a label.
 */
const FRAME = outline([0, 0], [1, 0], [1, 1], [0, 1], [0, 0]);
/**
 * A text without an outline. The pin is at half the height (0.15 of 0.3), and 7 lies below the
 * boxes at 9 and 8, as Visio counts upwards.
 */
const text = (id: number, words: string) => shape(id, { PinY: 7, Width: 1, Height: 0.3, LocPinY: 0.15 }, `<Text>${words}</Text>`);
/**
 * Row 0 is plain and row 1 underlined; the cp mark with IX 1 switches to the latter in the middle
 * of a text.
 */
const FORMATS = '<Section N="Character"><Row IX="0"/><Row IX="1"><Cell N="Style" V="4"/></Row></Section>';
/** With its sign underlined. */
const box = (id: number, words: string, sign = '', PinY = 9) =>
  shape(id, { PinX: 1, PinY, Width: 1.5 }, `${FORMATS}${FRAME}<Text>${words}${sign && ` <cp IX="1"/>${sign}`}</Text>`);

test('pages become sheets; figures with letters are a group, and reference signs its parts', async () => {
  const { services } = await openDocument();
  const pages = await getVisioPages(
    await writePages(
      { shapes: box(1, 'pump', '205A') + box(2, 'plain', '', 8) + text(3, 'FIG. 2A') },
      { shapes: box(1, 'valve', '205') + box(2, 'pump', '205A', 8) + text(3, 'FIG. 2B') },
      { shapes: box(1, 'pipe', '21') },
    ),
  );
  const sheets = await makeVisioDrawings(services.drawings, pages);
  // The numbers are given anew: 2A and 2B share a number and both have letters, so they become 1A
  // and 1B. The third page has no caption, and its figure counts on.
  expect(sheets.map(({ figures }) => figures.map(({ fullNumber }) => fullNumber))).toEqual([['1A'], ['1B'], ['2']]);
  // Signs are gathered over all pages, so 205A is one part though two pages show it, and 205 sorts
  // before it though it is met later. 205 / 100 rounds down to 2, which finds FIG. 2A; 21 gives 0,
  // finds no caption and goes to the figure of its own cell.
  expect(services.parts.seriesList.map(({ parts }) => parts.map(({ reference }) => reference))).toEqual([
    ['valve 205', 'pump 205A'],
    ['pipe 21'],
  ]);
  const [first, second] = sheets.map(({ nonFigureCells }) => nonFigureCells);
  // The numbered cell has no label of its own, as it equals the name of its part; the one without
  // a sign keeps its label.
  expect(first!.map(({ partNumber, label }) => [partNumber, label])).toEqual([
    ['205A', undefined],
    [undefined, '<p>plain</p>'],
  ]);
  expect(Math.min(...first!.map((cell) => (cell as ElementCell).position.x))).toBe(0); // it lay in the margin
  expect(second!.map(({ partName }) => partName)).toEqual(['<p>valve</p>', '<p>pump</p>']);
});

test('the links of a real drawing stay joined', async () => {
  const { services } = await openDocument();
  const sheets = await makeVisioDrawings(services.drawings, await getVisioPages(await loadFixture('use-cases')));
  const links = sheets.flatMap(({ canvas }) => canvas.links);
  // An exact count, because a cell that can't be added is reported and skipped without an error
  // that would fail the test.
  expect(links.length).toBe(15);
  expect(links.filter(({ model }) => model.getSourceCell() && model.getTargetCell()).length).toBeGreaterThan(10);
});

test('a link keeps its words, its sign and the look of its line', async () => {
  const { services } = await openDocument();
  // The pin lies midway between the ends, (2 + 4) / 2 = 3, and the width is their distance.
  const ends = { PinX: 3, Width: 2, Height: 2, BeginX: 2, EndX: 4, LinePattern: 2, LineWeight: 0.02 };
  const curve = `<Section N="Geometry" IX="0"><Row T="RelMoveTo" IX="1"/><Row T="RelCubBezTo" IX="2"><Cell N="X" V="1"/><Cell N="Y" V="1"/><Cell N="A" V="1"/></Row></Section>`;
  const link = shape(1, ends, `${FORMATS}${curve}<Text>Flow &lt; 3 <cp IX="1"/>12</Text>`);
  const [sheet] = await makeVisioDrawings(services.drawings, await getVisioPages(await writePages({ shapes: link })));
  const [{ partName, partNumber, routing, strokeStyle, strokeWidth, displayCase }] = sheet!.canvas.links as [LinkCell];
  expect([partName, partNumber, routing, strokeStyle, strokeWidth, displayCase]).toEqual([
    ...['<p>flow &lt; 3</p>', '12', 'curved', 'dashed', 2, 'titlecase'],
  ]);
});

test('a drawing stays when it was grouped with its caption, and captions with words are no group of figures', async () => {
  const { services } = await openDocument();
  const inner = (words: string) => `${shape(2, { PinX: 0.5, PinY: 0.7, Height: 0.5 }, FRAME)}${shape(3, { PinX: 0.5, PinY: 0.1 }, words)}`;
  const grouped = (title: string) => `<Shapes>${inner(`<Text>FIG. 2 ${title}</Text>`)}</Shapes>`;
  // Both captions have the number 2, but a word after a blank isn't a letter of the number, so the
  // figures stay apart as 1 and 2.
  const pages = await writePages({ shapes: shape(1, {}, grouped('Top')) }, { shapes: shape(1, {}, grouped('Side')) });
  const sheets = await makeVisioDrawings(services.drawings, await getVisioPages(pages));
  expect(sheets.map(({ figures, canvas }) => [figures[0]!.fullNumber, canvas.elements.length])).toEqual([
    ['1', 1],
    ['2', 1],
  ]);
});

test('labels stand in the middle of their outlines, also of turned ones, and a page without margins fits onto its sheet', async () => {
  const { services } = await openDocument();
  // The left edge lies at 1.6 - 1.5 = 0.1, almost on the edge of the page.
  const wide = { Width: 3, LocPinX: 1.5, PinX: 1.6 };
  const shapes =
    shape(1, wide, `${FRAME}<Text>level</Text>`) + shape(2, { ...wide, PinX: 7.9, Angle: Math.PI / 2 }, `${FRAME}<Text>upward</Text>`);
  const [sheet] = await makeVisioDrawings(services.drawings, await getVisioPages(await writePages({ shapes })));
  const { canvas } = sheet!;
  const drawn = canvas.withPaper(({ paper }) =>
    canvas.elements.map(({ model, angle }) => {
      const view = model.findView(paper);
      const [outline, words] = ['scalable', 'labelText'].map((name) => view.findNode(name)!.getBoundingClientRect());
      // The distance between the two centres: an outline at 100, 60 wide, and words at 110, 40
      // wide, give -10 + 10 = 0.
      const [dx, dy] = [
        outline!.x - words!.x + (outline!.width - words!.width) / 2,
        outline!.y - words!.y + (outline!.height - words!.height) / 2,
      ];
      const page = paper.svg.getBoundingClientRect();
      const isInside = outline!.left >= page.left && outline!.right <= page.right;
      return { angle: angle ?? 0, isCentred: Math.hypot(dx, dy) < 4, isUpright: outline!.height > outline!.width, isInside };
    }),
  );
  const both = { isCentred: true, isInside: true };
  // Visio turns counterclockwise and cells turn clockwise, so a quarter turn arrives as 360 - 90 =
  // 270.
  expect(drawn).toEqual([
    { ...both, angle: 0, isUpright: false },
    { ...both, angle: 270, isUpright: true },
  ]);
});
