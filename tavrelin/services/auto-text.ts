/** The user's shortcuts, and what they mean for the editors. Applies to all windows and documents. */
import type Owner from '@ember/owner';
import Service from '@ember/service';
import { cached } from '@glimmer/tracking';
import { buildAutoTextDefinitions, type TransformationRule } from '../common/auto-text-definitions.ts';
import {
  currentMigrations,
  defaultShortcuts,
  migrateShortcuts,
  type Shortcut,
  type ShortcutMigrations,
} from '../common/auto-text-shortcuts.ts';
import { localStorageValue, peekLocalStorageValue } from '../common/local-storage.ts';

const SHORTCUTS = 'shortcuts/array';
const MIGRATIONS = 'shortcuts/migrations';

export default class AutoTextService extends Service {
  @localStorageValue<readonly Shortcut[]>(SHORTCUTS, []) declare shortcuts: readonly Shortcut[];
  @localStorageValue<ShortcutMigrations>(MIGRATIONS, {}) declare migrations: ShortcutMigrations;

  constructor(owner?: Owner) {
    super(owner);
    this.migrateLocalStorage();
  }

  migrateLocalStorage(): void {
    const stored = peekLocalStorageValue<readonly Shortcut[]>(SHORTCUTS);
    const migrations = peekLocalStorageValue<ShortcutMigrations>(MIGRATIONS) ?? {};
    this.shortcuts = stored ? migrateShortcuts(stored, migrations) : defaultShortcuts;
    this.migrations = currentMigrations;
  }

  /** The same list until the shortcuts change: editors ask for it at every typed letter. */
  @cached
  get autoTextDefinitions(): readonly TransformationRule[] {
    return buildAutoTextDefinitions(this.shortcuts);
  }
}
