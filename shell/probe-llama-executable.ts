/** Asks a local model-server program which graphics cards it can use here; that also tells whether it runs at all. */
import { access, constants } from 'node:fs/promises';
import { basename, dirname } from 'node:path';
import type { LlamaDevice, LlamaExecutable } from './ipc/command-data.ts';
import { runProgram, type RunProgram } from './run-program.ts';

/** Such as "CUDA0: NVIDIA T4 (15102 MiB, 14900 MiB free)". */
const DEVICE = /^\s*([^:]+?)\s*:\s*(.+?)\s+\((\d+)\s+MiB,\s+(\d+)/;

export async function probeLlamaExecutable(path: string, run: RunProgram = runProgram): Promise<LlamaExecutable> {
  await access(path, constants.X_OK);
  const lines = (await run(path, ['--list-devices'])).split(/\r?\n/);
  const devices = lines.flatMap((friendly): LlamaDevice[] => {
    const [, name, description, memory, freeMemory] = DEVICE.exec(friendly) ?? [];
    return name ? [{ name, description: description!, memory: Number(memory), freeMemory: Number(freeMemory), friendly }] : [];
  });
  return { name: basename(dirname(path)), path, devices };
}
