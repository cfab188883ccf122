import { expect, test } from 'vitest';
import { parseFigureLabel } from './word/figure-labels.ts';
import { findDescribedFigure, findFigureReferences, findIntroductions, listFigureLabels } from './figure-references.ts';
import type { QvZipFigure } from './zip-drawings.ts';

test.each([
  ['1', '1'],
  ['2a', '2A'],
  ['3(b)', '3B'],
  ['2A-2C', '2A 2C'],
  ['2A-C', '2A 2C'],
  ['2 to 5', '2 5'],
  ['x', ''],
])('the figure label "%s" names "%s"', (text, keys) => {
  expect(
    parseFigureLabel(text)
      .map(({ key }) => key)
      .join(' '),
  ).toBe(keys);
});

test.each([
  ['FIG. 1 is a view, Figure 2A a section', '1, 2A'],
  ['FIGS. 1, 2 and 4 to 6 show levers 100', '1 2 4to6'],
  ['FIGS. 2A-2C', '2A-2C'],
  ['In FIG. 2 - a side view', '2'],
  ['FIGS. 1, 2 and 60', '1 2'],
  ['FIGS. 3C-3A', ''],
  ['See US 9,123,456, FIG. 3. A lid is shown in FIG. 4.', '4'],
  ['the configuration 5', ''],
])('"%s" refers to the figures "%s"', (text, expected) => {
  const groups = findFigureReferences(text).map(({ figs }) => figs.map(({ figLabel }) => figLabel).join(' '));
  expect(groups.join(', ')).toBe(expected);
});

const paragraph = (text: string, section: 'brief-description' | 'detailed-description' | 'background' = 'detailed-description') => ({
  text,
  section,
  figRefs: findFigureReferences(text),
});

test('the figures that a document gets', () => {
  expect(listFigureLabels([paragraph('FIG. 9 of the prior art', 'background'), paragraph('FIGS. 1 and 2')])).toEqual(['1', '2']);
  expect(listFigureLabels([paragraph('FIG. 1 shows a lid.'), paragraph('FIG. 900 was misread.')])).toEqual(['1']);
  expect(listFigureLabels([])).toEqual(['1']);
});

test('each figure is introduced by the paragraph that begins with it, and in order', () => {
  const texts = [
    'As will be seen in FIG. 2, lids turn.',
    'FIG. 1 shows a lid.',
    'FIG. 2 shows a pot.',
    'The pan of FIG. 3.',
    'FIG. 1 again',
  ];
  const found = findIntroductions(texts.map((text) => paragraph(text)));
  expect([...found].map(([{ text }, key]) => `${key}: ${text}`)).toEqual([
    '1: FIG. 1 shows a lid.',
    '2: FIG. 2 shows a pot.',
    '3: The pan of FIG. 3.',
  ]);
});

test.each([
  ['FIG. 2 is a view.', [], undefined, '2'],
  ['FIG. 1 goes on.', [], 1, undefined],
  ['A lid of FIG. 2 is seen.', ['210', '212', '110'], 1, '2'],
  ['A lid of FIG. 2 is seen.', ['110'], 1, undefined],
  ['It is a lid.', [], 1, undefined],
])('the brief description "%s" with the signs %j', (text, signs, current, expected) => {
  const figures = new Map([1, 2, 3].map((number) => [String(number), { index: number - 1 } as QvZipFigure]));
  expect(findDescribedFigure(paragraph(text), signs, current ? figures.get(String(current)) : undefined, figures)).toBe(expected);
});
