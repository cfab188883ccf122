/** Memory figures for usage events and crash reports: the shell's, and those of a page. In bytes. */
import type { PageWindow } from '../runtime/desktop.ts';

export async function getPerfStats(window?: PageWindow): Promise<Readonly<Record<string, unknown>>> {
  const figures = await window?.memoryInfo().catch(() => undefined);
  const heap = figures && { usedHeapSize: figures.JSHeapUsedSize, totalHeapSize: figures.JSHeapTotalSize };
  return { shell: process.memoryUsage(), page: { process: figures ?? {}, heap: heap ?? {} } };
}
