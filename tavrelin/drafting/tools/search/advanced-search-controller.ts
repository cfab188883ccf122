/** What the search page is given: the whole application, and the query that stands in its address. */
import Controller, { inject as controller } from '@ember/controller';
import type { InventionController } from '../../invention-controller.ts';
import type { Match, TextQuery } from './find-text.ts';
import { showInDocument } from './show-in-document.ts';

export class AdvancedSearchController extends Controller {
  @controller('invention') declare readonly inventionController: InventionController;

  queryParams = ['searchTerm', 'isCaseSensitive', 'isWholeWord', 'isIncludingTags'];
  searchTerm = '';
  isCaseSensitive = '';
  isWholeWord = '';
  isIncludingTags = '';

  get sections() {
    const { titleSection, dynamicSections } = this.inventionController.services.spec;
    return [titleSection, ...dynamicSections];
  }
  get initialState(): TextQuery {
    const { searchTerm, isCaseSensitive, isWholeWord, isIncludingTags } = this;
    const isOn = (value: string) => value === 'true';
    return {
      searchTerm,
      isCaseSensitive: isOn(isCaseSensitive),
      isWholeWord: isOn(isWholeWord),
      isIncludingTags: isOn(isIncludingTags),
    };
  }

  showMatch = (match: Match): void =>
    showInDocument(
      this.sections.flatMap(({ fields }) => fields),
      match,
    );
}
