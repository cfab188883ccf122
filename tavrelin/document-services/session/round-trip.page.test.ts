import { expect, test } from 'vitest';
import { setupPage } from '../../../tests/page.ts';
import { defaultCaseData } from '../base/stored-case-data.ts';
import { doneSpecMigrations } from '../spec/section-migrations.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import { openDocument, readFiles } from './testing/open-document.ts';

setupPage();

const ids = Array.from({ length: 9 }, (_, index) => `0000000${index}-0000-4000-8000-000000000000`);
const [claim, section, term, sequence, compound, group, part, series, thread] = ids as [string, string, string, string, string, string, string, string, string]; // prettier-ignore
const dateCreated = '2020-02-03T04:05:06.000Z';
const author = { uuid: 'ann', name: 'Ann' };
const caseData = { ...defaultCaseData, docketNumber: 'K&1', anaquaRecordId: undefined };

/** One of everything, as this program writes it. Keys stand in their order. */
const entries = {
  'casedata.json': caseData,
  'title.html': '<p>A <strong>lever</strong> &amp; more</p>',
  'anaqua.json': { recordId: '7' },
  'comments.json': {
    threads: [
      {
        guid: thread,
        locator: { path: `claims/${claim}.html` },
        attributes: {},
        comments: [{ guid: 'c', author, timestamp: dateCreated, content: '<p>Why?</p>', attributes: {} }],
      },
    ],
  },
  'suggestions.json': { suggestions: [] },
  'styles/index.json': {
    margins: { top: 1, right: 2, bottom: 3, left: 4, header: 5, footer: 6 },
    pageNumber: { start: 3, format: 'upperRoman' },
  },
  'styles/styles.xml': '<w:styles xmlns:w="w"/>',
  'styles/numbering.xml': '',
  'styles/header1.xml': '',
  'styles/footer1.xml': '',
  'claims/index.json': {
    claims: [{ filename: `${claim}.html`, previousStatus: 'original', statusAction: 'withdraw' }],
    numIndependent: 1,
    statusStyleData: { capitalization: 'title', bold: true, italic: false },
  },
  [`claims/${claim}.html`]: `<p>A <comment-start name="${thread}"></comment-start>lever<comment-end name="${thread}"></comment-end>:</p><p class="claim-level-2">an arm&nbsp;</p>`,
  'claims/templates/multiple-dependent-text.json': {
    default: {
      'single-parent': 'claim 1',
      '2-contiguous-parents': 'claim 1 or 2',
      '2-noncontiguous-parents': 'claim 1 or 3',
      'many-contiguous-parents': 'any one of claims 1 to 4',
      'many-noncontiguous-parents': 'any one of claims 1-3 or 5',
    },
  },
  'term/metadata.json': { definitionTemplate: true },
  [`term/${term}.json`]: { html: 'lever', definition: '', plural: 'levers', isCustomPlural: false, flagKeys: ['flag2'], dateCreated },
  'sequence/index.json': {
    sequences: [`sequence/${sequence}.json`],
    inventor: null,
    applicant: { guid: 'g', name: 'Ä', languageCode: 'de', nameLatin: 'A' },
  },
  [`sequence/${sequence}.json`]: {
    nickname: 'IL-2',
    listing: '<p>acgt</p>',
    moleculeType: 'DNA',
    qualifierMoleculeType: 'otherDNA',
    dateCreated,
    organism: 'Homo',
    isSkipped: false,
    features: [{ featureType: 'gene', location: '1..4', qualifiers: [{ name: 'note', value: 'x' }] }],
    flagKeys: [],
  },
  'compounds/index.json': { prefix: 'example', compounds: [`compounds/${compound}.json`] },
  [`compounds/${compound}.json`]: { name: 'A', internalReference: 'K1', weight: '12', structure: '<p>x</p>', dateCreated, flagKeys: [] },
  [`r-group/${group}.json`]: {
    html: 'R<sup>1</sup>',
    descriptions: [{ id: 'd', html: '<p>methyl</p>', flagKeys: ['flag1'] }],
    dateCreated,
    flagKeys: [],
  },
  'parts/parts.json': { series: [{ id: series, numberingScheme: 'by-series', hasFigurePart: false, parts: [part] }] },
  [`parts/${part}.json`]: {
    name: '<p>arm</p>',
    pluralName: 'arms',
    isCustomPlural: false,
    numberTemplate: '{*2}',
    isGroupedWithPrevious: false,
    numberingMode: 'numbered',
  },
  'spec/index.json': {
    sections: [{ featureConfigName: 'default', path: `spec/${section}.html`, title: 'Field', options: { isLandscape: true } }],
    useDifferentFirstPageBanners: false,
    documentMap: [{ path: `spec/${section}.html` }],
    migrations: doneSpecMigrations,
  },
  [`spec/${section}.html`]: '<h2>Field</h2><p data-is-numbered="true">H<sub>2</sub>O <img data-src-hash="abc"></p>',
  'spec/title-page.html': '<p class="text-align-center">&nbsp;</p>',
  'spec/header.html': '<p class="header-paragraph">x</p>',
  'spec/footer.html': '<p class="footer-paragraph">y</p>',
  'media/abc/index.json': { contentType: 'image/png', filename: 'a.png' },
  'media/abc/original': 'abc',
  'notes/later.json': { of: 'a later version' },
};

