import { expect, test, vi } from 'vitest';
import { createTagSpan } from '../../editor/tag-data.ts';
import { makeFiles, openDocument, readFiles, type Entries } from '../session/testing/open-document.ts';

const term = (html: string, rest: object = {}) => ({ html, definition: '', plural: '', isCustomPlural: false, flagKeys: [], ...rest });
const metadata = { 'term/metadata.json': { definitionTemplate: true } };
const claim = (html: string): Entries => ({
  'claims/index.json': { claims: [{ filename: 'a.html' }] },
  'claims/a.html': `<p>${html}</p>`,
});
const tag = (value: string, text: string, rendering = 'default') => createTagSpan('term', value, text, { rendering }).outerHTML;

test('a term that is renamed is so in every text, copy and window, with the right article', async () => {
  const entries = {
    ...metadata,
    'term/a.json': term('lever', { definition: `<p>"${tag('a', 'Lever')}" refers to a ${tag('a', 'lever')} of steel.</p>` }),
    'term/b.json': term(`${tag('a', 'lever')} box`),
    ...claim(
      `A ${tag('a', 'lever')}, ${tag('a', 'levers', 'plural')}, a ${tag('b', 'lever box')}: ${tag('a', 'old', 'definition')}${tag('x', 'gone', 'definition')}`,
    ),
  };
  const { services, files } = await openDocument(entries);
  const other = (await openDocument(entries)).services;
  const textOf = ({ claims, terms }: typeof services) => [claims.claims[0]!.text, ...terms.terms.map(({ plural }) => plural)];
  expect(textOf(services)).toEqual(['A lever, levers, a lever box: "Lever" refers to a lever of steel.', 'levers', 'lever boxes']);

  services.terms.getTerm('<b> LEVER</b> ')!.html = '<p>arm</p>';
  const renamed = ['An arm, arms, an arm box: "Arm" refers to an arm of steel.', 'arms', 'arm boxes'];
  await expect.poll(() => textOf(services)).toEqual(renamed);
  services.write(files, { incremental: true });
  await other.reload(files);
  expect(textOf(other)).toEqual(renamed);
});

test('names are one line without tags of other things or of the term itself', async () => {
  const { services } = await openDocument({ ...metadata, 'term/a.json': term('lever'), 'term/b.json': term(`${tag('a', 'lever')} box`) });
  const [lever, box] = services.terms.terms;
  const clean = (html: string, rendering = 'default') => services.terms.validateHtml('a', rendering, html).replaceAll(/ id="[^"]*"/g, '');
  const kept = '<span data-role="tag" data-type="term" data-value="a" data-rendering="default">lever</span>';
  expect([
    clean('<p> a\n\tb&nbsp;c </p>'),
    clean(`<p>${createTagSpan('claim', 'c', 'claim 1').outerHTML} x</p>`),
    clean(tag('b', 'lever box')),
    clean(tag('a', 'lever'), 'plural'),
  ]).toEqual(['a  b c', 'claim 1 x', 'lever box', kept]);
  expect(() => (lever!.html = '<p> </p>')).toThrow('Cannot set html to empty');
  expect(() => services.terms.addTerm('LEVER')).toThrow('Term already exists');

  await services.tagging.tagThings();
  expect([lever!.domContainer.tags.length, box!.domContainer.tags.length]).toEqual([0, 1]);
});

test('the plural follows the name until it is given, and one change makes the document dirty once', async () => {
  const { services } = await openDocument();
  const added = services.terms.addTerm('lever');
  const dirty = vi.fn();
  services.terms.on('dirty', dirty);
  added.html = 'series box';
  expect([added.plural, dirty.mock.calls.length]).toEqual(['series boxes', 1]);
  added.withoutDirty(() => {
    added.definition = '<p>x</p>';
    added.flags.toggle('flag1');
  });
  expect([services.terms.addTerm('sheep', { plural: '' }).isCustomPlural, added.isCustomPlural, dirty.mock.calls.length]).toEqual([
    true,
    false,
    2,
  ]);
});

test('definitions of older documents become sentences once, and the glossary gives way to what users write later', async () => {
  const entries = {
    'term/a.json': { text: 'lever', isCritical: true },
    'term/b.json': term('gear', { definition: 'a wheel' }),
    'glossary/1.json': { term: 'lever', definition: 'a rod' },
  };
  const { services, files, flags } = await openDocument(entries);
  expect(flags).toEqual({ didMigrateDefinitionTemplates: true });
  const definitions = ({ terms }: typeof services) => terms.terms.map(({ definitionDomContainer }) => definitionDomContainer.richText);
  expect(definitions(services)).toEqual(['"Lever" refers to a rod', '"Gear" refers to a wheel']);
  services.terms.terms[0]!.definition = 'a bar';
  services.write(files, { incremental: true });

  const again = await openDocument(await readFiles(files));
  expect([definitions(again.services), again.flags]).toEqual([['a bar', '"Gear" refers to a wheel'], {}]);
  expect(await again.services.terms.countInFilesystem(files)).toBe(2);
});

test('terms merge by name, and their mentions with them; those of a deleted term become plain text', async () => {
  const { services } = await openDocument({
    ...metadata,
    'term/a.json': term('lever', { definition: '<p>mine</p>' }),
    'term/b.json': term('gear'),
    ...claim(`A ${tag('a', 'lever')} and a ${tag('b', 'gear')}.`),
  });
  const { terms, claims } = services;
  const other = { 'term/x.json': term('LEVER', { definition: '<p>theirs</p>', flagKeys: ['flag2'] }), 'term/y.json': term('arm') };
  await services.merge(makeFiles({ ...metadata, ...other, ...claim(`An ${tag('y', 'arm')}, a ${tag('x', 'LEVER')}.`) }));
  const show = () => terms.terms.map(({ richText, definition, flags }) => [richText, definition, ...flags.keys].join(' '));
  expect(show()).toEqual(['lever <p>mine</p> flag2', 'gear ', 'arm ']);
  const tagged = () =>
    claims.claims.map(({ domContainer }) =>
      domContainer.tags.map(({ tagData }) => terms.terms.findIndex(({ id }) => id === tagData.value)),
    );
  expect(tagged()).toEqual([
    [0, 1],
    [2, 0],
  ]);

  const [lever, gear, arm] = terms.terms;
  terms.mergeObjects(lever!, arm!, { overrideDef: lever!.definition });
  await expect.poll(() => [show(), claims.claims[0]!.text]).toEqual([['gear ', 'arm <p>mine</p>'], 'An arm and a gear.']);
  gear!.delete();
  expect([tagged(), claims.claims[0]!.text]).toEqual([[[0], [0, 0]], 'An arm and a gear.']);
});

test('a thousand terms are read, made and deleted in one change of each editor: one by one they take seconds', async () => {
  const many = Array.from({ length: 1000 }, (_, index) => [`term/${index}.json`, term(`lever ${index}`, { definition: '<p>a rod</p>' })]);
  const { services } = await openDocument();
  const { terms } = services;
  const onChange = vi.fn();
  for (const { model } of [terms.singularsEditor, terms.pluralsEditor, terms.definitionsEditor]) model.document.on('change:data', onChange);
  const changes = () => [terms.terms.length, onChange.mock.calls.splice(0).length];
  await services.load(makeFiles({ ...metadata, ...Object.fromEntries(many) }));
  expect(changes()).toEqual([1000, 3]);
  terms.changeTogether(() => ['gear', 'arm'].map((name) => terms.addTerm(name)));
  expect(changes()).toEqual([1002, 3]);
  terms.deleteObjects(terms.terms);
  expect(changes()).toEqual([0, 3]);
});
