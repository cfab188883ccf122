/** Reads PDFs: their pages as pictures and as texts with their places. The reader is large and loads with the first PDF. */
import workerUrl from '../../../node_modules/pdfjs-dist/build/pdf.worker.min.mjs?url';
import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist';
import type { Size } from '../cells/cell-attributes.ts';

/** Upright box of a text on the page as it is shown, in points from the top left corner; text that runs upward is higher than wide. */
export interface PdfTextItem extends Size {
  readonly x: number;
  readonly y: number;
  readonly str: string;
  readonly dir: string;
  readonly fontName: string;
}

const PACKAGE = '../../../node_modules/pdfjs-dist';
/** Character tables, symbol fonts and decoders of scanned pictures, which few PDFs need. */
const assets = import.meta.glob<string>(
  [
    '../../../node_modules/pdfjs-dist/cmaps/*.bcmap',
    '../../../node_modules/pdfjs-dist/standard_fonts/Foxit{Symbol,Dingbats}.pfb',
    '../../../node_modules/pdfjs-dist/wasm/{jbig2,openjpeg}.wasm',
  ],
  { query: '?url&no-inline', import: 'default' },
);
const folders = { cMapUrl: 'cmaps', standardFontDataUrl: 'standard_fonts', wasmUrl: 'wasm' } as const;

class ReaderAssets {
  async fetch({ kind, filename }: { readonly kind: keyof typeof folders; readonly filename: string }): Promise<Uint8Array> {
    const load = assets[`${PACKAGE}/${folders[kind]}/${filename}`];
    if (!load) throw new Error(`The PDF reader has no ${filename}`);
    return new Uint8Array(await (await fetch(await load())).arrayBuffer());
  }
}

export interface OpenPdf {
  readonly pdf: PDFDocumentProxy;
  readonly close: () => Promise<void>;
}

/** In bytes. Only the pieces that are needed are read: a scanned book would not fit into memory. */
const PIECE = 2 ** 20;

export async function openPdf(file: Blob): Promise<OpenPdf> {
  const { getDocument, GlobalWorkerOptions, PDFDataRangeTransport } = await import('pdfjs-dist');
  GlobalWorkerOptions.workerSrc = workerUrl;
  const range = new PDFDataRangeTransport(file.size, null);
  const loading = getDocument({
    range,
    rangeChunkSize: PIECE,
    disableAutoFetch: true,
    disableStream: true,
    BinaryDataFactory: ReaderAssets,
  });
  const close = () => loading.destroy();
  range.requestDataRange = (begin, end) => {
    const answer = (piece: ArrayBuffer) => range.onDataRange(begin, new Uint8Array(piece));
    file.slice(begin, end).arrayBuffer().then(answer, close); // it would wait for the piece forever
  };
  try {
    return { pdf: await loading.promise, close };
  } catch (error) {
    await close();
    throw error;
  }
}

/** The PDF is open during the call only. */
export async function readPdf<Result>(file: Blob, read: (pdf: PDFDocumentProxy) => Promise<Result>): Promise<Result> {
  const { pdf, close } = await openPdf(file);
  try {
    return await read(pdf);
  } finally {
    await close();
  }
}

/** How many a canvas may have; a larger one stays blank, or takes all memory. Plans on A0 are drawn less finely. */
const MOST_PIXELS = 2 ** 26;

/** At scale 1, a pixel is a point. */
export async function drawPdfPage(page: PDFPageProxy, scale: number): Promise<HTMLCanvasElement> {
  const { width, height } = page.getViewport({ scale });
  const viewport = page.getViewport({ scale: scale * Math.min(1, Math.sqrt(MOST_PIXELS / (width * height))) });
  const canvas = document.createElement('canvas');
  [canvas.width, canvas.height] = [Math.floor(viewport.width), Math.floor(viewport.height)];
  await page.render({ canvas, viewport }).promise;
  return canvas;
}

export async function readPdfTexts(page: PDFPageProxy): Promise<PdfTextItem[]> {
  const viewport = page.getViewport({ scale: 1 });
  const isPageTurned = viewport.rotation % 180 !== 0;
  const { items } = await page.getTextContent();
  return items.flatMap((item) => {
    if (!('str' in item)) return [];
    const { str, dir, fontName, transform, width: length, height: thickness } = item;
    const [a, b, , , left, bottom] = transform as number[];
    const [x, y] = viewport.convertToViewportPoint(left!, bottom!) as [number, number];
    const isUpward = Math.abs(b!) > Math.abs(a!) !== isPageTurned;
    const [width, height] = isUpward ? [thickness, length] : [length, thickness];
    return { x, y, width, height, str, dir, fontName };
  });
}

/** What is drawn on the canvas, or a part of it, turned clockwise. */
export function turnPicture(
  source: CanvasImageSource,
  degrees: number,
  { x, y, width, height }: Size & { readonly x: number; readonly y: number },
): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  const sides = [Math.floor(width), Math.floor(height)] as const;
  [canvas.width, canvas.height] = degrees % 180 ? [sides[1], sides[0]] : sides;
  const context = canvas.getContext('2d')!;
  context.translate(canvas.width / 2, canvas.height / 2);
  context.rotate((degrees * Math.PI) / 180);
  context.drawImage(source, x, y, width, height, -width / 2, -height / 2, width, height);
  return canvas;
}

export const toPng = (canvas: HTMLCanvasElement, failure: string): Promise<Blob> =>
  new Promise((resolve, reject) => canvas.toBlob((picture) => (picture ? resolve(picture) : reject(new Error(failure))), 'image/png'));
