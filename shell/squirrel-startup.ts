/**
 * On Windows the installer starts the program with an event as first argument, to let it do its own part of an installation.
 * It does that without a window and ends.
 */
import { basename } from 'node:path';
import { registerFileTypes, unregisterFileTypes } from './file-associations.ts';
import { createLogger } from './logger.ts';
import { updateExe } from './platform-installer.ts';
import { runProgram, type RunProgram } from './run-program.ts';

const log = createLogger('squirrel-startup');

export interface InstallerStart {
  readonly platform?: NodeJS.Platform;
  readonly executable?: string;
  /** Starts the program; that is more than the executable when scripts make up the program. */
  readonly command?: readonly string[];
  readonly run?: RunProgram;
}

/** True when there was such an event: the program must end now. */
export async function squirrelStartup(
  argv: readonly string[],
  { platform = process.platform, executable = process.execPath, command = [executable], run = runProgram }: InstallerStart = {},
): Promise<boolean> {
  if (platform !== 'win32') return false;
  const event = argv[1];
  const target = basename(executable);
  log.info(`squirrelCommand: '${event}', target: ${target}`);
  /** Each step is tried, whatever became of the one before. */
  const attempt = (failure: string, step: Promise<unknown>) => step.catch((error: unknown) => log.error(failure, error));
  switch (event) {
    case '--squirrel-install':
    case '--squirrel-updated':
      await attempt('Failed to install registry entries', registerFileTypes(command, run));
      await attempt('Failed to create shortcut', run(updateExe(executable), [`--createShortcut=${target}`]));
      log.info('Done installing/updating, quitting...');
      return true;
    case '--squirrel-uninstall':
      await attempt('Failed to uninstall registry entries', unregisterFileTypes(run));
      await attempt('Failed to remove shortcut', run(updateExe(executable), [`--removeShortcut=${target}`]));
      log.info('Done uninstalling, quitting...');
      return true;
    case '--squirrel-obsolete':
      log.info('Obsolete, quitting...');
      return true;
    default:
      return false;
  }
}
