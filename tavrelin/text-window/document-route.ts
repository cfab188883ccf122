/** Opens the window's document, for all its screens, and ends its session with the window. Each kind of document extends it. */
import { getOwner } from '@ember/owner';
import Route from '@ember/routing/route';
import { sessionParts } from '../document-services/session/session-parts.ts';
import { WindowSyncingManager, type WindowSyncingOptions } from '../document-services/session/window-syncing-manager.ts';
import { EditorStyleRules } from '../export/editor-style-rules.ts';

sessionParts.createStyleRules = EditorStyleRules.create;

export interface DocumentModel {
  readonly windowSyncingManager: WindowSyncingManager;
}

export class DocumentRoute extends Route {
  /** Whose changes are tracked, and what the editors offer. */
  protected readonly sessionOptions: WindowSyncingOptions = {};
  private session: WindowSyncingManager | undefined;

  override async model(): Promise<DocumentModel> {
    this.session = await WindowSyncingManager.create(getOwner(this)!, this.sessionOptions);
    return { windowSyncingManager: this.session };
  }

  override deactivate(): void {
    this.session?.destroy();
  }
}
