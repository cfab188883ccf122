import { mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import { FakeDesktop } from '../../runtime/testing/fake-desktop.ts';
import { fileTypes } from '../file-types.ts';
import type { FileViewOptions } from './base-file-view.ts';
import { DraftingFileView } from './file-views.ts';
import { FakePage, TEXT } from './testing/fake-page.ts';
import { randomFrom } from './testing/random-from.ts';

let folder: string;
beforeEach(() => void (folder = mkdtempSync(join(tmpdir(), 'kelvo-view-'))));
afterEach(() => {
  vi.useRealTimers();
  rmSync(folder, { recursive: true, force: true });
});

function makeView(desktop: FakeDesktop, name = 'a', options: Partial<FileViewOptions> = {}) {
  const tempPath = join(folder, 'tmp', name);
  mkdirSync(tempPath, { recursive: true });
  const context = { desktop, userData: folder, bundleAssets: '' };
  return new DraftingFileView(fileTypes.drafting, { context, tempPath, path: join(folder, `${name}.kv`), ...options });
}

/** Three windows, whose user types, changes windows, saves, closes and opens them. In the end all that was typed is in the user's file. */
async function useDocument(seed: number): Promise<{ typed: string[]; saved: string[] }> {
  const random = randomFrom(seed);
  const pick = <Item>(items: readonly Item[]) => items[Math.floor(random() * items.length)]!;
  const desktop = new FakeDesktop();
  const closed = Promise.withResolvers<void>();
  const view = makeView(desktop, `document-${seed}`, { onClose: () => closed.resolve() });
  const pages = new Map<number, FakePage>();
  const options = { writeDelay: 12, latency: () => random() * 4, fails: () => random() < 0.03 };
  const open = async (type: 'document' | 'tools' | 'drawings') => {
    await view.openWindow({ type });
    for (const window of desktop.windows) if (!pages.has(window.id)) pages.set(window.id, new FakePage(view, window, options));
  };
  const typed: string[] = [];
  for (const type of ['document', 'tools', 'drawings'] as const) await open(type);
  for (let step = 0; step < 150; step++) {
    await pause(random() * 4);
    const window = pick(desktop.windows);
    const action = random();
    if (action < 0.6) {
      const focused = desktop.focusedWindow;
      if (!focused || focused.isInputBlocked || !pages.get(focused.id)!.isLoaded) continue;
      const id = String(1000 + typed.length);
      pages.get(focused.id)!.edit(id);
      typed.push(id);
    } else if (action < 0.85) window.focus();
    else if (action < 0.92) await view.save();
    else if (action < 0.96 && !window.page.includes('/document?')) {
      await pages.get(window.id)!.settled(); // nobody closes a window within a millisecond of typing
      window.close();
    } else await open(pick(['tools', 'drawings']));
  }
  for (const window of desktop.windows) await pages.get(window.id)!.settled();
  while (view.getWindows().length) {
    await pause(random() * 4);
    for (const dialog of desktop.dialogs) dialog.press(dialog.options.buttons?.includes('Save') ? 'Save' : undefined);
    if (!view.isClosing) view.close();
  }
  await closed.promise;
  const zip = await ZipArchive.open(readFileSync(view.path!));
  const saved = (await zip.file(TEXT)!.text()).split(' ').sort();
  return { typed, saved };
}

test('whatever is typed in any window is in the saved file, in every order of events', async () => {
  vi.useFakeTimers({ toFake: ['Date'] }); // on a busy machine, what comes late is still in time
  const seeds = Array.from({ length: 24 }, (_, index) => index + 1);
  await Promise.all(
    seeds.map(async (seed) => {
      const { typed, saved } = await useDocument(seed);
      expect(saved, `seed ${seed}`).toEqual(typed);
    }),
  );
}, 20_000);
