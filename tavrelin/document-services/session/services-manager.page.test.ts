import { expect, test } from 'vitest';
import { setErrorReporter } from '../../common/report.ts';
import { createTagSpan } from '../../editor/tag-data.ts';
import { makeEditor } from '../../editor/testing/make-editor.ts';
import { MemoryFilesystem } from '../storage/memory-filesystem.ts';
import { makeFiles, openDocument, readFiles } from './testing/open-document.ts';

const section = { path: 'spec/a.html', featureConfigName: 'unnumbered', title: 'A', options: {} };
const specification = { 'spec/index.json': { sections: [section] }, 'spec/a.html': '<p>Background</p>' };

test('a document is written as it was read, entries without a service included', async () => {
  const entries = { ...specification, 'profanity-list.json': { words: ['x'] }, 'review/source.docx': 'Word' };
  const { services, files } = await openDocument(entries);
  services.write(files, { incremental: true });
  expect(await readFiles(files)).toMatchObject(entries);
});

test('nothing of a deleted text stays in its file', async () => {
  const { services, files } = await openDocument(specification);
  services.spec.inlineSections[0]!.html = '';
  services.write(files, { incremental: true });
  expect(await readFiles(files, (path) => path === section.path)).toEqual({ [section.path]: '' });
});

test('what did not change stays the same object with its editor when another window has written', async () => {
  const { services, files } = await openDocument({
    'claims/index.json': { claims: [{ filename: 'a.html' }, { filename: 'b.html' }] },
    'claims/a.html': '<p>A seal.</p>',
    'claims/b.html': '<p>A valve.</p>',
  });
  const [seal, valve] = services.claims.claims;
  const editor = await seal!.body.wake();
  await new Promise((later) => setTimeout(later, 5));
  files.getFile('claims/b.html')!.setHtml('<p>A gate.</p>');
  await services.reload(files);
  expect(services.claims.claims.map(({ text }) => text)).toEqual(['A seal.', 'A gate.']);
  expect([services.claims.claims[0] === seal, services.claims.claims[1] === valve, seal!.body.editor === editor]).toEqual([
    true,
    true,
    true,
  ]);
});

test('texts that nobody has looked at yet follow their objects, and reading them is no edit', async () => {
  const lever = createTagSpan('term', 'T', 'lever').outerHTML;
  const html = `<p>A ${lever}<suggestion-start name="insertion:s:ann"></suggestion-start>!<suggestion-end name="insertion:s:ann"></suggestion-end></p>`;
  const paths = Array.from({ length: 30 }, (_, index) => `claims/${index}.html`);
  const entries = {
    'term/metadata.json': { definitionTemplate: true },
    'term/T.json': { html: 'lever', definition: '', plural: 'levers', isCustomPlural: false },
    'claims/index.json': {
      claims: paths.map((path, index) => ({ filename: path.slice('claims/'.length), ...(index < 3 && { previousStatus: 'original' }) })),
    },
    ...Object.fromEntries(paths.map((path, index) => [path, html.replaceAll(':s:', `:s${index}:`)])),
  };
  const { services, files } = await openDocument(entries, { readsTextsLate: true });
  let edits = 0;
  services.on('dirty', () => edits++);
  expect([services.claims.claims[0]!.amendingState.displayStatus, services.claims.claims[29]!.text]).toEqual([
    'currently amended',
    'A lever!',
  ]);
  services.readTexts();
  for (const path of paths) files.getFile(path)!.setText('untouched');
  services.write(files, { incremental: true });
  expect([edits, new Set(Object.values(await readFiles(files, (path) => paths.includes(path))))]).toEqual([0, new Set(['untouched'])]);

  const { services: others } = await openDocument(entries, { readsTextsLate: true });
  others.claims.deleteClaim(others.claims.claims[0]!);
  others.terms.terms[0]!.html = 'arm';
  await new Promise((later) => setTimeout(later));
  expect(others.claims.claims.map(({ text }) => text)).toEqual(Array.from({ length: 29 }, () => 'An arm!'));
});

test('a document without a user has an anonymous one', async () => {
  const { services } = await openDocument({}, { currentUser: { uuid: '', fullName: '' } });
  expect(services.collaborationData.currentUser).toEqual({ uuid: 'anonymous', name: 'Anonymous User' });
});

test('nothing is merged but what is asked for', async () => {
  const { services } = await openDocument();
  const other = makeFiles({ 'claims/index.json': { claims: [{ filename: 'a.html' }] }, 'claims/a.html': '<p>A seal.</p>' });
  expect([await services.merge(other, { onlyServices: [] }), services.claims.claims.length]).toEqual([{}, 0]);
  await services.merge(other, { onlyServices: ['claims'] });
  expect(services.claims.claims.map(({ text }) => text)).toEqual(['A seal.']);
});

