/** For pages that need nothing but the document. */
import Route from '@ember/routing/route';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import type { DocumentModel } from '../../text-window/document-route.ts';

export class ServicesRoute extends Route {
  override model(): ServicesManager {
    return (this.modelFor('invention') as DocumentModel).windowSyncingManager.services;
  }
}
