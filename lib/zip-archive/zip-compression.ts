/** Deflate, inflate and CRC-32. The platform does the work: pages have streams for it, Node.js has functions that suit many small entries. */

type Callback = (error: Error | null, result: Uint8Array) => void;
interface NodeZlib {
  crc32(content: Uint8Array): number;
  deflateRaw(content: Uint8Array, callback: Callback): void;
  deflateRawSync(content: Uint8Array): Uint8Array;
  inflateRaw(data: Uint8Array, options: object, callback: Callback): void;
  inflateRawSync(data: Uint8Array, options: object): Uint8Array;
}
type NodeProcess = { getBuiltinModule?(name: string): unknown };
const zlib = (globalThis as { process?: NodeProcess }).process?.getBuiltinModule?.('node:zlib') as NodeZlib | undefined;

/** Small enough that one step of a crafted entry can't fill the memory: deflate packs at most 1,032 bytes into one. */
const STEP = 2 ** 16;
/** Below this, handing an entry to another thread takes longer than the work itself. */
const SMALL = 2 ** 16;

/** null when the data is damaged or gives more than `size` bytes. */
export async function inflate(data: Uint8Array<ArrayBuffer>, size: number): Promise<Uint8Array<ArrayBuffer> | null> {
  if (size > data.length * 1032) return null; // before memory is set aside for it
  if (zlib) return inflateInNode(zlib, data, size);
  const content = new Uint8Array(size);
  const reader = inSteps(data).pipeThrough(new DecompressionStream('deflate-raw')).getReader();
  let length = 0;
  try {
    for (let step = await reader.read(); !step.done; step = await reader.read()) {
      if (length + step.value.length > size) {
        void reader.cancel();
        return null;
      }
      content.set(step.value, length);
      length += step.value.length;
    }
  } catch {
    return null;
  }
  return length === size ? content : null;
}

async function inflateInNode(node: NodeZlib, data: Uint8Array, size: number): Promise<Uint8Array<ArrayBuffer> | null> {
  const options = { maxOutputLength: Math.max(size, 1), chunkSize: Math.min(Math.max(size, 64), 2 ** 20) };
  try {
    const content =
      size < SMALL
        ? node.inflateRawSync(data, options)
        : await new Promise<Uint8Array>((done, fail) =>
            node.inflateRaw(data, options, (error, result) => (error ? fail(error) : done(result))),
          );
    return content.length === size ? new Uint8Array(content) : null;
  } catch {
    return null;
  }
}

export async function deflate(content: Uint8Array<ArrayBuffer>): Promise<Uint8Array<ArrayBuffer>> {
  if (zlib) {
    if (content.length < SMALL) return zlib.deflateRawSync(content) as Uint8Array<ArrayBuffer>;
    return new Promise((done, fail) =>
      zlib.deflateRaw(content, (error, result) => (error ? fail(error) : done(result as Uint8Array<ArrayBuffer>))),
    );
  }
  const packed = inSteps(content).pipeThrough(new CompressionStream('deflate-raw'));
  return new Uint8Array(await new Response(packed).arrayBuffer());
}

function inSteps(data: Uint8Array<ArrayBuffer>): ReadableStream<Uint8Array<ArrayBuffer>> {
  let at = 0;
  return new ReadableStream({
    pull(controller) {
      if (at < data.length) controller.enqueue(data.subarray(at, (at += STEP)));
      else controller.close();
    },
  });
}

const TABLE = Uint32Array.from({ length: 256 }, (_, byte) => {
  for (let bit = 0; bit < 8; bit++) byte = byte & 1 ? (byte >>> 1) ^ 0xedb88320 : byte >>> 1;
  return byte;
});

export function crc32(content: Uint8Array): number {
  if (zlib) return zlib.crc32(content);
  let crc = -1;
  for (let at = 0; at < content.length; at++) crc = TABLE[(crc ^ content[at]!) & 255]! ^ (crc >>> 8);
  return ~crc >>> 0;
}
