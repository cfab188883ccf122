/** `--startup-test` looks whether the program can start on this machine; here: whether its local model server runs. */
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { createLogger } from './logger.ts';
import { llamaExecutables } from './model-server.ts';
import { probeLlamaExecutable } from './probe-llama-executable.ts';
import { extrasFolder } from './program-info.ts';

const log = createLogger('index');

/** Fails when a server was shipped with this build and cannot run. */
export async function checkModelServer(): Promise<void> {
  const name = llamaExecutables[process.platform]?.at(-1);
  if (!name || !existsSync(join(extrasFolder, name))) return log.info('No local model server comes with this build');
  try {
    log.verbose('Llama devices:', (await probeLlamaExecutable(join(extrasFolder, name))).devices);
  } catch (error) {
    log.error('Error getting Llama:', error);
    throw error;
  }
}
