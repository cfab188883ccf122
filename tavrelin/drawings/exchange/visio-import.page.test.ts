import { expect, test } from 'vitest';
import { setupPage } from '../../../tests/page.ts';
import { openDocument } from '../../document-services/session/testing/open-document.ts';
import type { ElementCell } from '../cells/cell.ts';
import { makeVisioDrawings } from './visio-import.ts';
import { getVisioPages } from './visio/import-visio-page.ts';
import { loadFixture, outline, shape, writePages } from './visio/testing/make-visio.ts';

setupPage();

const FRAME = outline([0, 0], [1, 0], [1, 1], [0, 1], [0, 0]);
const text = (id: number, words: string) => shape(id, { PinY: 7, Width: 1, Height: 0.3, LocPinY: 0.15 }, `<Text>${words}</Text>`);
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
  const sheets = makeVisioDrawings(services.drawings, pages);
  expect(sheets.map(({ figures }) => figures.map(({ fullNumber }) => fullNumber))).toEqual([['1A'], ['1B'], ['2']]);
  expect(services.parts.seriesList.map(({ parts }) => parts.map(({ reference }) => reference))).toEqual([
    ['valve 205', 'pump 205A'],
    ['pipe 21'],
  ]);
  const [first, second] = sheets.map(({ nonFigureCells }) => nonFigureCells);
  expect(first!.map(({ partNumber, label }) => [partNumber, label])).toEqual([
    ['205A', undefined],
    [undefined, '<p>plain</p>'],
  ]);
  expect(Math.min(...first!.map((cell) => (cell as ElementCell).position.x))).toBe(0); // it lay in the margin
  expect(second!.map(({ partName }) => partName)).toEqual(['<p>valve</p>', '<p>pump</p>']);
});

test('the links of a real drawing stay joined', async () => {
  const { services } = await openDocument();
  const sheets = makeVisioDrawings(services.drawings, await getVisioPages(await loadFixture('use-cases')));
  const links = sheets.flatMap(({ canvas }) => canvas.links);
  expect(links.length).toBe(15);
  expect(links.filter(({ model }) => model.getSourceCell() && model.getTargetCell()).length).toBeGreaterThan(10);
});
