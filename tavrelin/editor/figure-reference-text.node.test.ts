/*
 * Checks how references to figures are worded. Each row names figures by number, looks them up in
 * one shared set of six and compares the text; a row's settings override the defaults.
 */
import { expect, test } from 'vitest';
import type { FigureTagSettings } from './figure-reference-text.ts';
import { figureReferenceText } from './figure-reference-text.ts';

function refer(numbers: string, settings: Partial<FigureTagSettings> = {}): string {
  const figures: { fullNumber: string; service: any }[] = [];
  const service = {
    figures,
    figureTagSettings: {
      prefix: 'FIG.',
      plural: 'FIGS.',
      connectorPhrase: 'and',
      useOxfordComma: true,
      rangeType: 'Connector',
      ...settings,
    },
  };
  // The order counts: a figure's place in this array is its index, so 1, 2A and 2B stand at 0, 1
  // and 2 and read as the range 1–2B.
  for (const fullNumber of ['1', '2A', '2B', '3', '4', '5']) figures.push({ fullNumber, service });
  return figureReferenceText(numbers.split(' ').flatMap((number) => figures.find(({ fullNumber }) => fullNumber === number) ?? []));
}

test.each<[string, string, Partial<FigureTagSettings>?]>([
  ['', 'BROKEN FIGURE REFERENCE'],
  ['2A', 'FIG. 2A'],
  ['3 3', 'FIGS. 3'],
  ['3 1', 'FIGS. 1 and 3'],
  ['1 2A 2B', 'FIGS. 1–2B'],
  ['1 2A 2B', 'FIGS. 1, 2A, and 2B', { rangeType: 'Enumerated' }],
  ['1 3 5', 'FIGS. 1, 3 and 5', { useOxfordComma: false }],
  ['1 2A 2B 4', 'FIGS. 1 to 2B or 4', { rangeConnector: 'to', connectorPhrase: 'or' }],
])('figures %j read %j', (numbers, text, settings) => expect(refer(numbers, settings)).toBe(text));
