/** Tells reference signs, captions and sheet numbers in the texts of a drawing apart, and labels inside a shape from those beside it. */
import type { Point, Size } from '../../cells/cell-attributes.ts';
import type { LabelHAlign, LabelVAlign } from '../../cells/cell-styles.ts';

export type Box = Point & Size;

/** The last word of a text: "12", "200A", "125A-B", "200'"; but not "4th", "1-4" or "12/3". */
const SIGN = /\b[1-9]\d*(?![-–])(?!\s*\/)(?!st|nd|rd|th)(?:[A-Za-z][A-Za-z\d–-]*)?\b['’′]*$/;
/** What a number follows that is no sign: another character, "1 / 3", "FIG. 2". */
const NO_SIGN_AFTER = /(?:\S|\/\s*|fig\.?\s*)$/i;

export const figureCaptionPattern = /^\s*fig(?:\.|ure)?\s*\d/i;
/** "2/5": the sheet and how many there are. */
export const sheetNumberPattern = /^(\d+)\s*[^\w\s]\s*(\d+)$/;

export function findReferenceSign(text: string): { readonly sign: string; readonly at: number } | undefined {
  const trimmed = text.trimEnd();
  const found = SIGN.exec(trimmed);
  return found && !NO_SIGN_AFTER.test(trimmed.slice(0, found.index)) ? { sign: found[0], at: found.index } : undefined;
}

/** "FIG. 2A" is 2 and "A"; without a number above 0 it is not a number. */
export function parseFigureNumber(text: string): { readonly number: number; readonly suffix: string } {
  const [, digits, suffix = ''] = /^\D*(\d+)\W*(\S*)/.exec(text) ?? [];
  return Number(digits) > 0 ? { number: Number(digits), suffix } : { number: Number.NaN, suffix: '' };
}

export type LabelPlace =
  | { readonly labelPosition: 'internal'; readonly labelVAlign: LabelVAlign; readonly labelHAlign: LabelHAlign }
  | { readonly labelPosition: 'top' | 'bottom' | 'other' };

/** A line has no height; a label that stands on it counts as inside up to this distance. */
const BESIDE_LINE = 7;

export function placeLabelInBox(text: Box, shape: Box): LabelPlace {
  const [x, y] = [text.x + text.width / 2, text.y + text.height / 2];
  const box = shape.height ? shape : { ...shape, y: shape.y - BESIDE_LINE, height: 2 * BESIDE_LINE };
  const [right, bottom] = [box.x + box.width, box.y + box.height];
  if (x >= box.x && x <= right && y >= box.y && y <= bottom) {
    const third = (share: number) => (share < 0.33 ? 0 : share < 0.67 ? 1 : 2);
    return {
      labelPosition: 'internal',
      labelVAlign: (['top', 'center', 'bottom'] as const)[third((y - box.y) / box.height)],
      labelHAlign: (['left', 'center', 'right'] as const)[third((x - box.x) / box.width)],
    };
  }
  if (x > box.x && x < right) return { labelPosition: y < box.y ? 'top' : 'bottom' };
  return { labelPosition: 'other' };
}
