/*
 * Checks what registering the `kelvo:` scheme writes and runs on Linux and Windows. The platform
 * and the program runner are passed in, so both cases run on any machine and no real registry or
 * desktop setting changes.
 */
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { registerUrlScheme } from './url-scheme.ts';

/**
 * Blank, percent sign, quotes and dollar each need their own treatment in a desktop entry;
 * `--backend`, added below, is plain and must stay unquoted.
 */
const command = ['/opt/a b/node', '/opt/100%/"$main".ts'];

test('a Linux desktop opens links with the program', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'scheme-'));
  vi.stubEnv('XDG_DATA_HOME', folder);
  const runs: string[] = [];
  await registerUrlScheme([...command, '--backend'], async (program, args) => (runs.push([program, ...args].join(' ')), ''), 'linux');
  const entry = readFileSync(join(folder, 'applications/kelvo-variraz-url.desktop'), 'utf8');
  rmSync(folder, { recursive: true });
  expect(entry).toContain(String.raw`Exec="/opt/a b/node" "/opt/100%%/\\"\\$main\\".ts" --backend %u`);
  expect(runs).toEqual(['xdg-mime default kelvo-variraz-url.desktop x-scheme-handler/kelvo']);
});

test('Windows does too', async () => {
  const values: string[] = [];
  // Cuts off the leading `add` and the closing `/f`, which the calls have in common.
  await registerUrlScheme(command.slice(0, 1), async (_, args) => (values.push(args.slice(1, -1).join(' ')), ''), 'win32');
  expect(values).toEqual([
    'HKCU\\Software\\Classes\\kelvo /ve /d URL:kelvo',
    'HKCU\\Software\\Classes\\kelvo /v URL Protocol /d ',
    'HKCU\\Software\\Classes\\kelvo\\shell\\open\\command /ve /d "/opt/a b/node" "%1"',
  ]);
});
