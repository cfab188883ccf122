/*
 * Checks how stored cells of older versions are brought up to date. The table holds small sheets
 * for each step, before and after, and each step runs on them alone; the last two tests run
 * `migrateCells` over a chain of steps from a given version. The steps change the cells in place,
 * so the tests look at the same array afterwards.
 */
import { expect, test } from 'vitest';
import { shapeNamed } from '../cells/stencil-shape.ts';
import { migrateCells, migrations, type OldCell } from './graph-migrations.ts';

/**
 * Covers x from 100 to 200 and y from 100 to 150, with its centre at 150, 125. The places expected
 * in the table follow from these numbers.
 */
const box = { position: { x: 100, y: 100 }, size: { width: 100, height: 50 } };
/**
 * `more` comes last, so a case can override any of the defaults, the size included.
 */
const element = (more: OldCell): OldCell => ({ id: 'a', type: 'qv.Element', shape: 'rectangle', ...box, ...more });
const link = (more: OldCell): OldCell => ({ id: 'l', type: 'qv.Link', source: { x: 0, y: 0 }, target: { x: 9, y: 9 }, ...more });
/**
 * Shares of the unturned box, from its top left corner. In step 1 the link runs straight down at x
 * = 152, the middle of "b" (102 + 50): that is 52% across "a" and 50% across "b". On the element
 * turned by 90 degrees the side that faces down is the unturned right one, hence 100% and 50%.
 */
const anchor = (dx: string, dy: string) => ({ name: 'topLeft', args: { dx, dy, rotate: true } });
/**
 * What step 12 gives a link end on an element that names no connection point; an end that has one
 * keeps it.
 */
const legacy = { name: 'legacyBoundary' };

/** By the version that a step leads to: what was stored and what becomes of it. */
const cases: Readonly<Record<number, readonly [before: readonly OldCell[], after: readonly OldCell[]][]>> = {
  1: [
    [
      [element({}), element({ id: 'b', position: { x: 102, y: 300 } }), link({ source: { id: 'a', port: 'x' }, target: { id: 'b' } })],
      [{}, {}, { source: { id: 'a', anchor: anchor('52%', '100%') }, target: { id: 'b', anchor: anchor('50%', '0%') } }],
    ],
    [
      [element({ angle: 90 }), link({ source: { id: 'a' }, target: { x: 150, y: 400 }, vertices: [{ x: 150, y: 300 }] })],
      [{}, { source: { id: 'a', anchor: anchor('100%', '50%') }, target: { x: 150, y: 400 } }],
    ],
  ],
  2: [
    [[element({ shape: 'radiotower', outsideNumbers: true, numberPosition: 'position12' })], [{ numberPosition: { leadLineAngle: 135 } }]],
    [[element({ shape: 'radiotower', outsideNumbers: true })], [{ numberPosition: { leadLineAngle: 0 } }]],
    [[element({ outsideNumbers: true, angle: 30 })], [{ numberPosition: { connectionAngle: -30, leadLineAngle: -30 } }]],
    [
      [element({ showLeadLine: true, leadLinePosition: 'position7' })],
      [{ leadLinePosition: { connectionAngle: 270, leadLineAngle: 270 } }],
    ],
  ],
  3: [[[element({})], [element({})]]],
  4: [
    [[link({ arrowheads: 'target' })], [{ linkStart: 'none', linkEnd: 'arrow', arrowheads: null }]],
    [[link({ arrowheads: 'both' })], [{ linkStart: 'arrow', linkEnd: 'arrow' }]],
  ],
  5: [
    [
      [element({ isLocked: true }), link({ target: { id: 'a' }, vertices: [{ x: 5, y: 5 }] })],
      [
        { position: { x: 100, y: expect.closeTo(118.6667) } },
        { source: { x: 0, y: 18.6667 }, target: { id: 'a' }, vertices: [{ x: 5, y: 23.6667 }] },
      ],
    ],
  ],
  6: [[[element({ shape: 'numberLabel' })], [{ numbersFigure: true }]]],
  7: [[[element({ shape: 'server' })], [{ strokeWidth: 0.5 }]]],
  8: [
    [[element({ descriptiveText: '<p>x</p>' })], [{ descriptiveClauses: [{ id: expect.any(String), html: '<p>x</p>', type: 'wherein' }] }]],
  ],
  9: [
    [[element({ fillStyle: 'solid' })], [{ fillStyle: 'white' }]],
    [[element({ shape: 'textboxLabel', fillStyle: 'solid' })], [{ fillStyle: 'transparent' }]],
  ],
  10: [
    [
      [
        element({
          shape: 'numberElement',
          showLeadLine: true,
          leadLinePosition: { connectionAngle: 0, leadLineAngle: 90, leadLineLength: 60 },
        }),
      ],
      [
        {
          shape: 'numberElementLeadLine',
          position: { x: 200, y: 65 },
          size: shapeNamed('numberElementLeadLine').defaults.size,
          numberPosition: { connectionAngle: 180, leadLineAngle: 270, leadLineLength: 60 },
        },
      ],
    ],
  ],
  11: [[[link({ defaultLabel: {} })], [link({})]]],
  12: [
    [
      [link({ source: { id: 'a' }, target: { id: 'a', connectionPoint: { name: 'anchor' } } })],
      [{ source: { id: 'a', connectionPoint: legacy }, target: { connectionPoint: { name: 'anchor' } } }],
    ],
  ],
  13: [
    [[element({ shape: 'numberLabel', labelPosition: 'right' })], [{ labelHAlign: 'left' }]],
    [[element({ labelPosition: 'left' })], [{ labelHAlign: 'right' }]],
    [[element({ labelPosition: 'only', labelHAlign: 'left' })], [{ labelHAlign: 'left' }]],
  ],
  14: [
    [
      [element({}), link({})],
      [{ underlineNumber: true }, { underlineNumber: true }],
    ],
    [[element({ outsideNumbers: true })], [{ underlineNumber: false }]],
    [[element({ shape: 'textboxLabel' })], [element({ shape: 'textboxLabel' })]],
  ],
};

