/*
 * Builds small metafiles byte by byte and compares the SVG that comes out, character for
 * character. The helpers write numbers lowest byte first, and `wmf` and `emf` wrap records in the
 * header and end record of their format. A test thus lists just the records that matter, in the
 * order in which they are to be played. The last test covers input that must give undefined.
 */
import { expect, test } from 'vitest';
import { emfToSvg } from './emf.ts';
import { wmfToSvg } from './wmf.ts';

const u16 = (...values: number[]) => values.flatMap((value) => [value & 0xff, (value >> 8) & 0xff]);
/**
 * The shift without sign matters for handles such as 0x80000008, which are above the signed range.
 */
const u32 = (...values: number[]) => values.flatMap((value) => [...u16(value & 0xffff), ...u16(value >>> 16)]);
const letters = (text: string, length = text.length) => Array.from({ length }, (_, at) => text.charCodeAt(at) || 0);

/**
 * A record gives its size in units of two bytes and counts the three that hold size and name,
 * hence the half plus 3.
 */
const wmf = (...records: [name: number, content: number[]][]) =>
  new Uint8Array([
    ...[...u16(1, 9, 0x300), ...u32(0), ...u16(1), ...u32(0), ...u16(0)],
    ...records.flatMap(([name, content]) => [...u32(content.length / 2 + 3), ...u16(name), ...content]),
    ...[...u32(3), ...u16(0)],
  ]);
/**
 * The frame and device sizes make one unit one pixel, in a picture of 96 by 96.
 */
const emf = (...records: [name: number, content: number[]][]) => {
  const header = [...u32(0, 0, 0, 0, 0, 0, 2540, 2540, 0x464d4520), ...u32(0, 0, 0, 0, 0, 0, 0), ...u32(960, 960, 254, 254)];
  const all: [number, number[]][] = [[1, header], ...records, [14, u32(0, 0, 20)]];
  return new Uint8Array(all.flatMap(([name, content]) => [...u32(name, content.length + 8), ...content]));
};
const font = (name: string, charset: number) => [...u16(-100, 0, 0, 0, 400), 0, 0, 0, charset, 0, 0, 0, 0, ...letters(name, 32)];

test('an old equation: a sum over a line', () => {
  const svg = wmfToSvg(
    wmf(
      [0x020c, u16(400, 1440)],
      [0x02fb, font('Symbol', 2)],
      [0x012d, u16(0)],
      [0x012e, u16(24)],
      [0x0521, [...u16(1), 0xe5, 0, ...u16(200, 100)]],
      [0x02fa, [...u16(0, 20, 0), ...u32(0xff)]],
      [0x012d, u16(1)],
      [0x0214, u16(300, 0)],
      [0x0213, u16(300, 400)],
    ),
  );
  expect(svg).toBe(
    '<svg xmlns="http://www.w3.org/2000/svg" width="96" height="26.67" viewBox="0 0 1440 400">' +
      '<text x="100" y="200" fill="#000000" xml:space="preserve" font-family="Symbol, serif" font-size="100">∑</text>' +
      '<path d="M0 300L400 300" fill="none" fill-rule="evenodd" stroke="#ff0000" stroke-width="20"/></svg>',
  );
});

// The matrix doubles and then moves by 10, so the corner 10, 0 lands on 30, 10. Stock tool 8 takes
// the outline away, which is why no stroke is expected.
test('a drawing: a filled triangle, moved and twice as large', () => {
  const matrix = [2, 0, 0, 2, 10, 10].flatMap((value) => [...new Uint8Array(new Float32Array([value]).buffer)]);
  const svg = emfToSvg(
    emf(
      [35, matrix],
      [39, u32(1, 0, 0x00ff00, 0)],
      [37, u32(1)],
      [37, u32(0x80000008)],
      [86, [...u32(0, 0, 0, 0, 3), ...u16(0, 0, 10, 0, 0, 10)]],
    ),
  );
  expect(svg).toBe(
    '<svg xmlns="http://www.w3.org/2000/svg" width="96" height="96" viewBox="0 0 96 96">' +
      '<path d="M10 10L30 10L10 30Z" fill="#00ff00" fill-rule="evenodd"/></svg>',
  );
});

test('what is no metafile, empty or damaged gives nothing, at once', () => {
  // Claims 60000 outlines with just 200 bytes behind the count.
  const outlines = [...u16(60_000), ...Array.from({ length: 200 }, () => 0xff)];
  expect([wmfToSvg(new Uint8Array(3)), wmfToSvg(wmf()), emfToSvg(wmf()), emfToSvg(emf())]).toEqual([
    undefined,
    undefined,
    undefined,
    undefined,
  ]);
  expect(wmfToSvg(wmf([0x0538, outlines]))).toBeUndefined();
});
