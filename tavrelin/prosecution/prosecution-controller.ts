/** What all windows of a response share: its session, its menus, and the one way to open another window of it. US and EP extend it. */
import { getOwner } from '@ember/owner';
import Controller from '@ember/controller';
import type RouterService from '@ember/routing/router-service';
import { service } from '@ember/service';
import { AppMenuFactoryResource } from '../common/menus/app-menu-factory-resource.ts';
import { createSearchAndReplaceOverride } from '../common/menus/search-and-replace-item.ts';
import type AppConfigService from '../services/app-config.ts';
import type FileService from '../services/file.ts';
import type { DocumentModel } from '../text-window/document-route.ts';
import { WindowCommands } from '../text-window/window-commands.ts';
import { fileMenu, toolsMenu, type ProsecutionMenuExtensions, type ProsecutionMenuWindow } from './prosecution-menu.ts';

export abstract class ProsecutionController extends Controller implements ProsecutionMenuWindow {
  declare model: DocumentModel;
  @service('app-config') declare readonly appConfig: AppConfigService;
  @service('file') declare readonly fileService: FileService;
  @service declare readonly router: RouterService;

  abstract readonly fileType: ProsecutionMenuWindow['fileType'];
  protected abstract readonly menuExtensions: ProsecutionMenuExtensions;
  /** Where the window's search stands; undefined until there is something to search. */
  protected abstract readonly searchRoute: string | undefined;

  private readonly commands = new WindowCommands(getOwner(this)!, () => this.windowSyncingManager);
  readonly openWindow = this.commands.openWindow;
  readonly save = this.commands.save;
  readonly signOut = this.commands.signOut;
  readonly editProfile = this.commands.editProfile;

  readonly appMenuBuilder = new AppMenuFactoryResource(getOwner(this)!, (screen) => ({
    appMenu: [fileMenu(this, this.menuExtensions), ...(screen?.appMenu ?? []), toolsMenu(this, this.menuExtensions)],
    overrides: [
      ...(screen?.overrides ?? []),
      ...(this.searchRoute ? [createSearchAndReplaceOverride(this.router.urlFor(this.searchRoute))] : []),
    ],
  }));

  get windowSyncingManager() {
    return this.model.windowSyncingManager;
  }
  get services() {
    return this.windowSyncingManager.services;
  }
  get styleRules(): string | undefined {
    return this.windowSyncingManager.stylesGenerator?.styleRules?.join('\n');
  }
}
