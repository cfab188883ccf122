/** The one store of `config.json`: all that the program remembers between runs. Values are read once and written whole. */
import { readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { flushNames } from './flush-to-disk.ts';
import type { SettingKey, ShellSettings } from './ipc/shell-settings.ts';
import { createLogger } from './logger.ts';

const log = createLogger('app-settings');
/** A full disk must not cost the list of unsaved documents. */
const RETRY_MS = 10_000;

export class AppSettings {
  readonly #path: string;
  #retry: NodeJS.Timeout | undefined;
  readonly #data: { -readonly [Key in SettingKey]?: ShellSettings[Key] };

  constructor(path: string) {
    this.#path = path;
    this.#data = load(path);
  }

  get<Key extends SettingKey>(key: Key): ShellSettings[Key] {
    return this.#data[key];
  }

  /** Returns after the write. When that fails, the value still counts, and is written as soon as that is possible. */
  set<Key extends SettingKey>(key: Key, value: ShellSettings[Key]): void {
    this.#data[key] = value;
    this.#write();
  }

  #write(): void {
    clearTimeout(this.#retry);
    try {
      // a crash in the middle of a write must not cost the list of unsaved documents
      const draft = `${this.#path}.new`;
      writeFileSync(draft, JSON.stringify(this.#data), { flush: true });
      renameSync(draft, this.#path);
      flushNames(dirname(this.#path));
    } catch (error) {
      log.error('Failed to write settings', error);
      this.#retry = setTimeout(() => this.#write(), RETRY_MS).unref();
    }
  }
}

function load(path: string): ShellSettings {
  try {
    const data: unknown = JSON.parse(readFileSync(path, 'utf8'));
    if (typeof data !== 'object' || data === null || Array.isArray(data)) throw new TypeError('The settings are no JSON object.');
    return data;
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return {};
    log.error('Failed to load settings', path, error);
    keepAside(path);
    return {};
  }
}

/** The next write would replace a file that someone may still want to mend. */
function keepAside(path: string): void {
  try {
    renameSync(path, `${path}.damaged-${Date.now()}`);
  } catch (error) {
    log.warn('The unreadable settings could not be kept', error);
  }
}
