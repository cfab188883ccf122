/** Base of the services of terms, R-groups, sequences and compounds. */
import { cached } from '@glimmer/tracking';
import { EventEmitter } from '../../common/event-emitter.ts';
import type { RichTextEditor } from '../../editor/create-editor.ts';
import { tagProcessingFeatureConfigs, type HiddenFieldKind } from '../../editor/feature-sets.ts';
import type { ChangeFlags } from '../../editor/fields/change-flags.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { Taggable } from '../../editor/taggable.ts';
import { findRendering } from '../../editor/tagging/offered-taggables.ts';
import { getTags } from '../../editor/tagging/tag.ts';
import { fillTogether } from '../../editor/tagging/tag-processing.ts';
import type { DocumentService, DocumentServiceEvents, ReloadOptions, WriteOptions } from '../base/document-service.ts';
import type { EditorsManager } from '../base/editors-manager.ts';
import type { MergeTagMap } from '../base/merge-tag-map.ts';
import type { TaggingService } from '../base/tagging-service.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import { cleanName } from './clean-name.ts';
import { ReferenceTextList, type ReferenceListConfig } from './reference-text-list.ts';
import type { ReferenceText } from './reference-text.ts';

/** Maps ids inside the merged objects, such as those of descriptions. */
type NewIds = Readonly<Record<string, string>>;
export type OnReferenceTextsMerged = (from: ReferenceText, into: ReferenceText, newIds?: NewIds) => void;

export type OffscreenEditors = Pick<EditorsManager, 'createOffscreenEditor' | 'shareOffscreenEditor'>;

export interface StoredReferenceText {
  readonly id: string;
  /** Milliseconds. */
  readonly lastModified: number;
}

interface TagName {
  readonly value: string;
  readonly rendering?: string | undefined;
}

export abstract class ReferenceTextService<
  Reference extends ReferenceText = ReferenceText,
  Data extends StoredReferenceText = StoredReferenceText,
