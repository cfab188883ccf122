/** An entry as it stands in an archive, and archives written from such entries. Zip64 is only read: a page could not hold so much. */
export interface StoredEntry {
  readonly path: string;
  /** Date in the upper, time in the lower 16 bits, as MS-DOS has them. */
  readonly time: number;
  /** 0 stored, 8 deflated. */
  readonly method: number;
  readonly isEncrypted: boolean;
  readonly crc: number;
  /** Inflated, in bytes. */
  readonly size: number;
  readonly data: Uint8Array<ArrayBuffer>;
}

export const SIGNATURES = { entry: 0x04034b50, directory: 0x02014b50, end: 0x06054b50, zip64End: 0x06064b50, zip64Locator: 0x07064b50 };
export const FLAGS = { encrypted: 1, utf8: 2 ** 11 };

export function writeArchive(entries: readonly StoredEntry[]): Uint8Array<ArrayBuffer> {
  const names = entries.map(({ path }) => new TextEncoder().encode(path));
  const directoryStart = entries.reduce((sum, { data }, index) => sum + 30 + names[index]!.length + data.length, 0);
  const length = names.reduce((sum, name) => sum + 46 + name.length, directoryStart) + 22;
  if (length > 0xffffffff || entries.length > 0xfffe) throw new Error('There is too much for one zip archive.');

  const bytes = new Uint8Array(length);
  const view = new DataView(bytes.buffer);
  let at = 0;
  const short = (value: number) => view.setUint16((at += 2) - 2, value, true);
  const long = (value: number) => view.setUint32((at += 4) - 4, value, true);
  const put = (part: Uint8Array) => bytes.set(part, (at += part.length) - part.length);
  const putHead = ({ path, time, method, isEncrypted, crc, size, data }: StoredEntry, nameLength: number) => {
    short(20); // readers need version 2.0
    short((isEncrypted ? FLAGS.encrypted : 0) | (nameLength > path.length ? FLAGS.utf8 : 0));
    short(method);
    for (const value of [time, crc, data.length, size]) long(value);
    short(nameLength);
    short(0); // no extra fields
  };

  const offsets = entries.map((entry, index) => {
    const offset = at;
    long(SIGNATURES.entry);
    putHead(entry, names[index]!.length);
    put(names[index]!);
    put(entry.data);
    return offset;
  });
  entries.forEach((entry, index) => {
    long(SIGNATURES.directory);
    short(20);
    putHead(entry, names[index]!.length);
    for (let field = 0; field < 3; field++) short(0); // comment, disk, kind
    long(0);
    long(offsets[index]!);
    put(names[index]!);
  });
  long(SIGNATURES.end);
  long(0);
  short(entries.length);
  short(entries.length);
  long(length - 22 - directoryStart);
  long(directoryStart);
  return bytes;
}

/** Years outside 1980 to 2107 become the nearest that the format knows. */
export function toDosTime(date: Date): number {
  const year = date.getFullYear();
  if (!(year >= 1980)) return 0x210000;
  if (year > 2107) return 0xff9fbf7d;
  const day = ((year - 1980) << 9) | ((date.getMonth() + 1) << 5) | date.getDate();
  return ((day << 16) | (date.getHours() << 11) | (date.getMinutes() << 5) | (date.getSeconds() >> 1)) >>> 0;
}

export function fromDosTime(time: number): Date {
  const day = time >>> 16;
  return new Date((day >> 9) + 1980, ((day >> 5) & 15) - 1, day & 31, (time >> 11) & 31, (time >> 5) & 63, (time & 31) * 2);
}
