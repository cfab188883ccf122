/** What the file chooser shows of the disk: folders, places, and what a typed path means. */
import { readFile, readdir, stat, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, join, parse, resolve } from 'node:path';

export interface FolderEntry {
  readonly name: string;
  readonly path: string;
  readonly isFolder: boolean;
  /** Milliseconds; 0 when unknown. */
  readonly modified: number;
}
export interface FolderListing {
  readonly path: string;
  /** From the root to the folder itself. */
  readonly trail: readonly { readonly name: string; readonly path: string }[];
  readonly entries: readonly FolderEntry[];
  /** For the user, when the folder cannot be read. */
  readonly fault?: string;
}
export interface Place {
  readonly name: string;
  readonly path: string;
  readonly icon: 'home' | 'desktop' | 'documents' | 'downloads' | 'disk' | 'recent';
}
/**
 * "missing" is a free name in a folder that exists; "missing-folder" means that the parent is not
 * a folder either.
 */
export type PathKind = 'file' | 'folder' | 'missing' | 'missing-folder';

const RECENT_PLACES = 5;

export async function pathKind(path: string): Promise<PathKind> {
  // `stat` follows links, so a link to a folder counts as a folder. Any failure, a refused
  // permission included, counts as not there.
  const status = await stat(path).catch(() => undefined);
  if (status) return status.isDirectory() ? 'folder' : 'file';
  const parent = await stat(dirname(path)).catch(() => undefined);
  return parent?.isDirectory() ? 'missing' : 'missing-folder';
}

/** `typed` may be a name, a path, or begin with "~". */
export async function resolveTyped(folder: string, typed: string): Promise<{ path: string; kind: PathKind }> {
  // "~" stands for the home folder only when alone or before a slash: "~/x" lies in the home
  // folder, while "~x" is a plain name inside `folder`. An absolute path replaces `folder`
  // altogether.
  const path = resolve(folder, typed.replace(/^~(?=$|[\\/])/, homedir()));
  return { path, kind: await pathKind(path) };
}

/** Folders first; hidden ones are left out. */
export async function listFolder(path: string): Promise<FolderListing> {
  const trail: { name: string; path: string }[] = [];
  // Climbs until `dirname` returns its own argument, which happens at the root. "/a/b" gives "/",
  // "a", "b"; the root has no base name, so its path serves as its name.
  for (let at = path; ; at = dirname(at)) {
    trail.unshift({ name: basename(at) || parse(at).root, path: at });
    if (dirname(at) === at) break;
  }
  // The trail is complete before the disk is read, so a folder that cannot be read still comes
  // back with the way up from it.
  try {
    const names = (await readdir(path)).filter((name) => !name.startsWith('.'));
    const entries = await Promise.all(
      names.map(async (name): Promise<FolderEntry> => {
        const status = await stat(join(path, name)).catch(() => undefined); // a broken link
        // An entry whose `stat` failed stays in the list, as a file with time 0, instead of
        // failing the whole listing.
        return { name, path: join(path, name), isFolder: !!status?.isDirectory(), modified: status?.mtimeMs ?? 0 };
      }),
    );
    // `numeric` puts "file2" before "file10"; `sensitivity: 'base'` ignores case and accents.
    const order = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });
    // The first difference is -1 when only `a` is a folder, which puts it ahead; 0 for two of a
    // kind leaves the order to the names.
    entries.sort((a, b) => Number(b.isFolder) - Number(a.isFolder) || order.compare(a.name, b.name));
    return { path, trail, entries };
  } catch (error) {
    const isForbidden = ['EACCES', 'EPERM'].includes((error as NodeJS.ErrnoException).code ?? '');
    return { path, trail, entries: [], fault: isForbidden ? 'You may not look into this folder.' : 'This folder cannot be read.' };
  }
}

/** Folders that the user chose from, newest first. They outlast the program. */
export class RecentPlaces {
  readonly #file: string;
  /**
   * Holds the promise rather than the list, so that calls made during the first read share it.
   * Undefined until someone asks.
   */
  #paths: Promise<string[]> | undefined;

  constructor(file: string) {
    this.#file = file;
  }
  all(): Promise<string[]> {
    // An unreadable file gives an empty list at once. Text that is not a JSON list makes the kept
    // promise reject, and the outer `catch` turns that into an empty list at each call.
    return (this.#paths ??= readFile(this.#file, 'utf8').then(
      (text) => (JSON.parse(text) as unknown[]).filter((path) => typeof path === 'string'),
      () => [],
    )).catch(() => []);
  }
  async add(folder: string): Promise<void> {
    // A folder chosen again moves to the front instead of appearing twice: choosing b from [a, b,
    // c] gives [b, a, c]. Beyond the limit the oldest drops out.
    const paths = [folder, ...(await this.all()).filter((path) => path !== folder)].slice(0, RECENT_PLACES);
    // Set before the write, so the new order holds for this run even if the file cannot be
    // written.
    this.#paths = Promise.resolve(paths);
    await writeFile(this.#file, JSON.stringify(paths)).catch(() => {}); // only a convenience
  }
}

/** Those that exist. */
export async function listPlaces(recent: readonly string[]): Promise<Place[]> {
  const home = homedir();
  const all: Place[] = [
    { name: 'Home', path: home, icon: 'home' },
    { name: 'Desktop', path: join(home, 'Desktop'), icon: 'desktop' },
    { name: 'Documents', path: join(home, 'Documents'), icon: 'documents' },
    { name: 'Downloads', path: join(home, 'Downloads'), icon: 'downloads' },
    ...(process.platform === 'win32'
      ? Array.from('CDEFGHIJKLMNOPQRSTUVWXYZ', (letter): Place => ({ name: `${letter}:`, path: `${letter}:\\`, icon: 'disk' }))
      : [{ name: 'Computer', path: '/', icon: 'disk' } as const]),
  ];
  const known = new Set(all.map(({ path }) => path));
  // A recent folder that is already among the fixed places keeps only its fixed entry. A root has
  // an empty base name and shows its path instead.
  for (const path of recent) if (!known.has(path)) all.push({ name: basename(path) || path, path, icon: 'recent' });
  const kinds = await Promise.all(all.map(({ path }) => pathKind(path)));
  // `kinds` has the order of `all`, so the index pairs them. Unused drive letters and deleted
  // folders drop out here.
  return all.filter((_, i) => kinds[i] === 'folder');
}
