/** A compound file with one stream, for tests. A stream of less than 4,096 bytes lies in small sectors, as such files have it. */

const SECTOR = 512;
const END = 0xfffffffe;
const FREE = 0xffffffff;

export function makeOleFile(name: string, content: Uint8Array): Uint8Array {
  const isSmall = content.length < 4096;
  const count = Math.max(1, Math.ceil(content.length / SECTOR));
  // sector 0: the table of chains, 1: the directory, 2: that of small sectors, from 3: the content
  const file = new Uint8Array((4 + count) * SECTOR);
  const view = new DataView(file.buffer);
  const at = (sector: number) => (sector + 1) * SECTOR;
  const put = (offset: number, ...values: readonly number[]) =>
    values.forEach((value, index) => view.setUint32(offset + 4 * index, value, true));

  file.set([0xd0, 0xcf, 0x11, 0xe0, 0xa1, 0xb1, 0x1a, 0xe1]);
  view.setUint16(0x1e, 9, true);
  view.setUint16(0x20, 6, true);
  put(0x2c, 1, 1, 0, 4096, 2, 1, END, 0);
  put(0x4c, 0, ...Array<number>(108).fill(FREE));
  const chain = (length: number, first = 0) => Array.from({ length }, (_, index) => (index === length - 1 ? END : first + index + 1));
  put(at(0), END, END, END, ...chain(count, 3));
  put(at(2), ...chain(Math.ceil(content.length / 64)));

  const addEntry = (index: number, text: string, type: number, start: number, size: number) => {
    const offset = at(1) + 128 * index;
    [...text].forEach((letter, place) => view.setUint16(offset + 2 * place, letter.charCodeAt(0), true));
    view.setUint16(offset + 0x40, 2 * text.length + 2, true);
    file[offset + 0x42] = type;
    put(offset + 0x74, start, size);
  };
  addEntry(0, 'Root Entry', 5, isSmall ? 3 : END, isSmall ? content.length : 0);
  addEntry(1, name, 2, isSmall ? 0 : 3, content.length);
  file.set(content, at(3));
  return file;
}
