/** The document's tracked changes, stored in suggestions.json. Editors hold markers with the suggestion's `guid`. */
import { tracked } from '@glimmer/tracking';
import type { Author } from '../../common/author.ts';
import { EventEmitter } from '../../common/event-emitter.ts';
import type { AnnotationLocator, SuggestionRecord, SuggestionRecords } from '../../editor/annotations/annotation-records.ts';
import type { SuggestionType } from '../../editor/marker-names.ts';
import { entryPaths } from '../storage/entry-paths.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import type { DocumentService, DocumentServiceEvents, LoadFlags, LoadOptions } from './document-service.ts';
import { hasEntry, readSuggestions, type StoredSuggestion, type StoredSuggestions } from './stored-annotations.ts';

type NewSuggestion = Parameters<SuggestionRecords['createSuggestion']>[3];

export class SuggestionsService extends EventEmitter<DocumentServiceEvents> implements DocumentService, SuggestionRecords {
  readonly author: Author;
  @tracked suggestions: readonly DocumentSuggestion[] = [];

  constructor(author: Author) {
    super();
    this.author = author;
  }

  createSuggestion(
    guid: string,
    locator: AnnotationLocator,
    type: SuggestionType,
    { hasComments = false, data, attributes = {}, author = this.author }: NewSuggestion = {},
  ): DocumentSuggestion {
    const timestamp = new Date().toISOString();
    const suggestion = new DocumentSuggestion(this, { guid, locator, type, hasComments, data, attributes, author, timestamp });
    this.suggestions = [...this.suggestions, suggestion];
    this.setDirty();
    return suggestion;
  }

  deleteSuggestion(suggestion: SuggestionRecord): void {
    this.suggestions = this.suggestions.filter((other) => other !== suggestion);
    this.setDirty();
  }

  setDirty(): void {
    this.fire('dirty');
  }

  readonly prepareLoadFromFilesystem = readSuggestions;
  readonly prepareReloadFromFilesystem = readSuggestions;
  readonly prepareMergeFromFilesystem = readSuggestions;

  loadFromFilesystem(
    suggestions: readonly StoredSuggestion[],
    _flags: LoadFlags,
    { migrateSuggestionAuthorsTo: author }: LoadOptions = {},
  ): void {
    this.suggestions = this.restore(author ? suggestions.map((suggestion) => ({ ...suggestion, author })) : suggestions);
  }
  reloadFromFilesystem(suggestions: readonly StoredSuggestion[]): void {
    this.suggestions = this.restore(suggestions);
  }
  mergeFromFilesystem(suggestions: readonly StoredSuggestion[]): void {
    this.suggestions = [...this.suggestions, ...this.restore(suggestions)];
    this.setDirty();
  }

  /** After the texts: suggestions of deleted texts are left out. */
  writeToFilesystem(filesystem: Filesystem): void {
    const suggestions = this.suggestions.filter(({ locator }) => hasEntry(filesystem, locator)).map((suggestion) => suggestion.toJSON());
    filesystem.createFile(entryPaths.suggestions).setJson({ suggestions } satisfies StoredSuggestions);
  }

  private restore(suggestions: readonly StoredSuggestion[]): DocumentSuggestion[] {
    return suggestions.map((suggestion) => new DocumentSuggestion(this, suggestion));
  }
}

class DocumentSuggestion implements SuggestionRecord {
  readonly service: SuggestionsService;
  readonly guid: string;
  locator: AnnotationLocator;
  readonly author: Author;
  readonly timestamp: Date;
  readonly type: SuggestionType;
  hasComments: boolean;
  readonly data: unknown;
  attributes: Record<string, unknown>;

  constructor(service: SuggestionsService, stored: StoredSuggestion) {
    this.service = service;
    this.guid = stored.guid;
    this.locator = stored.locator;
    this.author = { ...stored.author };
    this.timestamp = new Date(stored.timestamp);
    this.type = stored.type;
    this.hasComments = stored.hasComments;
    this.data = stored.data;
    this.attributes = stored.attributes;
  }

  delete(): void {
    this.service.deleteSuggestion(this);
  }

  toJSON(): StoredSuggestion {
    const { guid, locator, author, timestamp, type, hasComments, data, attributes } = this;
    return { guid, locator, author, timestamp: timestamp.toISOString(), type, hasComments, data, attributes };
  }
}
