/** Reads a style that may differ by side, such as "border-color" of the engine's style maps. */
import type { StyleValue } from 'ckeditor5';

const SIDES = ['top', 'bottom', 'left', 'right'];

/** The value that all given sides share, or undefined. */
export function uniformSideValue(value: StyleValue | undefined): string | undefined {
  if (typeof value !== 'object') return value;
  const sides = value as Readonly<Record<string, unknown>>;
  const values = SIDES.map((side) => sides[side]).filter((side) => typeof side === 'string');
  return values.every((side) => side === values[0]) ? values[0] : undefined;
}
