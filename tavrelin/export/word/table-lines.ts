/** The lines around the cells of exported tables, and widths as CSS has them. */
import { ooxmlEl } from '../../docx-library/ooxml-functions.ts';

export interface TableLine {
  readonly style: 'single' | 'dashed' | 'dotted' | 'thick' | 'none';
  /** In eighths of a point. */
  readonly size: number;
  /** Six hexadecimal digits. */
  readonly color: string;
}

export type Sides<Value> = Readonly<Record<'top' | 'left' | 'bottom' | 'right', Value>>;

const thick: TableLine = { style: 'thick', size: 16, color: '000000' };
const none: TableLine = { style: 'none', size: 0, color: '000000' };

/** `row` and `column` count from 0; `end` is behind the last row or column of the cell. */
export interface CellPlace {
  readonly row: number;
  readonly column: number;
  readonly rowEnd: number;
  readonly columnEnd: number;
}

export interface TableShape {
  readonly rows: number;
  readonly columns: number;
  readonly headingRows: number;
  readonly headingColumns: number;
}

/** Without lines of its own, a table has thick ones above and below, and beside its headings. */
export function linesOfCell(
  { row, column, rowEnd, columnEnd }: CellPlace,
  shape: TableShape,
  table?: TableLine,
  own: TableLine = none,
): Sides<TableLine> {
  const { rows, columns, headingRows, headingColumns } = shape;
  const isBesideHeadings = row >= headingRows && column < headingColumns && columnEnd >= headingColumns;
  const lines = {
    top: row ? none : (table ?? thick),
    left: column ? none : (table ?? none),
    bottom: rowEnd === headingRows ? thick : rowEnd === rows ? (table ?? thick) : none,
    right: isBesideHeadings ? thick : columnEnd === columns ? (table ?? none) : none,
  };
  const orOwn = (line: TableLine) => (line.style === 'none' ? own : line);
  return { top: orOwn(lines.top), left: orOwn(lines.left), bottom: orOwn(lines.bottom), right: orOwn(lines.right) };
}

export const writeLines = (lines: Sides<TableLine>): Element[] =>
  (['top', 'left', 'bottom', 'right'] as const).map((side) => {
    const { style, size, color } = lines[side];
    return ooxmlEl(side, { val: style, sz: size, space: 0, color });
  });

/** One value, or one for each side. Sides that differ count as none. */
type Value = string | Partial<Sides<string>> | undefined;
const commonValue = (value: unknown): string | undefined => {
  const sides = typeof value === 'object' && value ? Object.values(value as object) : [value];
  return sides.every((side) => side === sides[0]) && (sides.length === 1 || sides.length === 4)
    ? (sides[0] as string | undefined)
    : undefined;
};

const styles: Readonly<Record<string, TableLine['style']>> = { solid: 'single', dashed: 'dashed', dotted: 'dotted' };
const pointsPerUnit: Readonly<Record<string, number>> = { in: 72, cm: 28.35, mm: 2.835 };

export function makeLine(style: Value, width: Value, color: Value): TableLine {
  const known = styles[commonValue(style) ?? ''];
  if (!known) return none;
  const [number, unit] = readLength(commonValue(width) ?? '0');
  return { style: known, size: Math.floor(number * 8 * (pointsPerUnit[unit] ?? 1)), color: readColor(commonValue(color) ?? '') };
}

function readColor(color: string): string {
  const numbers = /^rgb[^(]*\(([^)]*)\)/i
    .exec(color)?.[1]
    ?.split(/[\s,/]+/)
    .filter(Boolean)
    .slice(0, 3)
    .map(Number);
  if (numbers?.length === 3 && numbers.every((number) => !Number.isNaN(number)))
    return numbers
      .map((number) =>
        Math.round(Math.min(255, Math.max(0, number)))
          .toString(16)
          .padStart(2, '0')
          .toUpperCase(),
      )
      .join('');
  const digits = /^#([\da-f]{6}|[\da-f]{3})$/i.exec(color)?.[1] ?? '000000';
  return digits.length === 3 ? digits.replaceAll(/./g, '$&$&') : digits; // Word reads no short form
}

export const readLength = (text: string): [number: number, unit: string] => {
  const [, number = '0', unit = ''] = /([\d.]+)\s*([a-z%]*)/i.exec(text) ?? [];
  return [Number(number) || 0, unit];
};

const twipsPerUnit: Readonly<Record<string, number>> = { px: 20, pt: 20, in: 1440, cm: 14400 / 25.4, mm: 1440 / 25.4 };

/** Attributes of `w:tblW`: twips, or fiftieths of a percent. */
export function makeWidth(text: string): { readonly w: number; readonly type: 'dxa' | 'pct' } {
  const [number, unit] = readLength(text);
  const twips = twipsPerUnit[unit];
  return twips ? { w: Math.floor(number * twips), type: 'dxa' } : { w: Math.round((unit ? number : 1) * 50), type: 'pct' };
}
