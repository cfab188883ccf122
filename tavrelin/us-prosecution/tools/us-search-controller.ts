/** Searches the whole response. */
import { inject as controller } from '@ember/controller';
import { SearchController } from '../../drafting/tools/search/search-controller.ts';
import type { USProsecutionController } from '../us-prosecution-controller.ts';

export class USSearchController extends SearchController {
  @controller('us-prosecution') declare private readonly window: USProsecutionController;

  get services() {
    return this.window.services;
  }
}
