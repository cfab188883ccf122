/*
 * Runs PartsService against real editors and files in memory, to see that names, plurals and
 * numbers of parts reach the texts, the search and the stored files. makeParts builds a service
 * whose editors take their tags from that same service, store writes the files it reads, and load
 * runs the two halves of loading in order: prepare, which is awaited, then apply. Dirty events are
 * counted to tell changes made here from changes that were only read.
 */
import type { EditorConfig } from 'ckeditor5';
import { expect, test, vi } from 'vitest';
import { MemoryFilesystem } from '../../document-services/storage/memory-filesystem.ts';
import type { EditorFeatures } from '../../editor/editor-features.ts';
import { TaggableSet, type Taggable } from '../../editor/taggable.ts';
import { makeEditor } from '../../editor/testing/make-editor.ts';
import { show } from '../../editor/testing/notation.ts';
import { taggable } from '../../editor/testing/text-taggable.ts';
import { PartsService } from './parts-service.ts';
import type { StoredPart } from './stored-parts.ts';

async function makeParts(others: readonly Taggable[] = []) {
  const parts = new PartsService({ registerTagProvider() {} }, { partNumberRenderingStyle: {} });
  // Asked anew each time, so editors see parts that are loaded later. Without others the service's
  // own list is passed on as it is, since a spread would make a new list for each call.
  const tagging = { getTaggables: () => (others.length ? [...others, ...parts.getTaggables()] : parts.getTaggables()) };
  const createOffscreenEditor = (features: EditorFeatures, config?: EditorConfig) =>
    makeEditor('', { features, config: { ...config, tagging } });
  await parts.initialize({ createOffscreenEditor });
  // Listens only after initialize, so events from setting up don't count.
  const onDirty = vi.fn();
  parts.on('dirty', onDirty);
  return { parts, onDirty, config: { tagging } };
}

/**
 * "{*2}" stands for a step of 2, so plain records in the first series become 102, 104 and so on.
 */
const record = (name: string, rest: Partial<StoredPart> = {}): StoredPart => ({
  name,
  pluralName: '',
  isCustomPlural: false,
  numberTemplate: '{*2}',
  isGroupedWithPrevious: false,
  numberingMode: 'numbered',
  ...rest,
});

/** One series for each record of parts by their ids. */
function store(...seriesList: readonly Readonly<Record<string, StoredPart>>[]): MemoryFilesystem {
  const filesystem = new MemoryFilesystem();
  // The ids are s0, s1 and so on by place, so a second store with as many series names the same
  // ones. hasFigurePart is left out, and numbering starts at 102, not 100.
  const series = seriesList.map((parts, index) => ({ id: `s${index}`, numberingScheme: 'by-series', parts: Object.keys(parts) }));
  filesystem.createFile('parts/parts.json').setJson({ series });
  for (const [id, data] of seriesList.flatMap(Object.entries<StoredPart>)) filesystem.createFile(`parts/${id}.json`).setJson(data);
  return filesystem;
}

const load = async (parts: PartsService, filesystem: MemoryFilesystem) =>
  parts.loadFromFilesystem(await parts.prepareLoadFromFilesystem(filesystem));

const tag = (value: string, text: string, rendering = 'default') =>
  `<span data-role="tag" id="${value}-${rendering}" data-type="drawingObject" data-value="${value}" data-rendering="${rendering}">${text}</span>`;

test('a part that is renamed or renumbered is so in every text, with the right article', async () => {
  const { parts, config } = await makeParts();
  await load(parts, store({ a: record('lever'), b: record('gear') }));
  // Three wordings of one part and a second part behind it, to show that each tag keeps its own
  // wording and that the article before a tag follows the new name.
  const html = `<p>A ${tag('a', 'lever 102')} and ${tag('a', 'levers 102', 'plural')} at ${tag('a', '102', 'number')}, a ${tag('b', 'gear 104')}.</p>`;
  const texts = await Promise.all([html, html].map((text) => makeEditor(text, { config })));
  const update = () => texts.map((editor) => (editor.execute('updateTags'), show(editor)));
  const [lever] = parts.parts;

  lever!.name = 'arm';
  expect(update()).toEqual(Array(2).fill('An arm 102 and arms 102 at 102, a gear 104.'));
  // Only the lever is changed, but the gear moves too: the next multiple of 2 after 110 is 112.
  lever!.increment = 10;
  expect(update()).toEqual(Array(2).fill('An arm 110 and arms 110 at 110, a gear 112.'));
});

