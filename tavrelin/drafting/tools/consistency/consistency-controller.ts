/** What the consistency page is given: the document, and the route of each of its views. */
import Controller, { inject as controller } from '@ember/controller';
import type { InventionController } from '../../invention-controller.ts';
import { openTerm } from '../terms/open-term.ts';
import type { ConsistencyRoutes } from './consistency-page.gts';

export class ConsistencyController extends Controller {
  @controller('invention') declare readonly inventionController: InventionController;

  readonly consistencyRoutes: ConsistencyRoutes = {
    terms: 'invention.tools.consistency.terms',
    sequences: 'invention.tools.consistency.sequences',
    rGroups: 'invention.tools.consistency.r-groups',
    partNames: 'invention.tools.consistency.part-names',
    compounds: 'invention.tools.consistency.compounds',
  };

  get services() {
    return this.inventionController.services;
  }

  /** None while the document is reviewed: its definitions are not to be changed then. */
  get defineTerm(): ((id: string) => Promise<void>) | undefined {
    const { inventionController: invention } = this;
    return invention.isInReviewMode ? undefined : (id) => openTerm(invention, id);
  }
}
