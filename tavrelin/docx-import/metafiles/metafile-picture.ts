/**
 * The drawing surface of Windows metafiles, which writes SVG. Old equations, structures and embedded drawings of Word files are shown by
 * such pictures, and no page can read them.
 */
import { bytesToBase64 } from '../../common/files/base64.ts';
import { readSymbol } from '../../docx-library/symbol-fonts.ts';

export interface Point {
  readonly x: number;
  readonly y: number;
}
export interface Box {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

export interface Pen {
  readonly kind: 'pen';
  /** None: nothing is drawn. */
  readonly color: string | undefined;
  /** Logical units. */
  readonly width: number;
  readonly isDashed: boolean;
}
export interface Brush {
  readonly kind: 'brush';
  readonly color: string | undefined;
}
export interface Font {
  readonly kind: 'font';
  readonly family: string;
  /** The height of a letter when negative, of a line otherwise. */
  readonly height: number;
  readonly isBold: boolean;
  readonly isItalic: boolean;
  readonly isUnderlined: boolean;
  /** Tenths of a degree, against the clock. */
  readonly angle: number;
  readonly charset: number;
}
export type DrawingTool = Pen | Brush | Font;

/** Rows of a, b, c, d, e, f as SVG has them. */
type Matrix = readonly [number, number, number, number, number, number];
const identity: Matrix = [1, 0, 0, 1, 0, 0];
/**
 * Applies the first matrix to a point, then the second. Doubling and then moving by 10 gives a
 * shift of 10; moving first and then doubling gives a shift of 20, so the order matters.
 */
const multiply = ([a, b, c, d, e, f]: Matrix, [g, h, i, j, k, l]: Matrix): Matrix => [
  a * g + b * i,
  a * h + b * j,
  c * g + d * i,
  c * h + d * j,
  e * g + f * i + k,
  e * h + f * j + l,
];

/**
 * What a picture starts with when its records choose nothing. The casts widen the types, so that
 * `State`, which is taken from this object, also admits tools without colour.
 */
const start = {
  pen: { kind: 'pen', color: '#000000', width: 0, isDashed: false } as Pen,
  brush: { kind: 'brush', color: '#ffffff' } as Brush,
  font: { kind: 'font', family: 'Arial', height: -12, isBold: false, isItalic: false, isUnderlined: false, angle: 0, charset: 0 } as Font,
  textColor: '#000000',
  textAlign: 0,
  isWinding: false,
  position: { x: 0, y: 0 } as Point,
  windowOrigin: { x: 0, y: 0 } as Point,
  windowSize: { x: 1, y: 1 } as Point,
  viewOrigin: { x: 0, y: 0 } as Point,
  /** As the window when absent: nothing is scaled. */
  viewSize: undefined as Point | undefined,
  world: identity,
};
type State = typeof start;

/** Distances of a line of text, in parts of the letters' height. */
const ASCENT = 0.9;
/**
 * A font height that is not negative covers the whole line: 115 gives letters of 100.
 */
const LINE = 1.15;

/**
 * Turns drawing calls into SVG elements, which gather in `parts` in the order of painting. Shapes
 * are projected to view units when they are called, and then pass through `draw`, which adds them
 * to an open path or paints them with the tools of the present state. `toSvg` comes last and wraps
 * the elements.
 */
export class MetafilePicture {
  state: State = { ...start };
  /** What stands between `beginPath` and its end. */
  private path: string | undefined;
  private finishedPath = '';
  private readonly saved: State[] = [];
  private readonly parts: string[] = [];

