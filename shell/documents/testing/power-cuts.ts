/**
 * Cuts the power: knows of all files below a folder what is on the disk itself, and can make the folder what a start after a cut would find.
 * A file that was not flushed is then whole, empty or torn; of a folder that was not flushed, any of its later states may be there.
 * Works by taking the place of the functions of `node:fs` that change something.
 */
import fs from 'node:fs';
import { syncBuiltinESMExports } from 'node:module';
import { join, relative, sep } from 'node:path';

interface FileNode {
  readonly content: Buffer;
  /** What may be found after a cut. */
  readonly after: readonly Buffer[];
}
/** Names and the marks of files and folders (`markOf`); the first state is that on the disk. */
type FolderStates = ReadonlyMap<string, string>[];

const CHANGING = ['writeFile', 'rename', 'rm', 'unlink', 'mkdir', 'copyFile'] as const;

export class PowerCuts implements Disposable {
  readonly #root: string;
  readonly #files = new Map<string, FileNode>();
  readonly #folders = new Map<string, FolderStates>();
  readonly #restore: (() => void)[] = [];
  /** Called whenever a cut would find something else than before. */
  onMoment: () => void = () => {};

  constructor(root: string) {
    this.#root = root;
    this.#look(true);
    this.#replace();
  }

  /** Each file and folder as it would be found, by its path. `random` gives numbers from 0 to 1. */
  cut(random: () => number): Map<string, Buffer | null> {
    const pick = <Item>(items: readonly Item[]): Item => items[Math.floor(random() * items.length)]!;
    const found = new Map<string, Buffer | null>();
    const walk = (mark: string, path: string) => {
      const states = this.#folders.get(mark);
      found.set(path, states ? null : pick(this.#files.get(mark)!.after));
      if (states) for (const [name, inner] of pick(states)) walk(inner, join(path, name));
    };
    walk(markOf(this.#root), '');
    return found;
  }

  [Symbol.dispose](): void {
    for (const restore of this.#restore) restore();
    syncBuiltinESMExports();
  }

  /** Takes over what changed. `isFlushed`: all of it is on the disk. */
  #look(isFlushed = false): void {
    const visit = (path: string) => {
      const mark = markOf(path);
      if (fs.statSync(path).isDirectory()) {
        const names = new Map(fs.readdirSync(path).map((name) => [name, markOf(join(path, name))]));
        const states = this.#folders.get(mark) ?? [isFlushed ? names : new Map<string, string>()];
        if (String([...states.at(-1)!]) !== String([...names])) states.push(names);
        this.#folders.set(mark, states);
        for (const name of names.keys()) visit(join(path, name));
      } else {
        const content = fs.readFileSync(path);
        const known = this.#files.get(mark);
        if (known?.content.equals(content)) return;
        const torn = Buffer.concat([content.subarray(0, content.length / 2), Buffer.alloc(Math.ceil(content.length / 2))]);
        this.#files.set(mark, { content, after: isFlushed ? [content] : [...(known?.after ?? []), Buffer.alloc(0), torn, content] });
      }
    };
    visit(this.#root);
  }

  #flush(path: string): void {
    const mark = markOf(path);
    const file = this.#files.get(mark);
    if (file) this.#files.set(mark, { ...file, after: [file.content] });
    const states = this.#folders.get(mark);
    if (states) this.#folders.set(mark, states.slice(-1));
  }

  #changed(path: unknown, options?: unknown): void {
    if (typeof path !== 'string' || relative(this.#root, path).split(sep)[0] === '..') return;
    this.#look();
    this.onMoment();
    if (!(options as { flush?: boolean } | undefined)?.flush) return;
    this.#flush(path);
    this.onMoment();
  }

  #replace(): void {
    const take = (owner: any, name: string, make: (original: any) => unknown) => {
      const original = owner[name];
      owner[name] = make(original);
      this.#restore.push(() => (owner[name] = original));
    };
    for (const name of CHANGING) {
      take(fs, `${name}Sync`, (original) => (...args: unknown[]) => {
        const result = original(...args);
        this.#changed(args[0], args[2]);
        return result;
      });
      take(fs.promises, name, (original) => async (...args: unknown[]) => {
        const result = await original(...args);
        this.#changed(args[0], args[2]);
        return result;
      });
    }
    const opened = new Map<number, string>();
    take(fs, 'openSync', (original) => (path: string, ...rest: unknown[]) => {
      const handle = original(path, ...rest);
      opened.set(handle, path);
      return handle;
    });
    take(fs, 'fsyncSync', (original) => (handle: number) => {
      original(handle);
      this.#flush(opened.get(handle)!);
      this.onMoment();
    });
    take(fs.promises, 'open', (original) => async (path: string, ...rest: unknown[]) => {
      const handle = await original(path, ...rest);
      const sync = async () => {
        if (!fs.existsSync(path)) return;
        this.#flush(path);
        this.onMoment();
      };
      return Object.assign(handle, { sync });
    });
    syncBuiltinESMExports();
  }
}

/** The same for a file whatever its name; numbers alone are used again. */
function markOf(path: string): string {
  const { ino, birthtimeNs } = fs.statSync(path, { bigint: true });
  return `${ino}-${birthtimeNs}`;
}
