import { getContext } from '@ember/test-helpers';
import type Owner from '@ember/owner';
import type RouterService from '@ember/routing/router-service';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { fakeShell } from '../../../tests/fake-bridge.ts';
import { fakeDocument } from '../../../tests/fake-document.ts';
import { lookup, setupPage } from '../../../tests/page.ts';
import { crashReportClient } from '../../common/outside/crash-report-client.ts';
import { environment } from '../../common/environment.ts';
import { sectionFeatureConfigs } from '../../editor/feature-sets.ts';
import type FileService from '../../services/file.ts';
import type SystemMessageService from '../../services/system-message.ts';
import { MemoryFilesystem } from '../storage/memory-filesystem.ts';
import type { ServicesManager } from './services-manager.ts';
import { WindowSyncingManager } from './window-syncing-manager.ts';

const DELAY = 40;
setupPage();
let session: WindowSyncingManager;
let files: Map<string, string>;
const reports: string[] = [];
const { writeDataTimeout } = environment;
beforeEach(() => {
  Object.assign(environment, { writeDataTimeout: DELAY });
  files = fakeDocument({ 'casedata.json': '{"docketNumber":"A1"}' });
  reports.length = 0;
  vi.spyOn(crashReportClient, 'captureException').mockImplementation((error) => void reports.push((error as Error).message));
});
afterEach(() => {
  vi.useRealTimers();
  session.destroy();
  Object.assign(environment, { writeDataTimeout });
});

async function open(): Promise<ServicesManager> {
  session = await WindowSyncingManager.create((getContext() as unknown as { owner: Owner }).owner);
  await wait(5);
  return session.services;
}
const typeInto = ({ spec }: ServicesManager, text: string) => void (spec.domContainers![0]!.html = `<p>${text}</p>`);
const wait = (ms: number) => new Promise((next) => setTimeout(next, ms));
const fileEvents = () => fakeShell.events.filter(([name]) => name === 'file-event').map(([, name]) => name);
const docketNumber = () => JSON.parse(files.get('casedata.json')!).docketNumber;

test('a burst of edits is written once, a while after the last', async () => {
  Object.assign(environment, { writeDataTimeout: 10 * DELAY }); // a busy machine may keep the test waiting, too
  const services = await open();
  for (const value of ['B', 'B1', 'B12']) {
    services.caseData.docketNumber = value;
    await wait(4 * DELAY);
    expect(docketNumber()).toBe('A1');
  }
  await expect.poll(docketNumber).toBe('B12');
  await expect.poll(fileEvents).toContain('write-data-complete');
  expect(fakeShell.callsOf('writeDocumentFolder')).toHaveLength(1);
  expect(fileEvents()).toEqual(['read-data-complete', 'mark-dirty', 'write-data-complete']);
});

test('who types without a pause is written all the same', async () => {
  const services = await open();
  for (let i = 0; i < 40 && docketNumber() === 'A1'; i++) {
    services.caseData.docketNumber = `B${i}`;
    await wait(DELAY / 2);
  }
  const written = Number(docketNumber().slice(1));
  expect(written > 1 && written < 10).toBe(true);
});

test('a window that must stop writes its last changes first, and holds back what is typed until it may write and has read', async () => {
  const services = await open();
  services.caseData.docketNumber = 'last';
  fakeShell.fire('file-view:set-writer', false);
  await vi.waitFor(() =>
    expect([docketNumber(), session.isWriter, fileEvents().slice(-2)]).toEqual(['last', false, ['write-data-complete', 'writer-stopped']]),
  );
  const field = document.createElement('input');
  document.body.append(field);
  field.focus();
  await userEvent.keyboard('typed early');
  fakeShell.fire('file-view:read-data');
  fakeShell.fire('file-view:set-writer', true);
  expect(field.value).toBe('');
  await vi.waitFor(() =>
    expect([field.value, fileEvents().slice(-3)]).toEqual(['typed early', ['input-held', 'read-data-complete', 'input-released']]),
  );
  field.remove();
});

test.each([
  [undefined, 'Waiting for the changes of another window...'],
  [{ text: 'Undo' }, 'Replaced.'],
])('while input waits for another window, a message with the action %j gives way to "%s"', async (action, shown) => {
  await open();
  fakeShell.fire('file-view:set-writer', false);
  await vi.waitFor(() => expect(session.isWriter).toBe(false));
  const messages = lookup<SystemMessageService>('system-message');
  messages.success({ body: 'Replaced.', ...(action && { action }) });
  vi.useFakeTimers();
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'a', bubbles: true }));
  await vi.advanceTimersByTimeAsync(1000);
  expect(messages.activeMessage!.body).toBe(shown);
});

test('a picture that is still being stored when the user goes to another window comes along', async () => {
  const services = await open();
  const uploads = (await services.editorsManager.createDocumentEditor(sectionFeatureConfigs.description)).plugins.get('PendingActions');
  const upload = uploads.add('Upload in progress');
  fakeShell.fire('file-view:set-writer', false);
  await wait(50);
  expect(fileEvents()).not.toContain('writer-stopped');
  services.caseData.docketNumber = 'with its picture';
  uploads.remove(upload);
  await vi.waitFor(() => expect([docketNumber(), fileEvents().at(-1)]).toEqual(['with its picture', 'writer-stopped']));
});

