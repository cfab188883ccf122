/** A document with all its services, for tests. Its files lie in memory, and it ends with the test. */
import { onTestFinished } from 'vitest';
import type { LoadFlags, LoadOptions } from '../../base/document-service.ts';
import type { Filesystem } from '../../storage/filesystem.ts';
import { MemoryFilesystem } from '../../storage/memory-filesystem.ts';
import { initializeServicesManager, type ServicesManager, type ServicesManagerOptions } from '../services-manager.ts';

/** By path: a text, or what is stored as JSON. */
export type Entries = Readonly<Record<string, unknown>>;

export interface OpenDocument {
  readonly services: ServicesManager;
  readonly files: Filesystem;
  readonly flags: LoadFlags;
}

export async function openDocument(entries: Entries = {}, options: ServicesManagerOptions & LoadOptions = {}): Promise<OpenDocument> {
  const files = makeFiles(entries);
  const services = await initializeServicesManager(options);
  onTestFinished(() => services.destroy());
  return { services, files, flags: await services.load(files, options) };
}

export function makeFiles(entries: Entries): Filesystem {
  const files = new MemoryFilesystem();
  for (const [path, content] of Object.entries(entries)) {
    const file = files.createFile(path);
    if (typeof content === 'string') file.setText(content);
    else file.setJson(content);
  }
  return files;
}

/** The other way round. */
export async function readFiles(files: Filesystem, isWanted: (path: string) => boolean = () => true): Promise<Record<string, unknown>> {
  const read = files.getFiles().filter(({ path }) => isWanted(path));
  return Object.fromEntries(
    await Promise.all(read.map(async (file) => [file.path, await (file.extension === 'json' ? file.getJson() : file.getText())] as const)),
  );
}
