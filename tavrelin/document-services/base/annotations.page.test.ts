import { expect, test } from 'vitest';
import { makeFiles, openDocument, readFiles } from '../session/testing/open-document.ts';

const ann = { uuid: 'ann', name: 'Ann' };
const me = { uuid: 'me', name: 'Me' };
const time = '2026-05-01T09:00:00.000Z';
const comment = (content: string) => ({ guid: content, author: ann, timestamp: time, content, attributes: {} });
const suggestion = { guid: 's', type: 'insertion', hasComments: false, attributes: {}, author: ann, timestamp: time };
const annotations = (path: string) => path === 'comments.json' || path === 'suggestions.json';

test('threads and changes are stored while their text exists, older forms in the present one', async () => {
  const { services, files } = await openDocument({
    'title.html': '<p>Seal</p>',
    'comments.json': {
      threads: [
        {
          guid: 'old',
          locator: { path: 'title.html', index: 2, x: 3, y: 4 },
          context: 'Seal',
          comments: [{ ...comment('a'), content: undefined, text: '<p>Why?<script>1</script></p>', timestamp: 'never' }],
        },
        { guid: 'gone', locator: { path: 'claims/gone.html' }, comments: [comment('b')] },
        { guid: 'anywhere', locator: {}, resolvedData: { at: time, by: ann }, comments: [comment('c')] },
        { guid: 'damaged', resolvedData: { at: 'never', by: ann }, comments: [] },
      ],
    },
    'suggestions.json': {
      suggestions: [
        { ...suggestion, locator: { path: 'title.html' } },
        { ...suggestion, locator: { path: 'claims/gone.html' } },
        { ...suggestion, guid: 'damaged' },
      ],
    },
  });
  services.write(files);
  expect(services.comments.threads).toHaveLength(4);
  expect(await readFiles(files, annotations)).toEqual({
    'comments.json': {
      threads: [
        {
          guid: 'old',
          locator: { path: 'title.html', index: 2 },
          context: 'Seal',
          attributes: { location: { x: 3, y: 4 } },
          comments: [{ ...comment('a'), content: '<p>Why?</p>', timestamp: expect.stringMatching(/Z$/) }],
        },
        { guid: 'anywhere', locator: {}, resolvedData: { at: time, by: ann }, comments: [comment('c')] },
        { guid: 'damaged', locator: {}, resolvedData: { at: expect.stringMatching(/Z$/), by: ann }, comments: [] },
      ],
    },
    'suggestions.json': {
      suggestions: [
        { ...suggestion, locator: { path: 'title.html' } },
        { ...suggestion, guid: 'damaged', locator: {} },
      ],
    },
  });
});

test('a thread is answered, resolved, opened again, and ends with its last comment', async () => {
  const { services } = await openDocument({}, { currentUser: { uuid: 'me', fullName: 'Me' } });
  const { comments } = services;
  const thread = comments.createThread('t', { path: 'title.html' });
  const first = thread.addComment('1', '<p>Why?</p>');
  expect([first.author, first.timestamp.getTime() > Date.now() - 5000]).toEqual([me, true]);
  thread.resolve();
  expect([thread.isResolved, thread.resolvedData?.by]).toEqual([true, me]);
  thread.reopen();
  expect(thread.toJSON()).not.toHaveProperty('resolvedData');
  let changes = 0;
  comments.on('dirty', () => changes++);
  first.delete();
  expect([comments.threads, changes]).toEqual([[], 2]);
});

test('a window may take over all changes as those of one author; a reload keeps the stored authors', async () => {
  const entries = { 'suggestions.json': { suggestions: [{ ...suggestion, locator: {} }] } };
  const { services, files } = await openDocument(entries, { migrateSuggestionAuthorsTo: me });
  const authors = () => services.suggestions.suggestions.map(({ author }) => author);
  expect(authors()).toEqual([me]);
  await services.reload(files);
  expect(authors()).toEqual([ann]);
});

test('merged comments move with their text, without it they do not come, and those of this document stay', async () => {
  const thread = { guid: 't', locator: { path: 'claims/1.html' }, comments: [comment('a')] };
  const revision = {
    'claims/index.json': { claims: [{ filename: '1.html' }] },
    'claims/1.html': '<p>A seal.</p>',
    'comments.json': { threads: [thread] },
  };
  const { services } = await openDocument(revision);
  const onTitle = { ...thread, guid: 'title', locator: { path: 'title.html' } };
  await services.merge(makeFiles({ ...revision, 'comments.json': { threads: [onTitle, thread] } }));
  const [own, merged] = services.claims.claims;
  expect(services.comments.threads.map(({ locator }) => locator.path)).toEqual([own!.contentFilePath, merged!.contentFilePath]);
  expect(own!.contentFilePath).toBe('claims/1.html');
});
