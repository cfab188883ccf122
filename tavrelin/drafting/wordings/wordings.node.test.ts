import { expect, test } from 'vitest';
import { combinationText } from './combination-text.ts';
import { countNarrower, rangeText } from './range-text.ts';
import { builtInCombinations, builtInRanges } from './wordings.ts';

test.each([
  [
    'Exact',
    '5 20 mg 5',
    'from 5 mg to 20 mg, such as from 5 mg to 10 mg, from 5 mg to 15 mg, from 10 mg to 15 mg, from 10 mg to 20 mg, or from 15 mg to 20 mg',
  ],
  ['Exact', '0.1 0.3 % 0.1', 'from 0.1% to 0.3%, such as from 0.1% to 0.2%, or from 0.2% to 0.3%'],
  ['Exact', '1,000 2,000  700', 'from 1,000 to 2,000, such as from 1,000 to 1,700'],
  ['Exact', '1.0 2.0 µM 0.5', 'from 1.0 µM to 2.0 µM, such as from 1.0 µM to 1.5 µM, or from 1.5 µM to 2.0 µM'],
  ['At least', '5 15 mg 5', 'at least 5 mg, such as at least 10 mg'],
  ['About', '5 20 mg', 'from about 5 mg to about 20 mg'],
  ['Exact', '20 5 mg 5', 'from 20 mg to 5 mg'],
])('%s: %s', (name, entry, text) => {
  const [from = '', to = '', unit = '', step = ''] = entry.split(' ');
  const wording = builtInRanges.find((each) => each.name === name)!;
  expect(rangeText(wording, { from, to, unit, step }, true)).toBe(text);
});

test('the number of narrower ranges is known before they are written', () => {
  const count = (to: string, step: string) => countNarrower({ from: '0', to, unit: '', step });
  expect([count('15', '5'), count('1000000', '1'), count('5', '0'), count('5', 'x')]).toEqual([5, 500_000_499_999, 0, 0]);
});

test.each([
  ['Any combination', 'a b', 'a, b, or any combination thereof'],
  ['At least one', 'a b', 'at least one of a or b'],
  ['At least one', 'a b c', 'at least one of a, b, or c'],
  ['Closed group', 'a b,_hot c', 'selected from the group consisting of a; b, hot; and c'],
  ['Every combination', 'a b c', 'a; b; c; a and b; a and c; b and c; or a, b, and c'],
])('%s of %s', (name, items, text) => {
  const wording = builtInCombinations.find((each) => each.name === name)!;
  expect(
    combinationText(
      wording,
      items.split(' ').map((item) => item.replace('_', ' ')),
    ),
  ).toBe(text);
});
