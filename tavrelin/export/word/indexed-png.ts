/** Drawings of few colours as PNG with a palette: several times as fast as the page's own encoder, and smaller. */
import { crc32 } from '../../../lib/zip-archive/zip-compression.ts';
import { joinBytes } from '../../common/files/join-bytes.ts';

type Pixels = Pick<ImageData, 'data' | 'width' | 'height'>;

const SIGNATURE = Uint8Array.of(0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a);
const MOST_COLORS = 256;
const [BITS, WITH_PALETTE] = [8, 3];

/** Undefined with more colours than a palette has. The pixels have to be opaque. */
export async function writeIndexedPng(pixels: Pixels): Promise<Uint8Array<ArrayBuffer> | undefined> {
  const { width, height } = pixels;
  const found = indexColors(pixels);
  if (!found) return undefined;
  const palette = new Uint8Array(found.colors.flatMap((color) => [color & 255, (color >>> 8) & 255, (color >>> 16) & 255]));
  const packed = new Blob([found.rows]).stream().pipeThrough(new CompressionStream('deflate'));
  return joinBytes(
    SIGNATURE,
    chunk('IHDR', joinBytes(bigEndian(width, height), Uint8Array.of(BITS, WITH_PALETTE, 0, 0, 0))),
    chunk('PLTE', palette),
    chunk('IDAT', new Uint8Array(await new Response(packed).arrayBuffer())),
    chunk('IEND', new Uint8Array()),
  );
}

/** Each row begins with a 0: its bytes stand as they are. Most pixels have the colour of the one before. */
function indexColors({ data, width, height }: Pixels): { colors: number[]; rows: Uint8Array<ArrayBuffer> } | undefined {
  const pixels = new Uint32Array(data.buffer, data.byteOffset, width * height);
  const indexes = new Map<number, number>();
  const rows = new Uint8Array(height * (width + 1));
  let [last, index, to] = [-1, 0, 0];
  for (let from = 0; from < pixels.length;) {
    to++;
    for (const end = from + width; from < end; from++) {
      const color = pixels[from]!;
      if (color !== last) {
        index = indexes.get(color) ?? indexes.size;
        if (index === MOST_COLORS) return undefined;
        indexes.set(color, index);
        last = color;
      }
      rows[to++] = index;
    }
  }
  return { colors: [...indexes.keys()], rows };
}

function chunk(type: string, content: Uint8Array): Uint8Array {
  const named = joinBytes(new TextEncoder().encode(type), content);
  return joinBytes(bigEndian(content.length), named, bigEndian(crc32(named)));
}

function bigEndian(...values: readonly number[]): Uint8Array {
  const view = new DataView(new ArrayBuffer(values.length * 4));
  for (const [place, value] of values.entries()) view.setUint32(place * 4, value);
  return new Uint8Array(view.buffer);
}
