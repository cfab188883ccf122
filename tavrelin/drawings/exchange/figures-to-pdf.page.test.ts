import { expect, test, vi } from 'vitest';
import { setupPage } from '../../../tests/page.ts';
import { openDocument } from '../../document-services/session/testing/open-document.ts';
import { loadDrawingFonts } from '../canvas/load-fonts.ts';
import { letterPortrait } from '../cells/page-metrics.ts';
import { exportFiguresToPdf } from './figures-to-pdf.ts';
import { drawPdfPage, readPdf, readPdfTexts } from './pdf-file.ts';
import { registerPdfFonts, resolvePdfFontName } from './pdf-text-layer.ts';

setupPage();

const MM = 72 / 25.4;

async function openSheets() {
  await loadDrawingFonts();
  const { services } = await openDocument();
  services.caseData.docketNumber = 'KV-7';
  for (const landscape of [false, true]) {
    const [figure] = services.drawings.addSheet({ landscape }).figures;
    figure!.addElement(
      { label: '<p>valve body</p>', position: { x: 100, y: 200 }, size: { width: 200, height: 60 } },
      { addToPart: false },
    );
  }
  return services;
}

test('each sheet is a page in portrait whose words can be searched where they are drawn', async () => {
  const services = await openSheets();
  const { file, failedSheets } = await exportFiguresToPdf(services);
  expect(failedSheets).toEqual([]);
  await readPdf(new Blob([file as BlobPart]), async (pdf) => {
    expect(pdf.numPages).toBe(2);
    for (const [number, isLandscape] of [
      [1, false],
      [2, true],
    ] as const) {
      const page = await pdf.getPage(number);
      const texts = await readPdfTexts(page);
      const find = (wanted: RegExp) => texts.find(({ str }) => wanted.test(str))!;
      expect(find(/KV-7/).x).toBeCloseTo(25 * MM, 0);
      const words = find(/VALVE BODY/i);
      expect(words.height > words.width).toBe(isLandscape);
      // ink lies under the words
      const canvas = await drawPdfPage(page, 1);
      const { data } = canvas
        .getContext('2d')!
        .getImageData(words.x - (isLandscape ? 12 : 0), words.y - (isLandscape ? words.height : 12), 12, 12);
      expect(data.some((value, index) => index % 4 === 0 && value < 100)).toBe(true);
    }
  });
});

test('a sheet with a picture that cannot be had is named', async () => {
  const services = await openSheets();
  const [figure] = services.drawings.sheets[1]!.figures;
  figure!.addElement({ shape: 'rasterImageNew', imageData: { href: '/nowhere.png', width: 1, height: 1 } } as object, { addToPart: false });
  const { fetch } = globalThis;
  vi.spyOn(globalThis, 'fetch').mockImplementation((input, options) =>
    String(input).includes('nowhere') ? Promise.resolve(new Response('', { status: 404 })) : fetch(input, options),
  );
  expect((await exportFiguresToPdf(services)).failedSheets).toEqual([2]);
});

test('the first family that the PDF has is taken', () => {
  const pdf = { addFileToVFS: vi.fn(), addFont: vi.fn() };
  const fonts = ['A', 'B b'].map((family) => ({ family, filename: `${family}.ttf`, postScriptName: family, dataUrl: 'data:,x' }));
  const registry = registerPdfFonts(pdf as never, fonts, 'A');
  expect(['serif', `'B b', A`, '"C", A'].map((families) => resolvePdfFontName(families, registry))).toEqual([
    'AAAAAA+A',
    'AAAAAB+B b',
    'AAAAAA+A',
  ]);
  expect(() => registerPdfFonts(pdf as never, fonts, 'D')).toThrow('Default PDF font "D" is not a bundled font');
});

test('words of a picture can be searched where they are, however they were written down', async () => {
  const services = await openSheets();
  const [figure] = services.drawings.sheets[0]!.figures;
  const svg = `<svg width="200" height="100" viewBox="0 0 400 200"><text x="40" y="80" font-size="40">
      <tspan display="none">hidden</tspan> pump
      <tspan>shaft</tspan></text></svg>`;
  figure!.addElement({ shape: 'dynamicSvg', svg, position: { x: 300, y: 400 }, size: { width: 200, height: 100 } }, { addToPart: false });
  const { file, failedSheets } = await exportFiguresToPdf(services);
  expect(failedSheets).toEqual([]);
  await readPdf(new Blob([file as BlobPart]), async (pdf) => {
    const texts = await readPdfTexts(await pdf.getPage(1));
    const words = texts.find(({ str }) => str.includes('pump'))!;
    const scale = (175.9 / letterPortrait.clientSize.width) * MM;
    expect([words.x - 25 * MM, words.y - 25 * MM].map((place) => Math.round(place / scale))).toEqual([320, 440]);
    expect(texts.map(({ str }) => str).join(' ')).toMatch(/pump +shaft/);
  });
});
