import { expect, test } from 'vitest';
import { isPartialNumber, isPublicationNumber, parseEpSearchNumber, type Office } from './publication-numbers.ts';

test.each<[string, Office, 'wrong' | 'incomplete' | 'complete']>([
  ['', 'US', 'incomplete'],
  ['US 2020', 'US', 'incomplete'],
  ['US 2020/0123456 A1', 'US', 'complete'],
  ['10,123,456', 'US', 'complete'],
  ['us-10123456-b2', 'US', 'complete'],
  ['EP1234567', 'US', 'wrong'],
  ['EP 1 234 567 B1', 'EP', 'complete'],
  ['EP 12 345 678.9', 'EP', 'complete'],
  ['EP2018123456', 'EP', 'complete'],
  ['EP12345678.', 'EP', 'incomplete'],
])('"%s" typed for the %s office is %s', (typed, office, expected) => {
  const state = isPublicationNumber(typed, office) ? 'complete' : isPartialNumber(typed, office) ? 'incomplete' : 'wrong';
  expect(state).toBe(expected);
});

test.each([
  ['EP1234567', 'EP1234567'],
  ['EP 1234567 B1', 'EP1234567B1'],
  ['EP 18 123 456.7', 'EP18123456'],
  ['18123456', 'EP18123456'],
  ['EP20180123456', 'EP18123456'],
  ['20123456', 'EP20123456'],
])('%s is looked for as %s', (typed, expected) => {
  expect(parseEpSearchNumber(typed)).toBe(expected);
});

test('what is no European number is named', () => {
  for (const typed of ['PCT/EP2019/012345', '123456789'])
    expect(() => parseEpSearchNumber(typed)).toThrow(`“${typed}” is not a European publication or application number.`);
});
