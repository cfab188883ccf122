/** What the menus of every window of a document do: write and save it, open another of its windows, sign out. */
import { setOwner } from '@ember/owner';
import type Owner from '@ember/owner';
import { service } from '@ember/service';
import { didCancel, task } from 'ember-concurrency';
import type { OpenWindowOptions } from '../../shell/ipc/document-windows.ts';
import shellBridge from '../common/shell-bridge.ts';
import type { WindowSyncingManager } from '../document-services/session/window-syncing-manager.ts';
import type AppConfigService from '../services/app-config.ts';
import type BackendService from '../services/backend.ts';
import type FileService from '../services/file.ts';

export class WindowCommands {
  @service('app-config') declare private readonly appConfig: AppConfigService;
  @service('file') declare private readonly fileService: FileService;
  @service declare private readonly backend: BackendService;
  private readonly getSession: () => WindowSyncingManager;

  constructor(owner: Owner, getSession: () => WindowSyncingManager) {
    setOwner(this, owner);
    this.getSession = getSession;
  }

  /** The new window reads what this one has written, so its changes are written first. */
  readonly openWindow = task(async (options: OpenWindowOptions): Promise<void> => {
    if (this.fileService.isDirty) await this.write();
    await shellBridge.invokeIpcCommand('openWindow', options);
  });

  /** False when the user has cancelled it. */
  readonly save = async (as?: 'as'): Promise<boolean> => {
    await this.write();
    return as ? this.fileService.saveFileAs() : this.fileService.saveFile();
  };

  /** Another write may take this one's place; the changes are written all the same. */
  private async write(): Promise<void> {
    const session = this.getSession();
    session.flushPendingChanges();
    await session.writeData.perform().catch((error: unknown) => {
      if (!didCancel(error)) throw error;
    });
  }

  readonly signOut = async (): Promise<void> => {
    this.appConfig.clearUserData();
    await shellBridge.invokeIpcCommand('restart');
  };

  readonly editProfile = async (): Promise<void> => {
    const { profile } = this.appConfig.urls;
    if (profile) await shellBridge.desktop.shell.openExternal(this.backend.buildUrl(profile), { activate: true });
  };
}
