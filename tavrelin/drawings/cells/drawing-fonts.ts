/** Fonts of the drawings. Every measured text width depends on these families, on the page and in PDF files alike. */
import { pixelsPerPoint } from './cell-styles.ts';

export interface DrawingTextStyle {
  readonly fontFamily: string;
  readonly fontSize: number;
}

/** How a document writes its elements and links, its figure labels and the numbers of its sheets. */
export interface DrawingTextStyles {
  readonly cell: DrawingTextStyle;
  readonly figureLabel: DrawingTextStyle;
  readonly sheetNumber: DrawingTextStyle;
}

/** TrueType files delivered with the program; the path is that of the page's own origin. */
export const pdfFontFiles = [
  { family: 'DINProRegular', filename: 'DINPro-Regular.ttf', postScriptName: 'DINProRegular', path: '/assets/fonts/dinpro-regular.ttf' },
  { family: 'DINProBold', filename: 'DINPro-Bold.ttf', postScriptName: 'DINProBold', path: '/assets/fonts/dinpro-bold.ttf' },
  {
    family: 'Open Sans Condensed Tall',
    filename: 'OpenSans-CondensedTall.ttf',
    postScriptName: 'open-sans-condensed-tall',
    path: '/assets/fonts/open_sanscondensed_tall.ttf',
  },
] as const;

/** For documents that store none. Sizes are pixels. */
export const drawingTextStyles: DrawingTextStyles = {
  cell: { fontFamily: 'Open Sans Condensed Tall', fontSize: 18.6667 },
  figureLabel: { fontFamily: 'DINProBold', fontSize: 16 * pixelsPerPoint },
  sheetNumber: { fontFamily: 'DINProBold', fontSize: 16 * pixelsPerPoint },
};

/** What users can choose. Cells store the value. */
export const drawingFontOptions = [
  {
    groupName: 'Available Fonts',
    options: [
      { value: 'Open Sans Condensed Tall', label: 'Open Sans Condensed Tall' },
      { value: 'DINProBold', label: 'Din Pro Bold' },
      { value: 'DINProRegular', label: 'Din Pro Regular' },
    ],
  },
] as const;

/** Points; cells store pixels. */
export const drawingFontSizeOptions = [12, 14, 16, 18, 20, 24, 32] as const;
