/*
 * Opens documents from given entries and checks how case data is read, written back and announced.
 * The table test does nothing between opening and writing, so its result shows what reading made
 * of the entries. The event test uses one document throughout: each step starts from what the
 * setters before it left, and the reload comes last.
 */
import { createCache, getValue } from '@glimmer/tracking/primitives/cache';
import { expect, test } from 'vitest';
import { openDocument, readFiles } from '../session/testing/open-document.ts';
import { defaultCaseData } from './stored-case-data.ts';

/**
 * `toEqual` treats an undefined property like a missing one, so casedata.json must hold no record
 * id: 'A7' belongs in anaqua.json.
 */
const defaults = { ...defaultCaseData, anaquaRecordId: undefined };

// Each row gives the entries and what must be written from them. In the second, title.html is
// empty, so the plain title from the JSON is escaped and wrapped: 'Seal <A>' becomes '<p>Seal
// &lt;A&gt;</p>'. In the third, null gives way to the default and 12 becomes '12'.
test.each([
  ['nothing', {}, { title: '', casedata: defaults }],
  [
    'what older versions wrote',
    { 'casedata.json': { isProsecution: true, title: 'Seal <A>' }, 'title.html': '' },
    { title: '<p>Seal &lt;A&gt;</p>', casedata: { ...defaults, contentMode: 'office-action' } },
  ],
  [
    'what other programs have left empty or written as a number',
    { 'casedata.json': { partNumberRenderingStyle: null, flagDefinitions: { flag1: { name: 'Key' } }, docketNumber: 12 } },
    { title: '', casedata: { ...defaults, flagDefinitions: { ...defaults.flagDefinitions, flag1: { name: 'Key' } }, docketNumber: '12' } },
  ],
  [
    'a review, whose changes are always tracked',
    { 'casedata.json': { contentMode: 'review', isInReviewMode: false }, 'title.html': '<p><i>Seal</i></p>' },
    { title: '<p><i>Seal</i></p>', casedata: { ...defaults, contentMode: 'review', isInReviewMode: true } },
  ],
])('%s is read and written in the present form', async (_name, entries, { title, casedata }) => {
  const { services, files } = await openDocument({ ...entries, 'anaqua.json': { recordId: 'A7' } });
  services.write(files);
  expect(await readFiles(files, (path) => /^[^/]*(data|title|anaqua)\./.test(path))).toEqual({
    'casedata.json': casedata,
    'title.html': title,
    'anaqua.json': { recordId: 'A7' },
  });
});

test('each setting tells those who follow it; a loaded one marks nothing changed', async () => {
  const { services, files } = await openDocument();
  const { caseData } = services;
  const events: unknown[] = [];
  for (const name of ['dirty', 'changeReviewMode', 'isPageSizeA4Changed', 'partNumberRenderingStyleChanged'] as const)
    caseData.on(name, (...args: unknown[]) => void events.push([name, ...args]));
  caseData.on('referenceFieldSet', ({ id }, extra) => void events.push([id, extra]));
  // Empties the shared list first, so that a result holds just the events of its own action.
  const during = (action: () => void) => {
    events.length = 0;
    action();
    return [...events];
  };
  expect(during(() => (caseData.docketNumber = 'A1'))).toEqual([['dirty'], ['docket-number', 'docket-number']]);
  expect(during(() => (caseData.title = '<p>Seal</p>'))).toEqual([['dirty'], ['title', 'title']]);
  expect(during(() => (caseData.isInReviewMode = true))).toEqual([['changeReviewMode', true], ['dirty']]);
  // The same value again still marks the document dirty, but followers of the review mode hear
  // nothing.
  expect(during(() => (caseData.isInReviewMode = true))).toEqual([['dirty']]);
  expect(during(() => (caseData.isPageSizeA4 = false))).toEqual([['isPageSizeA4Changed', false], ['dirty']]);
  expect(during(() => (caseData.partNumberRenderingStyle = { bold: true }))).toEqual([['dirty'], ['partNumberRenderingStyleChanged']]);
  // The new file names no review mode, so the reload takes it from true back to false and
  // announces that. No 'dirty' may appear among the events.
  files.createFile('casedata.json').setJson({ docketNumber: 'B2' });
  files.createFile('title.html').setHtml('<p>Valve</p>');
  events.length = 0;
  await services.reload(files);
  expect([caseData.title, caseData.docketNumber, events]).toEqual([
    '<p>Valve</p>',
    'B2',
    [
      ['changeReviewMode', false],
      ['isPageSizeA4Changed', false],
    ],
  ]);
});

test('who shows the text of the title shows it anew when it changes', async () => {
  const { caseData } = (await openDocument()).services;
  // The cache runs its function again only after tracked state that it read has changed. The first
  // `getValue` must therefore come before the title is set.
  const shown = createCache(() => caseData.titleText.trim());
  expect(getValue(shown)).toBe('');
  caseData.title = '<p>Seal</p>';
  expect(getValue(shown)).toBe('Seal');
});
