import { expect, test } from 'vitest';
import type { LayoutPage, LayoutResult } from '../../../lib/service-interfaces/layout-result.ts';
import { setupPage } from '../../../tests/page.ts';
import { couplingLayout, couplingPdf } from '../../../tests/published-patent.ts';
import { openDocument } from '../../document-services/session/testing/open-document.ts';
import { compareFigureNumbers, importFiguresWithOcr } from './ocr-figures.ts';
import { spreadFigureLabels } from './ocr-labels.ts';
import { PatentPdfPreview } from './patent-pdf-preview.ts';

setupPage();

const layout = couplingLayout() as LayoutResult;
const withPages = (change: (page: LayoutPage) => LayoutPage): LayoutResult => ({ ...layout, pages: layout.pages.map(change) });

/** Pages 2 and 3 show FIG. 1 and FIG. 2. */
async function openImport(figureCount = 2) {
  const { services } = await openDocument();
  for (let count = 0; count < figureCount; count++) services.drawings.addSheet();
  const preview = new PatentPdfPreview({ apiService: { fetch }, figFinderUrl: undefined, input: '' });
  await preview.loadPdf(new File([couplingPdf() as BlobPart], 'a.pdf'), true);
  preview.selectedPages.clear();
  preview.selectPages(2, 3);
  const addPart = (figure: number, manualNumber: string) => {
    const series = services.drawings.figures[figure]!.partSeries!;
    series.numberingScheme = 'manual';
    return Object.assign(series.createPart(), { manualNumber });
  };
  return { services, preview, addPart, run: (result?: LayoutResult) => importFiguresWithOcr(services, preview, result) };
}

test('labels and numbers of parts lie where they are printed, over a picture that does not move', async () => {
  const { services, addPart, run } = await openImport();
  const [body, step] = [addPart(0, '110'), addPart(1, '210')];
  const foreign = addPart(1, '140'); // printed in FIG. 1
  expect(await run(layout)).toBe(true);
  const [first, second] = services.drawings.figures;
  const [picture, ...numbers] = [...first!.elements].sort((a, b) => a.z! - b.z!);
  expect([picture!.shape, picture!.isLocked, second!.elements.map(({ partId }) => partId)]).toEqual([
    'backgroundImage',
    true,
    [undefined, step.id],
  ]);
  expect(numbers.map(({ partNumber }) => partNumber)).toEqual(['110', '140']);
  expect([numbers[0]!.partId === body.id, numbers[1]!.partId === foreign.id]).toEqual([true, false]);
  // 460 points from the left edge of the paper, of which the margin of 25 mm was cut off
  expect(numbers[0]!.position.x).toBeCloseTo(picture!.position.x + ((460 - 70.87) * picture!.size.width) / 498.6, 0);
  expect(first!.element).toMatchObject({ fillStyle: 'white', ocrConfidence: 99 });
});

test('a page that was scanned sideways is turned together with its labels', async () => {
  const { services, addPart, run } = await openImport();
  addPart(0, '110');
  await run(withPages((page) => ({ ...page, angle: 90 })));
  const [sheet] = services.drawings.sheets;
  const [picture, number] = sheet!.figures[0]!.elements;
  expect(sheet!.isLandscape).toBe(true);
  expect(picture!.size.width).toBeGreaterThan(picture!.size.height);
  // it was printed right of the middle, in the upper half
  const { x, y } = number!.position;
  expect([x > sheet!.canvas.width / 2, y > sheet!.canvas.height / 2]).toEqual([true, true]);
});

test('a figure that no page shows stays with the next one that is shown; without captions pages follow the figures', async () => {
  const later = await openImport(3);
  const renamed = withPages((page) => ({
    ...page,
    lines: page.lines.map((line) => ({ ...line, content: line.content.replace('FIG. 2', 'FIG. 3') })),
  }));
  expect(await later.run(renamed)).toBe(true);
  expect(later.services.drawings.sheets.map(({ figures }) => figures.map(({ fullNumber }) => fullNumber))).toEqual([['1'], ['2', '3']]);
  const unread = await openImport(1);
  expect(await unread.run()).toBe(false);
  expect(unread.services.drawings.sheets.map(({ figures }) => figures[0]!.elements.length)).toEqual([1, 1]);
});

test('labels that cover each other move aside', async () => {
  const { services } = await openDocument();
  const sheet = services.drawings.addSheet();
  const labels = [sheet.figures[0]!.element, sheet.addFigure().element];
  for (const label of labels) Object.assign(label, { position: { x: 100, y: 100 }, size: { width: 60, height: 20 } });
  spreadFigureLabels(sheet);
  expect(labels.map(({ position }) => position)).toEqual([
    { x: 170, y: 100 },
    { x: 100, y: 100 },
  ]);
});

test('figure numbers stand in the order of their numbers, then of their letters', () => {
  expect(['10', '2B', 'A', '2', '2A'].sort(compareFigureNumbers)).toEqual(['2', '2A', '2B', '10', 'A']);
});
