/**
 * Small pictures of sheets that are not on screen. A sheet keeps no paper for them: one is made, painted and thrown away while the
 * window is idle. The picture is a bitmap, so that a hundred thumbnails cost the page no more than a hundred images.
 */
import { fadeFilter, fadeOthers } from './fade-figures.ts';
import { getBundledFonts, getFontStylesheet } from './font-files.ts';
import { inlineSvgImages } from './inline-svg-images.ts';
import { fontUrls } from './load-fonts.ts';
import type { SheetCanvas } from './sheet-canvas.ts';
import { setAttributes, svgNode } from './svg-nodes.ts';

let fonts: Promise<string> | undefined;

/** A picture sees none of the page's fonts. */
const fontStyles = (): Promise<string> => (fonts ??= getBundledFonts(Object.keys(fontUrls)).then(getFontStylesheet));

/** The drawing as it is, without tools. */
export const copyDrawing = (canvas: SheetCanvas): SVGSVGElement =>
  canvas.withPaper(({ paper }) => {
    const copy = paper.svg.cloneNode(true) as SVGSVGElement;
    for (const name of ['tools', 'grid']) copy.querySelector(`.joint-${name}-layer`)?.remove();
    copy.querySelector('.joint-layers')?.removeAttribute('transform');
    return copy;
  });

/** The whole page, margins included, as wide as the element is shown. Of several figures, one can stand out. */
export async function drawSheetPicture(el: HTMLCanvasElement, canvas: SheetCanvas, figureId?: string): Promise<void> {
  const styles = svgNode('style', {}, await fontStyles(), figureId ? fadeOthers(figureId, 'faded') : '');
  const { size, clientSize, margins } = canvas.pageMetrics;
  const svg = copyDrawing(canvas);
  setAttributes(svg, { ...clientSize });
  svg.prepend(styles, fadeFilter('faded'));
  await inlineSvgImages(svg, shrink);
  const image = Object.assign(new Image(), {
    src: `data:image/svg+xml,${encodeURIComponent(new XMLSerializer().serializeToString(svg))}`,
  });
  await image.decode();
  const scale = (el.clientWidth * devicePixelRatio) / size.width;
  Object.assign(el, { width: size.width * scale, height: size.height * scale });
  const context = el.getContext('2d')!;
  context.fillStyle = '#fff';
  context.fillRect(0, 0, el.width, el.height);
  context.drawImage(image, margins.left * scale, margins.top * scale, clientSize.width * scale, clientSize.height * scale);
}

/** In pixels. Megabytes of a scanned page would go into a picture of the size of a thumb. */
const WIDEST = 600;

async function shrink(picture: Blob): Promise<Blob> {
  const bitmap = await createImageBitmap(picture, { resizeWidth: WIDEST, resizeQuality: 'medium' }).catch(() => undefined);
  if (!bitmap) return picture; // a drawing of its own, such as SVG
  const small = new OffscreenCanvas(bitmap.width, bitmap.height);
  small.getContext('2d')!.drawImage(bitmap, 0, 0);
  bitmap.close();
  return small.convertToBlob();
}
