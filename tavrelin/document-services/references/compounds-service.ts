/** The document's chemical compounds; their order gives the numbers. Tags of deleted compounds stay in the text. */
import { tracked } from '@glimmer/tracking';
import type { RichTextEditor } from '../../editor/create-editor.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { ReloadOptions } from '../base/document-service.ts';
import type { MergeTagMap } from '../base/merge-tag-map.ts';
import { entryFolders, entryPaths } from '../storage/entry-paths.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import { Compound, type NewCompound } from './compound.ts';
import { NumberedTextService } from './numbered-text.ts';
import { readCompounds, type ReadCompounds } from './read-reference-texts.ts';
import type { OnReferenceTextsMerged, OffscreenEditors } from './reference-text-service.ts';
import type { CompoundData, StoredCompoundsIndex } from './stored-reference-texts.ts';

/**
 * Numbers are not stored with the compounds. They follow from the order of the paths in the index,
 * so changing the order rewrites no number in a compound's record.
 */
export class CompoundsService extends NumberedTextService<Compound, CompoundData> {
  declare structuresEditor: RichTextEditor;
  /**
   * Kept apart from the prefix property so that loading can set it without marking the document
   * changed.
   */
  @tracked private storedPrefix = 'compound';

  constructor(tagging: CompoundsService['tagging'], onReferenceTextsMerged: OnReferenceTextsMerged) {
    // The arrow function may mention "this" before super because it runs later. Calling it inside
    // the base constructor would throw.
    const generateJson = (compounds: readonly Compound[]): StoredCompoundsIndex => ({
      prefix: this.prefix,
      compounds: compounds.map(({ contentFilePath }) => contentFilePath),
    });
    super(tagging, onReferenceTextsMerged, {
      directoryPath: entryFolders.compounds,
      indexFile: { path: entryPaths.compounds, generateJson },
      referencesEditorConfig: 'compoundName',
      allowedTagTypes: [],
      markTagsDeleted: true,
    });
  }

  override async initialize(editorsManager: OffscreenEditors): Promise<void> {
    await super.initialize(editorsManager);
    // The constructor of Compound reads this editor, so initialize has to finish before the first
    // compound is added or loaded.
    this.structuresEditor = await this.shareEditor(editorsManager, 'compoundStructure');
  }

  get compounds(): readonly Compound[] {
    return this.references;
  }
  get namesEditor(): RichTextEditor {
    return this.referencesEditor;
  }
  /** The word before the numbers, "compound" or "example". */
  get prefix(): string {
    return this.storedPrefix;
  }
  /**
   * Each compound builds its reference from this when asked, so one change renames them all.
   */
  set prefix(prefix: string) {
    this.storedPrefix = prefix;
    this.setDirty();
  }

  addCompound(options: NewCompound = {}): Compound {
    const compound = new Compound(this, options);
    // The compound gets its number only here, as the last in the list.
    this.append(compound);
    return compound;
  }
  addCompoundsInSteps(list: readonly NewCompound[]): Promise<readonly Compound[]> {
    // Made ten at a time, so 25 take three steps, and appended together at the end. If one fails,
    // those made in earlier steps are destroyed and none is added.
    return this.appendInSteps(list, (options) => new Compound(this, options));
  }
  /** Without a compound to follow, it becomes the first. */
  reorderCompounds(compound: Compound, after?: Compound | null): void {
    // With a, b, c in the list, moving c behind a gives a, c, b.
    this.reorder(compound, after);
  }

  override prepareLoadFromFilesystem(filesystem: Filesystem): Promise<ReadCompounds> {
    return readCompounds(filesystem);
  }
  override loadFromFilesystem(data: ReadCompounds): void {
    // A first load is a reload without options.
    this.reloadFromFilesystem(data);
  }
  override reloadFromFilesystem({ prefix, compounds }: ReadCompounds, options?: ReloadOptions): void {
    // Not set through the prefix property, which would mark a document changed that was only read.
    this.storedPrefix = prefix;
    this.takeOver(compounds, options);
  }
  /**
   * The other document's prefix is left out: copies go to the end of this list and are called as
   * this document calls its own.
   */
  override mergeFromFilesystem({ compounds }: ReadCompounds, tagMap: MergeTagMap): readonly RichText[] {
    return this.appendCopies(compounds, tagMap);
  }
  override async countInFilesystem(filesystem: Filesystem): Promise<number> {
    // Counts what can be read from the files, without touching the compounds of this service.
    return (await readCompounds(filesystem)).compounds.length;
  }

  protected create(data: Partial<CompoundData>): Compound {
    return new Compound(this, data);
  }
  /**
   * The object itself stays, so whoever holds the compound sees the new values.
   */
  protected renew(compound: Compound, data: CompoundData): void {
    compound.reload(data);
  }
}
