/** Pictures that become cells of a figure. SVG stays vector graphics, cleaned and with its styles confined to it. */
import type { ElementAttributes, Size } from '../cells/cell-attributes.ts';
import type { ElementCell } from '../cells/cell.ts';
import type { Figure } from '../figures/figure.ts';

/** Shapes and the largest side of a new picture in centimetres. A background goes behind everything. */
export const pictureKinds = {
  background: { svgShape: 'dynamicSvgBackground', rasterShape: 'backgroundImage', maximumSide: 15.24 },
  equation: { svgShape: 'dynamicSvg', rasterShape: 'rasterImageNew', maximumSide: 7.62 },
  image: { svgShape: 'dynamicSvg', rasterShape: 'rasterImageNew', maximumSide: 2.5 },
} as const;

export type PictureKind = keyof typeof pictureKinds;

/** `displayMessage` of every `AddImgToFigError`; shown to the user. */
export const UNUSABLE_PICTURE = 'Unable to load image. Please try a different image, or contact support for help.';

export interface AddImgToFigError extends Error {
  readonly displayMessage: typeof UNUSABLE_PICTURE;
}

export interface FigurePictureFunctions {
  /** `position` is the centre here. `createMediaFile` is that of the document's media service. */
  addImageToFigure(
    file: File,
    attributes: Readonly<Partial<ElementAttributes>>,
    kind: PictureKind,
    createMediaFile: (file: File) => Promise<string>,
    figure: Figure,
  ): Promise<{ readonly cell: ElementCell; readonly dimensions: Size }>;
  /** Changes the node. */
  scopeSvgStyles(root: SVGElement): void;
}
