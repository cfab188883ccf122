import { expect, test } from 'vitest';
import { expandNumberRanges, findLabeledRanges } from './number-ranges.ts';

test.each([
  ['1-3, 5', [1, 2, 3, 5]],
  ['1 to 3', [1, 3]],
  ['1-3a', [1, 3]],
  ['5-3', [3, 4, 5]],
  ['1-3, 2-6', [1, 2, 3, 4, 5, 6]],
  ['12-5 and 105.–07', [12, 13, 14, 15, 105, 106, 107]],
  ['0, 007', [0, 7]],
  ['US 1234567', []],
])('"%s" names %j', (text, numbers) => {
  expect(expandNumberRanges(text)).toEqual(numbers);
});

test('a range that would fill the memory is skipped', () => {
  expect(expandNumberRanges('1-99999999999, 7', { maxDigits: 0 })).toEqual([7]);
});

test('number lists are found with their labels', () => {
  const found = findLabeledRanges('see claims 1-3, 5 and 7 through 9, wherein 12 And FIG(s). 2 or 4, x');
  expect(found).toEqual([
    {
      index: 4,
      match: 'claims 1-3, 5 and 7 through 9',
      label: 'claims',
      items: [
        { index: 7, item: '1-3' },
        { index: 12, item: '5' },
        { index: 18, item: '7' },
        { index: 28, item: '9' },
      ],
      list: [1, 2, 3, 5, 7, 8, 9],
    },
    { index: 35, match: 'wherein 12', label: 'wherein', items: [{ index: 8, item: '12' }], list: [12] },
    {
      index: 50,
      match: 'FIG(s). 2 or 4',
      label: 'FIG(s).',
      items: [
        { index: 8, item: '2' },
        { index: 13, item: '4' },
      ],
      list: [2, 4],
    },
  ]);
  expect(findLabeledRanges('7, 8').map(({ label, list }) => ({ label, list }))).toEqual([{ label: '', list: [7, 8] }]);
  expect(findLabeledRanges('claims 12345 and 12', { item: /\b\d{1,4}\b/ }).map(({ match }) => match)).toEqual(['and 12']);
});
