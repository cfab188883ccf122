/** What the search page is given: the window's document, and the search that stands in its address. Each kind of document extends it. */
import Controller from '@ember/controller';
import { cached, tracked } from '@glimmer/tracking';
import { entryPaths } from '../../../document-services/storage/entry-paths.ts';
import type { ServicesManager } from '../../../document-services/session/services-manager.ts';
import type { Match } from './find-text.ts';
import { readSearchState, searchParams, type SearchParams, type SearchState } from './search-state.ts';
import { isIn, showInDocument } from './show-in-document.ts';

export abstract class SearchController extends Controller implements SearchParams {
  abstract readonly services: ServicesManager;
  /** Opens a term whose definition has the match. Without it, definitions are not searched. */
  protected get openTerm(): ((id: string) => void) | undefined {
    return undefined;
  }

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
    const { caseData, spec, terms } = this.services;
    const { titleContainer: title } = caseData;
    const definitions = (this.openTerm ? terms.definedTerms : []).map(({ definitionDomContainer }) => ({
      text: { content: definitionDomContainer },
    }));
    return [
      { id: 'title', title: 'Title', fields: [{ path: entryPaths.title, domContainer: title, text: { content: title } }] },
      spec.titleSection,
      ...spec.dynamicSections,
      ...(definitions.length ? [{ id: 'definitions', title: 'Definitions', fields: definitions }] : []),
    ];
  }
  get taggables() {
    return this.services.tagging.tagRenderings;
  }
  /** Another one whenever the page is opened. */
  @cached
  get initialState(): SearchState {
    return readSearchState(this);
  }

  showMatch = (match: Match): void => {
    const term = this.services.terms.definedTerms.find(({ definitionDomContainer }) => isIn(match, definitionDomContainer.modelRoot));
    if (term) this.openTerm?.(term.id);
    else
      showInDocument(
        this.sections.flatMap(({ fields }) => fields.filter((field) => 'path' in field)),
        match,
      );
  };
}
