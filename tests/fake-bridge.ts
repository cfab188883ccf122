/**
 * The shell that page tests talk to. A command answers what the test says, else null; everything that a page sent is recorded.
 * `setupPage` makes it anew for each test.
 */
import type { CommandArguments, CommandName, CommandTable } from '../shell/ipc/command-table.ts';
import type { PageEvents } from '../shell/ipc/events.ts';
import type { ReceivedEvents, ShellBridge } from '../shell/ipc/shell-bridge.ts';
import { pagePaths } from '../shell/page-bridge/page-paths.ts';

type Answers = {
  [Name in CommandName]?: (...args: CommandArguments<Name>) => ReturnType<CommandTable[Name]> | Promise<ReturnType<CommandTable[Name]>>;
};

class FakeShell {
  answers: Answers = {
    encryptString: (text) => new TextEncoder().encode(`sealed ${btoa(text)}`),
    decryptString: (bytes) => atob(new TextDecoder().decode(bytes).slice(7)),
  };
  /** Commands with their arguments, in the order called. */
  calls: [CommandName, ...unknown[]][] = [];
  /** Events from the page, with their arguments. */
  events: [keyof PageEvents, ...unknown[]][] = [];
  /** Addresses opened in the system browser. */
  opened: string[] = [];
  /** By path. */
  files: Record<string, string | Uint8Array> = {};
  /** When files changed last, by path; those that are missing: at the start of 2027. */
  modified: Record<string, Date> = {};
  platform: 'win32' | 'darwin' | 'linux' = 'linux';
  readonly listeners = new Map<string, Set<(...args: any[]) => void>>();

  reset(): void {
    Object.assign(this, { ...new FakeShell(), listeners: this.listeners });
    this.listeners.clear();
  }

  /** An event from the shell. */
  fire<Channel extends keyof ReceivedEvents>(channel: Channel, ...args: ReceivedEvents[Channel]): void {
    for (const listener of [...(this.listeners.get(channel) ?? [])]) listener(...args);
  }

  callsOf(name: CommandName): unknown[][] {
    return this.calls.filter(([called]) => called === name).map(([, ...args]) => args);
  }
}

export const fakeShell = new FakeShell();

const readFile = async (path: string, encoding?: 'utf8') => {
  const content = fakeShell.files[path];
  if (content === undefined) throw { message: `No such file: ${path}`, name: 'Error', code: 'ENOENT' };
  if (encoding) return typeof content === 'string' ? content : new TextDecoder().decode(content);
  return typeof content === 'string' ? new TextEncoder().encode(content) : content;
};

const below = (folder: string) =>
  Object.keys(fakeShell.files)
    .filter((path) => path.startsWith(`${folder}/`))
    .map((path) => path.slice(folder.length + 1));

let temporaryFiles = 0;
const files = {
  readFile,
  writeFile: async (path: string, content: string | Uint8Array) => void (fakeShell.files[path] = content),
  unlink: async (path: string) => void delete fakeShell.files[path],
  stat: async (path: string) => {
    const isFolder = below(path).length > 0;
    const size = isFolder ? 0 : (await readFile(path)).length;
    return { size, mtime: fakeShell.modified[path] ?? new Date(2027, 0), isFile: () => !isFolder, isDirectory: () => isFolder };
  },
  access: async (path: string) => void (await readFile(path)),
  mkdir: async () => {},
  readdir: async (folder: string) => below(folder),
  copyFile: async (from: string, to: string) => void (fakeShell.files[to] = await readFile(from)),
};

export const fakeBridge = {
  async invokeIpcCommand(name: CommandName, ...args: unknown[]) {
    fakeShell.calls.push([name, ...args]);
    return (await (fakeShell.answers[name] as ((...args: unknown[]) => unknown) | undefined)?.(...args)) ?? null;
  },
  addIpcEventListener(channel: string, listener: () => void) {
    const listeners = fakeShell.listeners.get(channel) ?? new Set();
    fakeShell.listeners.set(channel, listeners.add(listener));
    return () => void listeners.delete(listener);
  },
  sendIpcEvent: (channel: keyof PageEvents, ...args: unknown[]) => void fakeShell.events.push([channel, ...args]),
  getPathForFile: (file: File) => `/dropped/${file.name}`,
  recursiveReaddir: async (folder: string) => below(folder),
  log: Object.fromEntries(['error', 'warn', 'info', 'verbose', 'debug', 'silly', 'log'].map((level) => [level, () => {}])),
  desktop: { shell: { openExternal: async (address: string) => void fakeShell.opened.push(address) } },
  system: {
    files: { promises: files, constants: { R_OK: 4 } },
    os: { platform: () => fakeShell.platform, tmpdir: () => '/tmp' },
    path: pagePaths('linux', '/'),
    url: { fileURLToPath: (url: string) => decodeURI(new URL(url).pathname) },
  },
  tmp: { file: async () => `/tmp/${++temporaryFiles}` },
} as unknown as ShellBridge;
