import { expect, test } from 'vitest';
import { formatCounter, ooxmlToCssCounterStyle } from './counter-formats.ts';
import { OoxmlMarkerData } from './marker-data.ts';

test.each([
  ['decimal-0001', 7, '0007'],
  ['decimal-0001', 12345, '12345'],
  ['decimalZero', 7, '07'],
  ['numberInDash', 3, '-3-'],
  ['decimalEnclosedParen', 3, '(3)'],
  ['none', 3, ''],
  ['decimal', 0, undefined],
  ['chineseCounting', 3, undefined],
  ['constructor', 3, undefined],
  ['upperRoman', 1994, 'MCMXCIV'],
  ['lowerLetter', 28, 'bb'],
  ['ordinal', 112, '112th'],
  ['ordinal', 23, '23rd'],
  ['ordinalText', 21, 'Twenty-first'],
  ['ordinalText', 12, 'Twelfth'],
  ['ordinalText', 1020, 'One thousand twentieth'],
  ['cardinalText', 342, 'Three hundred forty-two'],
])('%s of %i', (format, value, text) => expect(formatCounter(format, value)).toBe(text));

test.each([
  ['custom', '0001, 0002, 0003, ...', 'decimal-0001'],
  ['custom', 'a, b, c', 'decimal'],
  ['upperLetter', undefined, 'upper-latin'],
  ['bullet', undefined, 'decimal'],
])('the editor counts %s as it can', (format, custom, style) => expect(ooxmlToCssCounterStyle(format, custom)).toBe(style));

const counter = { start: 1, offset: 0, level: 1, format: 'decimal' };
test.each([
  ['Too many counter levels', Array(10).fill(counter)],
  ['Duplicate counter level', [counter, counter]],
  ['Invalid counter level', [{ ...counter, level: 10 }]],
  ['Invalid counter offset', [{ ...counter, offset: -1 }]],
  ['Invalid counter start', [{ ...counter, start: 0 }]],
])('%s', (message, counters) => expect(() => new OoxmlMarkerData('%1.', counters)).toThrow(message));
