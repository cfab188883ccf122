import { expect, test, vi } from 'vitest';
import { setupPage, lookup } from '../../../tests/page.ts';
import { openDocument } from '../../document-services/session/testing/open-document.ts';
import { ZipFilesystem } from '../../document-services/storage/zip-filesystem.ts';
import type { MergeContext } from '../../docx-import/merge-context.ts';
import { makePackage, p } from '../../docx-library/testing/make-docx.ts';
import type SystemMessageService from '../../services/system-message.ts';
import { FileMerge, validateMergeFile } from './file-merge.ts';

setupPage();

const ann = { uuid: 'ann', name: 'Ann' };
const comment = 'e1234567890123456789012345678901';
const time = '2026-12-01T10:00:00.000Z';
const claim = (filename: string) => ({ filename, previousStatus: '' });
const version = {
  'spec/index.json': { sections: [{ proxyType: 'claims', id: 'c', title: 'Claims', options: {} }] },
  'claims/index.json': { claims: [claim('a.html')] },
  'claims/a.html': `<p>A <comment-start name="${comment}"></comment-start>lid<comment-end name="${comment}"></comment-end>.</p>`,
  'comments.json': {
    threads: [
      { guid: comment, locator: { path: 'claims/a.html' }, comments: [{ guid: 'k', author: ann, timestamp: time, content: 'why?' }] },
    ],
  },
  'term/t.json': { html: 'lid' },
};

async function open(entries = {}) {
  const { services } = await openDocument(entries);
  const opened: [string, unknown][] = [];
  const modals = { open: (name: string, context?: unknown) => void opened.push([name, context]), close: vi.fn() };
  const window = { services, modals, messageService: lookup<SystemMessageService>('system-message'), features: {} };
  const merge = new FileMerge(
    { lookup: () => undefined } as never,
    {
      ...window,
      getZippedContent: () => {
        const filesystem = new ZipFilesystem();
        services.write(filesystem);
        return filesystem.zipObj;
      },
      reloadFile: { perform: vi.fn() },
      exportBlobTask: { perform: vi.fn() },
    } as never,
  );
  const read = async (file: File) => {
    await merge.triggerMergeFileTask.perform(file);
    return opened.at(-1)?.[1] as MergeContext;
  };
  return { services, merge, opened, read, texts: () => services.claims.claims.map(({ text }) => text) };
}

async function kvFile(entries: Readonly<Record<string, unknown>>): Promise<File> {
  const { files } = await openDocument(entries);
  const filesystem = new ZipFilesystem();
  await files.copyTo(filesystem);
  return new File([await filesystem.zipObj.generateAsync()], 'lid.v2.kv');
}

test('the claims of another document take the place of an empty one; what the user leaves out stays away', async () => {
  const { services, merge, read, texts } = await open({
    ...version,
    'claims/a.html': '<p> </p>',
    'comments.json': { threads: [] },
    'term/t.json': { html: 'pot' },
  });
  const context = await read(await kvFile(version));
  expect([context.quotedFilename, context.mergeableItems.claimDisplay, context.hasStyles, context.userOptions.tagTerms]).toEqual([
    '"lid"',
    '1 Claim',
    false,
    false,
  ]);
  context.userOptions.includeClaims = false;
  await merge.mergeFileTask.perform(context);
  expect([texts().map((text) => text.trim()), services.terms.terms.map(({ richText }) => richText)]).toEqual([[''], ['pot', 'lid']]);
  context.userOptions.includeClaims = true;
  await merge.mergeFileTask.perform(context);
  expect(texts()).toEqual(['A lid.']);
});

test('two versions of a document keep their comments apart', async () => {
  const { services, merge, read } = await open(version);
  await merge.mergeFileTask.perform(await read(await kvFile(version)));
  const names = services.claims.claims.map(({ html }) => /comment-start name="([^"]*)"/.exec(html)?.[1]);
  expect(names).toEqual(services.comments.threads.map(({ guid }) => guid));
  expect(new Set(names).size).toBe(2);
});

test('a Word file is read as content; what is no document is refused with a reason', async () => {
  const { opened, read } = await open();
  const context = await read(new File([await makePackage([p('CLAIMS'), p('1. A lid.')].join(''))], 'Report.DOCX'));
  expect(['mergeRevisions' in context, context.userOptions.tagTerms, context.mergeableItems.claimCount]).toEqual([false, true, 1]);
  await read(new File(['no zip'], 'x.kv'));
  expect(opened).toHaveLength(1);
  expect(lookup<SystemMessageService>('system-message').activeMessage?.body).toContain('Unable to read the contents of "x".');
  expect(['Report.DOCX', 'a.qv', 'report.doc', 'report.pdf'].map((name) => validateMergeFile({ name }))).toEqual([
    true,
    true,
    false,
    false,
  ]);
});
