/**
 * What the root of an open document asks of each of its 17 services.
 * The prepare steps read files and change nothing; the others are synchronous, so nobody sees a half-taken-over document.
 */
import type { Emitter } from '../../common/emitter.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { Author } from '../../common/author.ts';
import type { EditorsManager } from './editors-manager.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import type { MergeTagMap } from './merge-tag-map.ts';

export interface DocumentServiceEvents {
  /** The document needs writing. */
  dirty: [];
  /** The set or the texts of the service's taggables changed. */
  taggablesDirty: [];
  /** A value that other text may copy changed: the object and which of its contents. */
  referenceFieldSet: [object: { readonly id: string }, extra: string];
}

/** `unknown` data is what the service's own prepare step gave; an implementation names its type. */
export interface DocumentService<
  Events extends DocumentServiceEvents & { [Name in keyof Events]: readonly unknown[] } = DocumentServiceEvents,
> extends Emitter<Events> {
  /** Containers whose tags and images the document keeps in step. */
  readonly domContainers?: readonly RichText[];

  /** Creates the service's editors and registers it as a tag provider. */
  initialize?(editorsManager: EditorsManager): void | Promise<void>;

  prepareLoadFromFilesystem(filesystem: Filesystem, options: LoadOptions): Promise<unknown>;
  loadFromFilesystem(data: unknown, flags: LoadFlags, options: LoadOptions): void;

  /** Another window wrote: unchanged objects keep their identity and their editors. */
  prepareReloadFromFilesystem(filesystem: Filesystem, options: ReloadOptions): Promise<unknown>;
  reloadFromFilesystem(data: unknown, options: ReloadOptions): void;

  /** Adds another document's objects under new ids and gives the containers it created or changed. */
  prepareMergeFromFilesystem(filesystem: Filesystem): Promise<unknown>;
  mergeFromFilesystem(data: unknown, tagMap: MergeTagMap): readonly RichText[] | void;

  writeToFilesystem(filesystem: Filesystem, options: WriteOptions): void;
  destroy?(): void;
}

export interface LoadOptions {
  /** Becomes the author of every stored suggestion. */
  readonly migrateSuggestionAuthorsTo?: Author;
  /** Texts of claims, sections and figures are read when somebody asks for them, or by `readTexts`. */
  readonly readsTextsLate?: boolean;
}

/** Filled while loading and merging, read by the window afterwards. */
export interface LoadFlags {
  didMigrateDefinitionTemplates?: boolean;
  /** The user is told that embedded definitions changed. */
  didBreakDefinitions?: boolean;
}

export interface ReloadOptions {
  /** Milliseconds; entries modified later are taken over. Absent: all of them. */
  readonly since?: number;
}

export interface WriteOptions {
  /** Only what changed since the last incremental write. */
  readonly incremental?: boolean;
  /** Unused media are left out instead of kept for undo. */
  readonly excludeGraveyard?: boolean;
}
