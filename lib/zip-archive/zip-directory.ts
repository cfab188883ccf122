/**
 * Reads an archive's directory at its end, which alone counts: what stands between the entries may be left over or crafted.
 * One bad entry must not cost the others: links and names that lead out of the folder are left out, damage shows when the entry is read.
 */
import { crc32 } from './zip-compression.ts';
import { FLAGS, SIGNATURES, type StoredEntry } from './zip-format.ts';
import type { ZipLimits } from './zip-archive.ts';

const NOT_A_ZIP = 'This is not a zip archive, or it is damaged.';

export function readDirectory(bytes: Uint8Array, limits: ZipLimits): StoredEntry[] {
  try {
    return read(bytes, limits);
  } catch (error) {
    if (error instanceof RangeError) throw new Error(NOT_A_ZIP, { cause: error }); // a length or place leads out of the file
    throw error;
  }
}

/** The path with "/" only. Throws when unpacking it would write outside the folder. */
export function safePath(name: string): string {
  const path = name.replaceAll('\\', '/');
  if (isUnsafe(path)) throw new Error(`"${name}" is a bad name for an entry of a zip archive.`);
  return path;
}
const isUnsafe = (path: string): boolean => !path || /^\/|^[a-z]:|(^|\/)\.\.(\/|$)|\0/i.test(path);

function read(bytes: Uint8Array, limits: ZipLimits): StoredEntry[] {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const entries = new Map<string, StoredEntry>();
  let total = 0;
  let { at, count } = findDirectory(view);
  for (; count > 0; count--) {
    if (view.getUint32(at, true) !== SIGNATURES.directory) throw new Error(NOT_A_ZIP);
    const short = (offset: number) => view.getUint16(at + offset, true);
    const long = (offset: number) => view.getUint32(at + offset, true);
    const nameEnd = at + 46 + short(28);
    const end = nameEnd + short(30) + short(32);
    if (end > bytes.length) throw new Error(NOT_A_ZIP);
    const extra = readExtraFields(view, nameEnd, nameEnd + short(30));
    const name = readName(bytes.subarray(at + 46, nameEnd), short(8), extra.get(0x7075));

    // a zip64 field holds those of the three that are too large for their places, in this order
    const large = extra.get(1);
    let used = 0;
    const [size, packedSize, offset] = [long(24), long(20), long(42)].map((value) =>
      value === 0xffffffff && large ? Number(large.getBigUint64((used += 8) - 8, true)) : value,
    ) as [number, number, number];

    total += size;
    if (size > limits.entry || total > limits.archive) throw new Error(`The zip archive is too large: "${name}" would not fit.`);
    // the upper half of the attributes is a Unix file mode; unpacked, a link could lead anywhere
    const isLink = long(38) >>> 28 === 0xa;
    const path = name.replaceAll('\\', '/');
    if (!isLink && !path.endsWith('/') && !isUnsafe(path)) {
      entries.delete(path); // programs that append to an archive leave the old entry in it
      const data = findData(view, offset, packedSize);
      const isEncrypted = (short(8) & FLAGS.encrypted) !== 0;
      entries.set(path, { path, time: long(12), method: short(10), isEncrypted, crc: long(16), size, data });
    }
    at = end;
  }
  return [...entries.values()];
}

function findDirectory(view: DataView): { at: number; count: number } {
  // a comment of up to 65,535 bytes may follow the end record
  for (let at = view.byteLength - 22; at >= Math.max(0, view.byteLength - 22 - 0xffff); at--) {
    if (view.getUint32(at, true) !== SIGNATURES.end) continue;
    if (at >= 20 && view.getUint32(at - 20, true) === SIGNATURES.zip64Locator) {
      const end = Number(view.getBigUint64(at - 12, true));
      if (view.getUint32(end, true) !== SIGNATURES.zip64End) throw new Error(NOT_A_ZIP);
      return { at: Number(view.getBigUint64(end + 48, true)), count: Number(view.getBigUint64(end + 32, true)) };
    }
    return { at: view.getUint32(at + 16, true), count: view.getUint16(at + 10, true) };
  }
  throw new Error(NOT_A_ZIP);
}

/** Empty when it is not where it should be. */
function findData(view: DataView, offset: number, length: number): Uint8Array<ArrayBuffer> {
  if (offset + 30 > view.byteLength || view.getUint32(offset, true) !== SIGNATURES.entry) return new Uint8Array();
  const start = offset + 30 + view.getUint16(offset + 26, true) + view.getUint16(offset + 28, true);
  if (start + length > view.byteLength) return new Uint8Array();
  return new Uint8Array(view.buffer as ArrayBuffer, view.byteOffset + start, length);
}

/** The last field of a kind counts. */
function readExtraFields(view: DataView, at: number, end: number): Map<number, DataView> {
  const fields = new Map<number, DataView>();
  while (at + 4 <= end) {
    const length = Math.min(view.getUint16(at + 2, true), end - at - 4);
    fields.set(view.getUint16(at, true), new DataView(view.buffer, view.byteOffset + at + 4, length));
    at += 4 + length;
  }
  return fields;
}

/** Older programs add the UTF-8 name in a field with the CRC-32 of the name it belongs to. */
function readName(name: Uint8Array, flags: number, unicode: DataView | undefined): string {
  if (unicode && unicode.byteLength > 5 && unicode.getUint8(0) === 1 && unicode.getUint32(1, true) === crc32(name)) {
    name = new Uint8Array(unicode.buffer, unicode.byteOffset + 5, unicode.byteLength - 5);
  } else if (!(flags & FLAGS.utf8)) {
    try {
      return new TextDecoder('utf-8', { fatal: true }).decode(name);
    } catch {
      return new TextDecoder('windows-1252').decode(name);
    }
  }
  return new TextDecoder().decode(name);
}
