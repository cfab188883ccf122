/** What the search page is given: the whole application, and the search that stands in its address. */
import Controller, { inject as controller } from '@ember/controller';
import { cached, tracked } from '@glimmer/tracking';
import type { InventionController } from '../../invention-controller.ts';
import type { Match } from './find-text.ts';
import { readSearchState, searchParams, type SearchParams, type SearchState } from './search-state.ts';
import { showInDocument } from './show-in-document.ts';

export class AdvancedSearchController extends Controller implements SearchParams {
  @controller('invention') declare readonly inventionController: InventionController;

  queryParams = [...searchParams];
  @tracked mode = '';
  @tracked searchTerm = '';
  @tracked isCaseSensitive = '';
  @tracked isWholeWord = '';
  @tracked isIncludingTags = '';
  @tracked textEnabledSectionIds = '';
  @tracked selectedTagTypeIds = '';
  @tracked enabledTagTexts = '';
  @tracked tagsEnabledSectionIds = '';

  get sections() {
    const { titleSection, dynamicSections } = this.inventionController.services.spec;
    return [titleSection, ...dynamicSections];
  }
  get taggables() {
    return this.inventionController.services.tagging.tagRenderings;
  }
  /** Another one when the page is opened with another search. */
  @cached
  get initialState(): SearchState {
    return readSearchState(this);
  }

  showMatch = (match: Match): void =>
    showInDocument(
      this.sections.flatMap(({ fields }) => fields),
      match,
    );
}
