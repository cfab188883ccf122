/** Pictures as Windows metafiles (EMF), which Word shows in the place of embedded objects. */
import { joinBytes } from '../../common/files/join-bytes.ts';
import type { Size } from '../../drawings/cells/cell-attributes.ts';
import { loadImage } from '../word-images.ts';
import { writeIndexedPng } from './indexed-png.ts';

/** Drawn at this resolution, so that structures are sharp in print. */
const DOTS_PER_INCH = 300;
const POINTS_PER_INCH = 72;

/** The screen that the picture was made for, in pixels and millimetres. */
const device = { width: 1920, height: 1080 };
const deviceMm = { width: 309, height: 174 };

const types = {
  ...{ header: 1, end: 14, setStretchMode: 21, saveDc: 33, restoreDc: 34, comment: 70, bitBlt: 76, stretchDibits: 81, setIcmMode: 98 },
  ...{ plusHeader: 0x4001, plusEnd: 0x4002, plusObject: 0x4008, plusDrawImage: 0x401b },
} as const;
const HEADER_SIZE = 108;
const SIGNATURE = 0x464d4520;
const PLUS_VERSION = 0xdbc01002;
const HALFTONE = 4;
const COPY_SOURCE = 0x00cc0020;
const KEEP_DESTINATION = 0x00aa0029;

/** Its natural size is taken as points. */
export async function svgToEmf(svg: string): Promise<{ readonly emf: Uint8Array<ArrayBuffer>; readonly size: Size }> {
  return imageToEmf(new Blob([svg], { type: 'image/svg+xml' }), DOTS_PER_INCH / POINTS_PER_INCH);
}

export async function imageToEmf(picture: Blob, scale = 1): Promise<{ readonly emf: Uint8Array<ArrayBuffer>; readonly size: Size }> {
  const image = await loadImage(picture);
  const size = { width: image.naturalWidth, height: image.naturalHeight };
  if (!size.width || !size.height) throw new Error('The picture has no size');
  const canvas = new OffscreenCanvas(Math.round(size.width * scale), Math.round(size.height * scale));
  const context = canvas.getContext('2d', { willReadFrequently: true })!;
  // programs that know no transparency would show black
  context.fillStyle = 'white';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.drawImage(image, 0, 0, canvas.width, canvas.height);
  const pixels = context.getImageData(0, 0, canvas.width, canvas.height);
  const png = (await writeIndexedPng(pixels)) ?? (await (await canvas.convertToBlob({ type: 'image/png' })).bytes());
  return { emf: writeEmf(png, pixels), size };
}

/** Twice the same picture: as a PNG for newer programs, as pixels for all others. */
export function writeEmf(png: Uint8Array, { data, width, height }: Pick<ImageData, 'data' | 'width' | 'height'>): Uint8Array<ArrayBuffer> {
  const bounds = int32(0, 0, width - 1, height - 1);
  const bitmapInfo = [int32(40, width, height), int16(1, 32), int32(0, 0, 0, 0, 0, 0)];
  const places = int32(80, 40, 120, data.length, 0, COPY_SOURCE, width, height);
  const corners = [int32(3), int16(0, 0, width, 0, 0, height)];
  const records = [
    plusComment(plusRecord(types.plusHeader, 1, int32(PLUS_VERSION, 1, 96, 96))),
    plusComment(
      plusRecord(types.plusObject, 0x0500, int32(PLUS_VERSION, 1, 0, 0, 0, 0, 1), png),
      plusRecord(types.plusDrawImage, 0x4000, int32(-1, 2), float32(0, 0, width, height), ...corners),
    ),
    record(types.saveDc),
    record(types.setIcmMode, int32(1)),
    record(types.setStretchMode, int32(HALFTONE)),
    record(types.setStretchMode, int32(HALFTONE)),
    record(types.stretchDibits, bounds, int32(0, 0, 0, 0, width, height), places, ...bitmapInfo, bottomUp(data, width)),
    record(types.bitBlt, bounds, int32(0, 0, width, height, KEEP_DESTINATION, 0, 0), float32(1, 0, 0, 1, 0, 0), int32(0, 0, 0, 0, 0, 0)),
    record(types.restoreDc, int32(-1)),
    plusComment(plusRecord(types.plusEnd, 0)),
    record(types.end, int32(0, 16, 20)),
  ];
  const size = HEADER_SIZE + lengthOf(records.flat());
  const toFrame = (pixels: number, side: 'width' | 'height') => Math.round((deviceMm[side] * (pixels - 1) * 100) / device[side]);
  const header = record(
    types.header,
    bounds,
    int32(0, 0, toFrame(width, 'width'), toFrame(height, 'height'), SIGNATURE, 0x10000, size, records.length + 1),
    int16(1, 0),
    int32(0, 0, 0, device.width, device.height, deviceMm.width, deviceMm.height),
    int32(0, 0, 0, deviceMm.width * 1000, deviceMm.height * 1000),
  );
  return joinBytes(...header, ...records.flat());
}

/** Word's pixels begin with the lowest row, and blue comes first. */
function bottomUp(pixels: ImageData['data'], width: number): Uint8Array {
  const from = new Uint32Array(pixels.buffer, pixels.byteOffset, pixels.length / 4);
  const turned = new Uint32Array(from.length);
  for (let row = 0, to = from.length - width; to >= 0; row += width, to -= width)
    for (let column = 0; column < width; column++) {
      const color = from[row + column]!; // alpha, blue, green, red
      turned[to + column] = (color & 0xff00ff00) | ((color & 0xff) << 16) | ((color >>> 16) & 0xff);
    }
  return new Uint8Array(turned.buffer);
}

/** Put together only at the end: the pixels of one preview have megabytes. */
type Pieces = readonly Uint8Array[];
const lengthOf = (pieces: Pieces): number => pieces.reduce((sum, { length }) => sum + length, 0);

function record(type: number, ...data: Pieces): Pieces {
  const content = padded(data);
  return [int32(type, 8 + lengthOf(content)), ...content];
}

/** Within a comment, which older programs skip. */
const plusComment = (...records: readonly Pieces[]): Pieces =>
  record(types.comment, int32(4 + lengthOf(records.flat())), new TextEncoder().encode('EMF+'), ...records.flat());

function plusRecord(type: number, flags: number, ...data: Pieces): Pieces {
  const content = padded(data);
  return [int16(type, flags), int32(12 + lengthOf(content), lengthOf(content)), ...content];
}

const padded = (data: Pieces): Pieces => [...data, new Uint8Array(-lengthOf(data) & 3)];

// Little-endian, as are all computers that run this
const int32 = (...values: readonly number[]) => new Uint8Array(Int32Array.from(values).buffer);
const int16 = (...values: readonly number[]) => new Uint8Array(Int16Array.from(values).buffer);
const float32 = (...values: readonly number[]) => new Uint8Array(Float32Array.from(values).buffer);
