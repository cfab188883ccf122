/** What the commands of pages work with. */
import type { Desktop } from '../../runtime/desktop.ts';
import type { PageSender } from '../../runtime/page-services.ts';
import type { AppConfig } from '../app-config.ts';
import type { AppSettings } from '../app-settings.ts';
import type { AutoUpdater } from '../auto-updater.ts';
import type { WindowManager } from '../window-manager.ts';
import type { CommandHandlers } from './command-table.ts';
import type { NamedMutex } from './named-mutex.ts';

export interface CommandContext {
  readonly desktop: Desktop;
  /** Folder of the user's data. */
  readonly userData: string;
  readonly appSettings: AppSettings;
  readonly appConfig: AppConfig;
  readonly autoUpdater: AutoUpdater;
  readonly windowManager: WindowManager;
  readonly mutex: NamedMutex;
  /** Ends the program and starts it again without arguments. Unsaved changes can hold up 'ask'. */
  readonly restart: (how: 'ask' | 'at once') => void;
}

/** The part of the command table that one file holds. */
export type Commands = Partial<CommandHandlers<PageSender>>;
