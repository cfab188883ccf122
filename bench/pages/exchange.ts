/** The page's part of `exchange.ts`: reads Visio files, and writes sheets as a PDF and as pictures alone. */
import { getBundledFonts, getFontStylesheet } from '../../tavrelin/drawings/canvas/font-files.ts';
import { SheetCanvas } from '../../tavrelin/drawings/canvas/sheet-canvas.ts';
import { drawingTextStyles } from '../../tavrelin/drawings/cells/drawing-fonts.ts';
import type { DrawingDocument } from '../../tavrelin/drawings/drawing-document.ts';
import { exportFiguresToPdf, PIXEL_RATIO } from '../../tavrelin/drawings/exchange/figures-to-pdf.ts';
import { toCanvasContext } from '../../tavrelin/drawings/exchange/svg-raster.ts';
import { getVisioPages } from '../../tavrelin/drawings/exchange/visio/import-visio-page.ts';
import { figureSvg } from '../../tavrelin/drawings/figures/figure-svg.ts';

export const readVisio = (bytes: Uint8Array): Promise<unknown> => getVisioPages(bytes);

const SHEETS = 60;

/** Thirty boxes with a word, joined in a row. */
function makeSheet(_: unknown, index: number) {
  const canvas = new SheetCanvas();
  const boxes = Array.from({ length: 30 }, (_, at) => {
    // Five boxes fill a line, 130 apart: box 7 stands at x = 10 + 2 * 130 = 270 and y = 60 + 1 *
    // 130 = 190.
    const position = { x: 10 + (at % 5) * 130, y: 60 + Math.floor(at / 5) * 130 };
    return canvas.addElement({ label: '<p>step</p>', position, size: { width: 90, height: 50 } });
  });
  // After `slice(1)`, entry `at` holds box `at + 1`, so `boxes[at]` is the one before it. That
  // makes 29 links for 30 boxes.
  for (const [at, { id }] of boxes.slice(1).entries()) canvas.addLink({ source: { id: boxes[at]!.id }, target: { id } });
  const { pageMetrics } = canvas;
  // `getSvg` is a function so that the picture is drawn from the canvas at each call, within the
  // measured work.
  return { number: index + 1, isLandscape: false, pageMetrics, getSvg: () => figureSvg(canvas) };
}

/**
 * Built at the first use and then shared by `writePdf` and `drawPictures`, so only the first run
 * of either includes making the canvases.
 */
let made: ReturnType<typeof makeSheet>[] | undefined;
const sheets = () => (made ??= Array.from({ length: SHEETS }, makeSheet));

export async function writePdf(): Promise<void> {
  const drawings = { sheets: sheets(), drawingTextStyles };
  // A plain object with just these fields stands for the document, hence the cast through
  // `unknown`.
  await exportFiguresToPdf({ drawings, caseData: { isPageSizeA4: false, docketNumber: 'KV-7' } } as unknown as DrawingDocument);
}

export async function drawPictures(): Promise<void> {
  // The fonts are fetched once, before the loop, and the one stylesheet goes with every sheet.
  const stylesheet = getFontStylesheet(await getBundledFonts(Object.values(drawingTextStyles).map(({ fontFamily }) => fontFamily)));
  for (const { getSvg, pageMetrics } of sheets()) {
    const svg = getSvg();
    const { width, height } = pageMetrics.clientSize;
    // Size attributes and `area` come from the same `clientSize`, so the picture fills the area it
    // is drawn into.
    svg.setAttribute('width', String(width));
    svg.setAttribute('height', String(height));
    const options = { orientation: 'portrait', stylesheet, area: { width, height }, pixelRatio: PIXEL_RATIO } as const;
    // Encoding as JPEG makes the browser finish the drawing; the resulting string is not needed.
    (await toCanvasContext(svg, options)).canvas.toDataURL('image/jpeg', 1);
  }
}
