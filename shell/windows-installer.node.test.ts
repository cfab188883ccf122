/*
 * Runs the startup events of the Windows installer and the restart after an update without
 * touching a registry or starting a program. Each test passes in a `run` function that records the
 * commands it receives, and compares that record with the expected one. The last test also needs
 * real folders, which it makes in the system's temporary folder and removes.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { logTo } from './logger.ts';
import { WindowsInstaller } from './platform-installer.ts';
import { squirrelStartup } from './squirrel-startup.ts';

const executable = '/programs/voskel/app-3.1.0/kelvo.exe';

async function start(event: string, { platform = 'win32' as NodeJS.Platform, registryWorks = true } = {}) {
  const runs: string[] = [];
  const lines: string[] = [];
  const previous = logTo((_, line) => lines.push(line.replace('[squirrel-startup] ', '')));
  // Keeps the record short: other programs are noted whole, keys ending in `command` by the value
  // written, and further registry changes by verb and key without the common prefix. Queries leave
  // no trace.
  const run = async (program: string, args: readonly string[]) => {
    if (program !== 'reg.exe') runs.push(`${program} ${args.join(' ')}`);
    else if (!registryWorks) throw new Error('Access denied');
    else if (args[1]!.endsWith('command')) runs.push(args[6]!);
    else if (args[0] !== 'query') runs.push(`${args[0]} ${args[1]!.replace('HKCU\\Software\\Classes\\', '')}`);
    // Every call gets this answer, laid out as `reg.exe` prints a default value. It names the
    // class that the uninstallation deletes.
    return '    (Default)    REG_SZ    Voskel.Document';
  };
  const isHandled = await squirrelStartup([executable, event], { platform, executable, command: [executable, 'main.ts'], run });
  logTo(previous);
  return { isHandled, runs, lines };
}

test('an installation connects the documents and makes the shortcut', async () => {
  const { isHandled, runs, lines } = await start('--squirrel-install');
  expect(isHandled).toBe(true);
  expect(runs).toContain('add .kvr');
  expect(runs).toContain(`"${executable}" "main.ts" "%1"`);
  expect(runs).not.toContain('add .kvx');
  // `Update.exe` is one folder above the versioned one, and the shortcut comes last.
  expect(runs.at(-1)).toBe('/programs/voskel/Update.exe --createShortcut=kelvo.exe');
  expect(lines).toEqual(["squirrelCommand: '--squirrel-install', target: kelvo.exe", 'Done installing/updating, quitting...']);
});

test('without the registry there is still a shortcut', async () => {
  const { isHandled, runs, lines } = await start('--squirrel-updated', { registryWorks: false });
  // Each registry call throws here, yet the event counts as handled and the shortcut command still
  // runs.
  expect([isHandled, runs]).toEqual([true, ['/programs/voskel/Update.exe --createShortcut=kelvo.exe']]);
  expect(lines[1]).toMatch('Failed to install registry entries');
});

test('an uninstallation takes both away', async () => {
  const { runs } = await start('--squirrel-uninstall');
  // For each extension the inner key goes before the outer one, then the class, then the shortcut:
  // eight commands in all.
  expect(runs).toEqual([
    ...['kv', 'qv', 'kvr'].flatMap((extension) => [`delete .${extension}\\OpenWithProgids`, `delete .${extension}`]),
    'delete Voskel.Document',
    '/programs/voskel/Update.exe --removeShortcut=kelvo.exe',
  ]);
});

// The first case is handled without running anything; the other two are not handled, for the
// platform or for being a plain file path.
test.each([
  ['--squirrel-obsolete', 'win32', true],
  ['--squirrel-install', 'darwin', false],
  ['C:\\a.kv', 'win32', false],
] as const)('%s on %s', async (event, platform, expected) => {
  const { isHandled, runs } = await start(event, { platform });
  expect([isHandled, runs]).toEqual([expected, []]);
});

test('an update restarts into its own folder, or is started by its name when that is not there', async () => {
  const root = mkdtempSync(join(tmpdir(), 'installation-'));
  const current = join(root, 'app-3.36.0/kelvo.exe');
  // The version `3.37.0-r.12` belongs to the folder `app-3.37.0-r12`, without the second dot. It
  // is empty at first, so the first call finds no program in it.
  mkdirSync(join(root, 'app-3.37.0-r12'));
  const runs: string[] = [];
  const installer = new WindowsInstaller(
    () => void runs.push('quit'),
    current,
    async (_, args) => {
      runs.push(args.join(' '));
      return '';
    },
  );
  await installer.quitAndInstall('3.37.0-r.12');
  // With the program in place, the second call starts it by the file name of the running one.
  writeFileSync(join(root, 'app-3.37.0-r12/kelvo.exe'), '');
  await installer.quitAndInstall('3.37.0-r.12');
  rmSync(root, { recursive: true });
  expect(runs).toEqual(['--processStartAndWait Kelvo Variraz.exe', '--processStartAndWait kelvo.exe', 'quit']);
});
