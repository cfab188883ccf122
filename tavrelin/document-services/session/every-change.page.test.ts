/** Whatever changes what is stored is told, written with the next incremental write, and read by another window. */
import { expect, onTestFinished, test } from 'vitest';
import { deleteRevocably } from '../claims/deleted-claims.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import { MemoryFilesystem } from '../storage/memory-filesystem.ts';
import { ServicesManager } from './services-manager.ts';
import { openDocument, readFiles } from './testing/open-document.ts';

/**
 * The result is awaited, so a change may be synchronous or return a promise, as the deleted claim
 * that comes back does.
 */
type Change = (services: ServicesManager) => unknown;

/** Each goes on from what those before it have left. */
const changes: Readonly<Record<string, Change>> = {
  'a new term': ({ terms }) => terms.addTerm('lever'),
  'its name': ({ terms }) => (terms.terms[0]!.html = 'arm'),
  'its plural, typed as it was': ({ terms }) => terms.terms[0]!.setCustomPlural('arms'),
  'its plural, automatic again': ({ terms }) => terms.terms[0]!.setAutoPlural(),
  'its definition': ({ terms }) => (terms.terms[0]!.definition = '<p>a bar</p>'),
  'its flag': ({ terms }) => terms.terms[0]!.flags.toggle('flag2'),
  'an R-group': ({ rGroups }) =>
    ['methyl', 'ethyl'].map((text, index) => (rGroups.rGroups[0] ?? rGroups.addRGroup('R1')).addDescription(text, index ? ['flag1'] : [])),
  'the order of its descriptions': ({
    rGroups: {
      rGroups: [group],
    },
  }) => group!.reorderDescription(group!.descriptions[1]!, null),
  'the text of a description': ({ rGroups }) => (rGroups.rGroups[0]!.descriptions[0]!.html = 'propyl'),
  // Two are added because the entries below need them: one moves the second, and the next deletes
  // whichever is first by then.
  sequences: ({ sequences }) => sequences.addSequences([{ listing: 'acgt', moleculeType: 'DNA' }, { nickname: 'IL-2' }]),
  'the type of a sequence': ({ sequences }) => (sequences.sequences[0]!.moleculeType = 'RNA'),
  'their order': ({ sequences }) => sequences.reorderSequences(sequences.sequences[1]!),
  'one sequence less': ({ sequences }) => sequences.sequences[0]!.delete(),
  'a compound': ({ compounds }) => compounds.addCompound({ name: 'water' }),
  'its weight': ({ compounds }) => (compounds.compounds[0]!.weight = '18'),
  'the word for compounds': ({ compounds }) => (compounds.prefix = 'example'),
  'two sheets': ({ drawings }) => [drawings.addSheet(), drawings.addSheet()],
  'a description': ({ drawings }) => (drawings.figures[0]!.detailedDescription = '<p>A lever.</p>'),
  // These need the sheets added above, as each sheet brings a series. The second part is grouped
  // with the first and later moves to the second series, so neither the sheets nor this entry can
  // come later.
  parts: ({ parts }) => [parts.seriesList[0]!.createPart(), parts.seriesList[0]!.createPart()],
  'the name of a part': ({ parts }) => (parts.parts[0]!.name = 'lid'),
  'its group': ({ parts }) => (parts.parts[1]!.isGroupedWithPrevious = true),
  'typed numbers': ({ parts }) => (parts.seriesList[0]!.numberingScheme = 'manual'),
  'a part in another series': ({ parts }) => parts.parts[1]!.moveTo(parts.seriesList[1]!),
  'one sheet less': ({ drawings }) => drawings.sheets[0]!.delete(),
  // Two claims, so that the second can be moved and one can be deleted while another remains.
  claims: ({ claims }) => claims.addClaims([{ html: '<p>A seal.</p>' }, { html: '<p>A valve.</p>' }]),
  'the text of a claim': ({ claims }) => (claims.claims[0]!.html = '<p>A ring.</p>'),
  'the order of claims': ({ claims }) => claims.moveClaim(claims.claims[1]!),
  'a claim that comes back': ({ claims }) =>
    deleteRevocably(claims, [claims.claims[0]!])().then(() => claims.duplicateClaims(claims.claims)),
  'the wording of references': ({ claims }) => claims.claimTagTemplateData.setExample('2-contiguous-parents', 'claims 1 or 2'),
  'a section': ({ spec }) => spec.addSectionFromTemplate({ title: 'A', options: {}, featureConfigName: 'default', content: '<h2>A</h2>' }),
  'its title and options': ({ spec }) => Object.assign(spec.inlineSections.at(-1)!, { title: 'B', options: { isLandscape: true } }),
  'the first header': ({ spec }) => spec.setDifferentFirstPageBanners(true),
  'the order of sections': ({ spec }) => spec.reorderSections(spec.dynamicSections.toReversed()),
  'a section less': ({ spec }) => spec.deleteSection(spec.inlineSections[0]!),
  'the title': ({ caseData }) => (caseData.title = '<p>Valve</p>'),
  'the docket number': ({ caseData }) => (caseData.docketNumber = 'A1'),
  'a margin': ({ styles }) => (styles.margins.left = 1000),
  'a comment': ({ comments }) => comments.createThread('t', { path: 'title.html' }).addComment('c', 'Why?'),
  'its text': ({ comments }) => (comments.threads[0]!.comments[0]!.content = 'Where?'),
  'its end': ({ comments }) => comments.threads[0]!.resolve(),
};

// Takes each change through one round: store everything before and after it, check that it was
// announced, write it incrementally, and let a second window reload. The complete write serves as
// the measure for both the incremental files and the other window's state.
test('every change is told, written and read by another window', async () => {
  const { services, files } = await openDocument();
  // One second window lives through all rounds, so anything it fails to take over or to drop shows
  // up in this round or a later one.
  const other = await ServicesManager.initialize();
  // Registered at once, so that the window is also destroyed when a check fails.
  onTestFinished(() => other.destroy());
  // The incremental writes below build on this complete one, and the other window starts from the
  // same files.
  services.write(files);
  await other.load(files);
  // A new, empty filesystem each time means that the result depends only on what the services hold
  // now, not on what was written earlier.
  const writeWhole = (from: ServicesManager): Filesystem => {
    const whole = new MemoryFilesystem();
    from.write(whole);
    return whole;
  };
  let isTold = false;
  services.on('dirty', () => (isTold = true));
  // String keys such as these come in the order in which they are written above, which the entries
  // rely on.
  for (const [name, change] of Object.entries(changes)) {
    // Reset in each round, or the news of an earlier change would pass for that of this one.
    isTold = false;
    const before = await readFiles(writeWhole(services));
    await change(services);
    await new Promise((later) => setTimeout(later, 5)); // copies and references follow
    const after = await readFiles(writeWhole(services));
    // The name is part of the compared value, so a failure tells which change it was. The last
    // item must be false: an entry that alters nothing in the files would prove nothing and fails
    // here.
    expect([name, isTold, JSON.stringify(before) === JSON.stringify(after)]).toEqual([name, true, false]);
    services.write(files, { incremental: true });
    // All files are compared, so an entry that should have been removed is noticed as well as one
    // that was not written.
    expect(await readFiles(files), name).toEqual(after);
    await other.reload(files);
    // The other window is written out completely again: what it read must be enough to produce the
    // same files.
    expect(await readFiles(writeWhole(other)), name).toEqual(after);
  }
});
