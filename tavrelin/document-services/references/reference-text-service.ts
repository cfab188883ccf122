/** Base of the services of terms, R-groups, sequences and compounds: one ordered list, one JSON file per object. */
import type { ChangeFlags } from '../../editor/fields/change-flags.ts';
import type { RichTextEditor } from '../../editor/create-editor.ts';
import type { HiddenFieldKind } from '../../editor/feature-sets.ts';
import type { TagType } from '../../editor/tag-data.ts';
import type { Taggable } from '../../editor/taggable.ts';
import type { DocumentService, WriteOptions } from '../base/document-service.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import type { ReferenceText } from './reference-text.ts';

export interface ReferenceTextService<Reference extends ReferenceText = ReferenceText> extends DocumentService {
  /** Stored order. */
  readonly references: readonly Reference[];
  /** Display order. */
  readonly sortedReferences: readonly Reference[];
  /** Changed since the last incremental write. */
  readonly dirtyObjects: ReadonlySet<Reference>;
  /** Off-screen; holds the names. */
  readonly referencesEditor: RichTextEditor;

  getTaggables(): readonly Taggable[];
  deleteObjects(objects: readonly Reference[]): void;
  /** Every tag and copy of `from` becomes one of `into`; `newIds` maps ids inside the objects, such as descriptions. */
  mergeObjects(from: Reference, into: Reference, newIds?: Readonly<Record<string, string>>): void;
  onObjectDirty(object: Reference, flags: ChangeFlags): void;
  setDirty(): void;
  validateHtml(id: string, rendering: string, html: string): string;
  /** Whether the tag would put the object inside its own text, directly or through other objects. */
  hasTagLoop(tag: { readonly value: string; readonly rendering?: string }, id: string, rendering: string): boolean;
  /** Default: all of them. */
  writeToFilesystem(filesystem: Filesystem, options: WriteOptions & { readonly references?: readonly Reference[] }): void;
  /** How many objects loading that document would give. */
  countInFilesystem(filesystem: Filesystem): Promise<number>;
}

export interface ReferenceListConfig<Reference extends ReferenceText = ReferenceText> {
  readonly directoryPath: string;
  readonly indexFile?: { readonly path: string; generateJson(references: readonly Reference[]): unknown };
  sortReferences?(references: readonly Reference[]): Reference[];
  readonly referencesEditorConfig: HiddenFieldKind;
  /** Tags that may stay inside a name. */
  readonly allowedTagTypes: readonly TagType[];
  /** Keeps the tags of deleted objects in the text. */
  readonly markTagsDeleted: boolean;
}
