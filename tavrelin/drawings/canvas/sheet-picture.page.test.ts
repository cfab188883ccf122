/*
 * Draws a sheet whose one element is an all-black photograph, sized to the sheet, into a canvas
 * 200 pixels wide, and reads back the middle pixel. The picture is filled white before the drawing
 * goes on, so opaque black there shows that the photograph was painted.
 */
import { expect, onTestFinished, test } from 'vitest';
import { SheetCanvas } from './sheet-canvas.ts';
import { drawSheetPicture } from './sheet-picture.ts';

test('the small picture of a sheet shows the photographs on it', async () => {
  const photograph = new OffscreenCanvas(900, 900);
  photograph.getContext('2d')!.fillRect(0, 0, 900, 900);
  const url = URL.createObjectURL(await photograph.convertToBlob());
  const el = document.body.appendChild(Object.assign(document.createElement('canvas'), { style: 'width: 200px' }));
  onTestFinished(() => (el.remove(), URL.revokeObjectURL(url)));
  const canvas = new SheetCanvas({ getMediaUrl: () => url });
  const { width, height } = canvas;
  canvas.addElement({ shape: 'rasterImageNew', imageData: { hash: 'h', width: 900, height: 900 }, size: { width, height } });
  await drawSheetPicture(el, canvas);
  expect([...el.getContext('2d')!.getImageData(el.width / 2, el.height / 2, 1, 1).data]).toEqual([0, 0, 0, 255]);
});