  /**
   * Makes a new object and leaves the old one alone. `save` keeps mere references, which would
   * change along if the state were altered in place.
   */
  set(changes: Partial<State>): void {
    this.state = { ...this.state, ...changes };
  }
  select(tool: DrawingTool | undefined): void {
    // The kind of a tool is also the name of its field in the state, so the two must stay the
    // same.
    if (tool) this.set({ [tool.kind]: tool });
  }
  save(): void {
    this.saved.push(this.state);
  }
  /** The last state, or that many back. */
  restore(steps = -1): void {
    // Negative steps count from the last saved state, positive ones from the first. With three
    // saved, -1 gives place 2 and 1 gives place 0. Zero or a number out of range finds no state
    // and changes nothing. The restored state and those saved after it are dropped.
    const place = steps < 0 ? this.saved.length + steps : steps - 1;
    const state = this.saved[place];
    if (!state) return;
    this.state = state;
    this.saved.length = place;
  }
  /**
   * With `isFirst` the matrix acts on the points before the present one does, otherwise after it.
   */
  transform(matrix: Matrix, isFirst = true): void {
    this.set({ world: isFirst ? multiply(matrix, this.state.world) : multiply(this.state.world, matrix) });
  }

  /**
   * Applies the world matrix first, then maps the window onto the view. With window origin 10 and
   * size 100, view origin 5 and size 200, an x of 60 becomes 50 * 200 / 100 + 5 = 105. The window
   * size must not be zero.
   */
  private project({ x, y }: Point): Point {
    const { world, windowOrigin, windowSize, viewOrigin, viewSize = windowSize } = this.state;
    const [a, b, c, d, e, f] = world;
    const [wx, wy] = [a * x + c * y + e, b * x + d * y + f];
    return {
      x: round(((wx - windowOrigin.x) * viewSize.x) / windowSize.x + viewOrigin.x),
      y: round(((wy - windowOrigin.y) * viewSize.y) / windowSize.y + viewOrigin.y),
    };
  }
  /** A length has no direction and takes the mean of both. */
  private scale(length: number): number {
    const { world, windowSize, viewSize = windowSize } = this.state;
    const [a, b, c, d] = world;
    // The root of the factor by which areas grow: 2 across and 8 down give 4. Mirrored axes make
    // the product negative, hence the absolute value.
    return length * Math.sqrt(Math.abs((a * d - b * c) * (viewSize.x / windowSize.x) * (viewSize.y / windowSize.y)));
  }

  // Lines and shapes

  moveTo(position: Point): void {
    this.set({ position });
    if (this.path !== undefined) this.path += `M${this.write(position)}`;
  }
  lineTo(...points: readonly Point[]): void {
    // `line` draws but does not move the position, so it is read before and set after. In an open
    // path the segments join on to what the path already holds.
    const from = this.state.position;
    if (this.path === undefined) this.line([from, ...points]);
    else this.path += points.map((point) => `L${this.write(point)}`).join('');
    this.set({ position: points.at(-1) ?? from });
  }
  /**
   * The points come in threes, two controls and an end, and the last one becomes the position.
   * Outside a path the curve needs its own start and is not filled.
   */
  curveTo(...points: readonly Point[]): void {
    const data = `C${points.map((point) => this.write(point)).join(' ')}`;
    if (this.path === undefined) this.draw(`M${this.write(this.state.position)}${data}`, { isFilled: false });
    else this.path += data;
    this.set({ position: points.at(-1) ?? this.state.position });
  }
  line(points: readonly Point[]): void {
    this.draw(this.outline(points), { isFilled: false });
  }
  polygon(...outlines: readonly (readonly Point[])[]): void {
    // One path for the outlines together lets the fill rule see which of them lie within others.
    this.draw(outlines.map((points) => `${this.outline(points)}Z`).join(''));
  }
  rectangle({ left, top, right, bottom }: Box): void {
    this.polygon([
      { x: left, y: top },
      { x: right, y: top },
      { x: right, y: bottom },
      { x: left, y: bottom },
    ]);
  }
  ellipse({ left, top, right, bottom }: Box): void {
    const [rx, ry] = [this.scale(Math.abs(right - left) / 2), this.scale(Math.abs(bottom - top) / 2)];
    const y = (top + bottom) / 2;
    const [from, to] = [this.write({ x: left, y }), this.write({ x: right, y })];
    // Two halves, from left to right and back, because SVG draws no arc whose start and end are
    // the same point.
    this.draw(`M${from}A${round(rx)} ${round(ry)} 0 1 0 ${to}A${round(rx)} ${round(ry)} 0 1 0 ${from}Z`);
  }
  /** Against the clock from the direction of one point to that of the other; a pie is closed through the middle. */
  arc({ left, top, right, bottom }: Box, from: Point, to: Point, closing: 'none' | 'chord' | 'pie' = 'none'): void {
    const middle = { x: (left + right) / 2, y: (top + bottom) / 2 };
    const [rx, ry] = [Math.abs(right - left) / 2, Math.abs(bottom - top) / 2];
    // Dividing by the radii turns the ellipse into a circle, so the angle fits the cosine and sine
    // in `pointAt`. A flat box divides by 1 instead of 0.
    const angleOf = ({ x, y }: Point) => Math.atan2((y - middle.y) / (ry || 1), (x - middle.x) / (rx || 1));
    const pointAt = (angle: number) => ({ x: middle.x + rx * Math.cos(angle), y: middle.y + ry * Math.sin(angle) });
    const [first, last] = [angleOf(from), angleOf(to)];
    // As y grows downwards, turning against the clock makes the angle smaller. From 0 to a quarter
    // turn this gives 1.5 π, which is above π and sets the flag for the longer arc. Adding 4 π
    // keeps the remainder from being negative.
    const turn = (first - last + 4 * Math.PI) % (2 * Math.PI) || 2 * Math.PI;
    const arc = `A${round(this.scale(rx))} ${round(this.scale(ry))} 0 ${turn > Math.PI ? 1 : 0} 0 ${this.write(pointAt(last))}`;
    const end = closing === 'pie' ? `L${this.write(middle)}Z` : closing === 'chord' ? 'Z' : '';
    this.draw(`M${this.write(pointAt(first))}${arc}${end}`, { isFilled: closing !== 'none' });
  }

