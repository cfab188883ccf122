/** Reads a document's file in one piece. `readFile` would ask the disk for half a megabyte at a time. */
import { promises as files } from 'node:fs';

export async function readWholeFile(path: string): Promise<Buffer> {
  await using file = await files.open(path);
  const { size } = await file.stat();
  const content = Buffer.allocUnsafeSlow(size);
  let length = 0;
  while (length < size) {
    const { bytesRead } = await file.read(content, length, size - length);
    if (!bytesRead) break; // it became shorter meanwhile
    length += bytesRead;
  }
  return content.subarray(0, length);
}
