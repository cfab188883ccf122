/*
 * Opens whole documents from small maps of entries and checks that sequences and compounds stay in
 * step with the texts that mention them. The helpers build those entries: tags for mentions, one
 * claim to hold them, and a list of sequences. Mentions are updated some time after a change,
 * which is why their text is polled and not read once. The later tests also pass documents through
 * files, to cover a second window, a merge and a compound restored before writing.
 */
import { expect, test, vi } from 'vitest';
import { setErrorReporter } from '../../common/report.ts';
import { createTagSpan } from '../../editor/tag-data.ts';
import { makeFiles, openDocument, type Entries } from '../session/testing/open-document.ts';

/**
 * The default rendering is the number alone; "named" puts the name before it.
 */
const tag = (type: 'sequence' | 'compound', value: string, text: string, rendering = 'default') =>
  createTagSpan(type, value, text, { rendering }).outerHTML;
const claim = (html: string): Entries => ({
  'claims/index.json': { claims: [{ filename: 'c.html' }] },
  'claims/c.html': `<p>${html}</p>`,
});
/**
 * Ids and nicknames count from 0 but numbers from 1, so s2 is IL-2 and has SEQ ID NO: 3.
 */
const sequences = (...listings: string[]): Entries => ({
  'sequence/index.json': { sequences: listings.map((_, index) => `sequence/s${index}.json`) },
  ...Object.fromEntries(
    listings.map((listing, index) => [`sequence/s${index}.json`, { nickname: `IL-${index}`, listing, moleculeType: 'DNA' }]),
  ),
});

test('mentions of sequences follow their numbers, and those of a deleted one stay', async () => {
  const mentions = [0, 1, 2].map((index) => tag('sequence', `s${index}`, `SEQ ID NO: ${index + 1}`)).join(', ');
  const named = tag('sequence', 's2', 'IL-2 (SEQ ID NO: 3)', 'named');
  // A synchronized copy of the listing of s1, placed inside the listing of s2.
  const copy =
    '<auto-sync-start name="sequence:s1:listing:x"></auto-sync-start>gg<auto-sync-end name="sequence:s1:listing:x"></auto-sync-end>';
  const { services } = await openDocument({
    ...sequences('<p>aa</p>', '<p>gg</p>', `<p>c${copy}c</p>`),
    ...claim(`${mentions}, ${named}`),
  });
  const { sequences: service, claims } = services;
  const [first, second, third] = service.sequences;
  // A function, so that each poll reads the text anew.
  const text = () => claims.claims[0]!.text;

  service.deleteObjects([second!]);
  // With s1 gone, s2 moves from 3 to 2 in both of its renderings. The mention of s1 keeps its old
  // text, so two mentions now read the same.
  await expect.poll(text).toBe('SEQ ID NO: 1, SEQ ID NO: 2, SEQ ID NO: 2, IL-2 (SEQ ID NO: 2)');
  // Only this flag tells the mention of the deleted sequence from the one that is now number 2.
  expect(claims.claims[0]!.domContainer.tags.map(({ tagData }) => !!tagData.broken)).toEqual([false, true, false, false]);
  // The copied "gg" outlives its source as ordinary text, without the markers.
  expect(third!.listing).toBe('<p>cggc</p>');

  // With nothing to follow, s2 goes to the top and s0 becomes number 2. The deleted mention still
  // does not move.
  service.reorderSequences(third!);
  third!.nickname = 'X<sub>2</sub>';
  await expect
    .poll(() => [text(), first!.numberText])
    .toEqual(['SEQ ID NO: 2, SEQ ID NO: 2, SEQ ID NO: 1, X2 (SEQ ID NO: 1)', 'SEQ ID NO: 2']);
});

