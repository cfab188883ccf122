/** Writes what a page holds in memory to a file that developer tools can open. */
import { createWriteStream } from 'node:fs';
import { finished } from 'node:stream/promises';
import type { Pipe } from './pipe.ts';

export async function takeHeapSnapshot(cdp: Pipe, session: string, file: string): Promise<void> {
  const out = createWriteStream(file, { mode: 0o600 });
  const stop = cdp.on('HeapProfiler.addHeapSnapshotChunk', ({ chunk }, from) => void (from === session && out.write(chunk)));
  try {
    await cdp.send('HeapProfiler.takeHeapSnapshot', { reportProgress: false }, session);
  } finally {
    stop();
    out.end();
  }
  await finished(out);
}
