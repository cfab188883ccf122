/** What the address of the search page says: texts as they stand there, lists as JSON. */
import { tagTypes, type TagType } from '../../../editor/tag-data.ts';
import type { TextQuery } from './find-text.ts';

export const searchParams = [
  'mode',
  'searchTerm',
  'isCaseSensitive',
  'isWholeWord',
  'isIncludingTags',
  'textEnabledSectionIds',
  'selectedTagTypeIds',
  'enabledTagTexts',
  'tagsEnabledSectionIds',
] as const;
export type SearchParams = Readonly<Record<(typeof searchParams)[number], string>>;

export type SearchMode = 'text' | 'tags';

export interface SearchState {
  readonly mode: SearchMode;
  readonly query: TextQuery;
  readonly tagTypes: readonly TagType[];
  /** These lists name what is searched; without one, all is. */
  readonly tagTexts: readonly string[] | undefined;
  readonly textSectionIds: readonly string[] | undefined;
  readonly tagSectionIds: readonly string[] | undefined;
}

export function readSearchState(params: SearchParams): SearchState {
  const isOn = (name: keyof SearchParams) => params[name] === 'true';
  return {
    mode: params.mode === 'tags' ? 'tags' : 'text',
    query: {
      searchTerm: params.searchTerm,
      isCaseSensitive: isOn('isCaseSensitive'),
      isWholeWord: isOn('isWholeWord'),
      isIncludingTags: isOn('isIncludingTags'),
    },
    tagTypes: tagTypes.filter((type) => readList(params.selectedTagTypeIds)?.includes(type)),
    tagTexts: readList(params.enabledTagTexts),
    textSectionIds: readList(params.textEnabledSectionIds),
    tagSectionIds: readList(params.tagsEnabledSectionIds),
  };
}

/** For a search of the places where these tags stand, by their words. */
export const tagSearchParams = (type: TagType, words: readonly string[]) =>
  ({
    mode: 'tags',
    selectedTagTypeIds: JSON.stringify([type]),
    enabledTagTexts: JSON.stringify(words.map((text) => text.toLowerCase())),
  }) satisfies Partial<SearchParams>;

function readList(text: string): readonly string[] | undefined {
  try {
    const list: unknown = JSON.parse(text);
    return Array.isArray(list) ? list.map(String) : undefined;
  } catch {
    return undefined;
  }
}
