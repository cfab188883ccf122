/** Windows metafiles of 32 bits (EMF) as SVG. */
import { ByteReader } from './byte-reader.ts';
import { colorOf, MetafilePicture, type DrawingTool, type Point } from './metafile-picture.ts';

const SIGNATURE = 0x464d4520;
/**
 * A page has 96 pixels to the inch of 25.4 millimetres, so a frame of 2540 hundredths becomes 96
 * pixels.
 */
const PIXELS_PER_MM = 96 / 25.4;

/** Undefined for what is no such file, or draws nothing. */
export function emfToSvg(bytes: Uint8Array): string | undefined {
  const header = new ByteReader(bytes);
  // The first record has to be the header, which has the name 1. Its size and bounds, 20 bytes,
  // are skipped to reach the frame.
  if (header.u32() !== 1) return undefined;
  const frame = header.skip(20).box(); // hundredths of a millimetre
  if (header.u32() !== SIGNATURE) return undefined;
  const [device, millimetres] = [header.skip(28).point(), header.point()];
  // Device units in a hundredth of a millimetre: 960 units over 254 millimetres give about 0.0378,
  // so a frame 2540 wide covers 96 units. A size of zero counts as 1 to avoid dividing by it.
  const perUnit = { x: device.x / (millimetres.x || 1) / 100, y: device.y / (millimetres.y || 1) / 100 };

  const picture = new MetafilePicture();
  // A fifth of a millimetre in device units, about 0.76 in the example above. Pens of width 0
  // would vanish without it.
  picture.hairline = perUnit.x * 20;
  const tools = new Map<number, DrawingTool>();
  // A record needs at least the eight bytes of its name and size. The tools and the picture live
  // through the whole loop, as later records build on earlier ones.
  for (let at = 0; at + 8 <= bytes.length;) {
    const record = new ByteReader(bytes, at);
    const [name, size] = [record.u32(), record.u32()];
    // A size below 8 cannot hold its own start, and a size of 0 would keep the loop in place for
    // ever. Record 14 marks the end.
    if (size < 8 || name === 14) break;
    // The reader gets a slice that begins at the record, because texts and bitmaps give their
    // offsets from there. It starts at 8, behind name and size.
    play(name, new ByteReader(bytes.subarray(at, at + size), 8), picture, tools);
    at += size;
  }
  const box = {
    left: frame.left * perUnit.x,
    top: frame.top * perUnit.y,
    right: frame.right * perUnit.x,
    bottom: frame.bottom * perUnit.y,
  };
  const pixelSize = { x: ((frame.right - frame.left) / 100) * PIXELS_PER_MM, y: ((frame.bottom - frame.top) / 100) * PIXELS_PER_MM };
  return picture.toSvg(box, pixelSize) || undefined;
}

/** Tools that every program finds without making them. */
const stockTools: Readonly<Record<number, DrawingTool>> = {
  0: { kind: 'brush', color: '#ffffff' },
  1: { kind: 'brush', color: '#c0c0c0' },
  2: { kind: 'brush', color: '#808080' },
  3: { kind: 'brush', color: '#404040' },
  4: { kind: 'brush', color: '#000000' },
  5: { kind: 'brush', color: undefined },
  6: { kind: 'pen', color: '#ffffff', width: 0, isDashed: false },
  7: { kind: 'pen', color: '#000000', width: 0, isDashed: false },
  8: { kind: 'pen', color: undefined, width: 0, isDashed: false },
};

/**
 * Runs one record. The table is built anew for the reader of this record, but only the entry with
 * its name is called, so nothing else moves the reader. Names that are not in the table are passed
 * over. Within an entry the order of the reads is the order of the fields in the file.
 */
