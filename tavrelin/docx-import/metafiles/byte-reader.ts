/** Reads numbers from bytes one after another, lowest byte first. Beyond the end it gives zeros. */
import type { Box, Point } from './metafile-picture.ts';

export class ByteReader {
  readonly bytes: Uint8Array;
  at: number;
  private readonly view: DataView;

  constructor(bytes: Uint8Array, at = 0) {
    this.bytes = bytes;
    this.at = at;
    // The view must start at `byteOffset`, since the bytes may be a part of a larger buffer, as
    // the records of an EMF are.
    this.view = new DataView(bytes.buffer, bytes.byteOffset, bytes.length);
  }

  /**
   * The place moves on even when the number does not fit, so reads that follow a cut-off number
   * give zero too instead of picking up its leftover bytes.
   */
  private read(size: number, get: (at: number) => number): number {
    const at = this.at;
    this.at += size;
    return at >= 0 && this.at <= this.bytes.length ? get(at) : 0;
  }
  /**
   * Arrow fields keep their `this`, so they can be handed over loose, as to `list` or as the
   * default of `point`.
   */
  u8 = (): number => this.read(1, (at) => this.view.getUint8(at));
  u16 = (): number => this.read(2, (at) => this.view.getUint16(at, true));
  i16 = (): number => this.read(2, (at) => this.view.getInt16(at, true));
  u32 = (): number => this.read(4, (at) => this.view.getUint32(at, true));
  i32 = (): number => this.read(4, (at) => this.view.getInt32(at, true));
  f32 = (): number => this.read(4, (at) => this.view.getFloat32(at, true));

  skip(size: number): this {
    this.at += size;
    return this;
  }
  /**
   * Shares memory with `bytes`, and comes out shorter than `size` at the end.
   */
  take(size: number): Uint8Array {
    this.at += size;
    return this.bytes.subarray(this.at - size, this.at);
  }
  /** Never more than what is left: a damaged count must not fill the memory. */
  list<Item>(count: number, read: () => Item): Item[] {
    return Array.from({ length: Math.min(count, Math.max(0, this.bytes.length - this.at)) }, read);
  }
  /**
   * The x has to be read before the y, as each call moves the place.
   */
  point = (number = this.i32): Point => {
    const x = number();
    return { x, y: number() };
  };
  box = (number = this.i32): Box => {
    const [left, top, right] = [number(), number(), number()];
    return { left, top, right, bottom: number() };
  };
}
