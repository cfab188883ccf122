/*
 * Asks the navigator directly, with requests that seem to come from windows of a test program.
 * Three documents are opened, and their order gives the window indexes used throughout. The first
 * round runs before any navigator is stored and expects the errors; then the files are written
 * into the documents' temporary folders and the same questions bring their contents.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { rejectionNavigator } from './rejection-navigator.ts';
import { testApp } from './testing/test-app.ts';

const address = 'app://rejection-navigator/';

test('a prosecution window shows the navigator of its own document', async () => {
  using own = await testApp();
  const { windowManager } = own.app;
  // Joins status and body into one text to compare. undefined means that the request was not
  // answered at all, which differs from an error; an index without a window sends none.
  const ask = async (windowIndex: number, url = address) => {
    const request = { url, method: 'GET', headers: {}, body: Buffer.alloc(0), window: own.desktop.windows[windowIndex] };
    const answer = await rejectionNavigator(request, (id) => windowManager.getFileView(id));
    return answer && `${answer.status} ${answer.body}`;
  };
  const [us, ep] = [await windowManager.openNewFileView('us-prosecution'), await windowManager.openNewFileView('ep-prosecution')];
  await windowManager.openNewFileView('drafting');
  expect([await ask(0), await ask(1)]).toEqual([
    '500 Unable to generate rejection navigator',
    '500 Unable to generate objection navigator',
  ]);

  // Fails if the folder is already there, so the errors above did come from missing files.
  const write = (folder: string, name: string, content: string) => {
    mkdirSync(folder);
    writeFileSync(join(folder, name), content);
  };
  // The American document keeps its page as base64 behind the comma of a data address; the
  // European one is a plain file.
  const url = `data:text/html;base64,${Buffer.from('<p>US').toString('base64')}`;
  write(join(us!.tempPath, 'prosecution-package'), 'index.json', JSON.stringify({ generated: { claimChart: { url } } }));
  write(join(ep!.tempPath, 'ep-prosecution'), 'rejection-navigator.html', '<p>EP');
  // No answer for the drafting window, for a missing window and for another host.
  expect([await ask(0), await ask(1), await ask(2), await ask(9), await ask(0, 'app://other/')]).toEqual([
    '200 <p>US',
    '200 <p>EP',
    undefined,
    undefined,
    undefined,
  ]);
});
