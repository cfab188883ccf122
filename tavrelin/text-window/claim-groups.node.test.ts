import { expect, test } from 'vitest';
import { ClaimGroups } from './claim-groups.ts';
import type { ShownField } from './shown-document.ts';

test('a claim keeps its group while others come, go and move', () => {
  const groups = new ClaimGroups();
  const fields = new Map<string, ShownField>();
  const field = (path: string) => {
    if (!fields.has(path)) fields.set(path, { path, text: {} } as ShownField);
    return fields.get(path)!;
  };
  const show = (claims: string) =>
    groups
      .of([...claims].map(field))
      .map((group) => group.key + group.fields.map(({ path }) => path).join(''))
      .join(' ');
  expect([
    show('abcdefghijklmnopqrstuvw'),
    show('bcdefghijklmnopqrstuvw'), // the first is deleted
    show('bcdefghijlmnopqrstuvw'), // the first of the second group
    show('bcdXefghijlmnopqrstuvw'), // a new one
    show('bcdXefghiljmnopqrstuvw'), // the last of a group moves down
    show('bcdXefghiljmnopqrstuvwYZ'), // new ones at the end
  ]).toEqual([
    '1abcdefghij 2klmnopqrst 3uvw',
    '1bcdefghij 2klmnopqrst 3uvw',
    '1bcdefghij 2lmnopqrst 3uvw',
    '1bcdXefghij 2lmnopqrst 3uvw',
    '1bcdXefghilj 2mnopqrst 3uvw',
    '1bcdXefghilj 2mnopqrst 3uvwYZ',
  ]);
});
