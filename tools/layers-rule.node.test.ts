import { expect, test } from 'vitest';
import { layerBreak } from './layers-rule.mjs';

const table = {
  programs: { runtime: [], shell: ['runtime'], tavrelin: ['lib'], 'lib/zip': [], 'lib/outlet': [] },
  types: ['shell/ipc'],
  floors: [['common'], ['editor', 'llm'], ['review']],
  known: [],
};
test.each([
  ['tavrelin/review/a.ts', 'tavrelin/editor/deep/b.ts', false],
  ['tavrelin/components/editor/a.gts', 'tavrelin/llm/b.ts', false],
  ['tavrelin/editor/a.ts', 'tavrelin/llm/deep/b.ts', true],
  ['tavrelin/common/a.ts', 'tavrelin/components/review/b.gts', true],
  ['tavrelin/components/review/a.gts', 'tavrelin/routes/landing.ts', true],
  ['tavrelin/review/a.ts', 'lib/zip/b.ts', false],
  ['lib/zip/a.ts', 'lib/outlet/b.ts', true],
  ['runtime/a.ts', 'shell/b.ts', true],
  ['tavrelin/common/a.ts', 'shell/ipc/table.ts', true],
])('%s -> %s: a break is %s', (from, to, isBreak) => {
  expect(layerBreak(table, from, to) !== undefined).toBe(isBreak);
});
test('types of the command table are open to everyone', () => {
  expect(layerBreak(table, 'tavrelin/common/a.ts', 'shell/ipc/table.ts', true)).toBeUndefined();
});
