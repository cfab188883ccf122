import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { runInNewContext } from 'node:vm';
import { expect, test } from 'vitest';
import type { Widget, WidgetAction, WidgetOptions } from '../lib/service-interfaces/document-widget.ts';
import { resourcesFolder } from './program-info.ts';

type Download = Awaited<ReturnType<Widget['downloadDocument']>>;

/** What the page around the widget gets, and the console, when the user chooses these files there. */
async function choose(files: WidgetAction['selection']['trifold'], download: () => Promise<Download>) {
  const posted: unknown[][] = [];
  const errors: unknown[][] = [];
  let options: WidgetOptions | undefined;
  // The script sees only these globals, so any other browser feature it came to use would have to
  // be added here.
  runInNewContext(readFileSync(join(resourcesFolder, 'nimbrel/host.js'), 'utf8'), {
    NimbrelWidget: (given: WidgetOptions) => {
      options = given;
      return { render: () => {}, downloadDocument: download };
    },
    parent: { postMessage: (...message: unknown[]) => posted.push(message) },
    location: { origin: 'app://nimbrel' },
    console: { error: (...values: unknown[]) => errors.push(values) },
  });
  await options!.onDocumentAction({ selection: { trifold: files }, case: { type: 'patent' } });
  return { posted, errors };
}
const file = { id: '7', fileName: 'oa.pdf' };

test('a chosen document goes to the application, and to nobody else', async () => {
  // Two files are chosen, but only the first is downloaded and sent.
  const { posted } = await choose([file, { id: '8', fileName: 'b' }], async () => ({ mimeType: 'application/pdf', base64: 'QQ==' }));
  const payload = { name: 'oa.pdf', mimeType: 'application/pdf', content: 'QQ==' };
  // The second value is the target origin, which keeps the browser from delivering the document to
  // another page.
  expect(posted).toEqual([[{ type: 'DOCUMENT_ACTION', payload }, 'app://renderer']]);
});

test('nothing is sent without a document', async () => {
  expect((await choose([], async () => ({ mimeType: '', base64: '' }))).posted).toEqual([]);
  expect((await choose([file], async () => undefined)).posted).toEqual([]);
  // A failed download must not reject the action; it ends up in the console.
  const failed = await choose([file], () => Promise.reject(new Error('offline')));
  expect([failed.posted, failed.errors[0]![0]]).toEqual([[], 'Send to kelvo failed:']);
});