test('texts are searched for names with their number, never for a bare number', async () => {
  const { parts, config } = await makeParts();
  await load(parts, store({ a: record('lever'), b: record('H<sub>2</sub>O line') }));
  // Four names with a number and one bare 102 stand in this text. Three finds are expected: a
  // capital or a plural may differ from the name as stored, but the bare number before "mm" must
  // not count.
  const editor = await makeEditor('<p>The Lever 102 of 102 mm, levers 102, the H<sub>2</sub>O line 104 and H2O line 104</p>', { config });
  const everywhere = editor.model.createRangeIn(editor.model.document.getRoot()!);
  expect(editor.execute('findAndTag', everywhere, TaggableSet.fromTaggables(parts.getTaggables()))).toHaveLength(3);
});

test('the plural follows the name until it is typed', async () => {
  const { parts, onDirty } = await makeParts();
  const part = parts.createSeries().createPart();
  part.name = 'lever';
  expect([part.reference, part.pluralReference]).toEqual(['lever 102', 'levers 102']);
  part.setCustomPlural('<p>set of levers</p>');
  // The name comes back with the text of the tag but without the tag. The typed plural stays,
  // although the name is a different one now.
  part.name = `<p>arm of ${tag('x', 'gear 12')}</p>`;
  expect([part.name, part.pluralNameRichText]).toEqual(['<p>arm of gear 12</p>', 'set of levers']);
  // Cleared so that only setAutoPlural is counted: a new plural is one change. The ending goes to
  // "arm", not to the end of the name.
  onDirty.mockClear();
  part.setAutoPlural();
  expect([part.pluralNameRichText, onDirty.mock.calls.length]).toEqual(['arms of gear 12', 1]);
});

test('a term in the name of a part renames the part', async () => {
  const gear = taggable('gear');
  const { parts } = await makeParts([gear]);
  await load(parts, store({ a: record('<p><span data-role="tag" id="t" data-type="term" data-value="gear">gear</span> box</p>') }));
  // The name holds a tag and not plain text, so updating the editor of the parts is enough to
  // rename the part, and the plural is made again from the new name.
  gear.text = 'cog';
  parts.partsEditor.execute('updateTags');
  expect([parts.parts[0]!.reference, parts.parts[0]!.pluralReference]).toEqual(['cog box 102', 'cog boxes 102']);
});

test('what another window wrote changes the parts that are there', async () => {
  const { parts, onDirty } = await makeParts();
  await load(parts, store({ a: record('lever'), b: record('gear'), c: record('belt') }, { d: record('wheel') }));
  const [a, b, c, d] = parts.parts;
  const reload = async (filesystem: MemoryFilesystem, since: number) =>
    parts.reloadFromFilesystem(await parts.prepareReloadFromFilesystem(filesystem, { since }));

  const { parts: taggedParts } = parts;
  const taggables = parts.getTaggables();
  // The same content must leave the very same lists, not just equal ones:
  // taggablesForDescriptions, for one, keeps its result by the list it is given.
  await reload(store({ a: record('lever'), b: record('gear'), c: record('belt') }, { d: record('wheel') }), Infinity);
  expect([parts.parts === taggedParts, parts.getTaggables() === taggables]).toEqual([true, true]);

  // The lever moves to the second series with a step of 5 and becomes arm 205; the new part and
  // the wheel follow with 206 and 208. Parts with a known id stay the same objects, even in
  // another series, so whoever holds one sees the change. c is gone from the files and counts as
  // destroyed. What was only read marks nothing dirty.
  await reload(store({ b: record('gear') }, { a: record('arm', { numberTemplate: '{*5}' }), e: record('new'), d: record('wheel') }), 0);
  expect(parts.parts.map((part) => part.reference)).toEqual(['gear 102', 'arm 205', 'new 206', 'wheel 208']);
  expect([parts.parts[0], parts.parts[1], parts.parts[3]]).toEqual([b, a, d]);
  expect([c!.isDestroyed, a!.pluralReference, onDirty.mock.calls.length]).toEqual([true, 'arms 205', 0]);
});

