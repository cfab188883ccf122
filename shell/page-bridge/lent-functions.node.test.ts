import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { lentFunctions } from './lent-functions.ts';

test('a write that breaks off leaves the old file, and no half one', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'kelvo-'));
  const write = lentFunctions({ openExternal: async () => '' })['writeFile']!;
  function* breakingOff() {
    yield 'half';
    throw new Error('No space left');
  }
  writeFileSync(join(folder, 'old.docx'), 'old');
  for (const name of ['old.docx', 'new.docx']) await expect(write(join(folder, name), breakingOff())).rejects.toThrow('No space left');
  expect(readdirSync(folder)).toEqual(['old.docx']);
  expect(readFileSync(join(folder, 'old.docx'), 'utf8')).toBe('old');
  await write(join(folder, 'old.docx'), 'new');
  expect(readFileSync(join(folder, 'old.docx'), 'utf8')).toBe('new');
  rmSync(folder, { recursive: true });
});
