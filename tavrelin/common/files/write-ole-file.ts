/** Writes a compound file, in which Windows programs keep what they put into Office documents. */
import { joinBytes } from './join-bytes.ts';

const SIGNATURE = [0xd0, 0xcf, 0x11, 0xe0, 0xa1, 0xb1, 0x1a, 0xe1];
const SECTOR = 512;
const SMALL_SECTOR = 64;
/** Shorter streams lie in small sectors. */
const LARGE_STREAM = 4096;
const DIRECTORY_ENTRY = 128;
/** Tables that the header names; a chain of sectors names the others. */
const TABLES_IN_HEADER = 109;
const NUMBERS = SECTOR / 4;

const FREE = 0xffffffff;
const END = 0xfffffffe;
const IS_TABLE = 0xfffffffd;
const IS_LIST_OF_TABLES = 0xfffffffc;

/** The id of the program's class, such as "41BA6D21-A02E-11CE-8FD9-0020AFD1F20C", lets Windows find the program. */
export function writeOleFile(streams: Readonly<Record<string, Uint8Array>>, classId?: string): Uint8Array<ArrayBuffer> {
  const file = new Sectors(SECTOR);
  const small = new Sectors(SMALL_SECTOR);
  const entries = Object.entries(streams)
    .sort(([a], [b]) => a.length - b.length || (a.toUpperCase() < b.toUpperCase() ? -1 : 1))
    .map(([name, bytes]) => ({ name, size: bytes.length, start: (bytes.length < LARGE_STREAM ? small : file).add(bytes) }));
  const smallBytes = small.toBytes();
  const root = { name: 'Root Entry', size: smallBytes.length, start: file.add(smallBytes) };
  const smallTable = toNumbers(small.next, Math.ceil(small.next.length / NUMBERS) * NUMBERS);
  const smallTableAt = file.add(smallTable);
  const directoryAt = file.add(writeDirectory([root, ...entries], classId));

  const content = file.next.length;
  let [tables, lists] = [1, 0];
  while (tables * NUMBERS < content + tables + lists) {
    tables++;
    lists = Math.ceil(Math.max(0, tables - TABLES_IN_HEADER) / (NUMBERS - 1));
  }
  const tablePlaces = Array.from({ length: tables }, (_, index) => content + index);
  const next = [...file.next, ...Array<number>(tables).fill(IS_TABLE), ...Array<number>(lists).fill(IS_LIST_OF_TABLES)];
  const others = tablePlaces.slice(TABLES_IN_HEADER);
  const listOfTables = Array.from({ length: lists }, (_, index) => {
    const places = others.slice(index * (NUMBERS - 1), (index + 1) * (NUMBERS - 1));
    const following = index === lists - 1 ? END : content + tables + index + 1;
    return [...places, ...Array<number>(NUMBERS - 1 - places.length).fill(FREE), following];
  }).flat();

  const header = new Uint8Array(SECTOR);
  header.set(SIGNATURE);
  const view = new DataView(header.buffer);
  // version 3.62, little-endian, the sizes of sectors as powers of two
  for (const [index, value] of [0x3e, 3, 0xfffe, Math.log2(SECTOR), Math.log2(SMALL_SECTOR)].entries())
    view.setUint16(0x18 + 2 * index, value, true);
  const numbers = [tables, directoryAt, 0, LARGE_STREAM, smallTableAt, smallTable.length / SECTOR, lists ? content + tables : END, lists];
  header.set(toNumbers([...numbers, ...tablePlaces.slice(0, TABLES_IN_HEADER)], (SECTOR - 0x2c) / 4), 0x2c);
  return joinBytes(header, file.toBytes(), toNumbers(next, tables * NUMBERS), toNumbers(listOfTables, lists * NUMBERS));
}

/** Bytes in sectors of one size, each of which names the next of its chain. */
class Sectors {
  readonly next: number[] = [];
  private readonly pieces: Uint8Array[] = [];
  private readonly size: number;

  constructor(size: number) {
    this.size = size;
  }

  /** Gives the first sector. */
  add(bytes: Uint8Array): number {
    const start = this.next.length;
    const count = Math.ceil(bytes.length / this.size);
    for (let index = 1; index <= count; index++) this.next.push(index === count ? END : start + index);
    this.pieces.push(bytes, new Uint8Array(count * this.size - bytes.length));
    return count ? start : END;
  }
  toBytes(): Uint8Array<ArrayBuffer> {
    return joinBytes(...this.pieces);
  }
}

interface Entry {
  readonly name: string;
  readonly size: number;
  readonly start: number;
}

/** The root, then the streams in their order, which readers search as a tree. */
function writeDirectory(entries: readonly Entry[], classId: string | undefined): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(Math.ceil((entries.length * DIRECTORY_ENTRY) / SECTOR) * SECTOR);
  const view = new DataView(bytes.buffer);
  for (let at = 0; at < bytes.length; at += DIRECTORY_ENTRY) bytes.fill(0xff, at + 0x44, at + 0x50);
  for (const [index, { name, size, start }] of entries.entries()) {
    const at = index * DIRECTORY_ENTRY;
    for (let letter = 0; letter < name.length; letter++) view.setUint16(at + 2 * letter, name.charCodeAt(letter), true);
    view.setUint16(at + 0x40, 2 * name.length + 2, true);
    bytes.set([index ? 2 : 5, 1], at + 0x42);
    view.setUint32(at + 0x74, start, true);
    view.setUint32(at + 0x78, size, true);
  }
  const link = (from: number, to: number): number => {
    if (from >= to) return FREE;
    const middle = (from + to) >> 1;
    view.setUint32(middle * DIRECTORY_ENTRY + 0x44, link(from, middle), true);
    view.setUint32(middle * DIRECTORY_ENTRY + 0x48, link(middle + 1, to), true);
    return middle;
  };
  view.setUint32(0x4c, link(1, entries.length), true);
  if (classId) bytes.set(classIdBytes(classId), 0x50);
  return bytes;
}

/** Its first three numbers are little-endian. */
export function classIdBytes(classId: string): Uint8Array {
  const [first, second, third, ...rest] = classId.split('-').map((part) => part.match(/../g)!.map((byte) => parseInt(byte, 16)));
  return Uint8Array.from([first!, second!, third!].flatMap((part) => part.reverse()).concat(...rest));
}

function toNumbers(values: readonly number[], count: number): Uint8Array<ArrayBuffer> {
  const bytes = new Uint8Array(count * 4).fill(0xff);
  const view = new DataView(bytes.buffer);
  for (const [index, value] of values.entries()) view.setUint32(index * 4, value, true);
  return bytes;
}