test('requests to write while one runs become one more write', async () => {
  await open();
  let finish = () => {};
  fakeShell.answers.requestWriteData = () => new Promise((granted) => (finish = () => granted('/documents/a.kv')));
  for (let i = 0; i < 4; i++) fakeShell.fire('file-view:write-data');
  for (let i = 0; i < 4; i++) {
    finish();
    await wait(10);
  }
  expect([fakeShell.callsOf('requestWriteData').length, reports]).toEqual([2, []]);
});

test('a failed write keeps the changes, and the next one writes them all', async () => {
  const services = await open();
  const write = fakeShell.answers.writeDocumentFolder!;
  fakeShell.answers.writeDocumentFolder = () => Promise.reject(new Error('No space left'));
  services.caseData.docketNumber = 'kept';
  await vi.waitFor(() =>
    expect([docketNumber(), reports, lookup<FileService>('file').isDirty]).toEqual(['A1', ['Failed to write data'], true]),
  );
  fakeShell.answers.writeDocumentFolder = write;
  typeInto(services, 'another service');
  await vi.waitFor(() => expect(docketNumber()).toBe('kept'));
});

test('what another window wrote is taken over, and is no edit; a waiting edit is still written', async () => {
  const services = await open();
  typeInto(services, 'mine');
  files.set('casedata.json', '{"docketNumber":"theirs"}');
  services.on('reloaded', () => services.fire('dirty')); // as services do that work through what they loaded
  fakeShell.fire('file-view:read-data');
  await vi.waitFor(() => expect([services.caseData.docketNumber, session.isReloading]).toEqual(['theirs', false]));
  await vi.waitFor(() =>
    expect([files.get(services.spec.inlineSections[0]!.path), fileEvents().filter((name) => name === 'mark-dirty')]).toEqual([
      expect.stringContaining('>mine</p>'),
      ['mark-dirty'],
    ]),
  );
});

test('a page whose reload goes wrong starts anew; one that could not read stays', async () => {
  const services = await open();
  session.reloadPage = vi.fn();
  fakeShell.answers.requestReadData = () => Promise.reject(new Error('Window not found'));
  await session.reloadData.perform();
  expect([reports, services.caseData.docketNumber]).toEqual([['Failed to reload data'], 'A1']);
  fakeDocument({ 'casedata.json': '{}' });
  vi.spyOn(services.caseData, 'reloadFromFilesystem').mockImplementation(() => {
    throw new Error('Half a document');
  });
  await session.reloadData.perform();
  await vi.waitFor(() => expect(session.reloadPage).toHaveBeenCalledOnce());
});

test('a whole document can take the place of this one; what is typed while it is made waits for it', async () => {
  const services = await open();
  const source = new MemoryFilesystem();
  source.createFile('casedata.json').setJson({ docketNumber: 'other' });
  files.set('spec/old.html', '<p>old words</p>');
  const field = document.createElement('input');
  document.body.append(field);
  field.focus();
  await session.reloadFromFilesystem.perform(async () => {
    await userEvent.keyboard('abc');
    expect(field.value).toBe('');
    return source;
  });
  expect([[...files.keys()], services.caseData.docketNumber]).toEqual([['casedata.json'], 'other']);
  await vi.waitFor(() => expect(field.value).toBe('abc'));
  field.remove();
  expect(fileEvents()).toContain('mark-dirty');
});

test('what the shell says while the document loads is not lost', async () => {
  fakeShell.answers.isWriter = () => {
    fakeShell.fire('file-view:set-writer', true);
    files.set('casedata.json', '{"docketNumber":"newer"}');
    fakeShell.fire('file-view:read-data');
    return false;
  };
  const services = await open();
  await vi.waitFor(() => expect([session.isWriter, services.caseData.docketNumber]).toEqual([true, 'newer']));
});

test('a request to show another route waits for the reload that runs; unknown routes are ignored', async () => {
  await open();
  const shown: string[] = [];
  const router = lookup<RouterService>('router');
  const known = '/webapp/application/authoring/invention/tools/terms';
  // the real one begins to load the route's code, which would still run after this test
  vi.spyOn(router, 'recognize').mockImplementation((path) => (path === known ? ({} as never) : null));
  vi.spyOn(router, 'transitionTo').mockImplementation((...[route]) => {
    shown.push(`${route}, reloading: ${session.isReloading}`);
    return { followRedirects: async () => {} } as never;
  });
  fakeShell.fire('file-view:read-data');
  fakeShell.fire('navigate-to', known);
  fakeShell.fire('navigate-to', '/webapp/nowhere');
  await vi.waitFor(() => expect(shown).toEqual(['/application/authoring/invention/tools/terms, reloading: false']));
});
