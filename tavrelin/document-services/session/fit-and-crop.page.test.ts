/*
 * Checks two changes to drawings together with their undo steps: cropping a picture, and growing a
 * step until its label fits. Both tests open a drawing, apply the change to its first figure, and
 * then undo it to compare sizes and positions with those from before.
 */
import { expect, test } from 'vitest';
import { cropElementImage } from '../../drawings/changes/crop-image.ts';
import { trackFitToLabelsOperation } from '../../drawings/changes/fit-to-labels.ts';
import { openDrawing } from './testing/open-drawing.ts';

test('a picture that is cropped again keeps the whole one, and its shape follows what is left', async () => {
  const { services, undoStack, figures } = await openDrawing();
  const [figure] = figures;
  const whole = { hash: 'whole', width: 200, height: 100 };
  const picture = figure!.addElement({ shape: 'rasterImageNew', imageData: whole, size: { width: 100, height: 50 } }, { addToPart: false });
  // The second round crops what the first has left, so that a wrongly overwritten original would
  // show.
  for (const [width, height] of [
    [100, 100],
    [100, 50],
  ]) {
    const cropped = Object.assign(document.createElement('canvas'), { width, height });
    await cropElementImage({ services, undoStack, figure: figure! }, picture, cropped);
  }
  expect([picture.originalImageData, picture.imageData?.width, picture.imageData?.height]).toEqual([whole, 100, 50]);
  expect(services.media.getMediaFile(picture.imageData!.hash!)?.contentType).toBe('image/png');
  undoStack.undo();
  // The whole picture of 200 by 100 is shown at 100 by 50, half its size. The first crop to 100 by
  // 100 is therefore shown at 50 by 50, and undoing the second crop returns to that.
  expect(picture.size).toEqual({ width: 50, height: 50 });
  undoStack.undo();
  expect([picture.originalImageData, picture.imageData, picture.size]).toEqual([undefined, whole, { width: 100, height: 50 }]);
});

test('a step that grows to fit its words pushes the next one away; locked elements keep their size', async () => {
  const { undoStack, figures } = await openDrawing();
  const [figure] = figures;
  const size = { width: 60, height: 20 };
  const add = (y: number, more = {}) =>
    figure!.addElement(
      { shape: 'flowchartRectangle', position: { x: 0, y }, size, label: 'one two three four five', ...more },
      { addToPart: false },
    );
  const [step, next, locked] = [add(0), add(45), add(300, { isLocked: true })];
  figure!.addLink({ source: { id: step!.id }, target: { id: next!.id } }, { addToPart: false });
  undoStack.add(trackFitToLabelsOperation(figure!, [step!, locked!], 'vertical')!);
  expect([step!.size.height > 40, next!.position.y > step!.size.height, locked!.size]).toEqual([true, true, size]);
  undoStack.undo();
  // One undo takes back both the growth and the push, so they belong to a single step.
  expect([step!.size, next!.position.y]).toEqual([size, 45]);
});