  beginPath(): void {
    // An empty string already counts as an open path; undefined means that there is none. From
    // here on `draw` collects instead of painting.
    this.path = '';
  }
  closeFigure(): void {
    if (this.path !== undefined) this.path += 'Z';
  }
  endPath(): void {
    // The path waits here for `drawPath`, which paints it with the tools chosen by then. Without
    // an open path nothing is left to paint.
    this.finishedPath = this.path ?? '';
    this.path = undefined;
  }
  drawPath(how: { readonly isFilled?: boolean; readonly isStroked?: boolean }): void {
    this.draw(this.finishedPath, how);
    // Painting uses the path up, so a second call draws nothing.
    this.finishedPath = '';
  }

  private write(point: Point): string {
    const { x, y } = this.project(point);
    return `${x} ${y}`;
  }
  private outline(points: readonly Point[]): string {
    return points.map((point, index) => `${index ? 'L' : 'M'}${this.write(point)}`).join('');
  }
  private draw(data: string, { isFilled = true, isStroked = true } = {}): void {
    // Within a path neither colours nor `how` matter yet: the bare data is kept, and `drawPath`
    // decides later.
    if (this.path !== undefined) {
      this.path += data;
      return;
    }
    const { pen, brush, isWinding } = this.state;
    const fill = isFilled ? brush.color : undefined;
    const stroke = isStroked ? pen.color : undefined;
    // Leaving out invisible shapes also keeps `parts` empty, by which `toSvg` knows that nothing
    // was drawn.
    if (!data || (!fill && !stroke)) return;
    const width = Math.max(this.scale(pen.width), this.hairline);
    // Dashes grow with the line: a width of 2 gives strokes of 8 and gaps of 6.
    const dashes = pen.isDashed ? ` stroke-dasharray="${round(width * 4)} ${round(width * 3)}"` : '';
    const line = stroke ? ` stroke="${stroke}" stroke-width="${round(width)}"${dashes}` : '';
    this.parts.push(`<path d="${data}" fill="${fill ?? 'none'}"${isWinding ? '' : ' fill-rule="evenodd"'}${line}/>`);
  }
  /** The thinnest line, in units of the picture. */
  hairline = 1;

  // Text and pictures

