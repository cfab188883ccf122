/** The files beside copied HTML: an Office program puts pictures and objects into the temporary folder, and the HTML names them. */
import shellBridge from '../shell-bridge.ts';

const signatures: readonly (readonly [type: string, start: readonly number[]])[] = [
  ['image/png', [0x89, 0x50, 0x4e, 0x47]],
  ['image/jpeg', [0xff, 0xd8, 0xff]],
  ['image/gif', [0x47, 0x49, 0x46, 0x38]],
  ['application/x-ole-storage', [0xd0, 0xcf, 0x11, 0xe0]],
];

export interface ClipboardFile {
  readonly bytes: Uint8Array;
  /** A picture or an OLE file. */
  readonly type: string;
}

/** Undefined for any other file: copied HTML may come from a web page, which could name whatever the user has. */
export async function readClipboardFile(url: string): Promise<ClipboardFile | undefined> {
  if (!/^file:/i.test(url)) return undefined;
  const { files, os, path, url: urls } = shellBridge.system;
  const file = path.resolve(urls.fileURLToPath(url));
  const place = path.relative(path.resolve(os.tmpdir()), file);
  if (!place || place.startsWith('..') || path.isAbsolute(place)) return undefined;
  const bytes = await files.promises.readFile(file);
  const type = signatures.find(([, start]) => start.every((byte, index) => bytes[index] === byte))?.[0];
  return type ? { bytes, type } : undefined;
}

export async function readClipboardPicture(url: string): Promise<ClipboardFile | undefined> {
  const file = await readClipboardFile(url);
  return file?.type.startsWith('image/') ? file : undefined;
}
