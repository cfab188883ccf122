/** Windows metafiles of 16 bits (WMF) as SVG. */
import { ByteReader } from './byte-reader.ts';
import { colorOf, MetafilePicture, type Box, type DrawingTool, type Font, type Point } from './metafile-picture.ts';

const PLACEABLE = 0x9ac6cdd7;
const SET_WINDOW_SIZE = 0x020c;
const PIXELS_PER_INCH = 96;
/** Where nothing tells the size. */
const USUAL_UNITS_PER_INCH = 1440;

/** Undefined for what is no such file, or draws nothing. */
export function wmfToSvg(bytes: Uint8Array): string | undefined {
  const reader = new ByteReader(bytes);
  const isPlaceable = reader.u32() === PLACEABLE;
  const bounds = reader.skip(2).box(reader.i16);
  const unitsPerInch = (isPlaceable && reader.u16()) || USUAL_UNITS_PER_INCH;
  reader.at = isPlaceable ? 22 : 0;
  const kind = reader.u16();
  if ((kind !== 1 && kind !== 2) || reader.u16() !== 9) return undefined;
  reader.skip(14);

  const picture = new MetafilePicture();
  const tools: (DrawingTool | 'other' | undefined)[] = [];
  let page: Box | undefined = isPlaceable ? bounds : undefined;
  while (reader.at < bytes.length) {
    const begin = reader.at;
    const size = reader.u32() * 2;
    const name = reader.u16();
    if (!name || size < 6) break;
    play(name, new ByteReader(bytes.subarray(begin + 6, begin + size)), picture, tools);
    if (name === SET_WINDOW_SIZE) {
      const { windowSize } = picture.state;
      page ??= { left: 0, top: 0, right: Math.abs(windowSize.x), bottom: Math.abs(windowSize.y) };
      // everything is drawn in units of the page that was named first
      picture.set({ viewSize: { x: page.right - page.left, y: page.bottom - page.top }, viewOrigin: { x: page.left, y: page.top } });
      picture.hairline = unitsPerInch / PIXELS_PER_INCH / 1.5;
    }
    reader.at = begin + size;
  }
  if (!page) return undefined;
  const toPixels = (length: number) => (length * PIXELS_PER_INCH) / unitsPerInch;
  return picture.toSvg(page, { x: toPixels(page.right - page.left), y: toPixels(page.bottom - page.top) }) || undefined;
}

/** Coordinates come with y first, boxes from the bottom up. */
const pointOf = (reader: ByteReader): Point => {
  const y = reader.i16();
  return { x: reader.i16(), y };
};
const boxOf = (reader: ByteReader): Box => {
  const [bottom, right, top] = [reader.i16(), reader.i16(), reader.i16()];
  return { left: reader.i16(), top, right, bottom };
};