test('a sequence keeps a molecule type and a qualifier that fit together', async () => {
  const reports: string[] = [];
  // The stub scope offers setExtras and nothing else.
  const withScope = (report: (scope: object) => void) => report({ setExtras() {} });
  setErrorReporter({ captureException: (error: Error) => void reports.push(error.message), withScope } as never);
  const { services } = await openDocument();
  const sequence = services.sequences.addSequence({ moleculeType: 'DNA', qualifierMoleculeType: 'otherDNA', listing: '<p>acg t</p>' });
  const dirty = vi.fn();
  services.sequences.on('dirty', dirty);
  sequence.moleculeType = 'RNA';
  // otherDNA does not fit RNA and gives way to genomicRNA. The blank in the listing is no code,
  // and "t" is still valid.
  expect([sequence.qualifierMoleculeType, sequence.codes, sequence.hasInvalidCodes]).toEqual(['genomicRNA', ['a', 'c', 'g', 't'], false]);
  // Both values are refused: each is reported and the former one stays.
  sequence.moleculeType = 'XNA' as never;
  sequence.qualifierMoleculeType = 'protein';
  // The argument is evaluated first, so the new sequence is already in the list when this one
  // moves behind it, to number 2.
  services.sequences.reorderSequences(sequence, services.sequences.addSequence());
  // Taken off before the expectations, as a failing one would leave the stub in place for the next
  // test.
  setErrorReporter(undefined);
  expect([sequence.moleculeType, sequence.qualifierMoleculeType, sequence.number]).toEqual(['RNA', 'genomicRNA', 2]);
  expect(reports).toEqual(['Cannot set sequence to unknown molecule type', 'Invalid qualifier molecule type']);

  sequence.listing = '<p>MetAla1 Gly</p>';
  sequence.moleculeType = 'PRT';
  // Codes are split even where no blank stands between them. The digit stays as a code of its own
  // and makes the listing invalid.
  expect([sequence.codes, sequence.hasInvalidCodes]).toEqual([['Met', 'Ala', '1', 'Gly'], true]);
});

test('every sequence of an ST.25 listing is added, so that the numbers fit', async () => {
  const { services } = await openDocument();
  const entry = (number: number, type: string, residues: string) =>
    `<210>  ${number}\n<211>  3\n<212>  ${type}\n<213>  x\n\n<400>  ${number}\n${residues}\n`;
  // The second entry has an unknown type, and the other two carry position counts that must not
  // end up in the listing.
  services.sequences.importFromST25(entry(1, 'PRT', 'Met Ala Gly\n1') + entry(2, 'ZZZ', 'x') + entry(3, 'DNA', 'acg                3'));
  const show = services.sequences.sequences.map(({ moleculeType, listing }) => `${moleculeType} ${listing}`);
  // The unknown type becomes an empty PRT sequence. Were it skipped, the third entry would get
  // number 2.
  expect(show).toEqual(['PRT <p>Met Ala Gly</p>', 'PRT <p>&nbsp;</p>', 'DNA <p>acg</p>']);
});

test('compounds are called as the document says, in every window, and merge as new ones', async () => {
  const entries = {
    'compounds/index.json': { prefix: 'compound', compounds: ['compounds/a.json', 'compounds/b.json'] },
    'compounds/a.json': { name: 'A', structure: '<p>x</p>', weight: '12' },
    'compounds/b.json': { name: 'B' },
    ...claim(`The ${tag('compound', 'b', 'compound 2')}. ${tag('compound', 'a', 'Compound 1')}`),
  };
  const { services, files } = await openDocument(entries);
  // A second window: the same entries, opened on their own.
  const other = (await openDocument(entries)).services;
  const { compounds, claims } = services;
  const [a, b] = compounds.compounds;
  compounds.prefix = 'example';
  // Now b is number 1 and a is number 2.
  compounds.reorderCompounds(b!);
  a!.structure = '';
  a!.weight = '13';
  // The mention that began with a capital keeps it under the new prefix.
  await expect.poll(() => [claims.claims[0]!.text, a!.numberText]).toEqual(['The example 1. Example 2', 'Example 2']);

  services.write(files, { incremental: true });
  // Fetched before the reload, so the expectations also show that the object is kept and not
  // replaced.
  const mine = other.compounds.compounds[0]!;
  await other.reload(files);
  // Order, prefix and weight come over, but the emptied structure does not.
  expect([mine.numberText, mine.weight, mine.structure]).toEqual(['Example 2', '13', '<p>x</p>']);

  await services.merge(makeFiles(entries), { onlyServices: ['compounds', 'claims'] });
  // The copies of a and b become 3 and 4. The merged claim points to them and says "example",
  // although its own document said "compound".
  await expect.poll(() => [compounds.compounds.length, claims.claims[1]!.text]).toEqual([4, 'The example 4. Example 3']);
});

test('a compound that comes back before the next write is stored with its last values', async () => {
  const { services, files } = await openDocument({ 'compounds/index.json': { compounds: ['compounds/a.json'] }, 'compounds/a.json': {} });
  const { compounds } = services;
  const [compound] = compounds.compounds;
  compound!.weight = '13';
  // Taken before the deletion, so it holds the weight of 13 that was never written to the files.
  const record = compound!.getJson();
  compound!.delete();
  // The same id means the same path, so the pending deletion must not remove the file in the next
  // write.
  compounds.restore('a', record);
  services.write(files, { incremental: true });
  expect(await files.getFile('compounds/a.json')!.getJson()).toEqual(record);
});
