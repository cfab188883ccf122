/** Cells of pasted tables keep a plain border, or none; colours and spacing of the other program stay behind. */
import type { ViewElement, ViewUpcastWriter } from 'ckeditor5';
import { uniformSideValue } from './uniform-side-value.ts';

const KEPT_STYLES = ['solid', 'dashed', 'dotted'];
const HEX_COLOR = /^#(?:[\da-f]{3}|[\da-f]{6})$/i;

export function fixCellStyles(writer: ViewUpcastWriter, cell: ViewElement): void {
  const set = (name: string, value: string | undefined) =>
    value === undefined ? writer.removeStyle(name, cell) : writer.setStyle(name, value, cell);
  const style = borderStyleOf(cell);
  const color = style && cell.getNormalizedStyle('border-color');
  const width = style && cell.getNormalizedStyle('border-width');
  const ifDrawn = (value: string) => (style === 'none' ? undefined : value);

  writer.removeAttribute('bgcolor', cell);
  set('background-color', undefined);
  set('padding', undefined);
  set('border-style', style === 'none' ? undefined : style);
  const sameColor = uniformSideValue(color);
  set('border-color', color && (sameColor ? (HEX_COLOR.test(sameColor) ? sameColor : '#000000') : ifDrawn('#000000')));
  set('border-width', width && (uniformSideValue(width)?.replace('pt', 'px') ?? ifDrawn('1px')));
}

function borderStyleOf(cell: ViewElement): string | undefined {
  const style = cell.getNormalizedStyle('border-style');
  if (!style) return undefined;
  const same = uniformSideValue(style);
  return same === 'none' || KEPT_STYLES.includes(same ?? '') ? same : 'solid';
}
