import { expect, test } from 'vitest';
import { findCircles } from './circles.mjs';
import { layerBreak } from './layers-rule.mjs';

const table = {
  programs: { runtime: [], shell: ['runtime'], tavrelin: ['lib'], 'lib/zip': [], 'lib/outlet': [] },
  types: ['shell/ipc'],
  floors: [['common'], ['editor', 'llm'], ['document/base'], ['document/session'], ['review'], ['routes']],
  open: ['editor/page'],
  known: [],
};
test.each([
  ['tavrelin/review/a.ts', 'tavrelin/editor/b.ts', false],
  ['tavrelin/review/a.ts', 'tavrelin/editor/deep/b.ts', true],
  ['tavrelin/review/a.ts', 'tavrelin/editor/page/b.ts', false],
  ['tavrelin/editor/a.ts', 'tavrelin/llm/deep/b.ts', true],
  ['tavrelin/common/a.ts', 'tavrelin/review/b.gts', true],
  ['tavrelin/document/session/a.ts', 'tavrelin/document/base/b.ts', false],
  ['tavrelin/document/base/a.ts', 'tavrelin/document/session/b.ts', true],
  ['tavrelin/document/base/a.test.ts', 'tavrelin/document/session/b.ts', false],
  ['tavrelin/nowhere/a.ts', 'tavrelin/common/b.ts', true],
  ['tavrelin/review/a.gts', 'tavrelin/routes/landing.ts', true],
  ['tavrelin/review/a.ts', 'lib/zip/b.ts', false],
  ['lib/zip/a.ts', 'lib/outlet/b.ts', true],
  ['runtime/a.ts', 'shell/b.ts', true],
  ['tavrelin/common/a.ts', 'shell/ipc/table.ts', true],
])('%s -> %s: a break is %s', (from, to, isBreak) => {
  expect(layerBreak(table, from, to) !== undefined).toBe(isBreak);
});
test('a circle is found with all its files, and a mere chain is none', () => {
  const imports = new Map([
    ['a', ['b']],
    ['b', ['c', 'd']],
    ['c', ['a']],
    ['d', []],
  ]);
  expect(findCircles(imports).map((circle) => circle.toSorted())).toEqual([['a', 'b', 'c']]);
});
test('types of the command table are open to everyone', () => {
  expect(layerBreak(table, 'tavrelin/common/a.ts', 'shell/ipc/table.ts', true)).toBeUndefined();
});
