/**
 * Takes the documents and `kelvo:` addresses that reach the program from outside: from its command line, from a second start,
 * and from the system. Until the start is over they wait.
 */
import { existsSync } from 'node:fs';
import { extname, resolve } from 'node:path';
import { reportError } from './crash-reports.ts';
import { documentType } from './documents/document-type.ts';
import { parseLaunchUrl } from './launch-url.ts';
import { createLogger } from './logger.ts';
import type { WindowManager } from './window-manager.ts';

const log = createLogger('open-file-manager');
/** Compared as written. */
const EXTENSIONS = ['.kv', '.qv', '.kvr', '.kvx'];

/** One program per user. */
export interface SingleInstance {
  /** False when another one runs; that one hears of this start. */
  acquire(): boolean | Promise<boolean>;
  /** `workingFolder` is that of the second start. */
  onSecondInstance(listener: (argv: readonly string[], workingFolder: string) => void): void;
}

/** What some systems hand to a running program. Answering true takes the request over. */
export interface SystemRequests {
  onOpenFile(listener: (path: string) => boolean): void;
  onOpenUrl(listener: (url: string) => boolean): void;
}

type Opener = Pick<WindowManager, 'openNewFileView' | 'openSavedFileView' | 'restoreFileViews' | 'hasWindows'>;

interface OpenFileManagerOptions {
  readonly instance: SingleInstance;
  /** macOS: documents come this way and not on the command line. */
  readonly systemRequests?: SystemRequests;
  readonly bringToFront: () => void;
}

export class OpenFileManager {
  readonly #options: OpenFileManagerOptions;
  #windowManager: Opener | undefined;
  readonly #files: string[] = [];
  readonly #urls: string[] = [];

  constructor(options: OpenFileManagerOptions) {
    this.#options = options;
  }

  /** `argv` begins with the program itself. False when another instance runs: this one is to quit. */
  async setup(argv: readonly string[]): Promise<boolean> {
    const { instance, systemRequests, bringToFront } = this.#options;
    if (!(await instance.acquire())) {
      log.info('Different instance detected, quitting');
      return false;
    }
    instance.onSecondInstance((others, workingFolder) => {
      log.info('Second instance launched');
      log.verbose('Argv', others.map(withoutQuery));
      if (!this.#takeArguments(others, workingFolder)) bringToFront();
    });
    if (!systemRequests) this.#takeArguments(argv, process.cwd());
    systemRequests?.onOpenFile((path) => {
      log.info('Got open-file event');
      log.verbose('File path:', path);
      return this.checkOpenFile(path);
    });
    systemRequests?.onOpenUrl((url) => {
      log.info('Got open-url event');
      log.verbose('URL:', withoutQuery(url));
      return this.checkOpenUrl(url);
    });
    return true;
  }

  /** Answers whether there was a document or an address, recognised or not. */
  #takeArguments([, ...args]: readonly string[], workingFolder: string): boolean {
    const paths = args.map((argument) => resolve(workingFolder, argument));
    const url = args.find((argument) => argument.startsWith('kelvo:'));
    const isDocument = (path: string) => !url && EXTENSIONS.includes(extname(path));
    const path = paths.find((candidate) => existsSync(candidate)) ?? paths.find(isDocument); // opening says that it is not there
    if (path) this.checkOpenFile(path);
    else if (url) this.checkOpenUrl(url);
    return !!(path ?? url);
  }

  /** Opens it now or after the start; false when it is no document. */
  checkOpenFile(path: string): boolean {
    if (!EXTENSIONS.includes(extname(path))) {
      log.info('Unrecognized file extension');
      log.verbose('File path:', path);
      return false;
    }
    if (this.#windowManager) void openFile(this.#windowManager, path).catch(reportError);
    else {
      log.info('Scheduling open file');
      log.verbose('File path:', path);
      this.#files.push(path);
    }
    return true;
  }

  checkOpenUrl(url: string): boolean {
    if (!parseLaunchUrl(url)) {
      log.info('Unrecognized URL host');
      log.verbose('URL:', withoutQuery(url));
      return false;
    }
    if (this.#windowManager) void openUrl(this.#windowManager, url).catch(reportError);
    else {
      log.info('Scheduling open URL');
      log.verbose('URL:', withoutQuery(url));
      this.#urls.push(url);
    }
    return true;
  }

  /** The start is over. Answers whether a document or an address was waiting and something is open now. */
  async setBooted(windowManager: Opener): Promise<boolean> {
    const [files, urls] = [this.#files.splice(0), this.#urls.splice(0)];
    log.info(`App booted with ${files.length} file(s) to open and ${urls.length} URL(s) to open`);
    this.#windowManager = windowManager;
    await windowManager.restoreFileViews();
    for (const path of files) await openFile(windowManager, path);
    for (const url of urls) await openUrl(windowManager, url);
    return files.length + urls.length > 0 && windowManager.hasWindows;
  }
}

async function openFile(windowManager: Opener, path: string): Promise<void> {
  log.info('Opening file');
  log.verbose('File path:', path);
  const type = await documentType(path);
  if (type) await windowManager.openSavedFileView(type, path);
}

async function openUrl(windowManager: Opener, url: string): Promise<void> {
  log.info('Opening URL');
  log.verbose('URL:', withoutQuery(url));
  const { type, parameters } = parseLaunchUrl(url)!;
  await windowManager.openNewFileView(type, undefined, { launchParams: parameters });
}

/** Launch addresses carry access tokens, and the log goes to the support. */
export function withoutQuery(text: string): string {
  if (!text.startsWith('kelvo:')) return text;
  const [address, query = ''] = text.split(/\?(.*)/s);
  return query ? `${address}?${[...new Set(new URLSearchParams(query).keys())].join('&')}` : text;
}
