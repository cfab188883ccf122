/**
 * The changes of a document's folder as they were written, beside it. Each costs one flush, however many files it changes;
 * the folder itself reaches the disk later. What a power cut takes from the folder is in here.
 */
import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { crc32 } from 'node:zlib';
import type { FolderChanges } from '../ipc/document-folder.ts';
import { flushNames } from '../flush-to-disk.ts';

/** Four bytes each: the checksum of all that follows, and the length of the record before the content. */
const HEAD = 8;

export class ChangeLog {
  readonly #folder: string;
  #last: number;

  constructor(folder: string) {
    this.#folder = folder;
    this.#last = Math.max(0, ...this.#numbers());
  }

  /** On the disk when it returns; after a failure nothing of it stays. */
  add({ written, content, deleted }: FolderChanges): void {
    mkdirSync(this.#folder, { recursive: true });
    const record = Buffer.from(JSON.stringify({ written, deleted }));
    const head = Buffer.alloc(HEAD);
    head.writeUInt32LE(record.length, 4);
    head.writeUInt32LE(crc32(content, crc32(record, crc32(head.subarray(4)))));
    const path = this.#pathOf(this.#last + 1);
    try {
      writeFileSync(path, Buffer.concat([head, record, content]), { flush: true });
    } catch (error) {
      rmSync(path, { force: true });
      throw error;
    }
    flushNames(this.#folder);
    if (++this.#last === 1) flushNames(dirname(this.#folder)); // it may be new
  }

  /** In the order of writing. One that was cut off in the middle never counted. */
  *read(): Generator<FolderChanges> {
    for (const number of this.#numbers()) {
      const bytes = readFileSync(this.#pathOf(number));
      if (bytes.length < HEAD || crc32(bytes.subarray(4)) !== bytes.readUInt32LE()) continue;
      const end = HEAD + bytes.readUInt32LE(4);
      yield { ...(JSON.parse(bytes.toString('utf8', HEAD, end)) as FolderChanges), content: bytes.subarray(end) };
    }
  }

  /** The number of the newest one. */
  get last(): number {
    return this.#last;
  }

  /** The folder has them on the disk. Those that stay must not have older ones before them that are gone, so the oldest goes first. */
  forget(upTo: number): void {
    for (const number of this.#numbers()) if (number <= upTo) rmSync(this.#pathOf(number), { force: true });
  }

  #pathOf(number: number): string {
    return join(this.#folder, `${number}.log`);
  }

  #numbers(): number[] {
    let names: string[] = [];
    try {
      names = readdirSync(this.#folder);
    } catch {
      // nothing was changed yet
    }
    return names.flatMap((name) => (/^\d+\.log$/.test(name) ? parseInt(name, 10) : [])).sort((a, b) => a - b);
  }
}
