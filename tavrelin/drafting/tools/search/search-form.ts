/** What the user has filled in on the search page. He finds it again when he comes back from another page. */
import { trackedSet } from '@ember/reactive/collections';
import { tracked } from '@glimmer/tracking';
import type { TagType } from '../../../editor/tag-data.ts';
import type { TextQuery } from './find-text.ts';
import { SearchChoice } from './search-choice.ts';
import type { SearchMode, SearchState } from './search-state.ts';

const noQuery: TextQuery = { searchTerm: '', isCaseSensitive: false, isWholeWord: false, isIncludingTags: false };

export class SearchForm {
  @tracked mode: SearchMode;

  @tracked query: TextQuery;
  @tracked replacement = '';
  readonly textChoice: SearchChoice;

  readonly tagTypes;
  /** None: all words of these kinds. */
  @tracked tagTexts: ReadonlySet<string> | undefined;
  /** Names the object that is to stand there; without one, the tags become plain text. */
  @tracked newTagValue: string | undefined;
  readonly tagChoice: SearchChoice;

  constructor({ mode = 'text', query = noQuery, tagTypes, tagTexts, textSectionIds, tagSectionIds }: Partial<SearchState> = {}) {
    this.mode = mode;
    this.query = query;
    this.textChoice = new SearchChoice(textSectionIds);
    this.tagTypes = trackedSet<TagType>(tagTypes);
    this.tagTexts = tagTexts && new Set(tagTexts);
    this.tagChoice = new SearchChoice(tagSectionIds);
  }
}

const last = new WeakMap<object, { readonly address: string; readonly form: SearchForm }>();

/** The last one of this application, unless the address of the page asks for another search. */
export function searchFormFor(application: object, state: SearchState | undefined): SearchForm {
  const address = JSON.stringify(state) ?? '';
  const known = last.get(application);
  if (known?.address === address) return known.form;
  const form = new SearchForm(state);
  last.set(application, { address, form });
  return form;
}
