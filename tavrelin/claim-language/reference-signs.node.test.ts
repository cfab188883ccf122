import { expect, test } from 'vitest';
import { groupReferenceSigns, groupReferenceSignsResolvingNames, type SignNameGroup } from './group-reference-signs.ts';
import { findReferenceSigns } from './reference-signs.ts';

const found = (text: string, split = false): string =>
  findReferenceSigns(text, split)
    .map(({ name, sign, isRangeMember }) => `${name} ${sign}${isRangeMember ? '*' : ''}`)
    .join(', ');

test.each([
  ['the housing 102 and the lid 104', 'housing 102, lid 104'],
  ['a first drive gear 10', 'first drive gear 10'],
  ['gears 10, 12 and 14', 'gears 10, 12 and 14'],
  ['an arm (20) or light-emitting arm 20a′', 'arm 20, light-emitting arm 20a′'],
  ['a 3D printer 10', 'printer 10'],
  ['in row 5, a PC 216, see US 2001', 'row 5, PC 216'],
  ['a server 14f, a database 14g, and a salt 10g', 'server 14f, database 14g'],
  ['The pedals 38L and 38R turn the keys 41C, 41M and 41Y.', 'pedals 38L and 38R, keys 41C, 41M and 41Y'],
  ['A pedal 38L and a pedal 38R stand in a pot of 40L.', 'pedal 38L, pedal 38R'],
  ['The lid. A pot 12.', 'pot 12'],
  ['a drum(17) and its lid (18)', 'drum 17, lid 18'],
  ['If module 7 is off, so gear 8 turns into drive 9', 'module 7, gear 8, drive 9'],
  ['It shows answer 9 of 10.', ''],
  ["the MSP's 104 port, UDP 3450, as in Column 3", 'MSP 104'],
  ['mixed to form stream 136 and fed to drive gear 12', 'stream 136, drive gear 12'],
  ['Summary\n7. the read-only memory (ROM) 12', 'ROM 12'],
])('"%s" shows the signs "%s"', (text, signs) => {
  expect(found(text)).toBe(signs);
});

test.each([
  [
    'As shown in Fig. 3b, however, stress concentrates in an end position 113 of the reinforcing layer 112 and there is caused a fear of cracking.',
    'end position 113, reinforcing layer 112',
  ],
  [
    'The main body portion 21 of the carcass ply is comprised of steel cords arranged at a cord angle of, preferably, about 70-90° to the plane.',
    'main body portion 21',
  ],
  [
    'Four client computing devices 102, 104, 106, and 108 are coupled together via a data communications network 110.',
    'client computing devices 102, 104, 106, and 108, data communications network 110',
  ],
  [
    'The buyer and seller interfaces (202 and 204 respectively) may be connected (see FIG. 3) to the master operation controller 206.',
    'seller interfaces 202 and 204, master operation controller 206',
  ],
  [
    'The molded article 40 and the light emitting element 10, emitting light of 380 nm or more, cost $550.00 in March 2001, see Table 1.',
    'molded article 40, light emitting element 10',
  ],
])('in a specification: %s', (text, signs) => {
  expect(found(text)).toBe(signs);
});

test('the signs of a list can be told apart', () => {
  expect(found('gears 10, 12 and 14; arms 20-24', true)).toBe('gears 10*, gears 12*, gears 14*, arms 20*, arms 24*');
  expect(findReferenceSigns('A lid, and gears 10 or 12', true)).toEqual([
    { match: 'gears 10', index: 11, name: 'gears', sign: '10', context: 'A lid, and gears', isRangeMember: true },
    { match: '12', index: 23, name: 'gears', sign: '12', context: 'A lid, and gears', isRangeMember: true },
  ]);
});

test.each(
  `the 10 monkeys; about 10 mm; heated to 100°C; for 10 minutes; Table 3; FIG. 2; holes 5 rows; on page 12; Smith, J., Nature 2001;
   items 10 or more; value 5 = x; value 3.5; value 100,000; forming 1st layer; [element 10]; U.S. Pat. No. 6,123,456; housing 10 The; size 3d;
   width 20 millimeters; width 10in; memory 64 kbit; only 32 computers; filed July 4; since March 2001`
    .split(';')
    .map((text) => text.trim()),
)('"%s" holds no sign', (text) => {
  expect(found(text)).toBe('');
});

const written = (groups: SignNameGroup[][]): string =>
  groups
    .map((names) => names.map(({ sign, groupName, occurrences }) => `${sign} ${groupName}:${occurrences.length}`).join(' | '))
    .join(', ');

test('signs are grouped by sign and name', () => {
  expect(
    written(groupReferenceSigns(['the lid 100, a pot 10a, the Gear 12, the gear 12', 'drive gears 10, a drive gear 10, a wheel 10'])),
  ).toBe('10 drive gear(s):2 | 10 wheel:1, 10a pot:1, 12 Gear:2, 100 lid:1');
  expect(written(groupReferenceSigns(['the sum\nenergy (1)\nand the lid 2']))).toBe('2 lid:1');
});

test('an odd longer name joins the usual one', () => {
  const blocks = ['The gear 10 turns. The gear 10 stops. A drive gear 10 turns. The lever (10) turns.'];
  expect(written(groupReferenceSigns(blocks))).toBe('10 gear:2 | 10 lever:1 | 10 drive gear:1');
  expect(written(groupReferenceSignsResolvingNames(blocks))).toBe('10 gear:3 | 10 lever:1');
});