// The steps are stored from 0 but named by the version they lead to, so version 1 is
// `migrations[0]`.
test.each(migrations.map(({ name }, index) => [index + 1, name] as const))('step %i: %s', (version) => {
  // A step added without an entry in the table fails here, with a message that says why.
  expect(cases[version], 'a step without a case').toBeDefined();
  for (const [before, after] of cases[version]!) {
    // The table stays as it was written, since the step works on a copy.
    const cells = structuredClone(before) as OldCell[];
    // `elements` and `links` hold the same objects as `cells`, so a change made through either
    // shows in the comparison. What has a `source` is a link.
    migrations[version - 1]!({
      cells,
      elements: cells.filter(({ source }) => !source),
      links: cells.filter(({ source }) => source),
      isLandscape: false,
    });
    // Compares only the properties named in `after`, so `{}` stands for a cell about which the
    // case says nothing. The number of cells must agree.
    expect(cells).toMatchObject(after);
  }
});

test('landscape sheets need no more room for their number', () => {
  const cells = [element({})];
  // From version 4 on, step 5 is the first to run. On a sheet that isn't landscape it moves
  // everything down by 18.6667, as its case in the table shows; here the element must stay at 100,
  // 100.
  migrateCells(cells, 4, true);
  expect(cells[0]!['position']).toEqual(box.position);
});

test('a step that fails does not keep the others from running', () => {
  // The first element has a lead line but no size, which makes a step fail. The second must still
  // get `underlineNumber`, which comes from step 14, the last in the table.
  const cells = [element({ shape: 'numberElement', showLeadLine: true, size: null }), element({})];
  migrateCells(cells, 0, false);
  expect(cells[1]).toMatchObject({ underlineNumber: true });
});
