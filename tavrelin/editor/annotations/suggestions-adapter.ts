/** Stores the tracked changes of one field as records of the document's suggestions service. */
import type { SuggestionRecords } from './annotation-records.ts';
import type { SuggestionRecord } from './annotation-records.ts';
import type { Locator } from '../locator.ts';
import type { SuggestionData, SuggestionStore } from '../tracked-changes.ts';

export class SuggestionsAdapter implements SuggestionStore {
  readonly #suggestions: SuggestionRecords;
  readonly #locator: Locator;

  constructor(suggestions: SuggestionRecords, locator: Locator) {
    this.#suggestions = suggestions;
    this.#locator = locator;
  }

  /** A suggestion made from another one, by splitting or pasting, keeps that one's author. */
  addSuggestion(suggestion: Parameters<SuggestionStore['addSuggestion']>[0]): SuggestionData {
    // The id comes from the editor and becomes the record's `guid`, by which the other methods
    // find it again.
    const { id, type, hasComments, originalSuggestionId, data, attributes } = suggestion;
    // An original that is no longer among the records gives no author, just as if none had been
    // named.
    const author = originalSuggestionId ? this.#find(originalSuggestionId)?.author : undefined;
    // The locator is copied, so records do not share this adapter's object. `data` and `author`
    // are left out entirely when there is no value, rather than passed as undefined.
    const record = this.#suggestions.createSuggestion(id, { ...this.#locator }, type, {
      hasComments,
      attributes: attributes ?? {},
      ...(data ? { data } : {}),
      ...(author && { author }),
    });
    return describe(record);
  }

  /**
   * Replaces both values: an update that names only `attributes` also sets `hasComments` to false.
   * Throws for an unknown id.
   */
  updateSuggestion(id: string, { hasComments = false, attributes = {} }: Parameters<SuggestionStore['updateSuggestion']>[1]): void {
    const record = this.#get(id);
    record.hasComments = hasComments;
    record.attributes = attributes;
  }

  getSuggestion(id: string): SuggestionData {
    return describe(this.#get(id));
  }

  /**
   * For callers that cannot go on without a record; `addSuggestion` uses `#find` instead, since a
   * missing original is no error there.
   */
  #get(id: string): SuggestionRecord {
    const record = this.#find(id);
    if (!record) throw new Error('suggestion not found');
    return record;
  }

  /**
   * Looks through the records of the whole service by id alone, without comparing locators.
   */
  #find(id: string): SuggestionRecord | undefined {
    return this.#suggestions.suggestions.find(({ guid }) => guid === id);
  }
}

const describe = ({ guid, type, author, timestamp, hasComments, data, attributes }: SuggestionRecord): SuggestionData => ({
  id: guid,
  type,
  authorId: author.uuid,
  createdAt: timestamp,
  hasComments,
  data,
  attributes,
});
