/** Content of a Word file as it is printed. Lengths are points. */

export type FontFamily = 'serif' | 'sans' | 'mono';

export interface TextLook {
  readonly family: FontFamily;
  readonly bold: boolean;
  readonly italic: boolean;
  readonly size: number;
  readonly underline: boolean;
  readonly strike: boolean;
  /** How far the baseline lies above that of the line. */
  readonly rise: number;
  /** A colour of the PDF library. */
  readonly highlight?: string | undefined;
}

/** "\t" goes on to the next stop, "\r" ends the line. */
export interface TextPiece {
  readonly text: string;
  readonly look: TextLook;
}

export interface PicturePiece {
  readonly picture: Uint8Array;
  readonly width: number;
  readonly height: number;
  /** What stands below the baseline. */
  readonly depth: number;
  /** Lies over what follows and takes no room. */
  readonly isOver: boolean;
  /** What it shows, when the fonts lack its letters. */
  readonly word?: string;
}

/** Its number is known when the page is. */
export interface PageNumberPiece {
  readonly look: TextLook;
}

export type Piece = TextPiece | PicturePiece | PageNumberPiece;

export interface TabStop {
  readonly type: 'left' | 'center' | 'right';
  readonly position: number;
}

export interface ParagraphBlock {
  readonly pieces: readonly Piece[];
  readonly look: TextLook;
  readonly alignment: 'left' | 'center' | 'right' | 'justify';
  readonly left: number;
  readonly right: number;
  /** How far the first line begins from `left`. */
  readonly firstLine: number;
  readonly above: number;
  readonly below: number;
  /** In lines. */
  readonly spacing: number;
  readonly tabStops: readonly TabStop[];
  readonly keepsNext: boolean;
  readonly startsPage: boolean;
}

export interface CellLine {
  readonly width: number;
  /** "#000000" */
  readonly color: string;
  readonly dash: readonly number[];
}

export interface TableCell {
  readonly blocks: readonly Block[];
  readonly left: number;
  readonly width: number;
  /** Rows that the cell takes. */
  readonly rows: number;
  readonly lines: Readonly<Partial<Record<'top' | 'left' | 'bottom' | 'right', CellLine>>>;
  readonly placement: 'top' | 'center' | 'bottom';
}

export interface TableBlock {
  readonly rows: readonly { readonly cells: readonly TableCell[]; readonly isHeading: boolean }[];
}

export type Block = ParagraphBlock | TableBlock;

export interface Banners {
  readonly header: readonly Block[];
  readonly footer: readonly Block[];
}

export interface PrintedSection {
  readonly blocks: readonly Block[];
  readonly width: number;
  readonly height: number;
  readonly margins: Readonly<Record<'top' | 'right' | 'bottom' | 'left' | 'header' | 'footer', number>>;
  readonly banners: Banners;
  readonly firstPage: Banners | undefined;
  readonly columns: number;
  /** Between text columns. */
  readonly columnGap: number;
  /** Goes on on the page of the section before. */
  readonly isContinuous: boolean;
  /** Where the numbers of its pages begin anew. */
  readonly firstNumber: number | undefined;
  readonly numberFormat: string;
  /** Every fifth line of a page has its number in the margin. */
  readonly hasLineNumbers: boolean;
}
