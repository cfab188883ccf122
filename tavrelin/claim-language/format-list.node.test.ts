import { expect, test } from 'vitest';
import { formatList, type FormatListOptions } from './format-list.ts';

test.each<[unknown[], FormatListOptions, string]>([
  [[], {}, ''],
  [['gear'], { article: 'a' }, 'gear'],
  [[3, 1, 2], {}, '1–3'],
  [[1, 2, 4], {}, '1–2 and 4'],
  [[1, 3, 5], {}, '1, 3, and 5'],
  [[1, 3, 5], { serialComma: false }, '1, 3 and 5'],
  [[1, 3, 5, 6, 7], { conjunction: 'or' }, '1, 3, or 5–7'],
  [[5, '5', 6], {}, '5–6'],
  [['a', 'b', 'd'], {}, 'a–b and d'],
  [['a', 'A'], {}, 'A and a'],
  [[1, 'a'], {}, '1 and a'],
  [[1, 2, 3], { rangeDelimiter: 'to' }, '1 to 3'],
  [[1, 2, 3], { rangeDelimiter: 'à' }, '1 à 3'],
  [[1, 2, 3], { rangeDelimiter: '-', minRangeDelta: 0 }, '1-3'],
  [[1, 2, 4, 5, 6], { minRangeDelta: 2 }, '1, 2, and 4–6'],
  [[1, 2, 3], { minRangeDelta: Number.MAX_VALUE }, '1, 2, and 3'],
  [['widget', 'lever', 'gear'], { conjunction: 'or', article: 'a' }, 'a widget, a lever, or a gear'],
  [['x', 'y', 'zz'], { conjunction: '', serialComma: false }, 'x, y, zz'],
  [['red, blue', 'green', 'white'], {}, 'red, blue; green; and white'],
])('%j with %j is written "%s"', (items, options, text) => {
  expect(formatList(items, options)).toBe(text);
});

test('records are listed by the place and text that the caller gives', () => {
  const signs = ['12a', '12b', '14'];
  const mapper = { getIndex: (sign: string) => signs.indexOf(sign), render: (sign: string) => `(${sign})` };
  expect(formatList(['14', '12a', '12b'], { mapper, minRangeDelta: 5 })).toBe('(12a), (12b), and (14)');
});

test('conjunction, article and comma may be given one by one', () => {
  expect(formatList(['lever', 'gear', 'lever'], 'or', 'the', '; ')).toBe('the lever; the gear; or the lever');
});
