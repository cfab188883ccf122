/** The objects of one kind in their stored order, with one JSON file for each. */
import { cached, tracked } from '@glimmer/tracking';
import { isSameList } from '../../common/is-same-list.ts';
import type { HiddenFieldKind } from '../../editor/feature-sets.ts';
import type { TagType } from '../../editor/tag-data.ts';
import type { WriteOptions } from '../base/document-service.ts';
import { ObjectFiles } from '../base/object-files.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import type { ReferenceText } from './reference-text.ts';

export interface ReferenceListConfig<Reference extends ReferenceText = ReferenceText> {
  readonly directoryPath: string;
  /** Written after the objects, from all of them. */
  readonly indexFile?: { readonly path: string; generateJson(references: readonly Reference[]): unknown };
  /** Display order. Default: the stored one. */
  sortReferences?(references: readonly Reference[]): readonly Reference[];
  readonly referencesEditorConfig: HiddenFieldKind;
  /** Tags that may stay inside a name. */
  readonly allowedTagTypes: readonly TagType[];
  /** Keeps the tags of deleted objects in the text. */
  readonly markTagsDeleted: boolean;
}

export class ReferenceTextList<Reference extends ReferenceText> {
  readonly config: ReferenceListConfig<Reference>;
  readonly files: ObjectFiles<Reference>;
  @tracked private list: readonly Reference[] = [];

  constructor(config: ReferenceListConfig<Reference>) {
    this.config = config;
    this.files = new ObjectFiles({
      pathOf: ({ contentFilePath }) => contentFilePath,
      isOwn: ({ directory, path }) => directory === config.directoryPath && path !== config.indexFile?.path,
      write: (file, reference) => file.setJson(reference.getJson()),
    });
  }

  get references(): readonly Reference[] {
    return this.list;
  }
  set references(references: readonly Reference[]) {
    if (!isSameList(references, this.list)) this.list = references;
  }

  @cached
  get sortedReferences(): readonly Reference[] {
    return this.config.sortReferences?.(this.references) ?? this.references;
  }

  writeToFilesystem(filesystem: Filesystem, references: readonly Reference[] = this.references, options?: WriteOptions): void {
    this.files.write(filesystem, references, options);
    const { indexFile } = this.config;
    if (indexFile) filesystem.createFile(indexFile.path).setJson(indexFile.generateJson(references));
  }
}
