/** Font and emphasis of the words of a cell, of elements and links alike. Without its own, a cell has the document's font. */
import type { Cell } from '../cells/cell.ts';
import { attribute, type PropertyDefinition } from './cell-property.ts';

const toggle = (name: 'textBold' | 'textItalic' | 'textUnderline' | 'textStrikethrough') =>
  attribute<Cell, typeof name>(name, { fallback: false, isSticky: true });

export const textBold = toggle('textBold');
export const textItalic = toggle('textItalic');
export const textUnderline = toggle('textUnderline');
export const textStrikethrough = toggle('textStrikethrough');

export const textFontFamily: PropertyDefinition<Cell, string> = {
  ...attribute<Cell, 'textFontFamily'>('textFontFamily', { isSticky: true }),
  read: (cell, { services }) => cell.textFontFamily ?? services.drawings.drawingTextStyles.cell.fontFamily,
};

/** Pixels. */
export const textFontSize: PropertyDefinition<Cell, number> = {
  ...attribute<Cell, 'textFontSize'>('textFontSize', { isSticky: true }),
  read: (cell, { services }) => cell.textFontSize ?? services.drawings.drawingTextStyles.cell.fontSize,
};
