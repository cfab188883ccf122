/** SVG drawings as bitmaps. What they link to must be inside them: a picture loads nothing. */
import type { Size } from '../cells/cell-attributes.ts';
import { svgNode } from '../canvas/svg-nodes.ts';

interface RasterOptions {
  /** A landscape drawing is turned onto a portrait canvas: its top lies along the left edge. */
  readonly orientation: 'portrait' | 'landscape';
  readonly stylesheet: string;
  readonly area: Size;
  /** Device pixels per drawing pixel. */
  readonly pixelRatio?: number;
}

const PATIENCE_MS = 2000;
const FONTS = 'injected-fonts';

/** White where nothing is drawn. */
export async function toCanvasContext(
  svg: SVGSVGElement,
  { orientation, stylesheet, area, pixelRatio = 1 }: RasterOptions,
): Promise<CanvasRenderingContext2D> {
  const copy = svg.cloneNode(true) as SVGSVGElement;
  if (!copy.querySelector(`#${FONTS}`)) copy.prepend(svgNode('style', { id: FONTS }, stylesheet));
  const text = new XMLSerializer().serializeToString(copy);
  const url = URL.createObjectURL(new Blob([text], { type: 'image/svg+xml;charset=utf-8' }));
  try {
    const image = await loadImage(url);
    const isTurned = orientation === 'landscape';
    const [width, height] = [area.width * pixelRatio, area.height * pixelRatio];
    const canvas = document.createElement('canvas');
    [canvas.width, canvas.height] = isTurned ? [height, width] : [width, height];
    const context = canvas.getContext('2d');
    if (!context) throw new Error('Failed to get canvas context');
    context.fillStyle = '#ffffff';
    context.fillRect(0, 0, canvas.width, canvas.height);
    if (isTurned) {
      context.translate(0, canvas.height);
      context.rotate(-Math.PI / 2);
    }
    context.scale(pixelRatio, pixelRatio);
    context.drawImage(image, 0, 0);
    return context;
  } finally {
    URL.revokeObjectURL(url);
  }
}

function loadImage(url: string): Promise<HTMLImageElement> {
  const image = Object.assign(new Image(), { src: url });
  const loaded = image.decode().then(
    () => image,
    (cause: unknown) => Promise.reject(new Error('Failed to load SVG as image. Check logs for details.', { cause })),
  );
  const late = new Promise<never>((_, reject) => setTimeout(() => reject(new Error('SVG load timed out (2s)')), PATIENCE_MS));
  return Promise.race([loaded, late]);
}

/** A picture that stayed a link is missing in a file. */
export const hasAllPictures = (root: SVGElement): boolean =>
  Array.from(root.querySelectorAll('image'), ({ href }) => href.baseVal).every((address) => address.startsWith('data:'));
