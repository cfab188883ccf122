/** The document's biological sequences; their order gives the numbers. Tags of deleted sequences stay in the text. */
import { tracked } from '@glimmer/tracking';
import { escapeMarkup } from '../../common/text/element-text.ts';
import { outermostAutoSyncMarkers } from '../../editor/auto-sync.ts';
import type { RichTextEditor } from '../../editor/create-editor.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import { parseAutoSyncMarkerName } from '../../editor/marker-names.ts';
import type { ReloadOptions } from '../base/document-service.ts';
import type { MergeTagMap } from '../base/merge-tag-map.ts';
import { entryFolders, entryPaths } from '../storage/entry-paths.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import { NumberedTextService } from './numbered-text.ts';
import { readSequences, type ReadSequences } from './read-reference-texts.ts';
import type { OnReferenceTextsMerged, OffscreenEditors } from './reference-text-service.ts';
import { isMoleculeType, Sequence, type NewSequence } from './sequence.ts';
import { SequenceListingST25 } from './st25-listing.ts';
import type { SequenceData, StoredSequencesIndex } from './stored-reference-texts.ts';

/**
 * A person as a listing names one. The ST.26 reader gives each a fresh guid and leaves
 * languageCode empty when the attribute is absent; the ST.26 writer puts "en" for an empty code.
 */
export interface ListingPerson {
  readonly guid: string;
  readonly name: string;
  readonly languageCode: string;
  readonly nameLatin: string;
}

interface ListingPeople {
  readonly inventor: ListingPerson | null;
  readonly applicant: ListingPerson | null;
}

export class SequencesService extends NumberedTextService<Sequence, SequenceData> {
  /**
   * With declare the class defines no field here, so the property stays undefined until initialize
   * assigns it. As deleteObjects reads its model, initialize must have finished before sequences
   * are deleted.
   */
  declare listingsEditor: RichTextEditor;
  @tracked private people: ListingPeople = { inventor: null, applicant: null };

  constructor(tagging: SequencesService['tagging'], onReferenceTextsMerged: OnReferenceTextsMerged) {
    // An arrow function may mention `this` ahead of super() as long as it is not called before
    // super() returns. It reads people at the time of the call, so the index gets the current
    // inventor and applicant beside the file paths.
    const generateJson = (sequences: readonly Sequence[]): StoredSequencesIndex => ({
      sequences: sequences.map(({ contentFilePath }) => contentFilePath),
      ...this.people,
    });
    super(tagging, onReferenceTextsMerged, {
      directoryPath: entryFolders.sequences,
      indexFile: { path: entryPaths.sequences, generateJson },
      referencesEditorConfig: 'sequenceNickname',
      allowedTagTypes: [],
      markTagsDeleted: true,
    });
  }

  override async initialize(editorsManager: OffscreenEditors): Promise<void> {
    await super.initialize(editorsManager);
    this.listingsEditor = await this.shareEditor(editorsManager, 'sequenceListing');
  }

  get sequences(): readonly Sequence[] {
    return this.references;
  }
  get nicknamesEditor(): RichTextEditor {
    return this.referencesEditor;
  }

  /** The inventor whom the sequence listing names. */
  get inventor(): ListingPerson | null {
    return this.people.inventor;
  }
  /**
   * Marks the service dirty itself, unlike reloadFromFilesystem, which assigns people directly
   * because its values come from storage.
   */
  set inventor(inventor: ListingPerson | null) {
    this.people = { ...this.people, inventor };
    this.setDirty();
  }
  get applicant(): ListingPerson | null {
    return this.people.applicant;
  }
  set applicant(applicant: ListingPerson | null) {
    this.people = { ...this.people, applicant };
    this.setDirty();
  }

  addSequence(options: NewSequence = {}): Sequence {
    // One entry in gives one sequence out, so the first element exists even for empty options.
    return this.addSequences([options])[0]!;
  }
  addSequences(list: readonly NewSequence[]): readonly Sequence[] {
    // All sequences are constructed inside one changeTogether call and appended afterwards in a
    // single call, in the order of the list.
    const added = this.changeTogether(() => list.map((options) => new Sequence(this, options)));
    this.append(...added);
    return added;
  }
  addSequencesInSteps(list: readonly NewSequence[]): Promise<readonly Sequence[]> {
    return this.appendInSteps(list, (options) => new Sequence(this, options));
  }
  /** Without a sequence to follow, it becomes the first. */
  reorderSequences(sequence: Sequence, after?: Sequence | null): void {
    this.reorder(sequence, after);
  }

  /** A sequence of unknown type is added too: it has its number in the listing. */
  importFromST25(text: string): readonly Sequence[] {
    // Amino acid codes need a space between them, nucleotides none: "Met", "Ala" becomes "Met
    // Ala", while "a", "c" becomes "ac". A type other than PRT, DNA or RNA comes with no residues,
    // so its listing is an empty paragraph. For a type that isMoleculeType rejects, the spread
    // adds nothing and moleculeType stays unset.
    return this.addSequences(
      SequenceListingST25.fromString(text).sequences.map(({ type, sequenceParts }) => ({
        listing: `<p>${escapeMarkup(sequenceParts.join(type === 'PRT' ? ' ' : ''))}</p>`,
        ...(isMoleculeType(type) && { moleculeType: type }),
      })),
    );
  }

  /** What other listings have copied from the deleted ones becomes text of their own. */
  override deleteObjects(sequences: readonly Sequence[]): void {
    const ids = new Set(sequences.map(({ id }) => id));
    const { model } = this.listingsEditor;
    // A marker counts when it copies the listing of a sequence being deleted; markers for other
    // content or other sequences stay. They are collected before super.deleteObjects runs, and
    // removed in a change that is no undo step.
    const copies = outermostAutoSyncMarkers(model, ({ name }) => {
      const { contentType, targetId, extra } = parseAutoSyncMarkerName(name);
      return contentType === 'sequence' && extra === 'listing' && ids.has(targetId);
    });
    if (copies.length)
      model.enqueueChange({ isUndoable: false }, (writer) => {
        for (const marker of copies) writer.removeMarker(marker);
      });
    super.deleteObjects(sequences);
  }

  override prepareLoadFromFilesystem(filesystem: Filesystem): Promise<ReadSequences> {
    return readSequences(filesystem);
  }
  override loadFromFilesystem(data: ReadSequences): void {
    this.reloadFromFilesystem(data);
  }
  override reloadFromFilesystem({ sequences, inventor, applicant }: ReadSequences, options?: ReloadOptions): void {
    // The people are replaced together with the sequences, so both come from the same stored
    // state.
    this.people = { inventor, applicant };
    this.takeOver(sequences, options);
  }
  /**
   * Takes over the sequences alone: this document keeps its own inventor and applicant, whatever
   * the merged one says.
   */
  override mergeFromFilesystem({ sequences }: ReadSequences, tagMap: MergeTagMap): readonly RichText[] {
    return this.appendCopies(sequences, tagMap);
  }
  override async countInFilesystem(filesystem: Filesystem): Promise<number> {
    return (await readSequences(filesystem)).sequences.length;
  }

  protected create(data: Partial<SequenceData>): Sequence {
    return new Sequence(this, data);
  }
  protected renew(sequence: Sequence, data: SequenceData): void {
    sequence.reload(data);
  }
}
