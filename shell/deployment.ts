/**
 * The one configuration file of a deployment: addresses, domains and keys, and values of configuration keys under "configuration".
 * It is `deployment.json` in the program's folder, or the file that KELVO_DEPLOYMENT names. Without it every service counts as unavailable.
 */
import { readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { noDeployment, type DeploymentSettings } from '../lib/service-interfaces/deployment-settings.ts';
import type { ShellConfiguration } from './ipc/shell-configuration.ts';
import { createLogger } from './logger.ts';

const log = createLogger('deployment');

export interface Deployment extends DeploymentSettings {
  readonly configuration: Partial<ShellConfiguration>;
}

const nothing: Deployment = { ...noDeployment, configuration: {} };

let current: Deployment | undefined;

/** Read at the first call. A group of values that the file leaves out is empty. */
export function deployment(): Deployment {
  return (current ??= read(process.env.KELVO_DEPLOYMENT ?? resolve(import.meta.dirname, '../deployment.json')));
}

function read(path: string): Deployment {
  try {
    const values = JSON.parse(readFileSync(path, 'utf8')) as Partial<Record<string, unknown>>;
    return Object.fromEntries(
      Object.entries(nothing).map(([key, empty]) => {
        const value = values[key] ?? empty;
        return [key, typeof empty === 'object' ? { ...empty, ...(value as object) } : value];
      }),
    ) as unknown as Deployment;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') log.error('The deployment settings cannot be read', path, error);
    return nothing;
  }
}
