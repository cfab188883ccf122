/** Deflate, inflate and CRC-32. The platform's own streams do the work: in Node.js they run beside the program and four times as fast. */

/** Small enough that one step of a crafted entry can't fill the memory: deflate packs at most 1,032 bytes into one. */
const STEP = 2 ** 16;

/** null when the data is damaged or gives more than `size` bytes. */
export async function inflate(data: Uint8Array<ArrayBuffer>, size: number): Promise<Uint8Array<ArrayBuffer> | null> {
  if (size > data.length * 1032) return null; // before memory is set aside for it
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

export async function deflate(content: Uint8Array<ArrayBuffer>): Promise<Uint8Array<ArrayBuffer>> {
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
  let crc = -1;
  for (let at = 0; at < content.length; at++) crc = TABLE[(crc ^ content[at]!) & 255]! ^ (crc >>> 8);
  return ~crc >>> 0;
}