test('a merged revision brings its own terms along, and the texts of this document keep theirs', async () => {
  const copy = (text: string) =>
    `<auto-sync-start name="term:T:definition"></auto-sync-start>${text}<auto-sync-end name="term:T:definition"></auto-sync-end>`;
  const revision = (name: string) => ({
    'term/metadata.json': { definitionTemplate: true },
    'term/T.json': { html: name, definition: `<p>${name} of steel</p>`, plural: `${name}s`, isCustomPlural: false },
    'claims/index.json': { claims: [{ filename: 'a.html' }] },
    'claims/a.html': `<p>A ${createTagSpan('term', 'T', name).outerHTML}: ${copy(`${name} of steel`)}</p>`,
  });
  const { services } = await openDocument(revision('lever'));
  await services.merge(makeFiles(revision('arm')));
  const [lever, arm] = services.terms.terms;
  arm!.definition = '<p>arm of brass</p>';
  lever!.definition = '<p>lever of wood</p>';
  await expect.poll(() => services.claims.claims.map(({ text }) => text)).toEqual(['A lever: lever of wood', 'A arm: arm of brass']);
});

test('a copy follows its source, also when that changes while the text of the copy wakes', async () => {
  const { services } = await openDocument({
    'title.html': '<p>A</p>',
    'spec/index.json': { sections: [section] },
    'spec/a.html': `<p><auto-sync-start name="doc-info:title:title:"></auto-sync-start>A<auto-sync-end name="doc-info:title:title:"></auto-sync-end></p>`,
  });
  const { text } = services.spec.inlineSections[0]!;
  services.caseData.title = '<p>AB</p>';
  await text.wake();
  services.caseData.title = '<p>ABC</p>';
  await expect.poll(() => text.content.richText).toBe('ABC');
});

test('copies of title, docket number and signature say what they stand for while it is empty', async () => {
  const { services } = await openDocument({ 'casedata.json': { docketNumber: 'A1' } });
  const editor = await makeEditor('', { config: { autoSync: { objects: services.autoSyncObjects } } });
  const show = () =>
    services.autoSyncObjects.getDocumentInfo!(editor).map(({ id, getItem }) => {
      const item = getItem();
      return [id, typeof item === 'string' ? item : editor.data.stringify(item).replaceAll(/<[^>]*>/g, '')];
    });
  expect(show()).toEqual([
    ['title', '[Title]'],
    ['docket-number', 'A1'],
    ['attorney-signature', '[Attorney Signature]'],
    ['page-number', ''],
  ]);
  const [title, docketNumber] = services.autoSyncObjects.getDocumentInfo!(editor);
  title!.setItem(editor.data.parse('<p>Seal</p>'));
  docketNumber!.setItem('B2');
  expect([services.caseData.title, ...show().slice(0, 2)]).toEqual(['<p>Seal</p>', ['title', 'Seal'], ['docket-number', 'B2']]);
});

test('in a review, copies of the title say what it is to be', async () => {
  const mark = (kind: string, text: string) =>
    `<suggestion-start name="${kind}:${kind}:ann"></suggestion-start>${text}<suggestion-end name="${kind}:${kind}:ann"></suggestion-end>`;
  const { services } = await openDocument({ 'title.html': `<p>Valve ${mark('deletion', 'seal')}${mark('insertion', 'ring')}</p>` });
  const editor = await makeEditor('', { config: { autoSync: { objects: services.autoSyncObjects } } });
  const [title] = services.autoSyncObjects.getDocumentInfo!(editor);
  expect([editor.data.stringify(title!.getItem() as never), services.caseData.titleText]).toEqual(['<p>Valve ring</p>', 'Valve ring']);
});

test('a document ends once, and says when something still changes it', async () => {
  const reports: string[] = [];
  const withScope = (report: (scope: object) => void) => report({});
  setErrorReporter({ captureException: (error: Error) => void reports.push(error.message), withScope } as never);
  const { services } = await openDocument();
  let changes = 0;
  services.on('dirty', () => changes++);
  await services.destroy();
  await services.destroy();
  services.caseData.docketNumber = 'late';
  setErrorReporter(undefined);
  expect([reports, changes, services.editorsManager.editors]).toEqual([['setting dirty when destroyed'], 0, []]);
});

test('a copy for an export holds no pictures that nothing uses', async () => {
  const { services } = await openDocument();
  await services.media.createMediaFile(new File(['x'], 'x.png'));
  const copy = new MemoryFilesystem();
  services.write(copy, { excludeGraveyard: true });
  expect(copy.getFiles().filter(({ path }) => path.startsWith('graveyard'))).toEqual([]);
});
