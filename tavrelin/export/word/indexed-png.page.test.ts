import { expect, test } from 'vitest';
import { writeIndexedPng } from './indexed-png.ts';

/** A picture of one row; each number is a shade of grey with its own blue. */
function row(...shades: readonly number[]): ImageData {
  return new ImageData(Uint8ClampedArray.from(shades.flatMap((shade) => [shade, shade, 255 - shade, 255])), shades.length);
}

test('a drawing of few colours keeps its pixels; one with too many is refused', async () => {
  const drawing = row(255, 0, 255, 255, 128, 0);
  const png = (await writeIndexedPng(drawing))!;
  const bitmap = await createImageBitmap(new Blob([png], { type: 'image/png' }));
  const context = new OffscreenCanvas(bitmap.width, bitmap.height).getContext('2d')!;
  context.drawImage(bitmap, 0, 0);
  expect([...context.getImageData(0, 0, bitmap.width, bitmap.height).data]).toEqual([...drawing.data]);

  const shades = Array.from({ length: 256 }, (_, shade) => shade);
  const rainbow = new ImageData(Uint8ClampedArray.from([...row(...shades).data, 1, 2, 3, 255]), 257);
  expect(await writeIndexedPng(rainbow)).toBeUndefined();
});
