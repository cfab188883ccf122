/** The fonts of drawings. Load them before the first sheet is drawn, or the widths of another font break its lines. */
import dinBold from '../fonts/dinpro-bold.ttf?url';
import dinRegular from '../fonts/dinpro-regular.ttf?url';
import condensed from '../fonts/open_sanscondensed_tall.ttf?url';

/** By family. PDF files embed the same ones. */
export const fontUrls = { 'Open Sans Condensed Tall': condensed, DINProRegular: dinRegular, DINProBold: dinBold } as const;

let loaded: Promise<unknown> | undefined;

export function loadDrawingFonts(): Promise<unknown> {
  return (loaded ??= Promise.all(
    Object.entries(fontUrls).map(async ([family, url]) => document.fonts.add(await new FontFace(family, `url("${url}")`).load())),
  ));
}