>
  extends EventEmitter<DocumentServiceEvents>
  implements DocumentService
{
  readonly tagging: Pick<TaggingService, 'registerTagProvider' | 'tagRenderings' | 'tagThings' | 'untagThings'>;
  readonly referenceTextList: ReferenceTextList<Reference>;
  /** Off-screen; holds the names. */
  declare referencesEditor: RichTextEditor;
  /** All off-screen editors of the objects. */
  protected readonly editors: RichTextEditor[] = [];
  private readonly onReferenceTextsMerged: OnReferenceTextsMerged;
  private isSilent = false;

  constructor(
    tagging: ReferenceTextService['tagging'],
    onReferenceTextsMerged: OnReferenceTextsMerged,
    config: ReferenceListConfig<Reference>,
  ) {
    super();
    this.tagging = tagging;
    this.onReferenceTextsMerged = onReferenceTextsMerged;
    this.referenceTextList = new ReferenceTextList(config);
  }

  async initialize(editorsManager: OffscreenEditors): Promise<void> {
    const canTag = (containerId: string, { tagValue }: Taggable) => this.byContainer.get(containerId)?.tagValue !== tagValue;
    this.referencesEditor = await this.shareEditor(editorsManager, this.config.referencesEditorConfig, canTag);
    this.tagging.registerTagProvider(this);
  }

  protected async shareEditor(
    editorsManager: OffscreenEditors,
    kind: HiddenFieldKind,
    canTag?: (containerId: string, taggable: Taggable) => boolean,
  ): Promise<RichTextEditor> {
    const editor = await editorsManager.shareOffscreenEditor(tagProcessingFeatureConfigs[kind], canTag);
    this.editors.push(editor);
    return editor;
  }

  get config(): ReferenceListConfig<Reference> {
    return this.referenceTextList.config;
  }
  /** Stored order. */
  get references(): readonly Reference[] {
    return this.referenceTextList.references;
  }
  /** Display order. */
  get sortedReferences(): readonly Reference[] {
    return this.referenceTextList.sortedReferences;
  }
  /** Changed since the last incremental write. */
  get dirtyObjects(): Set<Reference> {
    return this.referenceTextList.files.changed;
  }
  get domContainers(): readonly RichText[] {
    return this.references.flatMap(({ domContainers }) => domContainers);
  }
  @cached
  private get taggables(): readonly Taggable[] {
    return this.references.flatMap(({ tagRenderings }) => tagRenderings);
  }
  getTaggables(): readonly Taggable[] {
    return this.taggables;
  }
  /** By the id of the text that holds its name. */
  @cached
  private get byContainer(): ReadonlyMap<string, Reference> {
    return new Map(this.references.map((reference) => [reference.domContainer.id, reference]));
  }

  abstract prepareLoadFromFilesystem(filesystem: Filesystem): Promise<unknown>;
  abstract loadFromFilesystem(data: unknown, flags: object): void;
  prepareReloadFromFilesystem(filesystem: Filesystem): Promise<unknown> {
    return this.prepareLoadFromFilesystem(filesystem);
  }
  abstract reloadFromFilesystem(data: unknown, options: ReloadOptions): void;
  prepareMergeFromFilesystem(filesystem: Filesystem): Promise<unknown> {
    return this.prepareLoadFromFilesystem(filesystem);
  }
  abstract mergeFromFilesystem(data: unknown, tagMap: MergeTagMap): readonly RichText[];
  /** How many objects loading that document would give. */
  abstract countInFilesystem(filesystem: Filesystem): Promise<number>;

  /** `references`: default all of them. */
  writeToFilesystem(
    filesystem: Filesystem,
    { references, ...options }: WriteOptions & { readonly references?: readonly Reference[] } = {},
  ): void {
    this.referenceTextList.writeToFilesystem(filesystem, references, options);
  }

  /** From a record, with its id. */
  protected abstract create(data: Data): Reference;
  protected abstract renew(reference: Reference, data: Data): void;

  /** The objects of these records, in their order. Those that are there stay, and change when their file is newer. */
  protected takeOver(records: readonly Data[], { since = -Infinity }: ReloadOptions = {}): void {
    const gone = new Map(this.references.map((reference) => [reference.id, reference]));
    const take = (data: Data): Reference => {
      const reference = gone.get(data.id);
      if (!reference) return this.create(data);
      gone.delete(data.id);
      if (data.lastModified >= since) reference.withoutDirty(() => this.renew(reference, data));
      return reference;
    };
    this.isSilent = true;
    try {
      this.changeTogether(() => {
        this.referenceTextList.references = records.map(take);
        for (const reference of gone.values()) reference.destroy();
      });
    } finally {
      this.isSilent = false;
    }
  }

  /** Objects of another document, under new ids. Gives their texts. */
  protected appendCopies(records: readonly Data[], tagMap: Pick<MergeTagMap, 'onTaggableMerged'>): readonly RichText[] {
    const copies = this.changeTogether(() => records.map((data) => this.create({ ...data, id: undefined, dateCreated: undefined })));
    for (const [index, { id }] of copies.entries()) tagMap.onTaggableMerged(records[index]!.id, id);
    this.append(...copies);
    return copies.flatMap(({ domContainers }) => domContainers);
  }

  protected append(...added: readonly Reference[]): void {
    this.referenceTextList.references = [...this.references, ...added];
    for (const reference of added) this.dirtyObjects.add(reference); // one that comes back may still have its file, with older content
    this.setDirty();
  }

  /** For whoever makes or deletes many objects: one by one, a thousand take seconds. */
  changeTogether<Result>(run: () => Result): Result {
    let result!: Result;
    const all = this.editors.reduce<() => void>(
      (rest, editor) => () => fillTogether(editor, rest),
      () => (result = run()),
    );
    all();
    return result;
  }

  /** A deleted object, under its old id: what texts have copied from it follows it again. */
  restore(id: string, { dateCreated, ...record }: ReturnType<Reference['getJson']>): Reference {
    const restored = this.create({ ...record, id, dateCreated: new Date(dateCreated), lastModified: 0 } as unknown as Data);
    this.append(restored);
    return restored;
  }

  deleteObjects(objects: readonly Reference[]): void {
    const deleted = new Set(objects);
    this.referenceTextList.references = this.references.filter((reference) => !deleted.has(reference));
    if (!this.config.markTagsDeleted) this.tagging.untagThings(objects);
    this.changeTogether(() => {
      for (const reference of objects) reference.destroy();
    });
    this.setDirty();
  }

  /** Every tag and copy of `from` becomes one of `into`. */
  mergeObjects(from: Reference, into: Reference, newIds: NewIds = {}): void {
    this.onReferenceTextsMerged(from, into, newIds);
    this.deleteObjects([from]);
    this.onObjectDirty(into, {});
  }

  onObjectDirty(object: Reference, { noDirty, dataMigration }: ChangeFlags): void {
    if (noDirty || this.isSilent) return;
    this.dirtyObjects.add(object);
    if (!dataMigration) this.setDirty();
  }
  setDirty(): void {
    this.fire('dirty');
    this.fire('taggablesDirty');
  }
  /** What is loaded changes nothing else: all that follows from it was written together with it. */
  override fire<Name extends keyof DocumentServiceEvents>(name: Name, ...args: DocumentServiceEvents[Name]): void {
    if (!this.isSilent) super.fire(name, ...args);
  }

  /** A text of the object as it may be stored. */
  validateHtml(id: string, rendering: string, html: string): string {
    return cleanName(html, (tag) => this.config.allowedTagTypes.includes(tag.type) && !this.hasTagLoop(tag, id, rendering));
  }

  /** Whether the tag would put the object inside its own text, directly or through other objects. */
  hasTagLoop({ value, rendering = 'default' }: TagName, id: string, ownRendering: string): boolean {
    const seen = new Set<Taggable>();
    const leadsBack = (tag: TagName): boolean => {
      if (tag.value === id && (tag.rendering ?? 'default') === ownRendering) return true;
      const taggable = findRendering(this.tagging.tagRenderings, tag.value, tag.rendering);
      if (!taggable || seen.has(taggable)) return false;
      seen.add(taggable);
      return getTags(taggable.getContent()).some(({ tagData }) => leadsBack(tagData));
    };
    return leadsBack({ value, rendering });
  }

  destroy(): void {
    this.changeTogether(() => {
      for (const reference of this.references) reference.destroy();
    });
  }
}
