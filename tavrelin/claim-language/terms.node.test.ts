import { expect, test } from 'vitest';
import { extractTermCandidates } from './term-candidates.ts';
import { findTermDefinitions } from './term-definitions.ts';

test.each([
  ['The device of claim 1, wherein the housing 12 comprises a Lid', ['device', 'housing']],
  ['The lids of the preceding claims 1', ['lids']],
  ['a bead core (23) or a wrap part (24a), wound over a ring', ['bead core', 'wrap part', 'ring']],
  ['The device of claim 1, wherein the spring is of steel', ['device', 'spring', 'steel']],
  ['DRAM', ['dram']],
  ['Widget', ['widget']],
  ['RAM Controller', ['RAM Controller']],
  ['it drives them', []],
  ['The lid, a further housing and the further step', ['further housing', 'further step']],
])('"%s" offers the terms %j', (text, terms) => {
  expect(extractTermCandidates(text)).toEqual(terms);
});

test.each([
  ['A widget refers to a device for holding paper.', 'widget@0: A widget refers to a device for holding paper'],
  ['[0012] A widget refers to a device for holding paper.', 'widget@7: A widget refers to a device for holding paper'],
  ['The bracket (hereinafter the term “clip” refers to the bracket) holds the sheet.', 'clip@25: the term “clip” refers to the bracket'],
  ['In short, by "clip" we mean a bent wire.', 'clip@10: by "clip" we mean a bent wire'],
  ['Text.\n\nA light emitting diode (LED) denotes a lamp.', 'light emitting diode@7: A light emitting diode (LED) denotes a lamp'],
  [
    'As used here, the term "lid" means a cover, and the term "pot" means a vessel with a lid.',
    'lid@14: the term "lid" means a cover, pot@48: the term "pot" means a vessel with a lid',
  ],
  ['The computing means, and processing means for storing.', ''],
  ['The lid refers to figure 3 and FIG. 4 refers to FIG. 5.', ''],
  ['An embodiment refers to a lid.', ''],
  ['In the following code, “==” refers to “is equal to”, X refers to the width of a lid.', ''],
  ['The term "lid" means it.', ''],
])('"%s" defines "%s"', (text, expected) => {
  const definitions = findTermDefinitions(text).map(({ term, index, definitionText }) => `${term}@${index}: ${definitionText}`);
  expect(definitions.join(', ')).toBe(expected);
});
