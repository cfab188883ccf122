import { expect, test } from 'vitest';
import { detectTermPlural, pluralizeLastWord } from './plural-html.ts';

test.each([
  ['piece of paper', 'pieces of paper'],
  ['<p>hot <b>gas</b> battery</p>', '<p>hot <b>gas</b> batteries</p>'],
  ['housing <span data-role="tag">matrix</span>', 'housing matrices'],
  ['ion Ca<sup>2+</sup>', 'ion Ca<sup>2+</sup>s'],
  ['sheep', 'sheep'],
  ['<b>piece of</b> paper', ''],
  ['<p>&nbsp;</p>', ''],
])('the plural of %s is %s', (singular, plural) => expect(pluralizeLastWord(singular)).toBe(plural));

test('an older plural counts as typed only when the program would make another one', () => {
  expect(detectTermPlural('<p>axis</p>', '<b>axes</b>')).toEqual({ isCustom: false, plural: 'axes' });
  expect(detectTermPlural('axis', 'axises')).toEqual({ isCustom: true, plural: 'axises' });
});
