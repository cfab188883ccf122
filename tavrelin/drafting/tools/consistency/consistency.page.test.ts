import { expect, test } from 'vitest';
import { setupPage } from '../../../../tests/page.ts';
import { openDocument } from '../../../document-services/session/testing/open-document.ts';
import { NameCheck } from './check-names.ts';
import { tagMentions } from './tag-mentions.ts';

setupPage();

const tag = (type: string, value: string, text: string) =>
  `<span data-role="tag" data-type="${type}" data-value="${value}" data-rendering="default">${text}</span>`;

const documentFiles = {
  'spec/index.json': {
    sections: [
      { featureConfigName: 'default', path: 'spec/a.html', title: 'Summary', options: {} },
      { proxyType: 'claims', title: 'Claims', options: {}, id: 'claims' },
    ],
  },
  'spec/a.html': `<p>Flow paths and a flowpath, ${tag('term', 'flow', 'flow path')}. The lever 12 is not the long arm 12 and moves by 12 mm.</p>`,
  'claims/index.json': { claims: [{ filename: 'c.html' }] },
  'claims/c.html': '<p>A flow path with a lever 12.</p>',
  'term/metadata.json': { definitionTemplate: true },
  'term/flow.json': { html: 'flow path', definition: '<p>"Flow path" refers to a way.</p>', plural: 'flow paths', isCustomPlural: false },
  'term/seal.json': { html: 'seal', definition: '', plural: 'seals', isCustomPlural: false },
  'parts/parts.json': { series: [{ id: 's', numberingScheme: 'manual', hasFigurePart: false, parts: ['lever'] }] },
  'parts/lever.json': { name: 'lever', numberTemplate: '12', numberingMode: 'numbered' },
};

test('names that are not tagged are found, tagged in the right form, and given back', async () => {
  const { services } = await openDocument(documentFiles);
  const check = new NameCheck(services);
  const summary = () =>
    ['term', 'drawingObject'].flatMap((type) =>
      check.objectsOf(type).map(({ name, note, tagged, untagged }) => [name, note, tagged, untagged.map(({ found }) => found).join('|')]),
    );
  const before = [
    ['flow path', '', 1, 'Flow paths|flowpath|flow path'],
    ['seal', 'Never used', 0, ''],
    ['lever 12', '', 0, 'lever 12|long arm 12|lever 12'],
  ];
  expect(summary()).toEqual(before);

  const texts = () => services.spec.fields.map(({ domContainer }) => domContainer.html.replaceAll(/<[^>]*>/g, ''));
  const asWritten = texts();
  const undo = ['term', 'drawingObject'].flatMap((type) => check.objectsOf(type).map((object) => tagMentions(object, object.untagged)));
  expect(summary()).toEqual([
    ['flow path', '', 4, ''],
    ['seal', 'Never used', 0, ''],
    ['lever 12', '', 3, ''],
  ]);
  expect(texts()).toEqual([
    'Flow paths and a flow path, flow path. The lever 12 is not the lever 12 and moves by 12 mm.',
    'A flow path with a lever (12).',
  ]);
  for (const takeBack of undo.toReversed()) expect(takeBack()).toBe(0);
  expect([texts(), summary()]).toEqual([asWritten, before]);
});

test('a part whose name is tagged as a term is found with its number', async () => {
  const { services } = await openDocument({
    ...documentFiles,
    'spec/a.html': `<p>The ${tag('term', 'rod', 'lever')} 12 turns.</p>`,
    'claims/c.html': '<p>A valve.</p>',
    'term/rod.json': { html: 'lever', definition: '', plural: 'levers', isCustomPlural: false },
  });
  const check = new NameCheck(services);
  const [lever] = check.objectsOf('drawingObject');
  expect(lever!.untagged.map(({ found }) => found)).toEqual(['lever 12']);
  tagMentions(lever!, lever!.untagged);
  expect(check.objectsOf('drawingObject')[0]).toMatchObject({ tagged: 1, untagged: [] });
});

test('what only the claims or only the description has is told', async () => {
  const { services } = await openDocument({ ...documentFiles, 'claims/c.html': '<p>A seal of a widget.</p>' });
  const { compounds, terms } = services;
  const compound = compounds.addCompound();
  const term = terms.terms.find(({ tagValue }) => tagValue === 'seal')!;
  term.definition = '<p>"Seal" refers to a ring.</p>';
  const [claim] = services.claims.claims;
  const notes = () => ['term', 'compound'].map((type) => new NameCheck(services).objectsOf(type).at(-1)!.note);
  expect(notes()).toEqual(['Only in the claims', 'Never used']);
  claim!.html = `<p>A seal of ${tag('compound', compound.tagValue, 'compound 1')}.</p>`;
  expect(notes()).toEqual(['Only in the claims', 'Only in the claims']);
  services.spec.fields.find((field) => !field.claim)!.domContainer.html = claim!.html;
  expect(notes()).toEqual(['', '']);
  claim!.html = '<p>A widget.</p>';
  expect(notes()).toEqual(['Only in the description', 'Only in the description']);
});