  /** `advances` are the widths of the letters, in logical units. */
  text(text: string, at: Point, advances: readonly number[] = []): void {
    const { font, textAlign, textColor, position } = this.state;
    // Kept as a list, since `advances` goes by index. A sign that becomes an empty string must
    // still hold its place.
    const letters = isSymbolic(font) ? Array.from(text, (letter) => readSymbolOf(font, letter)) : [...text];
    const height = font.height < 0 ? -font.height : font.height / LINE;
    const width = advances.reduce((sum, advance) => sum + advance, 0);
    // Bit 1 of the alignment starts the text at the current position instead of the given point,
    // and moves that position behind the text further down.
    const origin = textAlign & 1 ? position : at;
    const horizontal = textAlign & 6;
    // At x 100 with a width of 40, centred text starts at 80 and text aligned right at 60. Without
    // advances the width is 0, and `text-anchor` below does the shifting.
    const left = horizontal === 6 ? origin.x - width / 2 : horizontal === 2 ? origin.x - width : origin.x;
    const vertical = textAlign & 24;
    const { windowSize, viewSize = windowSize } = this.state;
    // Tells whether a growing y leads down or up on the page, so that the shift to the baseline
    // goes the right way.
    const down = Math.sign(viewSize.y / windowSize.y) || 1;
    // SVG wants the baseline. For letters of 100 at y 200 with y growing down, 24 keeps 200, 8
    // gives 175 as the point is the bottom, and the rest give 290 as it is the top.
    const y = vertical === 24 ? origin.y : origin.y + down * height * (vertical === 8 ? ASCENT - LINE : ASCENT);
    if (textAlign & 1) this.set({ position: { x: left + width, y: origin.y } });
    if (!text.trim()) return;

    let offset = 0;
    // Each letter takes the sum of the widths before it: from 100 with widths 10 and 20 the
    // letters stand at 100 and 110, before projection.
    const places = letters.map((_, index) => {
      const { x } = this.project({ x: left + offset, y });
      offset += advances[index] ?? 0;
      return x;
    });
    const first = this.project({ x: left, y });
    const looks = [
      `font-family="${escapeText(font.family)}, ${/roman|times|serif|symbol|math|extra/i.test(font.family) ? 'serif' : 'sans-serif'}"`,
      `font-size="${round(this.scale(height))}"`,
      ...(font.isBold ? ['font-weight="bold"'] : []),
      ...(font.isItalic ? ['font-style="italic"'] : []),
      ...(font.isUnderlined ? ['text-decoration="underline"'] : []),
      ...(font.angle ? [`transform="rotate(${-font.angle / 10} ${first.x} ${first.y})"`] : []),
      ...(!advances.length && horizontal ? [`text-anchor="${horizontal === 6 ? 'middle' : 'end'}"`] : []),
    ];
    // A list of x values places the letters one by one. Turned text gets just its start and is
    // spaced by the page.
    const x = advances.length && !font.angle ? places.join(' ') : first.x;
    this.parts.push(
      `<text x="${x}" y="${first.y}" fill="${textColor}" xml:space="preserve" ${looks.join(' ')}>${escapeText(letters.join(''))}</text>`,
    );
  }

  /** A bitmap without the header of its file. Icons come as a mask and a picture, which are mixed. */
  bitmap(bytes: Uint8Array, { left, top, right, bottom }: Box, operation: number): void {
    const source = bitmapUrl(bytes);
    if (!source) return;
    // The corners can change sides when an axis is mirrored, so the place takes the smaller values
    // and the size the absolute difference.
    const [one, other] = [this.project({ x: left, y: top }), this.project({ x: right, y: bottom })];
    const size = `width="${round(Math.abs(other.x - one.x))}" height="${round(Math.abs(other.y - one.y))}"`;
    const place = `x="${Math.min(one.x, other.x)}" y="${Math.min(one.y, other.y)}"`;
    const blend = blends[operation] ? ` style="mix-blend-mode:${blends[operation]}"` : '';
    this.parts.push(`<image ${place} ${size}${blend} preserveAspectRatio="none" href="${source}"/>`);
  }