function play(name: number, reader: ByteReader, picture: MetafilePicture, tools: (DrawingTool | 'other' | undefined)[]): void {
  const add = (tool: DrawingTool | 'other') => {
    const free = tools.indexOf(undefined);
    tools[free < 0 ? tools.length : free] = tool;
  };
  const records: Readonly<Record<number, () => void>> = {
    0x001e: () => picture.save(),
    0x0127: () => picture.restore(reader.i16()),
    0x020b: () => picture.set({ windowOrigin: pointOf(reader) }),
    [SET_WINDOW_SIZE]: () => {
      const { x, y } = pointOf(reader);
      picture.set({ windowSize: { x: x || 1, y: y || 1 } });
    },
    0x0106: () => picture.set({ isWinding: reader.u16() === 2 }),
    0x0209: () => picture.set({ textColor: colorOf(reader.u32()) }),
    0x012e: () => picture.set({ textAlign: reader.u16() }),
    0x02fa: () => {
      const style = reader.u16() & 15;
      const width = reader.i16();
      add({ kind: 'pen', width, color: style === 5 ? undefined : colorOf(reader.skip(2).u32()), isDashed: style >= 1 && style <= 4 });
    },
    0x02fb: () => add(readFont(reader)),
    0x02fc: () => {
      const style = reader.u16();
      add({ kind: 'brush', color: style === 1 ? undefined : colorOf(reader.u32()) });
    },
    // palettes, patterns and regions take a place in the table
    0x00f7: () => add('other'),
    0x01f9: () => add('other'),
    0x0142: () => add('other'),
    0x06ff: () => add('other'),
    0x012d: () => {
      const tool = tools[reader.u16()];
      if (tool !== 'other') picture.select(tool);
    },
    0x01f0: () => void (tools[reader.u16()] = undefined),

    0x0214: () => picture.moveTo(pointOf(reader)),
    0x0213: () => picture.lineTo(pointOf(reader)),
    0x0324: () => picture.polygon(reader.list(reader.u16(), () => reader.point(reader.i16))),
    0x0325: () => picture.line(reader.list(reader.u16(), () => reader.point(reader.i16))),
    0x0538: () => {
      const counts = reader.list(reader.u16(), reader.u16);
      picture.polygon(...counts.map((count) => reader.list(count, () => reader.point(reader.i16))));
    },
    0x041b: () => picture.rectangle(boxOf(reader)),
    0x061c: () => picture.rectangle(boxOf(reader.skip(4))),
    0x0418: () => picture.ellipse(boxOf(reader)),
    0x0817: () => drawArc('none'),
    0x081a: () => drawArc('pie'),
    0x0830: () => drawArc('chord'),

    0x0521: () => {
      const length = reader.u16();
      const text = decode(reader.take(length), picture.state.font);
      picture.text(text, pointOf(reader.skip(length % 2)));
    },
    0x0a32: () => {
      const at = pointOf(reader);
      const length = reader.u16();
      const hasBox = (reader.u16() & 6) !== 0;
      const text = decode(reader.skip(hasBox ? 8 : 0).take(length), picture.state.font);
      reader.skip(length % 2);
      const hasAdvances = reader.at + length * 2 <= reader.bytes.length;
      picture.text(text, at, hasAdvances && text.length === length ? reader.list(length, reader.i16) : []);
    },
    0x0f43: () => drawBitmap(2),
    0x0b41: () => drawBitmap(0),
    0x0940: () => drawBitmap(0, true),
  };
  function drawArc(closing: 'none' | 'pie' | 'chord'): void {
    const [to, from] = [pointOf(reader), pointOf(reader)];
    picture.arc(boxOf(reader), from, to, closing);
  }
  /** What is cut out of the source is drawn whole. */
  function drawBitmap(before: number, hasOneSize = false): void {
    const operation = reader.u32();
    reader.skip(before + (hasOneSize ? 4 : 8));
    const [height, width] = [reader.i16(), reader.i16()];
    const { x, y } = pointOf(reader);
    picture.bitmap(reader.bytes.subarray(reader.at), { left: x, top: y, right: x + width, bottom: y + height }, operation);
  }
  records[name]?.();
}

function readFont(reader: ByteReader): Font {
  const height = reader.i16();
  const angle = reader.skip(2).i16();
  const weight = reader.skip(2).i16();
  const [isItalic, isUnderlined] = [reader.u8() > 0, reader.u8() > 0];
  const charset = reader.skip(1).u8();
  const name = reader.skip(4).take(32);
  const end = name.indexOf(0);
  const family = new TextDecoder('windows-1252').decode(end < 0 ? name : name.subarray(0, end));
  return { kind: 'font', family, height, angle, isBold: weight >= 600, isItalic, isUnderlined, charset };
}

const encodings: Readonly<Record<number, string>> = {
  128: 'shift_jis',
  129: 'euc-kr',
  134: 'gbk',
  136: 'big5',
  161: 'windows-1253',
  162: 'windows-1254',
  177: 'windows-1255',
  178: 'windows-1256',
  204: 'windows-1251',
  238: 'windows-1250',
};
/** Letters of symbol fonts stay numbers. */
const decode = (bytes: Uint8Array, { charset }: Font): string =>
  charset === 2 ? String.fromCharCode(...bytes) : new TextDecoder(encodings[charset] ?? 'windows-1252').decode(bytes);
