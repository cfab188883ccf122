/** Pictures that become cells of a figure. SVG stays vector graphics, cleaned and with its styles confined to it. */
import { sanitizeSvg } from '../../common/text/sanitize-html.ts';
import { pixelsPerCm } from '../cells/cell-styles.ts';
import type { ElementAttributes, Size } from '../cells/cell-attributes.ts';
import type { ElementCell } from '../cells/cell.ts';
import { createElementForShape } from '../cells/graph-models.ts';
import type { Figure } from '../figures/figure.ts';

/** Shapes and the largest side of a new picture in centimetres. A background goes behind everything. */
export const pictureKinds = {
  background: { svgShape: 'dynamicSvgBackground', rasterShape: 'backgroundImage', maximumSide: 15.24 },
  equation: { svgShape: 'dynamicSvg', rasterShape: 'rasterImageNew', maximumSide: 7.62 },
  image: { svgShape: 'dynamicSvg', rasterShape: 'rasterImageNew', maximumSide: 2.5 },
} as const;

export type PictureKind = keyof typeof pictureKinds;

export const UNUSABLE_PICTURE = 'Unable to load image. Please try a different image, or contact support for help.';

export class AddImgToFigError extends Error {
  /** For the user. */
  readonly displayMessage = UNUSABLE_PICTURE;

  constructor(cause?: unknown) {
    super(cause instanceof Error ? cause.message : UNUSABLE_PICTURE, { cause });
  }
}

const SVG = 'image/svg+xml';
/** Its small letters are 2 mm high as they come. Patent offices want 3.2 mm. */
const FORMULA_ENLARGEMENT = 1.6;
/** Shown, each takes four bytes. A sheet printed with 600 dots per inch has a third of it. */
const MOST_PIXELS = 100_000_000;

/** `position` is the centre here. `createMediaFile` is that of the document's media service. */
export async function addImageToFigure(
  file: File,
  attributes: Readonly<Partial<ElementAttributes>>,
  kind: PictureKind,
  createMediaFile: (file: File) => Promise<string>,
  figure: Figure,
): Promise<{ readonly cell: ElementCell; readonly dimensions: Size }> {
  const dimensions = await measurePicture(file);
  const { svgShape, rasterShape, maximumSide } = pictureKinds[kind];
  const enlargement = kind === 'equation' ? FORMULA_ENLARGEMENT : 1;
  const { size = fitInto(dimensions, maximumSide * pixelsPerCm, enlargement), position } = attributes;
  const content =
    file.type === SVG ? { svg: readSvg(await file.text()) } : { imageData: { hash: await createMediaFile(file), ...dimensions } };
  const element = createElementForShape(file.type === SVG ? svgShape : rasterShape, {
    ...attributes,
    size,
    ...(position && { position: { x: position.x - size.width / 2, y: position.y - size.height / 2 } }),
    ...content,
  });
  const cell = figure.addCell(element, { addToPart: element.getShape().shouldCreatePart }) as ElementCell;
  if (kind === 'background') element.toBack();
  return { cell, dimensions };
}

function fitInto({ width, height }: Size, side: number, largestScale: number): Size {
  const scale = Math.min(largestScale, side / width, side / height);
  return { width: width * scale, height: height * scale };
}

/** Throws for a picture that is damaged, or too large to be shown. */
export async function measurePicture(file: Blob): Promise<Size> {
  const url = URL.createObjectURL(file);
  try {
    const image = new Image();
    await new Promise((resolve, reject) => {
      image.onload = resolve;
      image.onerror = () => reject(new Error('The picture cannot be read'));
      image.src = url;
    });
    const { naturalWidth: width, naturalHeight: height } = image;
    if (!width || !height) throw new Error('The picture is empty');
    if (file.type !== SVG && width * height > MOST_PIXELS) throw new Error('The picture is too large');
    await image.decode(); // its size alone says little of the rest
    return { width, height };
  } catch (error) {
    throw new AddImgToFigError(error);
  } finally {
    URL.revokeObjectURL(url);
  }
}

function readSvg(text: string): string {
  const clean = sanitizeSvg(text);
  if (!clean) throw new AddImgToFigError();
  scopeSvgStyles(clean);
  return clean.outerHTML;
}

/** Rules of its style elements match nothing outside of it any more. */
export function scopeSvgStyles(root: SVGElement): void {
  const styles = [...root.querySelectorAll('style')];
  if (!styles.length) return;
  const scope = `svg-${crypto.randomUUID()}`;
  root.classList.add(scope);
  for (const style of styles) {
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(style.textContent);
    for (const rule of sheet.cssRules) {
      if (!(rule instanceof CSSStyleRule)) continue;
      const own = root.matches(rule.selectorText) ? [`.${scope}`] : [];
      rule.selectorText = [...rule.selectorText.split(/,\s*/).map((selector) => `.${scope} ${selector}`), ...own].join(',');
    }
    style.textContent = Array.from(sheet.cssRules, ({ cssText }) => cssText).join('');
  }
}
