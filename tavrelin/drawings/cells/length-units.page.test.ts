/*
 * Checks how lengths are shown and read back in the unit that the user prefers, for drawings and
 * for the specification. The preference goes through local storage, which is emptied after each
 * test so that no unit leaks into the next.
 */
import { afterEach, expect, test } from 'vitest';
import { removeLocalStorageValue, setLocalStorageValue } from '../../common/local-storage.ts';
import { pixelsPerCm } from './cell-styles.ts';
import { PreferredDrawingUnits, PreferredSpecUnits, userPreferredDrawingUnitsKey, userPreferredSpecUnitsKey } from './length-units.ts';

afterEach(() => [userPreferredDrawingUnitsKey, userPreferredSpecUnitsKey].forEach(removeLocalStorageValue));

test.each([
  [undefined, '4', '1.00', '25', 2.5 * pixelsPerCm, 36000],
  ['mm', '4', '25', '25', 2.5 * pixelsPerCm, 1417],
  ['cm', '0.4', '2.5', '2.5', 2.5 * pixelsPerCm, 1417],
  ['in', '0.17', '1.00', '1', 2.54 * pixelsPerCm, 1440],
])('lengths in %s', (unit, pixels, twips, text, asPixels, asTwips) => {
  // Both converters exist before the unit is stored, so they must follow a later choice.
  const [drawing, spec] = [new PreferredDrawingUnits(), new PreferredSpecUnits()];
  for (const key of [userPreferredDrawingUnitsKey, userPreferredSpecUnitsKey]) setLocalStorageValue(key, unit);
  expect([drawing.convertToDisplay(0.44 * pixelsPerCm), spec.convertToDisplay(1440)]).toEqual([pixels, twips]);
  // Letters behind the number are ignored.
  expect(drawing.convertToStore(`${text}abc`)).toBeCloseTo(asPixels);
  expect(spec.convertToStore(text)).toBe(asTwips);
});

test('a text without a number is refused', () => {
  expect(() => new PreferredDrawingUnits().convertToStore('abc')).toThrow('Invalid numeric value: abc');
});
