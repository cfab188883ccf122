/*
 * Exercises the single instance, the opening of documents, the stored secrets and the spell
 * checker against real files in fresh temporary folders. A restart is played by creating the
 * object again on the same file or folder, so only what was kept outside the object can carry
 * over. An empty PATH and a keychain in memory stand in for the system where a failure has to be
 * provoked, and those tests undo their replacements at the end.
 */
import { mkdtempSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { spawnSync } from 'node:child_process';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { secrets } from './secrets.ts';
import { takeInstance, type Start } from './single-instance.ts';
import { Spelling } from './spelling.ts';
import { openExternal } from './system-programs.ts';

const newFolder = () => mkdtempSync(join(tmpdir(), 'kelvo-'));
const start = (...args: string[]): Start => ({ args, workingFolder: '/somewhere' });

test.each([1, 100])('a second start hands its arguments to the first and ends, in a folder whose name has length %i', async (length) => {
  const folder = join(newFolder(), 'a'.repeat(length));
  const received: Start[] = [];
  const first = await takeInstance(folder, start(), (other) => received.push(other));
  // Undefined tells the second start that another instance holds the folder; its arguments have
  // reached the first one's callback by then.
  expect(await takeInstance(folder, start('ä.kv', 'b'), () => {})).toBeUndefined();
  expect(received).toEqual([start('ä.kv', 'b')]);
  first!.release();
  expect(await takeInstance(folder, start(), () => {})).toBeDefined();
});

test('after a killed instance exactly one of many starts takes its place', async () => {
  const folder = newFolder();
  // A process of its own takes the instance and kills itself with SIGKILL, so no release or exit
  // handler can tidy the folder.
  const killed = `import('${join(import.meta.dirname, 'single-instance.ts')}').then(async (module) => {
    await module.takeInstance('${folder}', { args: [], workingFolder: '' }, () => {});
    process.kill(process.pid, 'SIGKILL');
  })`;
  // Waits until the child is dead; otherwise the five starts could meet a living instance.
  spawnSync(process.execPath, ['-e', killed]);
  const instances = await Promise.all(Array.from({ length: 5 }, () => takeInstance(folder, start('x'), () => {})));
  expect(instances.filter(Boolean)).toHaveLength(1);
});

test('where no program opens a document, the user reads a sentence and not what the system said', async () => {
  const said = vi.spyOn(console, 'error').mockImplementation(() => {});
  // An empty folder as PATH makes every spawn fail, whatever is installed on the machine.
  vi.stubEnv('PATH', newFolder());
  expect(await openExternal('/somewhere/a.docx')).toBe('No program on this computer could open it.');
  expect(said).toHaveBeenCalledOnce();
  vi.unstubAllEnvs();
});

test('secrets survive a restart, in a file that only the user can read', async () => {
  const file = join(newFolder(), 'secret.key');
  const bytes = await secrets('no keychain here', file).encrypt('tökén');
  expect(Buffer.from(bytes).includes('tökén')).toBe(false);
  expect(await secrets('no keychain here', file).decrypt(bytes)).toBe('tökén');
  expect(statSync(file).mode & 0o777).toBe(0o600);
  // One flipped bit must make decryption fail instead of giving a different text.
  bytes[20]! ^= 1;
  await expect(secrets('no keychain here', file).decrypt(bytes)).rejects.toThrow();
});

test('a keychain that is locked once keeps its key', async () => {
  const file = join(newFolder(), 'secret.key');
  const keychain: { key: string | null; isLocked: boolean } = { key: null, isLocked: false };
  // Gives false while unlocked, which is awaited without effect, and a rejected promise while
  // locked.
  const open = () => keychain.isLocked && Promise.reject(new Error('NoStorageAccess'));
  vi.doMock('@napi-rs/keyring', () => ({
    AsyncEntry: class {
      getPassword = async () => (await open(), keychain.key);
      setPassword = async (key: string) => (await open(), (keychain.key = key));
    },
  }));
  const start = () => secrets('with a keychain', file);
  const bytes = await start().encrypt('token');
  keychain.isLocked = true;
  const locked = start();
  await expect(locked.decrypt(bytes)).rejects.toThrow('The keychain is locked, or does not answer.');
  await expect(locked.encrypt('other')).rejects.toThrow('locked');
  keychain.isLocked = false;
  // The object that failed while the keychain was locked works after unlocking, so it must not
  // remember the failure. A new start reads the same key, so the locked attempts did not replace
  // it.
  expect([await locked.decrypt(bytes), await start().decrypt(bytes)]).toEqual(['token', 'token']);

  keychain.isLocked = true;
  const renewed = start();
  await renewed.renewKey();
  const others = await renewed.encrypt('new token');
  // The keychain is still locked here, so the renewed key must be readable without it.
  expect(await start().decrypt(others)).toBe('new token');
  vi.doUnmock('@napi-rs/keyring');
});

test('words of the user and of every chosen language are right; the rest gets suggestions', async () => {
  const folder = newFolder();
  const spelling = await Spelling.open(folder, 'en-US');
  const wrong = async (...words: string[]) => {
    const found = await Promise.all(words.map((word) => spelling.isMisspelled(word)));
    return words.filter((_, i) => found[i]);
  };
  // 'colour' is wrong only while American English is the sole language, and 'Variraz' until it is
  // added below.
  expect(await wrong('colour', 'color', 'doesn’t', 'Variraz', 'embodiments', 'Heteroaryl')).toEqual(['colour', 'Variraz']);
  expect(await spelling.suggest('misspeled')).toContain('misspelled');
  // The timer can tick only while the event loop is free, so more than three turns show that the
  // search for suggestions does not block it.
  let turns = 0; // in which windows are heard
  const ticking = setInterval(() => turns++, 5);
  await spelling.suggest('xqzt'); // takes a fifth of a second
  clearInterval(ticking);
  expect(turns).toBeGreaterThan(3);
  let changes = 0;
  spelling.onChange = async () => void changes++;
  spelling.languages = ['en-US'];
  // Leaves time for a late report: setting the same languages again must not count as a change.
  await new Promise((next) => setTimeout(next, 150));
  expect(changes).toBe(0);
  // 'xx' is dropped, as the reopened settings below show.
  spelling.languages = ['en-US', 'en-GB', 'xx'];
  expect(await spelling.addWord('Variraz')).toBe(true);
  expect(await spelling.addWord('two words')).toBe(false);
  expect(await wrong('colour', 'color', 'Variraz')).toEqual([]);
  // Polls because the file may be written after addWord has answered; the refused 'two words' must
  // not appear in it.
  await expect.poll(() => JSON.parse(readFileSync(join(folder, 'spelling.json'), 'utf8')).words).toEqual(['Variraz']);
  expect((await Spelling.open(folder, 'en-US')).languages).toEqual(['en-US', 'en-GB']);
  // Broken JSON must not stop the start. The languages fall back to en-US here, even with a German
  // locale.
  writeFileSync(join(folder, 'spelling.json'), '{');
  expect((await Spelling.open(folder, 'de-DE')).languages).toEqual(['en-US']);
});
