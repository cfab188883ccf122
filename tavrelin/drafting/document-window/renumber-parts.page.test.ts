import { expect, test } from 'vitest';
import { tagHtml } from '../../document-services/base/tag-rendering.ts';
import { openDocument } from '../../document-services/session/testing/open-document.ts';
import { renumberParts } from './renumber-parts.ts';

test('parts are renumbered as the text names them, groups as a whole, and get their old numbers back', async () => {
  const { services } = await openDocument();
  const { parts, spec } = services;
  const series = parts.createSeries();
  const [lever, , pin, gear] = ['lever', 'cap', 'pin', 'gear'].map((name) => Object.assign(series.createPart(), { name }));
  gear!.isGroupedWithPrevious = true;
  const text = [gear!, lever!, pin!].map((part) => tagHtml(part).outerHTML).join(' and ');
  await spec.addSectionFromTemplate({ title: 'a', options: {}, featureConfigName: 'description', content: `<p>A ${text}.</p>` });
  const show = () => parts.parts.map(({ reference }) => reference);

  const before = show();
  const undo = renumberParts(services);
  expect(show()).toEqual(['pin 102', 'gear 104', 'lever 106', 'cap 108']);
  expect(renumberParts(services)).toBeUndefined();
  undo!();
  expect(show()).toEqual(before);
});
