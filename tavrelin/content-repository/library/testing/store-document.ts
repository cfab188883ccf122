/** Stored documents on the test's disk, and a library that has read them. */
import { ZipArchive } from '../../../../lib/zip-archive/zip-archive.ts';
import { fakeShell } from '../../../../tests/fake-bridge.ts';
import type { Entries } from '../../../document-services/session/testing/open-document.ts';
import type { ServicesManager } from '../../../document-services/session/services-manager.ts';
import { ZipFilesystem } from '../../../document-services/storage/zip-filesystem.ts';
import { ContentRepository } from '../content-repository.ts';

export async function storeEntries(path: string, entries: Entries): Promise<void> {
  const archive = new ZipArchive();
  for (const [name, content] of Object.entries(entries))
    archive.file(name, typeof content === 'string' || content instanceof Uint8Array ? content : JSON.stringify(content));
  fakeShell.files[path] = await archive.generateAsync();
}

export async function storeDocument(path: string, services: ServicesManager): Promise<void> {
  const files = new ZipFilesystem();
  services.write(files);
  fakeShell.files[path] = await files.zipObj.generateAsync();
}

export async function openLibrary(...paths: readonly string[]): Promise<ContentRepository> {
  fakeShell.answers.getSystemPath = () => '/user';
  const repository = await ContentRepository.create();
  for (const source of await repository.watcher.add(paths)) await source.resolveFiles();
  await repository.reindex();
  for (const { searchDbManager } of repository.files) await searchDbManager!.load();
  return repository;
}
