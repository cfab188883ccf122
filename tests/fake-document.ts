/** The folder of an open document, as a page test's shell hands it out under the lock. */
import type { FolderChanges, FolderSnapshot, SnapshotOptions } from '../shell/ipc/document-folder.ts';
import { fakeShell } from './fake-bridge.ts';

const ROOT = '/documents/a.kv';

/** Answers the document's files by path. This window is the writer; a test may replace any answer. */
export function fakeDocument(initial: Record<string, string> = {}): Map<string, string> {
  const files = new Map(Object.entries(initial));
  const changed = new Map<string, number>();
  Object.assign(fakeShell.answers, {
    isWriter: () => true,
    requestReadData: () => ROOT,
    requestWriteData: () => ROOT,
    readDocumentFolder({ since = 0, inlineLimit = Infinity }: SnapshotOptions = {}): FolderSnapshot {
      const content: number[] = [];
      const entries = [...files].map(([path, text]) => {
        const bytes = new TextEncoder().encode(text);
        const lastModified = changed.get(path) ?? 1;
        fakeShell.files[`${ROOT}/${path}`] = bytes;
        const offset = bytes.length > inlineLimit || lastModified < since ? null : content.length;
        if (offset !== null) content.push(...bytes);
        return { path, lastModified, size: bytes.length, offset };
      });
      return { now: Date.now(), entries, content: new Uint8Array(content) };
    },
    writeDocumentFolder({ written, content, deleted }: FolderChanges): void {
      for (const { path, offset, size } of written) {
        files.set(path, new TextDecoder().decode(content.subarray(offset, offset + size)));
        changed.set(path, Date.now());
      }
      for (const path of deleted) files.delete(path);
    },
  });
  return files;
}
