import { expect, test } from 'vitest';
import { nameOfThing } from './name-of-thing.ts';

test.each([
  ['rest position and', 'rest position'],
  ['have recesses', 'recesses'],
  ['various other devices', 'devices'],
  ['pins respectively', 'pins'],
  ['cutter shown', 'cutter'],
  ['third', ''],
  ['and B', ''],
  ['he only gets', ''],
  ['the spring represents', ''],
  ['reference numerals', ''],
  // what names begin and end with
  ['through hole', 'through hole'],
  ['electrically conductive layer', 'electrically conductive layer'],
  ['least significant bit', 'least significant bit'],
  ['further housing', 'further housing'],
  ['coil turns', 'coil turns'],
])('"%s" names "%s"', (phrase, name) => {
  expect(nameOfThing(phrase)).toBe(name);
});
