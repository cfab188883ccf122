import { settled } from '@ember/test-helpers';
import { beforeEach, expect, test, vi } from 'vitest';
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import { VorlaneOutlet } from '../../lib/vorlane/vorlane-outlet.gts';
import { fakeShell } from '../../tests/fake-bridge.ts';
import { fakeDocument } from '../../tests/fake-document.ts';
import { lookup, render, setupPage } from '../../tests/page.ts';
import type { SystemMessages } from '../common/status-message.ts';
import type Service from '@ember/service';
import { ZipFilesystem } from '../document-services/storage/zip-filesystem.ts';
import type FileService from './file.ts';

setupPage();
let file: FileService;
beforeEach(() => void (file = lookup('file')));
const message = () => lookup<SystemMessages & Service>('system-message').activeMessage?.body;
const fileEvents = () => fakeShell.events.filter(([name]) => name === 'file-event').map(([, ...event]) => event.join(' '));

test('the shell hears of the first change after each write, and of every end', async () => {
  const files = fakeDocument();
  file.markDirty();
  file.markDirty();
  await file.writeFile.perform((folder) => {
    folder.createFile('a').setText('a');
    file.markDirty(); // after the data was gathered
  });
  let read: unknown;
  await file.readFile.perform(async (folder) => void (read = await folder.getFile('a')?.getText()));
  await expect(file.readFile.perform(() => Promise.reject(new Error('bad')))).rejects.toThrow('bad');
  expect([files.get('a'), read]).toEqual(['a', 'a']);
  expect(fileEvents()).toEqual(['mark-dirty', 'mark-dirty', 'write-data-complete', 'read-data-complete', 'read-data-complete']);
});

test('a write that fails says so and leaves the document as it was', async () => {
  const files = fakeDocument({ a: 'old' });
  const write = () => file.writeFile.perform((folder) => folder.createFile('a').setText('new'));
  fakeShell.answers.writeDocumentFolder = () => Promise.reject(new Error('No space left'));
  await expect(write()).rejects.toThrow('No space left');
  expect([files.get('a'), file.isDirty, fileEvents()]).toEqual(['old', true, ['write-data-complete true']]);

  fakeShell.answers.requestWriteData = () => 'writing';
  await write();
  fakeShell.answers.requestWriteData = () => 'reader';
  await expect(write()).rejects.toThrow('Trying to write data, but not allowed');
  expect(fileEvents()).toHaveLength(1);
});

test('files open by their extension, in any letter case', async () => {
  await file.openFile.perform({ path: '/a/Case.KVX' });
  expect(fakeShell.callsOf('openApplicationFile')).toEqual([['/a/Case.KVX']]);
  await file.openFile.perform({ path: '/a/report.pdf' });
  expect(message()).toBe('Cannot open report.pdf. .pdf files are not supported.');
  await file.openFile.perform({ path: '/a/old.DOC' });
  expect(message()).toBe('The .doc file type is not supported. Please save the document as a .docx and try again.');
  await file.openFile.perform({});
  expect(fakeShell.callsOf('chooseFileForOpen')).toEqual([['drafting']]);
});

test.each([
  [
    'password',
    [0xd0, 0xcf, 0x11, 0xe0],
    'It is protected by a password. Please open it in Word, remove the password and save it as a .docx.',
  ],
  ['text', [0x61], 'It is damaged, or of another kind than its name says.'],
  ['gone', undefined, 'The file does not exist any more.'],
])('a file that cannot be read says why: %s', async (name, content, reason) => {
  const path = `/a/${name}.kv`;
  if (content) fakeShell.files[path] = new Uint8Array(content);
  expect(await file.loadFileDataForReview.perform(path)).toBeUndefined();
  expect(message()).toBe(`Cannot open '${name}.kv'. ${reason}`);
});

test('before a Word file is converted, the user says what to create; closing the question opens nothing', async () => {
  await render(VorlaneOutlet);
  const choose = file.chooseDocxTagCreationOptions();
  await settled();
  document.querySelector<HTMLInputElement>('dialog input')!.click();
  document.querySelector<HTMLButtonElement>('dialog .is-primary')!.click();
  expect(await choose).toEqual({ createAndTagTerms: false, createAndTagParts: true });

  const opened = file.openFile.perform({ path: '/a/Draft.DOCX' });
  await settled();
  document.querySelector<HTMLButtonElement>('dialog [data-test-close-modal]')!.click();
  await opened;
  expect([fakeShell.callsOf('newFile'), message()]).toEqual([[], undefined]);
});

test('a new document starts from a temporary file, which goes afterwards', async () => {
  const source = new ZipArchive().file('a', 'text');
  let given: ZipArchive | undefined;
  fakeShell.answers.newFile = async (_, options) => {
    given = await ZipArchive.open(fakeShell.files[options!.initialDataPath!] as Uint8Array);
    throw new Error('refused');
  };
  const blob = new Blob([await source.generateAsync()]);
  await expect(file.newFile.perform('drafting', { initialDataBlob: blob })).rejects.toThrow('refused');
  expect([await given!.file('a')!.text(), fakeShell.files]).toEqual(['text', {}]);
});

test.each([
  [true, ['media/x/original', 'spec/first-page-header.html', 'spec/header.html', 'spec/index.json', 'styles/index.json']],
  [false, ['media/x/original', 'spec/header.html', 'styles/index.json']],
])('a style template has the page styles alone (with first-page banners: %s)', async (hasBanners, expected) => {
  const source = new ZipArchive().file('spec/index.json', JSON.stringify({ useDifferentFirstPageBanners: hasBanners, sections: [] }));
  const others = ['styles/index.json', 'media/x/original', 'spec/header.html', 'spec/first-page-header.html', 'claims/a.html'];
  for (const path of others) source.file(path, path);
  fakeShell.files['/a/b.kv'] = await source.generateAsync();
  let paths: string[] = [];
  fakeShell.answers.newFile = async (_, options) => {
    const archive = await ZipArchive.open(fakeShell.files[options!.initialDataPath!] as Uint8Array);
    paths = archive.entries.map((entry) => entry.path).sort();
    expect(JSON.parse(await archive.file('casedata.json')!.text())).toEqual({ contentMode: 'ep-office-action', isPageSizeA4: true });
    expect(options!.onRenderedEvent).toEqual(['open-as-style-template', '/a/b.kv']);
  };
  await file.openFileAsStyleTemplate.perform({ path: '/a/b.kv' });
  expect([paths, message()]).toEqual([['casedata.json', ...expected], undefined]);
});

test('an export that cannot be written tells why', async () => {
  const failures = {
    EBUSY: 'Cannot overwrite file since it is open by another application. Please quit any applications that have it open and try again.',
    EPERM: 'You do not have permission to save a file there.',
    EIO: 'Unable to save a file there (EIO)',
  };
  fakeShell.answers.exportFileAs = (name) => `/out/${name}`;
  expect(await file.exportFileAs.perform('text', 'a.txt')).toBe('/out/a.txt');
  expect(await file.exportFilesystem.perform(new ZipFilesystem())).toBe('/out/export.kv');
  for (const [code, text] of Object.entries(failures)) {
    vi.spyOn(fakeShell, 'files', 'get').mockImplementationOnce(() => {
      throw { message: 'no', name: 'Error', code };
    });
    expect([await file.exportFileAs.perform('text', 'a.txt'), message()]).toEqual([null, text]);
  }
});
