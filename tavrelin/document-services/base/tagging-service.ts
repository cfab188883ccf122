/** Keeps every mention of an object in step with the object, in all editors of the document. */
import type { Editor } from 'ckeditor5';
import type { Emitter } from '../../common/emitter.ts';
import type { TagType } from '../../editor/tag-data.ts';
import type { Tag, Taggable } from '../../editor/taggable.ts';

/** An object whose mentions in the text are tagged, and its ways of being written ("default" first). */
export interface TaggableObject {
  readonly tagType: TagType;
  /** Its id. */
  readonly tagValue: string;
  readonly tagRenderings: readonly Taggable[];
  readonly defaultRendering: Taggable;
  getRendering(name: string): Taggable | undefined;
}

export interface TagProvider extends Emitter<{ taggablesDirty: [] }> {
  getTaggables(): readonly Taggable[];
}

export interface TaggingService {
  readonly tagProviders: readonly TagProvider[];
  /** Of all providers, in the order of their registration. */
  readonly tagRenderings: readonly Taggable[];
  /** Live editors that can hold tags. */
  readonly tagProcessors: readonly Editor[];

  registerTagProvider(provider: TagProvider): void;
  unregisterTagProvider(provider: TagProvider): void;
  /** Finds and tags these renderings (default: all) everywhere; pauses between editors. */
  tagThings(options?: { readonly tagRenderings?: readonly Taggable[] }): Promise<void>;
  untagThings(objects: readonly Pick<TaggableObject, 'tagValue'>[]): void;
  replaceAllTags(from: Pick<TaggableObject, 'tagValue'>, to: Pick<TaggableObject, 'tagValue'>): void;
  /** False when the texts keep changing each other. */
  updateTags(): boolean;
  forceUpdateTags(filter: (tag: Tag) => boolean): void;
  scheduleUpdateTags(): void;
}
