/** Which documents open with the program on Windows, for the user who installed it. */
import { MAKER_NAME, PRODUCT_NAME } from './program-info.ts';
import type { RunProgram } from './run-program.ts';

const CLASSES = 'HKCU\\Software\\Classes';
const PROG_ID = `${MAKER_NAME}.Document`;
const EXTENSIONS = ['kv', 'qv', 'kvr'];

/** `command` starts the program; the document becomes its last argument. */
export async function registerFileTypes(command: readonly string[], run: RunProgram): Promise<void> {
  const type = `${CLASSES}\\${PROG_ID}`;
  /** [key, name ('' is the key's own value), value] */
  const values = [
    [type, '', `${PRODUCT_NAME} File`],
    [`${type}\\Application`, 'ApplicationName', PRODUCT_NAME],
    [`${type}\\Application`, 'ApplicationCompany', MAKER_NAME],
    [`${type}\\DefaultIcon`, '', `"${command[0]}",0`],
    [`${type}\\shell\\open`, '', `Open with ${PRODUCT_NAME}`],
    [`${type}\\shell\\open\\command`, '', [...command, '%1'].map((part) => `"${part}"`).join(' ')],
    ...EXTENSIONS.flatMap((extension) => [
      [`${CLASSES}\\.${extension}`, '', PROG_ID],
      [`${CLASSES}\\.${extension}\\OpenWithProgids`, PROG_ID, ''],
    ]),
  ] as [string, string, string][];
  for (const [key, name, value] of values) await run('reg.exe', ['add', key, ...named(name), '/t', 'REG_SZ', '/d', value, '/f']);
}

/** Another program may have taken over an extension: only our own entries go. */
export async function unregisterFileTypes(run: RunProgram): Promise<void> {
  for (const extension of EXTENSIONS) {
    const key = `${CLASSES}\\.${extension}`;
    await run('reg.exe', ['delete', `${key}\\OpenWithProgids`, ...named(PROG_ID), '/f']);
    if ((await run('reg.exe', ['query', key, '/ve'])).includes(PROG_ID)) await run('reg.exe', ['delete', key, '/ve', '/f']);
  }
  await run('reg.exe', ['delete', `${CLASSES}\\${PROG_ID}`, '/f']);
}

function named(name: string): string[] {
  return name ? ['/v', name] : ['/ve'];
}
