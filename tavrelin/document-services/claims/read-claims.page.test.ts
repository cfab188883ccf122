/*
 * Reads claims and reference wordings from a filesystem in memory and compares them with what a
 * document should give. The cases cover older and newer forms of storage, an index or file that is
 * missing, and the change of suggestion authors.
 */
import { expect, test } from 'vitest';
import { MemoryFilesystem } from '../storage/memory-filesystem.ts';
import { readClaims, readClaimsIndex, readClaimTagTemplates } from './read-claims.ts';

const documentWith = (index: unknown, claims: Readonly<Record<string, string>>) => {
  const filesystem = new MemoryFilesystem();
  // A null index creates no index file at all, which differs from an index with an empty list.
  if (index) filesystem.createFile('claims/index.json').setJson(index);
  for (const [name, html] of Object.entries(claims)) filesystem.createFile(`claims/${name}`).setHtml(html);
  return filesystem;
};

test('claims of older and newer documents keep their order, levels and status', async () => {
  const amended = { filename: 'b.html', previousStatus: 'original', statusAction: 'cancel' };
  // The list mixes a bare file name, a record with a status and a name without a file. The last
  // still has to give a claim, empty and with a new UUID of 36 characters as its tag value.
  const filesystem = documentWith(
    { claims: ['a.html', amended, 'gone.html'], numIndependent: 1 },
    {
      'a.html': '<p>A</p><blockquote><p>x</p><p>y</p><blockquote><p class="c">z</p></blockquote></blockquote>',
      'b.html': '<p>B</p>',
    },
  );
  const lastModified = expect.any(Number);
  // One blockquote around a paragraph means level 2 and two mean level 3. The class "c" of the
  // last paragraph is replaced, not kept beside the level.
  const first = '<p>A</p><p class="claim-level-2">x</p><p class="claim-level-2">y</p><p class="claim-level-3">z</p>';
  expect(await readClaims(filesystem)).toEqual({
    claims: [
      { html: first, tagValue: 'a', lastModified },
      { html: '<p>B</p>', tagValue: 'b', lastModified, previousStatus: 'original', statusAction: 'cancel' },
      { html: '', tagValue: expect.stringMatching(/^.{36}$/), lastModified },
    ],
    numIndependent: 1,
    statusStyleData: {},
  });
});

// The files themselves then supply the list, and a filesystem without files gives an empty one
// instead of an error.
test('without an index, the claims that are there are shown', async () => {
  const { claims } = await readClaimsIndex(documentWith(null, { 'a.html': 'A', 'b.html': 'B' }));
  expect(claims.map(({ html }) => html)).toEqual(['A', 'B']);
  expect((await readClaimsIndex(new MemoryFilesystem())).claims).toEqual([]);
});

test('all suggestions get the author asked for, and keep their ids', async () => {
  // Covers the three places of a name: a marker element, a marker with a subtype before the id,
  // and a table row that carries two names in one attribute.
  const html = (author: string) =>
    `<p><suggestion-start name="insertion:s1:${author}"></suggestion-start>x<suggestion-end name="insertion:sub:s1:${author}"></suggestion-end></p>` +
    `<table><tbody><tr data-suggestion-start-before="deletion:s2:${author},deletion:s3:${author}"><td>y</td></tr></tbody></table>`;
  const { claims } = await readClaims(documentWith({ claims: ['a.html'] }, { 'a.html': html('ann') }), {
    migrateSuggestionAuthorsTo: { uuid: 'bob', name: 'Bob' },
  });
  // Comparing the whole markup shows that nothing but the author has changed.
  expect(claims[0]!.html).toBe(html('bob'));
});

// A file with a single `template` reads as the `default` wording, one that already has `default`
// comes back as it is, and no file gives null.
test.each([
  [{ template: { 'single-parent': 'claim 1' } }, { default: { 'single-parent': 'claim 1' } }],
  [
    { default: {}, other: {} },
    { default: {}, other: {} },
  ],
  [null, null],
])('reference wordings %o read as %o', async (stored, read) => {
  const filesystem = new MemoryFilesystem();
  if (stored) filesystem.createFile('claims/templates/multiple-dependent-text.json').setJson(stored);
  expect(await readClaimTagTemplates(filesystem)).toEqual(read);
});
