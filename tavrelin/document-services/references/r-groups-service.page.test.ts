/*
 * These tests open documents made of in-memory entries and drive the R-groups through their
 * service. They cover the order and uniqueness of names, the order of descriptions, merging within
 * a document and from another one, and reloading. Where a claim holds a copy of a description, the
 * test edits the description afterwards and waits for the claim's text, which shows that the copy
 * is still tied to it.
 */
import { expect, test } from 'vitest';
import { makeFiles, openDocument, type Entries } from '../session/testing/open-document.ts';

const group = (html: string, ...descriptions: readonly (readonly [id: string, html: string, ...flagKeys: string[]])[]) => ({
  html,
  descriptions: descriptions.map(([id, html, ...flagKeys]) => ({ id, html: `<p>${html}</p>`, flagKeys })),
  flagKeys: [],
});
/**
 * The name in both marks holds the ids of the group and of the description, and so ties the text
 * between them to its source. The index entry is needed for the claim file to be listed.
 */
const copyOf = (groupId: string, id: string, text: string): Entries => {
  const name = `r-group:${groupId}:${id}:x`;
  const copy = `<auto-sync-start name="${name}"></auto-sync-start>${text}<auto-sync-end name="${name}"></auto-sync-end>`;
  return { 'claims/index.json': { claims: [{ filename: 'a.html' }] }, 'claims/a.html': `<p>${copy} is one.</p>` };
};

test('R-groups stand in natural order, and no two have one name', async () => {
  const { services } = await openDocument();
  for (const name of ['R10', 'R<sub>2</sub>', '12', 'r1', 'X', 'R1a']) services.rGroups.addRGroup(name);
  // "12" has no letter to split at and is compared as plain text. The others go by letters, then
  // number, then the rest: r1 before R1a, and 2 before 10 although the 2 is in a tag.
  expect(services.rGroups.sortedRGroups.map(({ name }) => name)).toEqual(['12', 'r1', 'R1a', 'R<sub>2</sub>', 'R10', 'X']);
  expect(() => services.rGroups.addRGroup(' X')).toThrow('R Group already exists');
});

test('descriptions keep their order, and strangers are refused', async () => {
  const { services } = await openDocument({
    'r-group/a.json': group('R1', ['m', 'methyl'], ['e', 'ethyl', 'flag1']),
    'r-group/b.json': group('R2', ['x', 'x']),
  });
  const [one, two] = services.rGroups.rGroups;
  const [methyl, ethyl] = one!.descriptions;
  one!.reorderDescription(ethyl!);
  // Following itself changes nothing, so ethyl stays first.
  one!.reorderDescription(ethyl!, ethyl);
  expect([one!.descriptionsHtml, one!.flaggedDescriptions]).toEqual([['<p>ethyl</p>', '<p>methyl</p>'], ['<p>ethyl</p>']]);
  expect(() => one!.reorderDescription(two!.descriptions[0]!)).toThrow('Description to reorder does not belong');
  expect(() => one!.reorderDescription(methyl!, two!.descriptions[0])).toThrow('Description to reorder after does not belong');
  methyl!.delete();
  expect(one!.descriptions).toEqual([ethyl]);
});

test('copies of descriptions follow them into the group with which theirs is merged', async () => {
  const { services } = await openDocument({
    'r-group/a.json': group('R1', ['m', 'methyl', 'flag2'], ['e', 'ethyl']),
    'r-group/b.json': group('R2', ['m2', 'methyl', 'flag1']),
    ...copyOf('a', 'm', 'methyl'),
  });
  const { rGroups, claims } = services;
  const [from, into] = rGroups.rGroups;
  // Methyl is in both groups, so m becomes m2 and their flags are joined. Ethyl is new to the
  // second group and is added.
  rGroups.mergeObjects(from!, into!);
  expect(into!.getJson().descriptions.map(({ html, flagKeys }) => [html, ...flagKeys])).toEqual([
    ['<p>methyl</p>', 'flag1', 'flag2'],
    ['<p>ethyl</p>'],
  ]);
  // The claim was copied from m, yet an edit of m2 must now reach it.
  into!.getDescription('m2')!.html = '<p>propyl</p>';
  await expect.poll(() => [rGroups.rGroups, claims.claims[0]!.text]).toEqual([[into], 'propyl is one.']);

  // "r2" meets R2 and " propyl " meets propyl, so there are still two descriptions, and the second
  // claim follows m2 as well.
  await services.merge(makeFiles({ 'r-group/z.json': group('r2', ['p', ' propyl ']), ...copyOf('z', 'p', 'propyl') }));
  into!.getDescription('m2')!.html = '<p>butyl</p>';
  await expect
    .poll(() => [into!.descriptions.length, ...claims.claims.map(({ text }) => text)])
    .toEqual([2, 'butyl is one.', 'butyl is one.']);
});

test('what another window wrote changes the descriptions that are there', async () => {
  const { services, files } = await openDocument({ 'r-group/b.json': group('R2', ['m', 'methyl'], ['e', 'ethyl']) });
  const [known] = services.rGroups.rGroups;
  const [, ethyl] = known!.descriptions;
  files.createFile('r-group/a.json').setJson(group('R1'));
  files.createFile('r-group/b.json').setJson(group('R3', ['e', 'Ethyl'], ['p', 'propyl']));
  await services.reload(files);
  // The known group keeps its place under its new name, and the new one goes behind it.
  expect(services.rGroups.rGroups.map(({ name }) => name)).toEqual(['R3', 'R1']);
  // Ethyl must be the same object as before, now with the new text.
  expect([known!.descriptions[0], known!.descriptionsHtml]).toEqual([ethyl, ['<p>Ethyl</p>', '<p>propyl</p>']]);
});