test('unchanged parts are written as they were read, and only changed ones each time', async () => {
  const { parts } = await makeParts();
  const filesystem = store({
    a: record('a  lever'),
    b: { ...record('gear'), note: 'of another program' } as StoredPart,
    c: record('belt'),
  });
  const read = () => filesystem.toJsonSync();
  const before = read();
  await load(parts, filesystem);
  parts.writeToFilesystem(filesystem);
  // The index is set aside, because it is written anew with fields that store leaves out, such as
  // hasFigurePart.
  const { 'parts/parts.json': index, ...files } = read();
  expect({ ...files, 'parts/parts.json': before['parts/parts.json'] }).toEqual(before);
  expect(index).toBeDefined();

  parts.parts[0]!.name = 'arm';
  parts.parts[2]!.delete();
  const createFile = vi.spyOn(filesystem, 'createFile');
  const write = () => {
    createFile.mockClear();
    parts.writeToFilesystem(filesystem, { incremental: true });
    return createFile.mock.calls.flat();
  };
  // The first write has the renamed part and the index, the second only the index, so a change is
  // written once. The file of the deleted part goes, while that of the untouched gear stays.
  expect([write(), write()]).toEqual([['parts/a.json', 'parts/parts.json'], ['parts/parts.json']]);
  expect(Object.keys(read()).sort()).toEqual(['parts/a.json', 'parts/b.json', 'parts/parts.json']);
  expect(await filesystem.getFile('parts/a.json')!.getJson()).toEqual(record('<p>arm</p>', { pluralName: '<p>arms</p>' }));
});

test('parts of another document come under new ids', async () => {
  const { parts, onDirty } = await makeParts();
  const filesystem = store({ a: record('lever') });
  await load(parts, filesystem);
  const onTaggableMerged = vi.fn();
  // The same files are merged into the document they came from, so the id "a" is taken. The copy
  // gets a new id, which the callback reports next to the old one, and a second series, hence 202.
  // The whole merge gives one dirty event.
  const texts = parts.mergeFromFilesystem(await parts.prepareMergeFromFilesystem(filesystem), { onTaggableMerged });
  const [, copy] = parts.parts;
  expect(parts.parts.map(({ reference }) => reference)).toEqual(['lever 102', 'lever 202']);
  expect([onTaggableMerged.mock.calls, texts, onDirty.mock.calls.length]).toEqual([[['a', copy!.id]], [copy!.domContainer], 1]);
});

test('parts that share a number, or number and name, are found', async () => {
  const { parts } = await makeParts();
  const series = parts.createSeries();
  series.numberingScheme = 'manual';
  for (const [name, number] of [
    ['lever', '10'],
    ['lever', '10'],
    ['arm', '10'],
    ['arm', '12'],
  ] as const)
    Object.assign(series.createPart(), { name, manualNumber: number });
  // Object.assign runs the setters, so the typed numbers replace the free ones from createPart.
  // "arm 10" shares only its number and "arm 12" only its name, so neither is a duplicate
  // reference.
  const references = (list: readonly { reference: string }[]) => list.map(({ reference }) => reference);
  expect(references(parts.duplicateNumberParts)).toEqual(['lever 10', 'lever 10', 'arm 10']);
  expect(references(parts.duplicateReferenceParts)).toEqual(['lever 10', 'lever 10']);
});
