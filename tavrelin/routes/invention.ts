/** Opens the window's document, for its text, its drawings and its tools, and ends its session with the window. */
import { getOwner } from '@ember/owner';
import Route from '@ember/routing/route';
import { sessionParts } from '../document-services/session/session-parts.ts';
import { WindowSyncingManager } from '../document-services/session/window-syncing-manager.ts';
import type { InventionModel } from '../drafting/invention-controller.ts';
import { EditorStyleRules } from '../export/editor-style-rules.ts';

sessionParts.createStyleRules = EditorStyleRules.create;

export default class InventionRoute extends Route {
  private session: WindowSyncingManager | undefined;

  override async model(): Promise<InventionModel> {
    const windowSyncingManager = (this.session = await WindowSyncingManager.create(getOwner(this)!));
    return { windowSyncingManager };
  }

  override deactivate(): void {
    this.session?.destroy();
  }
}
