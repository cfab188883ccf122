/**
 * Values with byte arrays, as text for a page and back. Small arrays are part of the text; a large one waits here
 * for the one frame it is meant for. `page/transport.ts` has the other end.
 */
import { randomUUID } from 'node:crypto';

export const BYTES_KEY = `bytes-${randomUUID()}`;
/** From here on a request of its own is faster than text. */
export const INLINE_BYTES = 128 * 1024;

interface Waiting {
  readonly bytes: Uint8Array;
  readonly frame: string;
}
const waiting = new Map<string, Waiting>();

export function keepBytes(id: string, bytes: Uint8Array, frame: string): void {
  waiting.set(id, { bytes, frame });
}
/** undefined for any other frame. */
export function takeBytes(id: string, frame: string): Uint8Array | undefined {
  const found = waiting.get(id);
  if (found?.frame !== frame) return undefined;
  waiting.delete(id);
  return found.bytes;
}
/** The frame's document is gone, and with it whoever would fetch them. */
export function forgetBytes(frame: string): void {
  for (const [id, { frame: owner }] of waiting) if (owner === frame) waiting.delete(id);
}

export function pack(value: unknown, frame: string, limit = INLINE_BYTES): string {
  // JSON.stringify would turn a Buffer into a list of numbers first, which takes seconds at 50 MB
  const plain = (item: any): unknown => {
    if (item instanceof Uint8Array) {
      if (item.length <= limit) return { [BYTES_KEY]: Buffer.from(item.buffer, item.byteOffset, item.length).toString('base64') };
      const id = randomUUID();
      keepBytes(id, item, frame);
      return { [BYTES_KEY]: { id } };
    }
    if (Array.isArray(item)) return item.map(plain);
    if (item?.constructor !== Object) return item;
    return Object.fromEntries(Object.entries(item).map(([name, part]) => [name, plain(part)]));
  };
  return JSON.stringify(plain(value));
}

export function unpack(text: string, frame: string): any {
  if (!text.includes(BYTES_KEY)) return JSON.parse(text);
  return JSON.parse(text, (_, item) => {
    const bytes = item?.[BYTES_KEY];
    if (bytes === undefined) return item;
    return typeof bytes === 'string' ? Buffer.from(bytes, 'base64') : takeBytes(bytes.id, frame);
  });
}
