/** Pictures of formulas in the line. Each formula is drawn once, however many editors show it. */
import { captureException } from '../../common/report.ts';
import { mathmlToSvg, SVG_DATA_URL_PREFIX, svgDataUrl } from './mathml-to-svg.ts';

export interface InlinePicture {
  readonly src: string;
  /** Sizes in "ex", so that the formula is as large as the text around it. */
  readonly style: string;
}

const MOST = 1000;
/** The letters of a picture do not take the colour of the text; they follow day and night themselves. */
const INK = '<style>:root{color-scheme:light dark;color:light-dark(#1b222c,#e7eaee)}</style>';
const drawn = new Map<string, InlinePicture>();

export const getInlinePicture = (mathml: string): InlinePicture | undefined => drawn.get(mathml);

/** A formula that cannot be drawn has an empty picture. */
export async function drawInlinePicture(mathml: string): Promise<InlinePicture> {
  let picture: InlinePicture = { src: SVG_DATA_URL_PREFIX, style: '' };
  try {
    const svg = await mathmlToSvg(mathml, 'inline');
    const size = (name: string) => new RegExp(`^<svg[^>]*\\s${name}="([\\d.]+ex)"`).exec(svg)?.[1] ?? 'auto';
    const align = /^<svg[^>]*vertical-align:\s*(-?[\d.]+(?:ex)?)/.exec(svg)?.[1] ?? '0';
    picture = {
      src: svgDataUrl(svg.replace('>', `>${INK}`)),
      style: `width:${size('width')};height:${size('height')};vertical-align:${align}`,
    };
  } catch (error) {
    captureException(error);
  }
  if (drawn.size >= MOST) drawn.delete(drawn.keys().next().value!);
  drawn.set(mathml, picture);
  return picture;
}
