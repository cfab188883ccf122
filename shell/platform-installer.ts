/** What replaces the program with a newer build: the installer's own program on Windows, a helper of the deployment elsewhere. */
import { access, readFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { reportError } from './crash-reports.ts';
import { extrasFolder, PRODUCT_NAME } from './program-info.ts';
import { runProgram, type RunProgram } from './run-program.ts';

export interface PlatformInstaller {
  /** Before `take`. */
  prepare(): Promise<void>;
  /** Ends when the new build lies ready; fails when it cannot be used. */
  take(feed: string): Promise<void>;
  /** After a failure of `take`. */
  giveUp(): void;
  quitAndInstall(updateName: string): Promise<void>;
}

/** `quit` asks about unsaved changes as always. */
export function platformInstaller(quit: () => void, run = runProgram): PlatformInstaller {
  return process.platform === 'win32' ? new WindowsInstaller(quit, process.execPath, run) : new HelperInstaller(quit, run);
}

/** Update.exe lies in the installation's root, above the folder of the running version. */
export function updateExe(executable: string): string {
  return join(dirname(dirname(executable)), 'Update.exe');
}

export class WindowsInstaller implements PlatformInstaller {
  readonly #quit: () => void;
  readonly #executable: string;
  readonly #run: RunProgram;

  constructor(quit: () => void, executable: string, run: RunProgram) {
    this.#quit = quit;
    this.#executable = executable;
    this.#run = run;
  }

  /** The installer makes a new shortcut; an old one would stay beside it. */
  prepare(): Promise<void> {
    return this.#update('--removeShortcut', basename(this.#executable));
  }
  async take(feed: string): Promise<void> {
    await this.#run(updateExe(this.#executable), [`--update=${feed}`]);
  }
  giveUp(): void {
    void this.#update('--createShortcut', basename(this.#executable));
  }

  async quitAndInstall(updateName: string): Promise<void> {
    const folder = `app-${updateName.replace('r.', 'r')}`;
    const newProgram = join(dirname(dirname(this.#executable)), folder, basename(this.#executable));
    const isThere = await access(newProgram).then(
      () => true,
      () => false,
    );
    void this.#update('--processStartAndWait', isThere ? basename(this.#executable) : `${PRODUCT_NAME}.exe`);
    if (isThere) this.#quit();
  }

  async #update(...args: string[]): Promise<void> {
    await this.#run(updateExe(this.#executable), args).catch(reportError);
  }
}

/**
 * For systems whose installer is not part of the program: `install-update` in the folder of helpers gets the package and makes the
 * new build ready; with "--restart" it waits for our end and starts it. Without the helper, updates fail and say why.
 */
export class HelperInstaller implements PlatformInstaller {
  readonly #quit: () => void;
  readonly #run: RunProgram;
  readonly #helper = join(extrasFolder, 'install-update');

  constructor(quit: () => void, run: RunProgram) {
    this.#quit = quit;
    this.#run = run;
  }

  async prepare(): Promise<void> {}
  async take(feed: string): Promise<void> {
    const { url } = JSON.parse(await readFile(fileURLToPath(feed), 'utf8')) as { url: string };
    await this.#run(this.#helper, [fileURLToPath(url)]);
  }
  giveUp(): void {}
  async quitAndInstall(): Promise<void> {
    void this.#run(this.#helper, ['--restart', String(process.pid)]).catch(reportError);
    this.#quit();
  }
}
