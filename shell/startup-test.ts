/** `--startup-test` looks whether the program can start on this machine; here: whether its local model server runs. */
import { existsSync } from 'node:fs';
import { llamaExecutablePaths, probeLlamaExecutable } from './llm/llama-executables.ts';
import { createLogger } from './logger.ts';

const log = createLogger('index');

/** Fails when a server was shipped with this build and cannot run. */
export async function checkModelServer(): Promise<void> {
  const path = llamaExecutablePaths().at(-1);
  if (!path || !existsSync(path)) return log.info('No local model server comes with this build');
  try {
    log.verbose('Llama devices:', (await probeLlamaExecutable(path)).devices);
  } catch (error) {
    log.error('Error getting Llama:', error);
    throw error;
  }
}
