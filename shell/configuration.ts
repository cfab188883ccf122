/**
 * Configuration keys. A value comes from the environment (`logLevel` is KELVO_LOG_LEVEL), else from the deployment's file,
 * else it is the caller's, else the key's own default.
 */
import { deployment } from './deployment.ts';
import { configurationDefaults, type ConfigurationKey, type ShellConfiguration } from './ipc/shell-configuration.ts';

export function getConfig<Key extends ConfigurationKey>(key: Key, fallback?: ShellConfiguration[Key]): ShellConfiguration[Key] {
  return fromEnvironment(key) ?? deployment().configuration[key] ?? fallback ?? configurationDefaults[key];
}

function fromEnvironment<Key extends ConfigurationKey>(key: Key): ShellConfiguration[Key] | undefined {
  const text = process.env[`KELVO_${key.replace(/(?<=[a-z])[A-Z]/g, '_$&').toUpperCase()}`];
  if (!text) return undefined;
  const value =
    typeof configurationDefaults[key] === 'boolean' ? !['0', 'false'].includes(text) : key === 'remoteDebuggingPort' ? Number(text) : text;
  return value as ShellConfiguration[Key];
}