  /** `size` is in pixels of the page. Empty when nothing was drawn. */
  toSvg({ left, top, right, bottom }: Box, size: Point): string {
    if (!this.parts.length) return '';
    // The box has to be in the units that `project` gives, since the shapes are written in them.
    const box = [left, top, right - left, bottom - top].map(round).join(' ');
    const measures = `width="${round(size.x)}" height="${round(size.y)}" viewBox="${box}"`;
    return `<svg xmlns="http://www.w3.org/2000/svg" ${measures}>${this.parts.join('')}</svg>`;
  }
}

const round = (value: number): number => Math.round(value * 100) / 100;
/**
 * Control characters that XML forbids are removed, even when written as numbers they would make
 * the SVG invalid. Markup characters become numbers, such as `&#38;` for the ampersand.
 */
const escapeText = (text: string): string =>
  text.replace(/[\0-\x08\x0b\x0c\x0e-\x1f\ufffe\uffff]/g, '').replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`);

/** High brackets are put together from pieces. */
const pieces: Readonly<Record<string, string>> = {
  ...Object.fromEntries(Array.from('⎛⎜⎝⎡⎢⎣⎧⎨⎩⎪', (piece, index) => [String.fromCharCode(0xe6 + index), piece])),
  ...Object.fromEntries(Array.from('⎮⌡⎞⎟⎠⎤⎥⎦⎫⎬⎭', (piece, index) => [String.fromCharCode(0xf4 + index), piece])),
};
/** Signs that equation editors have in a font of their own. */
const extraSigns: Readonly<Record<string, string>> = { K: '…', L: '⋯', M: '⋮', N: '⋰', O: '⋱', I: '⋂', U: '⋃', h: 'ℏ', l: 'ℓ', m: '∓' };

function readSymbolOf({ family }: Font, letter: string): string {
  // Only the low byte counts, so 0xf0e6 and 0xe6 mean the same letter. In Symbol that is the top
  // of a round bracket; codes without a piece go to `readSymbol`.
  const code = letter.charCodeAt(0) & 0xff;
  if (family === 'MT Extra') return extraSigns[String.fromCharCode(code)] ?? '';
  const piece = family === 'Symbol' ? pieces[String.fromCharCode(code)] : undefined;
  return piece ?? readSymbol(0xf000 + code, family);
}
const isSymbolic = ({ family, charset }: Font): boolean => charset === 2 || /^(?:Symbol|Wingdings|Webdings|MT Extra)/i.test(family);

/**
 * Red is in the lowest byte: 0xff gives #ff0000. The padding keeps two digits for each part.
 */
export const colorOf = (value: number): string =>
  `#${[value, value >> 8, value >> 16].map((part) => (part & 0xff).toString(16).padStart(2, '0')).join('')}`;

/** "And", "or", "exclusive or" of the bits. */
const blends: Readonly<Record<number, string | undefined>> = { 0x8800c6: 'multiply', 0xee0086: 'lighten', 0x660046: 'difference' };

const FILE_HEADER = 14;

/**
 * Puts the file header that a BMP needs before the bare bitmap and gives it as a data address.
 * Headers shorter than 40 bytes have other fields and give undefined.
 */
function bitmapUrl(bytes: Uint8Array): string | undefined {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
  if (bytes.length < 40 || view.getUint32(0, true) < 40) return undefined;
  const [headerSize, bits, compression, colors] = [0, 14, 16, 32].map((at) =>
    at === 14 ? view.getUint16(at, true) : view.getUint32(at, true),
  );
  // Bytes between header and pixels. Up to 8 bits there is a table of four bytes per colour, full
  // when no count is given: 8 bits give 1024, so the pixels start at 14 + 40 + 1024 = 1078.
  // Compression 3 with a header of 40 adds three masks of four bytes.
  const palette = (bits! <= 8 ? colors! || 2 ** bits! : colors!) * 4 + (compression === 3 && headerSize === 40 ? 12 : 0);
  const file = new Uint8Array(FILE_HEADER + bytes.length);
  const header = new DataView(file.buffer);
  header.setUint16(0, 0x4d42, true);
  header.setUint32(2, file.length, true);
  header.setUint32(10, FILE_HEADER + headerSize! + palette, true);
  file.set(bytes, FILE_HEADER);
  return `data:image/bmp;base64,${bytesToBase64(file)}`;
}
