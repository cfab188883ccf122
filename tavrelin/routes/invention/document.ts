import Route from '@ember/routing/route';
import type { WindowSyncingManager } from '../../document-services/session/window-syncing-manager.ts';

export default class InventionDocumentRoute extends Route {
  override model(): WindowSyncingManager {
    return this.modelFor('invention') as WindowSyncingManager;
  }
}
