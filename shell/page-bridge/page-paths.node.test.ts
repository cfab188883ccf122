import { createHash } from 'node:crypto';
import path from 'node:path';
import { expect, test } from 'vitest';
import { md5 } from './md5.ts';
import { pagePaths } from './page-paths.ts';

const PATHS = {
  posix: ['', '/', 'a', 'a/', '/a/b.txt', 'a/../..', './a//b/', '/x/.hidden', 'x/a.tar.gz', '/a/b/../c/.', '../up', '..', 'a.'],
  win32: ['C:\\a\\b.txt', 'c:/a/../b/', 'a\\b', '\\\\server\\share\\x\\y.doc', 'C:\\', '\\rooted', 'a/b\\c', 'D:x\\y'],
};

test.each(['posix', 'win32'] as const)('paths of %s mean in pages what they mean in the shell', (kind) => {
  const node = path[kind];
  const own = pagePaths(kind === 'win32' ? 'win32' : 'linux', kind === 'win32' ? 'C:\\work' : '/work');
  const describe = (functions: Pick<typeof node, 'basename' | 'dirname' | 'extname' | 'isAbsolute' | 'join' | 'parse'>) =>
    PATHS[kind].map((one) => ({
      one,
      base: functions.basename(one, '.txt'),
      dir: functions.dirname(one),
      ending: functions.extname(one),
      isAbsolute: functions.isAbsolute(one),
      parsed: functions.parse(one),
      joined: PATHS[kind].filter((other) => !/^[a-z]:/i.test(other)).map((other) => functions.join(one, other)),
    }));
  expect(describe(own)).toEqual(describe(node));
  const absolute = PATHS[kind].filter((one) => node.isAbsolute(one) && !one.startsWith('\\r'));
  for (const one of absolute) {
    for (const other of PATHS[kind].filter((candidate) => !/^(D:x|\\r)/.test(candidate))) {
      expect([one, other, own.resolve(one, other)]).toEqual([one, other, node.resolve(one, other)]);
    }
    for (const other of absolute) expect([one, other, own.relative(one, other)]).toEqual([one, other, node.relative(one, other)]);
  }
});

test('digests are those of the shell, at every length around a block', () => {
  for (const length of [0, 1, 55, 56, 63, 64, 65, 119, 120, 1000]) {
    const bytes = Uint8Array.from({ length }, (_, i) => i * 7);
    expect(md5(bytes)).toBe(createHash('md5').update(bytes).digest('hex'));
  }
  expect(md5('Größe')).toBe(createHash('md5').update('Größe').digest('hex'));
});
