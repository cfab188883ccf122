/** What the search page is given: the whole application, and the search that stands in its address. */
import Controller, { inject as controller } from '@ember/controller';
import { cached, tracked } from '@glimmer/tracking';
import { captureException } from '../../../common/report.ts';
import { entryPaths } from '../../../document-services/storage/entry-paths.ts';
import type { InventionController } from '../../invention-controller.ts';
import { openTerm } from '../terms/open-term.ts';
import type { Match } from './find-text.ts';
import { readSearchState, searchParams, type SearchParams, type SearchState } from './search-state.ts';
import { isIn, showInDocument } from './show-in-document.ts';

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

  /** The title and the definitions too: a copy of them in the text stays one when the same words are replaced in both. */
  @cached
  get sections() {
    const { services, isInReviewMode } = this.inventionController;
    const { caseData, spec, terms } = services;
    const { titleContainer: title } = caseData;
    const terminology = isInReviewMode ? [] : terms.definedTerms; // its changes could not be tracked
    const definitions = terminology.map(({ definitionDomContainer }) => ({ text: { content: definitionDomContainer } }));
    return [
      { id: 'title', title: 'Title', fields: [{ path: entryPaths.title, domContainer: title, text: { content: title } }] },
      spec.titleSection,
      ...spec.dynamicSections,
      ...(definitions.length ? [{ id: 'definitions', title: 'Definitions', fields: definitions }] : []),
    ];
  }
  get taggables() {
    return this.inventionController.services.tagging.tagRenderings;
  }
  /** Another one whenever the page is opened. */
  @cached
  get initialState(): SearchState {
    return readSearchState(this);
  }

  showMatch = (match: Match): void => {
    const { terms } = this.inventionController.services;
    const term = terms.definedTerms.find(({ definitionDomContainer }) => isIn(match, definitionDomContainer.modelRoot));
    if (term) openTerm(this.inventionController, term.id).catch(captureException);
    else
      showInDocument(
        this.sections.flatMap(({ fields }) => fields.filter((field) => 'path' in field)),
        match,
      );
  };
}
