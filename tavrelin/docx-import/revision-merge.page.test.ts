import { expect, test } from 'vitest';
import { setupPage } from '../../tests/page.ts';
import { makePackage, openDocx, p, part, r } from '../docx-library/testing/make-docx.ts';
import { CommentThreadMarkerManager } from './comment-markers.ts';
import { qvZipFromDocxZip } from './docx-import.ts';
import { MergeDocxRevisionsContext, newMergeContext } from './merge-context.ts';
import type { QvZipFlex } from './qv-zip-flex.ts';
import { mapContents } from './revision-mapper.ts';
import { makeUnmergedDocument } from './unmerged-document.ts';
import { findUnchangedText } from './word/text-place.ts';

setupPage();

const by = (id: number) => `w:id="${id}" w:author="Ann" w:date="2026-12-01T10:00:00Z"`;
const inserted = (id: number, text: string) => `<w:ins ${by(id)}>${r(text)}</w:ins>`;
const deleted = (id: number, text: string) => `<w:del ${by(id)}><w:r><w:delText xml:space="preserve">${text}</w:delText></w:r></w:del>`;
const commented = (text: string, ...ids: number[]) =>
  ids.map((id) => `<w:commentRangeStart w:id="${id}"/>`).join('') +
  r(text) +
  ids.map((id) => `<w:commentRangeEnd w:id="${id}"/><w:r><w:commentReference w:id="${id}"/></w:r>`).join('');

const paragraphs = (isReviewed: boolean) => {
  const text = (plain: string, reviewed: string) => p(isReviewed ? reviewed : plain);
  return [
    p('BACKGROUND'),
    text('Seals leak quickly.', `${r('Seals ')}${commented('leak', 1, 2)}${r(' quickly.')}`),
    text(
      'The gap is closed by a seal of rubber.',
      `${r('The ')}${deleted(20, 'gap')}${inserted(21, 'opening')}${r(' is closed by a seal of rubber.')}`,
    ),
    text('Some valves never open at all.', `${r('Some ')}${commented('valves', 3)}${r(' never open at all.')}`),
    text('Oil flows through the whole pipe.', `${r('Oil flows ')}${commented('through', 4, 5)}${r(' the whole pipe.')}`),
    isReviewed ? p(deleted(23, 'Old pumps are heavy.'), `<w:rPr><w:del ${by(23)}/></w:rPr>`) : p('Old pumps are heavy.'),
    isReviewed ? p(r('Filters hold '), `<w:rPr><w:ins ${by(24)}/></w:rPr>`) + p('back the dirt.') : p('Filters hold back the dirt.'),
    p('CLAIMS'),
    text('1. A coupling comprising a seal.', `${r('1. A coupling comprising ')}${inserted(22, 'a body and ')}${r('a seal.')}`),
  ].join('');
};

const type = 'application/vnd.openxmlformats-officedocument.wordprocessingml';
const authors = ['Ann', 'Ann', 'Ann', 'KV: Me', 'Ann'];
const reviewed = () =>
  makePackage(paragraphs(true), {
    '[Content_Types].xml':
      '<Types xmlns="http://schemas.openxmlformats.org/package/2006/content-types">' +
      `<Override PartName="/word/document.xml" ContentType="${type}.document.main+xml"/>` +
      `<Override PartName="/word/comments.xml" ContentType="${type}.comments+xml"/>` +
      `<Override PartName="/word/commentsExtended.xml" ContentType="${type}.commentsExtended+xml"/></Types>`,
    'word/comments.xml': part(
      'w:comments',
      authors
        .map(
          (author, at) =>
            `<w:comment w:id="${at + 1}" w:author="${author}"><w:p w14:paraId="A${at + 1}">${r(`c${at + 1}`)}</w:p></w:comment>`,
        )
        .join(''),
    ),
    'word/commentsExtended.xml': part(
      'w15:commentsEx',
      '<w15:commentEx w15:paraId="A1"/><w15:commentEx w15:paraId="A2" w15:paraIdParent="A1"/><w15:commentEx w15:paraId="A5" w15:paraIdParent="A4"/>',
    ),
  });

/** The document that the reviewer had, with a thread of its own, and changed since. */
async function openTarget(): Promise<QvZipFlex> {
  const { qvZip } = await qvZipFromDocxZip(await openDocx(await makePackage(paragraphs(false))));
  const [{ path }] = (await qvZip.getDocumentMap()) as [{ path: string }];
  const place = { path, index: 4, offset: 10, text: 'through' };
  const author = { uuid: 'me', name: 'Me' };
  await (
    await CommentThreadMarkerManager.new(qvZip)
  ).newThread({ locator: place, author, timestamp: '2026-11-01T10:00:00Z', content: 'old' });
  const { body } = await qvZip.loadHtml(path);
  body.children[2]!.append(' It lasts.');
  body.children[3]!.textContent = 'Some taps never open at all.';
  await qvZip.updateZipObj();
  return qvZip;
}

