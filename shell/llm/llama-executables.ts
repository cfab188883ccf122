/** Finds the build of the local model server that works on this machine. */
import { access, constants } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { setReportContext } from '../crash-reports.ts';
import type { LlamaDevice, LlamaExecutable } from '../ipc/command-data.ts';
import type { Logger } from '../logger.ts';
import { extrasFolder } from '../program-info.ts';
import { runProgram, type RunProgram } from '../run-program.ts';

/** The fastest first; the last one needs no graphics card. */
const BUILDS: Readonly<Partial<Record<NodeJS.Platform, readonly string[]>>> = {
  darwin: ['llama-macos/llama-server'],
  linux: ['llama-ubuntu/llama-server'],
  win32: ['llama-win-cuda-cu12.4/llama-server.exe', 'llama-win-vulkan/llama-server.exe', 'llama-win-avx2/llama-server.exe'],
};
/** Such as "CUDA0: NVIDIA T4 (15102 MiB, 14900 MiB free)". */
const DEVICE = /^\s*([^:]+?)\s*:\s*(.+?)\s+\((\d+)\s+MiB,\s+(\d+)/;

export function llamaExecutablePaths(platform = process.platform): string[] {
  return (BUILDS[platform] ?? []).map((build) => join(extrasFolder, build));
}

/** Which graphics cards it can use here; that also tells whether it runs at all. */
export async function probeLlamaExecutable(path: string, run: RunProgram = runProgram): Promise<LlamaExecutable> {
  await access(path, constants.X_OK);
  const lines = (await run(path, ['--list-devices'])).split(/\r?\n/);
  const devices = lines.flatMap((friendly): LlamaDevice[] => {
    const [, name, description, memory, freeMemory] = DEVICE.exec(friendly) ?? [];
    return name ? [{ name, description: description!, memory: Number(memory), freeMemory: Number(freeMemory), friendly }] : [];
  });
  return { name: basename(dirname(path)) || 'bad-path', path, devices };
}

let found: LlamaExecutable | undefined;

/** The first that runs here, remembered from then on. Never fails. */
export async function findLlamaExecutable(
  log: Logger,
  paths = llamaExecutablePaths(),
  run?: RunProgram,
): Promise<LlamaExecutable | undefined> {
  if (found) return found;
  for (const path of paths) {
    try {
      const executable = await probeLlamaExecutable(path, run);
      const devices = executable.devices.map(({ friendly }) => friendly);
      log.info(`Found working LLaMA server at ${path} with devices: ${devices.join(', ')}`);
      setReportContext('gpu', { ...executable, devices });
      return (found = executable);
    } catch (error) {
      log.info(`Error accessing llama executable ${path}:`, error);
    }
  }
  setReportContext('gpu', { error: 'No working LLaMA server found', devices: [] });
  return undefined;
}
