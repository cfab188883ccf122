import { expect, onTestFinished, test, vi } from 'vitest';
import { setErrorReporter } from '../../common/report.ts';
import { makeFiles } from '../session/testing/open-document.ts';
import type { MemoryFilesystem } from '../storage/memory-filesystem.ts';
import { readCompounds, readRGroups, readSequences } from './read-reference-texts.ts';
import { readTermFiles, readTerms } from './read-terms.ts';

const dateCreated = '2020-02-03T04:05:06.000Z';

/** Messages and extras of what is reported during the test. */
function reports(): unknown[] {
  const seen: unknown[] = [];
  let extras: unknown;
  const scope = { setExtras: (given: unknown) => (extras = given) };
  // A parser's message depends on the engine, so for a SyntaxError only the name is kept.
  const captureException = (error: Error) => seen.push([error.name === 'SyntaxError' ? error.name : error.message, extras]);
  // The callback runs at once with the one scope, so the extras it sets are there when the error
  // arrives.
  setErrorReporter({ withScope: (report: (given: typeof scope) => void) => report(scope), captureException } as never);
  // The reporter is shared by the whole module, so it is taken out again, or later tests would
  // still report into this list.
  onTestFinished(() => setErrorReporter(undefined));
  return seen;
}

test('definitions of older terms become sentences, and the glossary joins the terms', async () => {
  // Tags and new terms get random ids. A fixed one lets the expected HTML be written out, and it
  // turns up as the id of gear, too.
  vi.spyOn(crypto, 'randomUUID').mockReturnValue('0-0-0-0-0');
  onTestFinished(() => void vi.restoreAllMocks());
  // Term a has the old mark, b gets its definition from the glossary, c has a blank name and d is
  // cut off. Gear is in the glossary only and becomes a term.
  const filesystem = makeFiles({
    'term/a.json': { html: '<p>widget</p>', definition: '<p>a <b>round</b> part</p>', plural: 'widgets', isCritical: true, dateCreated },
    'term/b.json': { text: 'nut & bolt', definition: '' },
    'term/c.json': { html: '<p>&nbsp;</p>', definition: 'of nothing' },
    'term/d.json': '{"html": "torn',
    'glossary/1.json': { term: 'nut & bolt', definition: 'a pair' },
    'glossary/2.json': { term: 'gear', definition: '' },
  });
  const { termData, didMigrateDefinitionTemplates } = await readTerms(filesystem);
  // The name opens the sentence, so callers pass it with a capital letter.
  const sentence = (id: string, name: string, definition: string) =>
    `<p>"<span data-role="tag" id="id0-0-0-0-0" data-type="term" data-value="${id}" data-rendering="default">${name}</span>" refers to ${definition}</p>`;
  expect(didMigrateDefinitionTemplates).toBe(true);
  // For arrays toMatchObject compares the length as well, so this also proves that c and d are
  // left out.
  expect(termData).toMatchObject([
    {
      id: 'a',
      definition: sentence('a', 'Widget', 'a <b>round</b> part'),
      isCustomPlural: false,
      flagKeys: ['flag1'],
      dateCreated: new Date(dateCreated),
    },
    {
      id: 'b',
      html: '<p>nut &amp; bolt</p>',
      definition: sentence('b', 'Nut &amp; bolt', 'a pair'),
      plural: 'nut &amp; bolts',
      flagKeys: [],
    },
    { id: '0-0-0-0-0', html: '<p>gear</p>', definition: '<p></p>', plural: 'gears' },
  ]);

  // With this mark the definitions count as converted, and the text of a comes back as it was
  // written.
  filesystem.createFile('term/metadata.json').setJson({ definitionTemplate: true });
  expect((await readTerms(filesystem)).termData[0]!.definition).toBe('<p>a <b>round</b> part</p>');
  // This reads the term files alone, so gear from the glossary is missing, and the metadata file
  // is not taken for a term.
  expect((await readTermFiles(filesystem)).map(({ id }) => id)).toEqual(['a', 'b']);
});

