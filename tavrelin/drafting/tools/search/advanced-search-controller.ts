/** Searches the whole application. */
import { inject as controller } from '@ember/controller';
import { captureException } from '../../../common/report.ts';
import type { InventionController } from '../../invention-controller.ts';
import { openTerm } from '../terms/open-term.ts';
import { SearchController } from './search-controller.ts';

export class AdvancedSearchController extends SearchController {
  @controller('invention') declare readonly inventionController: InventionController;

  get services() {
    return this.inventionController.services;
  }

  /** None while the document is reviewed: changes of definitions could not be tracked. */
  protected override get openTerm() {
    const { inventionController: invention } = this;
    return invention.isInReviewMode ? undefined : (id: string) => void openTerm(invention, id).catch(captureException);
  }
}
