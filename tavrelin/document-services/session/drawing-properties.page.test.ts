/*
 * Opens a fresh drawing for each test, selects elements or a link in its first figure, and works
 * on them through the property objects made for that selection. An assignment to a property goes
 * through to the cells, to the undo stack and, for some properties, to the sticky settings, so the
 * tests read those three places afterwards. Reading goes the other way: a property derives its
 * value from the selected cells.
 */
import { expect, test } from 'vitest';
import { createElementProperties, createLinkProperties } from '../../drawings/changes/create-properties.ts';
import type { Figure } from '../../drawings/figures/figure.ts';
import { StickySettings } from '../../drawings/figures/sticky-settings.ts';
import type { ElementAttributes, LinkAttributes } from '../../drawings/cells/cell-attributes.ts';
import { openDrawing } from './testing/open-drawing.ts';

async function select(...elements: readonly Partial<ElementAttributes>[]) {
  const { services, undoStack, figures } = await openDrawing();
  const figure = figures[0] as Figure;
  const stickySettings = new StickySettings();
  // This same array is passed on as the selection, so a cell pushed onto it later counts as
  // selected too. Without arguments it is empty, and only selectLink is of use then.
  const cells = elements.map((attributes) => figure.addElement(attributes));
  const host = { services, undoStack, stickySettings, figure };
  const selectLink = (attributes: Partial<LinkAttributes>) => {
    const link = figure.addLink({ source: { x: 0, y: 0 }, target: { x: 50, y: 50 }, ...attributes }, { addToPart: false });
    return { link, properties: createLinkProperties({ ...host, link }) };
  };
  return { figure, cells, undoStack, stickySettings, selectLink, properties: createElementProperties({ ...host, elements: cells }) };
}

test('a property shows what all have, and sets all in one step that new cells follow', async () => {
  const { cells, undoStack, stickySettings, properties } = await select({ strokeStyle: 'solid' }, { strokeStyle: 'dashed' });
  const { ElementStrokeStyle: property } = properties;
  // Solid and dashed have no value in common, so there is none to show.
  expect(property.value).toBeUndefined();
  // Of these three assignments only the first 'dotted' may leave an undo step: undefined sets
  // nothing, and the repeated value changes nothing.
  property.value = undefined;
  property.value = 'dotted';
  property.value = 'dotted';
  expect([property.value, undoStack.undoStack.length, stickySettings.elements.get('strokeStyle')]).toEqual(['dotted', 1, 'dotted']);
  undoStack.undo();
  expect(cells.map(({ strokeStyle }) => strokeStyle)).toEqual(['solid', 'dashed']);
});

test('sizes keep their ratio where it is locked, and angles stay within a turn', async () => {
  const size = { width: 100, height: 50 };
  const { figure, cells, undoStack, properties } = await select({ size, angle: -90 }, { size, angle: -90, lockAspectRatio: true });
  // A width of 0 is not taken, which the count of one undo step below confirms.
  properties.Width.value = 0;
  properties.Width.value = 200;
  // The width doubles from 100 to 200. The height of 50 stays where the ratio is free and doubles
  // to 100 where it is locked.
  expect(cells.map((cell) => cell.size)).toEqual([
    { width: 200, height: 50 },
    { width: 200, height: 100 },
  ]);
  expect(() => (properties.Width.stringValue = '')).toThrow('Invalid numeric value: ');
  // -90 reads as 270, which is 360 - 90. The refused empty width has left no step.
  expect([properties.Angle.stringValue, undoStack.undoStack.length]).toEqual(['270', 1]);
  properties.Angle.stringValue = 'x';
  // 270 + 90 makes a full turn, which is stored as 0. The 'x' before it neither throws nor adds a
  // step.
  properties.Angle.rotate(90);
  expect([cells[0]!.angle, properties.Angle.value, undoStack.undoStack.length]).toEqual([0, 0, 2]);
  cells[0]!.isLocked = true;
  expect([properties.Width.value, properties.ElementStrokeStyle.applies]).toEqual([200, true]);
  cells.push(figure.element); // it has no size of its own
  expect([properties.Width.applies, properties.Width.value]).toEqual([true, 200]);
});

test('a number goes outside and back, with the length that its line had', async () => {
  const { cells, stickySettings, properties } = await select({ numberPosition: { connectionAngle: 30 } });
  const { NumberPosition, LeadLineLength } = properties;
  // A connection angle alone does not put the number outside, so there is no lead line to measure
  // yet.
  expect([NumberPosition.applies, NumberPosition.value, LeadLineLength.applies]).toEqual([true, 'inside', false]);
  NumberPosition.value = 90;
  LeadLineLength.value = 60;
  NumberPosition.value = 180;
  // The new angle goes to both the connection and the lead line, while the length of 60 set before
  // survives.
  expect(cells[0]!.numberPosition).toEqual({ leadLineLength: 60, connectionAngle: 180, leadLineAngle: 180 });
  // The angle is remembered for new cells, but the length stays at 44: the 60 belongs to this
  // element alone.
  expect(stickySettings.elements.get('numberPosition')).toEqual({ leadLineLength: 44, connectionAngle: 180, leadLineAngle: 180 });
  NumberPosition.value = 'inside';
  expect([cells[0]!.outsideNumbers, cells[0]!.numberPosition]).toEqual([false, undefined]);
});

test('every place of a label can be set and is read again', async () => {
  const { cells, properties } = await select({});
  const { LabelMode } = properties;
  const modes = ['right', 'topLeft', 'bottom', 'internalTopRight', 'internalMiddle', 'internalBottomLeft'] as const;
  for (const mode of modes) {
    LabelMode.value = mode;
    expect(LabelMode.value).toBe(mode);
  }
  LabelMode.value = 'right';
  expect(cells[0]).toMatchObject({ labelPosition: 'right', labelVAlign: undefined, labelHAlign: 'left' });
});

test('an element becomes another stencil, and a step that nobody named gets the name of its new kind', async () => {
  const { figure, undoStack, properties } = await select({ shape: 'flowchartRectangle' });
  const show = () => [properties.Stencil.value, properties.Stencil.src, figure.partSeries!.parts[0]!.name];
  const before = show();
  properties.Stencil.value = 'decision';
  expect(show()).toEqual(['decision', '/img/stencils/decision.png', '<p>decision block</p>']);
  undoStack.undo();
  // A single undo brings back the part's name along with the stencil, so both belong to one step.
  expect(show()).toEqual(before);
});

test('a link shows how it is drawn, also where nothing is set', async () => {
  const { selectLink, stickySettings } = await select();
  const { link, properties } = selectLink({});
  expect([properties.Routing.value, properties.LinkEndArrowhead.value, properties.ShowLabel.value]).toEqual(['straight', 'arrow', true]);
  properties.SourceConnectionPoint.value = 'anchor';
  expect(link.source).toEqual({ x: 0, y: 0, connectionPoint: { name: 'anchor' } });
  // The default is stored by leaving connectionPoint out, not by writing its name.
  properties.SourceConnectionPoint.value = 'default';
  expect([link.source, stickySettings.links.get('source')]).toEqual([
    { x: 0, y: 0 },
    { x: 0, y: 0 },
  ]);
  properties.Routing.value = 'curved';
  expect([properties.JumpLines.applies, stickySettings.links.get('routing')]).toEqual([false, 'curved']);
});
