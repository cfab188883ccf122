/** The pictures of what was copied in an Office program: its HTML names files that the program has put into the temporary folder. */
import shellBridge from './shell-bridge.ts';

const signatures: readonly (readonly [type: string, start: readonly number[]])[] = [
  ['image/png', [0x89, 0x50, 0x4e, 0x47]],
  ['image/jpeg', [0xff, 0xd8, 0xff]],
  ['image/gif', [0x47, 0x49, 0x46, 0x38]],
];

/** Undefined for any other file: copied HTML may come from a web page, which could name whatever the user has. */
export async function readClipboardPicture(url: string): Promise<{ readonly bytes: Uint8Array; readonly type: string } | undefined> {
  if (!/^file:/i.test(url)) return undefined;
  const { files, os, path, url: urls } = shellBridge.system;
  const file = path.resolve(urls.fileURLToPath(url));
  const place = path.relative(path.resolve(os.tmpdir()), file);
  if (!place || place.startsWith('..') || path.isAbsolute(place)) return undefined;
  const bytes = await files.promises.readFile(file);
  const type = signatures.find(([, start]) => start.every((byte, index) => bytes[index] === byte))?.[0];
  return type ? { bytes, type } : undefined;
}
