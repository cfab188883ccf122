/*
 * Checks cells, stencils and shape changes through their public functions, without mocks. The
 * first tests wrap a model in a cell and watch how writes on either one reach readers of the
 * other. The later ones turn attributes or stencil names into models and compare what `drawn` then
 * holds. Each test builds its own models, so their order doesn't matter.
 */
import { createCache, getValue } from '@glimmer/tracking/primitives/cache';
import { expect, test } from 'vitest';
import { SheetCanvas } from '../canvas/sheet-canvas.ts';
import { wrapCell, type ElementCell } from './cell.ts';
import { createElementForShape, normalizeShapeAttributes } from './graph-models.ts';
import { createElementFromStencil, createLinkFromStencil, stencilFromElement, stencilFromName } from './stencils.ts';

test('a model has one cell, and readers of an attribute are told of its changes alone', () => {
  const model = createElementForShape('rectangle', { label: 'x' });
  const cell = wrapCell(model) as ElementCell;
  expect(wrapCell(model)).toBe(cell);
  let reads = 0;
  // The counter rises only when the cache computes again. After the position changes it must still
  // be 1, which shows that label readers weren't disturbed; the new label brings it to 2.
  const label = createCache(() => [cell.label, ++reads]);
  const position = createCache(() => cell.position);
  getValue(label);
  getValue(position);
  model.set('position', { x: 5, y: 5 });
  expect([getValue(label), getValue(position)]).toEqual([['x', 1], { x: 5, y: 5 }]);
  cell.label = 'y';
  expect(getValue(label)).toEqual(['y', 2]);
});

test('mentions of parts in labels and clauses are stored as plain text', () => {
  const cell = wrapCell(createElementForShape('rectangle')) as ElementCell;
  // Two spans that differ only in `data-type`. The "drawingObject" one loses its span but keeps
  // the inner markup; the "term" one has to survive unchanged.
  const [tag, other] = ['drawingObject', 'term'].map((type) => `<span data-role="tag" data-type="${type}">lever <b>12</b></span>`);
  cell.label = `<p>a ${tag} ${other}</p>`;
  cell.descriptiveClauses = [{ id: 'c', html: tag!, type: 'wherein' }];
  expect(cell.label).toBe(`<p>a lever <b>12</b> ${other}</p>`);
  expect(cell.descriptiveClauses[0]!.html).toBe('lever <b>12</b>');
  // The array is evaluated from left to right, with the assignments between the reads. An empty
  // label still counts as a label; only undefined takes it away.
  expect([cell.hasLabel, (cell.label = ''), cell.hasLabel, (cell.label = undefined), cell.hasLabel]).toEqual([
    true,
    '',
    true,
    undefined,
    false,
  ]);
});

// Each row gives the new shape, the attributes before and what must differ afterwards. An expected
// undefined has to be present as a key, since setting undefined is what clears an attribute on a
// cell. In the last row a 5 by 5 number spot is too small for an ellipse and gets a new size.
test.each([
  [
    'rectangle',
    { svg: '<svg/>', labelPosition: 'only', labelVAlign: 'top' },
    { svg: undefined, labelPosition: 'internal', labelVAlign: undefined },
  ],
  [
    'numberElement',
    { fillStyle: 'grid', labelBackground: true, outsideNumbers: true },
    { fillStyle: undefined, labelBackground: undefined, outsideNumbers: undefined },
  ],
  ['dynamicSvg', { svg: '<svg/>', equationData: 'x', strokeWidth: 2 }, { strokeWidth: undefined }],
  [
    'ellipse',
    { shape: 'numberElementLeadLine', size: { width: 5, height: 5 } },
    { size: { width: expect.closeTo(113.39), height: expect.closeTo(75.59) } },
  ],
] as const)('an element that becomes a %s loses what that cannot have', (shape, attributes, overrides) => {
  expect(normalizeShapeAttributes(shape, attributes as object)).toMatchObject({ shape, ...overrides });
});

test('number stencils take the length that was set last and keep their own directions', () => {
  // Only the length 60 may pass to the new element; the angle 45 must give way to the stencil's
  // own 0.
  const sticky = { numberPosition: { leadLineLength: 60, connectionAngle: 45 } };
  expect(createElementFromStencil('numberElementLeadLineArrowStencil', sticky).drawn).toMatchObject({
    shape: 'numberElementLeadLine',
    leadLineArrow: 'arrow',
    numberPosition: { connectionAngle: 0, leadLineAngle: 30, leadLineLength: 60 },
  });
  const bracket = createElementFromStencil('bracketLeft');
  expect(bracket.drawn).toMatchObject({
    outsideNumbers: true,
    numberPosition: { connectionAngle: 180, leadLineAngle: 180, leadLineLength: 44 },
  });
  const names = ['numberElementStencil', 'numberElementLeadLineStencil', 'numberElementLeadLineArrowStencil', 'cloud'];
  // A round trip from name to element and back. The arrow stencil makes a plain
  // "numberElementLeadLine", as seen above, so the shape's name alone doesn't spell out the
  // stencil.
  expect(names.map((name) => stencilFromElement(stencilFromName(name).createElement().drawn as ElementCell).name)).toEqual(names);
});

test('a link stencil has its own ends, whatever the last style', () => {
  const { paper } = new SheetCanvas().createPaper();
  const link = createLinkFromStencil('linkVerticalSource', paper, { x: 200, y: 300 });
  // The given point becomes the source and the target lies 100 below it, with the arrow at the
  // source end.
  expect(link.drawn).toMatchObject({ source: { x: 200, y: 300 }, target: { x: 200, y: 400 }, linkStart: 'arrow', linkEnd: 'none' });
});
