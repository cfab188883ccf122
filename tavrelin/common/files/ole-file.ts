/** Reads a stream out of a compound file, in which Windows programs keep what they put into Office documents. */
import { joinBytes } from './join-bytes.ts';

const SIGNATURE = [0xd0, 0xcf, 0x11, 0xe0];
const HEADER_TABLE = 0x4c;
/** Greater numbers mark free sectors and ends of chains. */
const LAST_SECTOR = 0xfffffffa;
const DIRECTORY_ENTRY = 128;
const ROOT = 5;
const STREAM = 2;

/** Upper and lower case are the same. Undefined when there is no such stream, or the file is damaged. */
export function readOleStream(bytes: Uint8Array, name: string): Uint8Array | undefined {
  if (SIGNATURE.some((byte, index) => bytes[index] !== byte) || bytes.length < 512) return undefined;
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const header = (offset: number) => view.getUint32(offset, true);
  const sectorSize = 2 ** view.getUint16(0x1e, true);
  const smallSize = 2 ** view.getUint16(0x20, true);
  const file = (sector: number) => bytes.subarray((sector + 1) * sectorSize, (sector + 2) * sectorSize);

  const tables = numbers(bytes.subarray(HEADER_TABLE, 512));
  const seen = new Set<number>();
  for (let sector = header(0x44); sector <= LAST_SECTOR && !seen.has(sector);) {
    seen.add(sector);
    const more = numbers(file(sector));
    sector = more.pop() ?? Infinity;
    tables.push(...more);
  }
  const next = tables.filter((sector) => sector <= LAST_SECTOR).flatMap((sector) => numbers(file(sector)));
  const directory = readChain(header(0x30), next, file);
  const entries = Array.from({ length: Math.floor(directory.length / DIRECTORY_ENTRY) }, (_, index) =>
    readEntry(directory.subarray(index * DIRECTORY_ENTRY, (index + 1) * DIRECTORY_ENTRY)),
  );
  const entry = entries.find((found) => found.type === STREAM && found.name.toLowerCase() === name.toLowerCase());
  if (!entry) return undefined;
  if (entry.size >= header(0x38)) return readChain(entry.start, next, file).subarray(0, entry.size);

  const small = readChain(entries.find(({ type }) => type === ROOT)?.start ?? Infinity, next, file);
  const nextSmall = numbers(readChain(header(0x3c), next, file));
  const content = readChain(entry.start, nextSmall, (sector) => small.subarray(sector * smallSize, (sector + 1) * smallSize));
  return content.subarray(0, entry.size);
}

function numbers(bytes: Uint8Array): number[] {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  return Array.from({ length: Math.floor(bytes.length / 4) }, (_, index) => view.getUint32(index * 4, true));
}

function readEntry(bytes: Uint8Array): { name: string; type: number; start: number; size: number } {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  const length = Math.max(0, Math.min(64, view.getUint16(0x40, true)) - 2);
  const name = new TextDecoder('utf-16le').decode(bytes.subarray(0, length));
  return { name, type: bytes[0x42]!, start: view.getUint32(0x74, true), size: view.getUint32(0x78, true) };
}

/** Follows the sectors from one to the next. A damaged chain may lead back into itself. */
function readChain(start: number, next: readonly number[], read: (sector: number) => Uint8Array): Uint8Array {
  const sectors = new Set<number>();
  for (let sector = start; sector < next.length && !sectors.has(sector); sector = next[sector]!) sectors.add(sector);
  return joinBytes(...Array.from(sectors, read));
}
