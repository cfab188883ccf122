/** Texts of a drawing as invisible text over its picture in a PDF, so that they can be searched and copied. */
import type { jsPDF } from 'jspdf';
import type { LoadedFont } from '../canvas/font-files.ts';

export interface FontRegistry {
  readonly defaultFontName: string;
  readonly fontNamesByFamily: ReadonlyMap<string, string>;
}

export interface TextLayer {
  readonly pdf: jsPDF;
  readonly landscape: boolean;
  /** The sheet's width in drawing pixels. */
  readonly pageW: number;
  /** Where the sheet begins on the page. */
  readonly margins: { readonly left: number; readonly top: number };
  /** Millimetres per drawing pixel. */
  readonly scale: number;
  readonly fontRegistry: FontRegistry;
  /** Shows the texts. */
  readonly debugTextLayer?: boolean | undefined;
}

/** The file's fonts under names of their own, as PDFs name subsets: AAAAAA+, AAAAAB+ and so on. */
export function registerPdfFonts(pdf: jsPDF, fonts: readonly LoadedFont[], defaultFamily: string): FontRegistry {
  const fontNamesByFamily = new Map(
    fonts.map(({ family, filename, postScriptName, dataUrl }, index) => {
      const name = `${fontSubsetTag(index)}+${postScriptName}`;
      pdf.addFileToVFS(filename, dataUrl.slice(dataUrl.indexOf(',') + 1));
      pdf.addFont(filename, name, 'normal');
      return [family, name];
    }),
  );
  const defaultFontName = fontNamesByFamily.get(defaultFamily);
  if (!defaultFontName) throw new Error(`Default PDF font "${defaultFamily}" is not a bundled font`);
  return { defaultFontName, fontNamesByFamily };
}

const fontSubsetTag = (index: number): string =>
  Array.from({ length: 6 }, (_, place) => String.fromCharCode(65 + (Math.floor(index / 26 ** (5 - place)) % 26))).join('');

/** The first of a CSS list that the PDF has. */
export function resolvePdfFontName(families: string, { defaultFontName, fontNamesByFamily }: FontRegistry): string {
  const names = families.split(',').map((family) => family.trim().replace(/^(["'])(.*)\1$/, '$2'));
  return names.map((name) => fontNamesByFamily.get(name)).find(Boolean) ?? defaultFontName;
}

/** Latin, Greek and Cyrillic letters with their signs. Others have other widths and start anew. */
const RUNS =
  /[\u0020-\u024F\u0300-\u052F\u1E00-\u1EFF\u2000-\u206F\u20A0-\u20CF]+|[^\u0020-\u024F\u0300-\u052F\u1E00-\u1EFF\u2000-\u206F\u20A0-\u20CF]+/g;

export function renderTextElement(text: SVGTextElement, layer: TextLayer): void {
  const matrix = onSheet(text);
  if (!matrix || !text.getNumberOfChars()) return;
  /** The browser counts only characters that take room. */
  let character = 0;
  let isAfterBlank = true;
  const withoutBlanks = (data: string, parent: Element): string => {
    if (getComputedStyle(parent).getPropertyValue('white-space-collapse') !== 'collapse') return data;
    const single = data.replaceAll(/\s+/g, ' ');
    const shown = isAfterBlank ? single.trimStart() : single;
    if (shown) isAfterBlank = shown.endsWith(' ');
    return shown;
  };
  const visit = (node: Node, parent: SVGTextContentElement, isVisible: boolean): void => {
    if (node instanceof Text) {
      const words = withoutBlanks(node.data, parent);
      if (isVisible) for (const run of words.matchAll(RUNS)) writeRun(run[0], character + run.index, parent);
      character += words.length;
    } else if (node instanceof SVGTextContentElement && getComputedStyle(node).display !== 'none')
      for (const child of node.childNodes) visit(child, node, isVisible && node.getAttribute('visibility') !== 'hidden');
  };
  const writeRun = (run: string, start: number, element: SVGTextContentElement): void => {
    if (!run.trim()) return;
    const place = text.getStartPositionOfChar(start + run.search(/\S/));
    writeText(run.trim(), matrixPoint(place, element, matrix), element, matrix, layer);
  };
  visit(text, text, !text.closest('[visibility="hidden"]'));
}

/** From the text to the sheet, also out of a picture on it. */
function onSheet(text: SVGTextElement): DOMMatrix | undefined {
  let sheet = text.ownerSVGElement;
  while (sheet?.ownerSVGElement) sheet = sheet.ownerSVGElement;
  const [outer, own] = [sheet?.getScreenCTM(), text.getScreenCTM()];
  return outer && own ? DOMMatrix.fromMatrix(outer).inverse().multiply(own) : undefined;
}

/** The style of an element as the page shows it. */
const styleOf = (element: Element, name: string): string => element.getAttribute(name) || getComputedStyle(element).getPropertyValue(name);

function matrixPoint({ x, y }: DOMPoint, element: Element, matrix: DOMMatrix): DOMPoint {
  return new DOMPoint(x, y + baselineOf(element)).matrixTransform(matrix);
}

/** How far below its place a text stands. */
function baselineOf(element: Element): number {
  const baseline = styleOf(element, 'dominant-baseline');
  if (baseline === 'hanging') return 0.8 * fontSizeOf(element);
  if (baseline !== 'text-before-edge') return 0;
  const context = new OffscreenCanvas(1, 1).getContext('2d')!;
  context.font = `${fontSizeOf(element)}px ${getComputedStyle(element).fontFamily}`;
  return context.measureText('').fontBoundingBoxAscent;
}

const fontSizeOf = (element: Element): number =>
  parseFloat(getComputedStyle(element).fontSize || element.getAttribute('font-size') || '18.6667');

function writeText(text: string, { x, y }: DOMPoint, element: Element, matrix: DOMMatrix, layer: TextLayer): void {
  const { pdf, landscape, pageW, margins, scale, fontRegistry, debugTextLayer } = layer;
  if (['none', 'transparent'].includes(styleOf(element, 'fill'))) return;
  if (['opacity', 'fill-opacity'].some((name) => styleOf(element, name) === '0')) return;
  const [across, down] = landscape ? [y, pageW - x] : [x, y];
  const rotation = (Math.atan2(matrix.b, matrix.a) * 180) / Math.PI;
  pdf.setFont(resolvePdfFontName(styleOf(element, 'font-family'), fontRegistry), 'normal');
  pdf.setFontSize((fontSizeOf(element) * Math.hypot(matrix.a, matrix.b) * scale * 72) / 25.4);
  if (debugTextLayer) pdf.setTextColor(0, 255, 0);
  pdf.text(text, margins.left + across * scale, margins.top + down * scale, {
    align: 'left',
    baseline: 'alphabetic',
    renderingMode: debugTextLayer ? 'fill' : 'invisible',
    angle: (landscape ? 90 : 0) - rotation,
  });
}
