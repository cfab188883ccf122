/*
 * Checks the arithmetic behind pages, flowchart steps, connection points, label positions and
 * picture sizes. The tests pass plain numbers and names to the functions and compare the
 * coordinates that come back. They share no state, so their order doesn't matter.
 */
import { expect, test } from 'vitest';
import { fitWithin } from './box-geometry.ts';
import { outlineTemplates } from './flowchart-outlines.ts';
import { a4Landscape, getPageMetrics, letterPortrait } from './page-metrics.ts';
import { connectorAt, stencilOutlines } from './stencil-outlines.ts';
import { labelPositionOf, shapeNamed } from './stencil-shape.ts';

test('pages have one object each, and the number of the sheet its own band', () => {
  expect(getPageMetrics(true, true)).toBe(a4Landscape);
  const cm = 96 / 2.54;
  expect(a4Landscape.clientSize.width).toBeCloseTo((29.7 - 1 - 2.5) * cm);
  expect(letterPortrait.contentRect).toMatchObject({ x: 0, y: 64 / 3, bottom: letterPortrait.clientSize.height });
  expect(a4Landscape.contentRect).toMatchObject({ y: 0, right: a4Landscape.clientSize.width - 64 / 3 });
});

test('corners and bars of flowchart steps keep their size', () => {
  const [, inner] = stencilOutlines('decision', { width: 200, height: 60 });
  // The numbers come in the order in which the path is written: right, top, left, bottom. Another
  // order of drawing in `decision` needs another order here.
  const [right, top, left, bottom] = inner!.d.match(/[\d.]+/g)!.map(Number);
  // Across, the fixed 0.6 cm applies; down, 17.5 % of 60 is 10.5, less than 0.3 cm, which is
  // 11.34.
  expect([left, right, top, bottom]).toEqual([22.68, 177.32, 10.5, 49.5].map((value) => expect.closeTo(value, 1)));
  const { labelArea } = outlineTemplates['terminalTemplate']!(200, 60);
  expect(labelArea).toMatchObject({ x: expect.closeTo(18.9, 1), width: expect.closeTo(162.2, 1) });
});

test('connection angles run counter-clockwise from the right', () => {
  // Here y grows downwards, so 330 degrees lies below the middle of the right side.
  const at = (angle: number) => Object.values(connectorAt(angle, 'rectangle', { width: 100, height: 40 }));
  expect([90, 60, 0, 330, 180, 120].map(at)).toEqual([
    [50, 0],
    [75, 0],
    [100, 20],
    [100, 30],
    [0, 20],
    [25, 0],
  ]);
});

test('a label position that a shape lacks falls back to its default', () => {
  expect(labelPositionOf(shapeNamed('laptop'), 'gone')?.placement).toBe('below');
  expect(labelPositionOf(shapeNamed('figureLabel'))).toBeUndefined();
});

test('pictures shrink to fit and never grow', () => {
  expect([fitWithin(400, 200, 100, 100), fitWithin(50, 50, 100, 100)]).toEqual([
    { width: 100, height: 50 },
    { width: 50, height: 50 },
  ]);
});