test('comments and changes of a reviewed Word file move into the text as it is now; the file keeps the others', async () => {
  const target = await openTarget();
  const counts = { claimCount: 1, sheetCount: 1, figuresCount: 3, termCount: 0, sequenceCount: 0, compoundCount: 0, rGroupCount: 0 };
  const context = await newMergeContext(new Blob([await reviewed()]), 'reviewed', {
    countItems: async () => counts,
    hasDifferentClaimTagTemplates: async () => false,
    countRevisions: (document, annotations) => target.countMergeableRevisions(document, annotations),
  });
  if (!(context instanceof MergeDocxRevisionsContext)) throw new Error('It has comments and changes');
  const { quotedFilename, mergeableItems, revisionCounts, hasStyles, userOptions } = context;
  expect([quotedFilename, mergeableItems.claimDisplay, mergeableItems.sheetDisplay, hasStyles, userOptions.tagTerms]).toEqual([
    '"reviewed"',
    '1 Claim',
    '3 Figures from 1 Sheet',
    true,
    true,
  ]);
  expect(revisionCounts).toEqual({ commentDisplay: '3 comments', suggestionDisplay: '5 suggestions' });

  const result = await target.mergeRevisions(context.reviewed, context.annotations);
  expect(result.skipped.map(({ content }) => content)).toEqual(['<p>c3</p>']);
  expect(result.newCommentsForOldThreads.map(({ author, content }) => [author.name, content])).toEqual([['Ann', '<p>c5</p>']]);
  const threads = (await target.getCommentThreads()).map(({ context: about, comments }) => [about, comments.map(({ content }) => content)]);
  expect(threads).toEqual([
    [{ type: 'text', value: 'through' }, ['old']],
    [{ type: 'text', value: 'leak' }, ['<p>c1</p>', '<p>c2</p>']],
  ]);
  const texts = await Promise.all((await target.getDocumentMap()).map(async ({ path }) => (await target.loadHtml(path)).body.textContent));
  expect(texts.join('')).toContain('The gapopening is closed by a seal of rubber. It lasts.');
  expect(texts.join('')).toContain('A coupling comprising a body and a seal.');
  const { body } = await target.loadHtml((await target.getDocumentMap())[0]!.path);
  const [start, end] = [...body.querySelectorAll('suggestion')].slice(-2).map((marker) => marker.parentElement!.textContent);
  expect([start, end]).toEqual(['Old pumps are heavy.', 'Filters hold\u00a0']);

  const rest = { docxZip: context.docxZip, filename: '', successMessage: '', errorMessage: '', mergedAnnotations: result.annotations };
  const { docx } = await openDocx(new Uint8Array(await (await makeUnmergedDocument(rest)).arrayBuffer()));
  expect(docx.text()).toContain('The opening is closed by');
  const left = docx.body.querySelectorAll('*|ins, *|del, *|commentReference');
  expect([...left].map((element) => element.getAttribute('w:id'))).toEqual(['3', '4']);
});

test('a document made from the reviewed file takes only what is new in it', async () => {
  const open = async () => qvZipFromDocxZip(await openDocx(await reviewed()), { preserveExportAuthors: true });
  const [{ qvZip: target }, { qvZip, annotations }] = [await open(), await open()];
  const nothing = { comments: 0, suggestions: 0 };
  expect(await target.countMergeableRevisions(qvZip, annotations)).toEqual(nothing);
  const changes = annotations.filter(({ type }) => type !== 'comment');
  const later = changes.map((annotation) => ({ ...annotation, timestamp: '2026-12-02T10:00:00Z' }));
  // what stands there is not inserted twice
  expect(await target.countMergeableRevisions(qvZip, later)).toEqual({ comments: 0, suggestions: 2 });
  const anonymous = later.map((annotation) => ({ ...annotation, isUndated: true }));
  expect(await target.countMergeableRevisions(qvZip, anonymous)).toEqual(nothing);
});

test('a changed paragraph is found by its words, unless another one is nearer', () => {
  const lines = ['Title', 'the seal is made of rubber', 'the valve opens when oil flows', 'End'];
  const next = ['Title', 'the valve opens slowly when oil flows', 'quite another text', 'the seal is made of soft rubber', 'End'];
  expect([...mapContents(lines, next, new Set([1, 2]))].sort()).toEqual([
    [0, 0],
    [1, 3],
    [2, 1],
    [3, 4],
  ]);
  expect([...mapContents(lines, ['Title', 'something new', 'End'], new Set([1, 2]))]).toEqual([
    [0, 0],
    [3, 2],
  ]);
});

test.each([
  ['the text has moved', 'Now the seal leaks.', { offset: 4, text: 'seal', locatorText: 'seal leaks.' }, { offset: 8, text: 'seal' }],
  ['what follows has changed', 'The valve and a tap.', { offset: 4, text: 'valve', locatorText: 'valve.' }, { offset: 4, text: 'valve' }],
  ['it stands there twice, and nobody knows which', 'A tap, a tap!', { offset: 2, text: 'tap', locatorText: 'tap is open' }, undefined],
  [
    'the marked text has changed',
    'The seal of steel leaks.',
    { offset: 4, text: 'seal of rubber', locatorText: 'seal of rubber leaks' },
    undefined,
  ],
  ['at the end', 'The seal leaks. Often.', { offset: 15, text: '', locatorText: '' }, { offset: 22, text: '' }],
])('a place is found again only where its text stands: %s', (_, text, locator, found) => {
  expect(findUnchangedText(text, locator)).toEqual(found);
});