const textsOf = async (files: Filesystem) =>
  Object.fromEntries(await Promise.all(Object.keys(entries).map(async (path) => [path, await files.getFile(path)?.getText()] as const)));

test.each([false, true])(
  'what a document holds is the same, byte for byte, after it was read (late: %s) and written',
  async (readsTextsLate) => {
    const { services, files } = await openDocument(entries, { readsTextsLate });
    const before = await textsOf(files);
    services.write(files);
    expect(await textsOf(files)).toEqual(before);
  },
);

test('an old document is brought up to date once', async () => {
  const cell = { type: 'qv.Element', id: 'c', shape: 'rectangle', position: { x: 10, y: 10 }, size: { width: 90, height: 40 } };
  const { services, files } = await openDocument({
    'casedata.json': { title: 'Lever & arm', isProsecution: true },
    'comments.json': {
      threads: [{ guid: 't', locator: { path: 'claims/a.html', x: 1, y: 2 }, comments: [{ guid: 'c', author, text: 'Why?' }] }],
    },
    'claims/index.json': { claims: ['a.html'] },
    'claims/a.html': '<p>A lever:</p><blockquote><p>an arm</p></blockquote>',
    'spec/index.json': { documentMap: [] },
    'spec/background.html': '<p>Levers are old.</p>',
    'drawings/index.json': { drawings: ['drawings/f1/sheet.json'] },
    'drawings/f1/sheet.json': { drawingData: { cells: [{ ...cell, isNumbered: true, objectID: 'p1', label: '<p>arm</p>', order: 1 }] } },
    'drawings/f1/brief-description.html': '<p>shows a lever.</p>',
  });
  const { caseData, claims, spec, parts, drawings } = services;
  expect([caseData.title, caseData.contentMode, claims.claims[0]!.html]).toEqual([
    '<p>Lever &amp; arm</p>',
    'office-action',
    '<p>A lever:</p><p class="claim-level-2">an arm</p>',
  ]);
  expect([spec.dynamicSections.length, parts.parts.map(({ reference }) => reference), drawings.figures.length]).toEqual([
    11,
    ['arm 102'],
    1,
  ]);

  services.write(files);
  const all = () => readFiles(files);
  const written = await all();
  expect(Object.keys(written).filter((path) => /f1\/sheet|background/.test(path))).toEqual(['spec/background.html']);
  const { services: again } = await openDocument(written);
  again.write(files);
  expect(await all()).toEqual(written);
});
