import { expect, test } from 'vitest';
import { alignElements, distributeElements } from '../../drawings/changes/align-elements.ts';
import type { ElementAttributes } from '../../drawings/cells/cell-attributes.ts';
import { openDrawing } from './testing/open-drawing.ts';

/** Squares of ten pixels, from left to right and each a little lower. */
async function openElements(xs: readonly number[], more: Readonly<Record<number, Partial<ElementAttributes>>> = {}) {
  const { undoStack, figures } = await openDrawing();
  const [figure] = figures;
  const elements = xs.map((x, index) =>
    figure!.addElement({ position: { x, y: index }, size: { width: 10, height: 10 }, ...more[index] }, { addToPart: false }),
  );
  const show = () => elements.map(({ position }) => position.x);
  return { undoStack, elements, show, width: figure!.canvas.width, aligned: { undoStack, figure: figure!, elements, isToSheet: false } };
}

test('elements line up with each other or on the sheet, a whole group as one, locked ones never', async () => {
  const { show, aligned, elements, undoStack, width } = await openElements([100, 200, 240, 300], {
    1: { groupID: 'g' },
    2: { groupID: 'g' },
    3: { isLocked: true },
  });
  alignElements(aligned, 'x', 'min');
  expect(show()).toEqual([100, 100, 140, 300]);
  undoStack.undo();
  expect(show()).toEqual([100, 200, 240, 300]);
  alignElements({ ...aligned, elements: elements.slice(0, 2) }, 'x', 'max'); // only a part of the group
  expect(show()).toEqual([200, 200, 240, 300]);
  alignElements({ ...aligned, isToSheet: true }, 'x', 'max');
  expect(show()).toEqual([width - 10, width - 50, width - 10, 300]);
});

test('elements are spread at equal gaps, between the outer ones or over the sheet', async () => {
  const { show, aligned, elements, undoStack, width } = await openElements([0, 20, 100]);
  distributeElements({ ...aligned, elements: elements.slice(0, 2) }, 'x');
  expect(undoStack.canUndo).toBe(false);
  distributeElements(aligned, 'x');
  expect(show()).toEqual([0, 50, 100]);
  distributeElements({ ...aligned, isToSheet: true }, 'x');
  const gap = (width - 30) / 4;
  expect(show()).toEqual([gap, 2 * gap + 10, 3 * gap + 20]);
});
