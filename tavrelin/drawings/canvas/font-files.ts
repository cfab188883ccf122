/** The fonts of drawings as files, for pictures and PDFs: neither sees the fonts of the page. */
import { fontUrls } from './load-fonts.ts';

/** In the order in which PDFs number them. */
export const pdfFontFiles = [
  { family: 'DINProRegular', filename: 'DINPro-Regular.ttf', postScriptName: 'DINProRegular' },
  { family: 'DINProBold', filename: 'DINPro-Bold.ttf', postScriptName: 'DINProBold' },
  { family: 'Open Sans Condensed Tall', filename: 'OpenSans-CondensedTall.ttf', postScriptName: 'open-sans-condensed-tall' },
] as const;

export interface LoadedFont {
  readonly family: string;
  readonly filename: string;
  readonly postScriptName: string;
  readonly dataUrl: string;
}

/** Families that the program doesn't bring are left out. */
export function getBundledFonts(families: readonly string[]): Promise<LoadedFont[]> {
  return Promise.all(
    pdfFontFiles
      .filter(({ family }) => families.includes(family))
      .map(async (font) => {
        const path = fontUrls[font.family];
        const response = await fetch(path);
        if (!response.ok) throw new Error(`Failed to fetch font ${path}: ${response.status} ${response.statusText}`);
        return { ...font, dataUrl: await toDataUrl(await response.blob()) };
      }),
  );
}

export const getFontStylesheet = (fonts: readonly LoadedFont[]): string =>
  fonts
    .map(
      ({ family, dataUrl }) =>
        `@font-face{font-family:${JSON.stringify(family)};src:url('${dataUrl}') format('truetype');font-weight:normal;font-style:normal}`,
    )
    .join('\n');

export const toDataUrl = (file: Blob): Promise<string> =>
  new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(reader.result as string);
    reader.onerror = () => reject(new Error('errored', { cause: reader.error }));
    reader.readAsDataURL(file);
  });
