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

let temporaryFiles = 0;
const files = {
  readFile,
  writeFile: async (path: string, content: string | Uint8Array) => void (fakeShell.files[path] = content),
  unlink: async (path: string) => void delete fakeShell.files[path],
  stat: async (path: string) => ({ size: (await readFile(path)).length }),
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
  log: Object.fromEntries(['error', 'warn', 'info', 'verbose', 'debug', 'silly', 'log'].map((level) => [level, () => {}])),
  desktop: { shell: { openExternal: async (address: string) => void fakeShell.opened.push(address) } },
  system: { files: { promises: files }, os: { platform: () => fakeShell.platform }, path: pagePaths('linux', '/') },
  tmp: { file: async () => `/tmp/${++temporaryFiles}` },
} as unknown as ShellBridge;
