/** The document's biological sequences; their order gives the numbers. Tags of deleted sequences stay in the text. */
import type { ModelDocumentFragment } from 'ckeditor5';
import type { RichTextEditor } from '../../editor/create-editor.ts';
import type { FlagKey } from '../base/flag-set.ts';
import type { ReferenceTextService } from './reference-text-service.ts';
import type { MoleculeType, QualifierMoleculeType, Sequence, SequenceFeature } from './sequence.ts';

export interface SequencesService extends ReferenceTextService<Sequence> {
  readonly sequences: readonly Sequence[];
  /** Of the sequence listing. */
  inventor: ListingPerson | null;
  applicant: ListingPerson | null;
  readonly nicknamesEditor: RichTextEditor;
  readonly listingsEditor: RichTextEditor;

  addSequence(options?: NewSequenceOptions): Sequence;
  addSequences(list: readonly (NewSequenceOptions & { readonly features?: readonly SequenceFeature[] })[]): Sequence[];
  /** Without a sequence to follow, it becomes the first. */
  reorderSequences(sequence: Sequence, after?: Sequence | null): void;
  importFromST25(text: string): Sequence[];
}

export interface NewSequenceOptions {
  readonly nickname?: string;
  /** HTML or editor content. */
  readonly listing?: string | ModelDocumentFragment;
  readonly organism?: string;
  readonly moleculeType?: MoleculeType;
  readonly qualifierMoleculeType?: QualifierMoleculeType;
  readonly isSkipped?: boolean;
  readonly flagKeys?: readonly FlagKey[];
}

export interface ListingPerson {
  readonly guid: string;
  readonly name: string;
  readonly languageCode: string;
  readonly nameLatin: string;
}