function play(name: number, reader: ByteReader, picture: MetafilePicture, tools: Map<number, DrawingTool>): void {
  const { i32, u32, i16 } = reader;
  // Window and view sizes are divisors or factors in `project`, so a zero becomes 1.
  const size = (): Point => {
    const { x, y } = reader.point();
    return { x: x || 1, y: y || 1 };
  };
  const matrix = () => reader.list(6, reader.f32) as unknown as Parameters<MetafilePicture['transform']>[0];
  /** Behind the bounds of the shape. */
  const points = (number = i32) => reader.skip(16).list(u32(), () => reader.point(number));
  // Behind the bounds come the number of outlines, the total of points, which is skipped, and the
  // length of each outline. The points follow in one run, so the lengths must be read before them.
  const outlines = (number = i32) => {
    const count = reader.skip(16).u32();
    const counts = reader.skip(4).list(count, u32);
    return counts.map((length) => reader.list(length, () => reader.point(number)));
  };
  // The first point is the start, the others are control and end points. `curveTo` begins at the
  // current position, which `moveTo` has to set first.
  const curve = ([first, ...others]: readonly Point[]) => {
    if (!first) return;
    picture.moveTo(first);
    picture.curveTo(...others);
  };
  // The low four bits choose the line: 5 is invisible, 1 to 4 are broken lines, and the others are
  // drawn solid.
  const penOf = (style: number, width: number, color: number): DrawingTool => {
    const line = style & 15;
    return { kind: 'pen', width, color: line === 5 ? undefined : colorOf(color), isDashed: line >= 1 && line <= 4 };
  };
  const records: Readonly<Record<number, () => void>> = {
    9: () => picture.set({ windowSize: size() }),
    10: () => picture.set({ windowOrigin: reader.point() }),
    11: () => picture.set({ viewSize: size() }),
    12: () => picture.set({ viewOrigin: reader.point() }),
    19: () => picture.set({ isWinding: u32() === 2 }),
    22: () => picture.set({ textAlign: u32() }),
    24: () => picture.set({ textColor: colorOf(u32()) }),
    27: () => picture.moveTo(reader.point()),
    33: () => picture.save(),
    34: () => picture.restore(i32()),
    35: () => picture.set({ world: matrix() }),
    36: () => {
      const change = matrix();
      // The mode stands behind the matrix. Mode 2 applies the change before the present matrix;
      // modes other than 1, 2 and 4 apply it after.
      const mode = u32();
      if (mode === 1) picture.set({ world: [1, 0, 0, 1, 0, 0] });
      else if (mode === 4) picture.set({ world: change });
      else picture.transform(change, mode === 2);
    },
    37: () => {
      const handle = u32();
      // Handles with the top bit set mean stock tools: 0x80000008 gives tool 8, the invisible pen.
      // An unknown handle gives undefined, which `select` ignores.
      picture.select(handle >= 0x80000000 ? stockTools[handle - 0x80000000] : tools.get(handle));
    },
    38: () => {
      // The width is stored as a point. Its x counts, and its y is skipped before the colour.
      const [handle, style, width] = [u32(), u32(), i32()];
      tools.set(handle, penOf(style, width, reader.skip(4).u32()));
    },
    39: () => {
      const [handle, style] = [u32(), u32()];
      tools.set(handle, { kind: 'brush', color: style === 1 ? undefined : colorOf(u32()) });
    },
    95: () => {
      const handle = u32();
      const [style, width] = [reader.skip(16).u32(), u32()];
      tools.set(handle, penOf(style, width, reader.skip(4).u32()));
    },
    82: () => {
      // The skips leave out the width of the letters, the second angle and the sign for struck-out
      // text.
      const [handle, height] = [u32(), i32()];
      const angle = reader.skip(4).i32();
      const weight = reader.skip(4).i32();
      const [isItalic, isUnderlined] = [reader.u8() > 0, reader.u8() > 0];
      const charset = reader.skip(1).u8();
      // The name fills 64 bytes, which are 32 letters. What stands behind the first zero does not
      // belong to it.
      const [family = ''] = new TextDecoder('utf-16le').decode(reader.skip(4).take(64)).split('\0');
      tools.set(handle, { kind: 'font', family, height, angle, isBold: weight >= 600, isItalic, isUnderlined, charset });
    },
    // A tool that is still selected goes on working, since the state holds the tool itself and not
    // its handle.
    40: () => void tools.delete(u32()),

    2: () => curve(points()),
    3: () => picture.polygon(points()),
    4: () => picture.line(points()),
    5: () => picture.curveTo(...points()),
    6: () => picture.lineTo(...points()),
    7: () => outlines().forEach((outline) => picture.line(outline)),
    // The outlines go into one call, so that inner ones can become holes. Open lines above are
    // drawn one by one.
    8: () => picture.polygon(...outlines()),
    85: () => curve(points(i16)),
    86: () => picture.polygon(points(i16)),
    87: () => picture.line(points(i16)),
    88: () => picture.curveTo(...points(i16)),
    89: () => picture.lineTo(...points(i16)),
    90: () => outlines(i16).forEach((outline) => picture.line(outline)),
    91: () => picture.polygon(...outlines(i16)),
    42: () => picture.ellipse(reader.box()),
    43: () => picture.rectangle(reader.box()),
    44: () => picture.rectangle(reader.box()),
    45: () => picture.arc(reader.box(), reader.point(), reader.point()),
    46: () => picture.arc(reader.box(), reader.point(), reader.point(), 'chord'),
    47: () => picture.arc(reader.box(), reader.point(), reader.point(), 'pie'),
    54: () => picture.lineTo(reader.point()),
    59: () => picture.beginPath(),
    60: () => picture.endPath(),
    61: () => picture.closeFigure(),
    62: () => picture.drawPath({ isStroked: false }),
    63: () => picture.drawPath({}),
    64: () => picture.drawPath({ isFilled: false }),

    83: () => drawText(1),
    84: () => drawText(2),
    81: () => {
      const { x, y } = reader.skip(16).point();
      // The place and size within the source are skipped. The size on the picture comes last in
      // the record, so `reader.point()` below must stay behind the operation.
      const [offset, length, bits, bitsLength] = [reader.skip(16).u32(), u32(), u32(), u32()];
      const operation = reader.skip(4).u32();
      drawBitmap({ x, y }, reader.point(), [offset, length, bits, bitsLength], operation);
    },
    76: () => {
      const at = reader.skip(16).point();
      // A width and height, not a corner: both calls below add it to `at`.
      const end = reader.point();
      const operation = u32();
      const parts = [reader.skip(40).u32(), u32(), u32(), u32()];
      // Without a bitmap the record can still paint an area with the brush. Of these operations
      // only the plain copy of the brush is drawn.
      if (parts[1]) drawBitmap(at, end, parts, operation);
      else if (operation === 0xf00021) fill(at, end);
    },
  };
  function drawText(bytesPerLetter: 1 | 2): void {
    const at = reader.skip(28).point();
    const [length, offset] = [u32(), u32()];
    const advancesAt = reader.skip(20).u32();
    const letters = reader.bytes.subarray(offset, offset + length * bytesPerLetter);
    const text = new TextDecoder(bytesPerLetter === 2 ? 'utf-16le' : 'windows-1252').decode(letters);
    reader.at = advancesAt;
    // Widths are kept when there is one for each character. A character made of two 16-bit units,
    // with `length` 2 but one character, would shift them, so the page then spaces the text
    // itself.
    picture.text(text, at, advancesAt && [...text].length === length ? reader.list(length, u32) : []);
  }
  function drawBitmap(
    at: Point,
    { x: width, y: height }: Point,
    [offset, length, bits, bitsLength]: readonly number[],
    operation: number,
  ): void {
    // Header and pixels may lie apart in the record. `bitmap` expects them in one piece, the
    // pixels right behind the header and its colours.
    const bytes = new Uint8Array(length! + bitsLength!);
    bytes.set(reader.bytes.subarray(offset, offset! + length!));
    bytes.set(reader.bytes.subarray(bits, bits! + bitsLength!), length);
    picture.bitmap(bytes, { left: at.x, top: at.y, right: at.x + width, bottom: at.y + height }, operation);
  }
  /** Lines of tables and fractions are often drawn so. */
  function fill({ x, y }: Point, { x: width, y: height }: Point): void {
    // The rectangle would also be outlined with the current pen, which would thicken a thin bar.
    // So the pen loses its colour for this one shape and is put back afterwards.
    const { pen } = picture.state;
    picture.select({ ...pen, color: undefined });
    picture.rectangle({ left: x, top: y, right: x + width, bottom: y + height });
    picture.select(pen);
  }
  records[name]?.();
}
