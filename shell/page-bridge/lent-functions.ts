/** The shell's end of what `bridge-page.ts` lends pages: files, temporary files, compression, the log, and outside programs. */
import fs, { constants, type Stats } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join, relative } from 'node:path';
import { randomUUID } from 'node:crypto';
import { gunzipSync, gzipSync } from 'node:zlib';
import type { Desktop } from '../../runtime/desktop.ts';
import type { PageCommands } from '../../runtime/page-services.ts';
import type { FileStatus } from '../ipc/lent-system.ts';
import type { TemporaryFileOptions } from '../ipc/shell-bridge.ts';
import type { LogLevel } from '../ipc/shell-configuration.ts';
import { createLogger } from '../logger.ts';

const log = createLogger('page');
const files = fs.promises;

type Tests = { [Name in keyof FileStatus as FileStatus[Name] extends () => boolean ? Name : never]: boolean };
/** A status on its way: functions and dates cannot cross. */
export interface PlainStatus {
  readonly times: Readonly<Record<'atime' | 'mtime' | 'ctime' | 'birthtime', number>>;
  readonly tests: Tests;
  readonly [name: string]: unknown;
}

function plainStatus(stats: Stats): PlainStatus {
  const { dev, ino, mode, nlink, uid, gid, rdev, size, blksize, blocks } = stats;
  return {
    ...{ dev, ino, mode, nlink, uid, gid, rdev, size, blksize, blocks },
    times: { atime: stats.atimeMs, mtime: stats.mtimeMs, ctime: stats.ctimeMs, birthtime: stats.birthtimeMs },
    tests: {
      isFile: stats.isFile(),
      isDirectory: stats.isDirectory(),
      isBlockDevice: stats.isBlockDevice(),
      isCharacterDevice: stats.isCharacterDevice(),
      isSymbolicLink: stats.isSymbolicLink(),
      isFIFO: stats.isFIFO(),
      isSocket: stats.isSocket(),
    },
  };
}

/** A free name; nobody else can guess it. */
function temporaryName({ prefix = 'kelvo-', postfix = '' }: TemporaryFileOptions = {}): string {
  if (/[\\/]/.test(prefix + postfix)) throw new Error('The name of a temporary file has no folders.');
  return join(tmpdir(), prefix + randomUUID() + postfix);
}

/** On a full disk the file that stood there stays as it was, and no half file is left. */
async function writeWhole(path: string, content: string | Uint8Array): Promise<void> {
  const target = await files.realpath(path).catch(() => undefined);
  let mode = 0o666;
  if (target) {
    await using old = await files.open(target, 'r+'); // says whether another program holds it
    const status = await old.stat();
    if (!status.isFile()) return old.writeFile(content);
    mode = status.mode;
  }
  const draft = join(dirname(target ?? path), `~$${randomUUID()}`);
  try {
    await files.writeFile(draft, content, { mode });
    await files.rename(draft, target ?? path);
  } catch (error) {
    await files.rm(draft, { force: true }).catch(() => {});
    throw error;
  }
}

/** Called by pages by these names; the synchronous ones too. */
export function lentFunctions(desktop: Pick<Desktop, 'openExternal'>): Readonly<Record<string, (...args: any[]) => unknown>> {
  return {
    access: files.access,
    chmod: files.chmod,
    copyFile: (from: string, to: string) => files.copyFile(from, to),
    mkdir: files.mkdir,
    readdir: (path: string) => files.readdir(path),
    readFile: files.readFile,
    rename: files.rename,
    stat: async (path: string) => plainStatus(await files.stat(path)),
    unlink: files.unlink,
    writeFile: writeWhole,
    recursiveReaddir: async (folder: string) =>
      (await files.readdir(folder, { recursive: true, withFileTypes: true }))
        .filter((entry) => !entry.isDirectory())
        .map((entry) => relative(folder, join(entry.parentPath, entry.name))),

    existsSync: fs.existsSync,
    mkdirSync: fs.mkdirSync,
    readdirSync: (path: string) => fs.readdirSync(path),
    readFileSync: fs.readFileSync,
    statSync: (path: string) => plainStatus(fs.statSync(path)),
    unlinkSync: fs.unlinkSync,
    writeFileSync: (path: string, content: string | Uint8Array) => fs.writeFileSync(path, content),
    utimesSync: fs.utimesSync,

    gzipSync: (content: string | Uint8Array) => gzipSync(content),
    gunzipSync: (content: Uint8Array) => gunzipSync(content),

    temporaryName,
    async temporaryFolder() {
      return files.mkdtemp(join(tmpdir(), 'kelvo-'));
    },
    async temporaryFile(options?: TemporaryFileOptions) {
      const path = temporaryName(options);
      await files.writeFile(path, '', { flag: 'wx', mode: 0o600 });
      return path;
    },

    log(level: LogLevel | 'log', message: string, ...values: unknown[]) {
      const write = log[level === 'log' ? 'info' : level] as unknown;
      if (typeof write === 'function') log[level === 'log' ? 'info' : level](String(message), ...values);
    },
    async openExternal(address: string) {
      if (!/^(https?|mailto):/i.test(address)) throw new Error('Only web and mail addresses are opened in other programs.');
      const failure = await desktop.openExternal(address);
      if (failure) throw new Error(failure);
    },
    openPath: (path: string) => desktop.openExternal(path),
  };
}

/** Those that need to know which page asks. */
export const bridgeCommands = {
  getProcessMemoryInfo: ({ window }) => window.memoryInfo(),
  takeHeapSnapshot: ({ window }, file: string) => window.takeHeapSnapshot(file),
} satisfies PageCommands;

export const accessModes = { F_OK: constants.F_OK, R_OK: constants.R_OK, W_OK: constants.W_OK };