test('records of every kind read as they were written', async () => {
  // The value looks like a tag but is plain text, and has to come back unescaped.
  const features = [{ featureType: 'CDS', location: '1..9', qualifiers: [{ name: 'note', value: '<x>' }] }];
  const sequence = {
    nickname: 'IL-2',
    listing: '<p>Met</p>',
    moleculeType: 'RNA',
    qualifierMoleculeType: 'mRNA',
    organism: 'Homo',
    isSkipped: true,
    features,
    flagKeys: ['flag2'],
  };
  const compound = {
    name: 'A',
    internalReference: 'K<1',
    weight: '12.5',
    structure: '<p><img data-src-hash="h"></p>',
    flagKeys: ['flag5'],
  };
  const group = { html: 'R<sup>1</sup>', descriptions: [{ id: 'm', html: 'methyl', flagKeys: ['flag1'] }], flagKeys: [] };
  const inventor = { guid: 'g', name: 'Ä', languageCode: 'de', nameLatin: 'A' };
  const filesystem = makeFiles({
    'sequence/index.json': { sequences: ['sequence/s.json'], inventor, applicant: null },
    'sequence/s.json': { ...sequence, dateCreated },
    'compounds/index.json': { prefix: '', compounds: ['compounds/c.json'] },
    'compounds/c.json': { ...compound, dateCreated },
    'r-group/r.json': { ...group, dateCreated },
  });
  // What the reader adds to each record: the id from the file name, the date as a Date, and the
  // time of the last change, which the test cannot know beforehand.
  const read = (id: string) => ({ id, dateCreated: new Date(dateCreated), lastModified: expect.any(Number) });
  expect(await readSequences(filesystem)).toEqual({ sequences: [{ ...sequence, ...read('s') }], inventor, applicant: null });
  expect(await readCompounds(filesystem)).toEqual({ prefix: '', compounds: [{ ...compound, ...read('c') }] });
  expect(await readRGroups(filesystem)).toEqual([{ ...group, ...read('r') }]);
});

test('older records, missing files and damaged ones leave the rest readable', async () => {
  const seen = reports();
  const filesystem = makeFiles({
    'sequence/index.json': { sequences: ['sequence/gone.json', 'sequence/old.json', 'sequence/old.json', 'sequence/torn.json'] },
    'sequence/old.json': { type: 'DNA', isCritical: false, flagKeys: ['flag3'], dateCreated: 'yesterday' },
    'sequence/torn.json': '{"listing"',
    'compounds/index.json': '',
    'compounds/c.json': { name: '<img src=x onerror=alert(1)>B' },
  });
  const { sequences } = await readSequences(filesystem);
  // The old mark is present and false, so it wins over the stored flag3 and no flags remain. The
  // type DNA has no qualifier and gets the first one, genomicDNA.
  expect(sequences).toMatchObject([{ id: 'old', moleculeType: 'DNA', qualifierMoleculeType: 'genomicDNA', flagKeys: [], features: [] }]);
  // "yesterday" is no date that can be read, so the present time stands in, give or take ten
  // seconds.
  expect(Math.abs(Date.now() - sequences[0]!.dateCreated.getTime())).toBeLessThan(9999);
  // Without a list in the index, the compound is still found. Its name is cleaned as HTML and
  // loses the onerror attribute.
  expect((await readCompounds(filesystem)).compounds).toMatchObject([{ id: 'c', name: '<img src="x">B' }]);
  expect(seen).toEqual([
    ['Unable to find content file', { index: 0, path: 'sequence/gone.json' }],
    ['SyntaxError', { path: 'sequence/torn.json' }],
    ['Index without a list', { path: 'compounds/index.json' }],
  ]);
  expect(await readCompounds(makeFiles({}))).toEqual({ prefix: 'compound', compounds: [] });
});

test('a term that the disk does not give is not taken for a damaged one, whose file goes with the next write', async () => {
  const files = makeFiles({ 'term/a.json': { html: 'lever' } }) as MemoryFilesystem;
  // The file is whole but cannot be read. The error has to reach the caller, while the torn file
  // in the first test was just left out.
  files.read = () => Promise.reject(new Error('EBUSY'));
  await expect(readTerms(files)).rejects.toThrow('EBUSY');
});
