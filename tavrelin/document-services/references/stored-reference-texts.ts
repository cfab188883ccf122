/** The files beside the records of terms, R-groups, sequences and compounds, and the records as they are read. */
import type { CompoundRecord } from './compound.ts';
import type { FlagKey } from '../base/flag-set.ts';
import type { RGroupRecord } from './r-group.ts';
import type { ReferenceRecord } from './reference-text.ts';
import type { SequenceRecord } from './sequence.ts';
import type { ListingPerson } from './sequences-service.ts';
import type { TermRecord } from './term.ts';

/** `term/metadata.json`. Without the mark, definitions are still bare and become sentences at load. */
export interface StoredTermMetadata {
  readonly definitionTemplate: true;
}

/** `sequence/index.json`. The order gives the SEQ ID NOs. */
export interface StoredSequencesIndex {
  /** Entry paths. */
  readonly sequences: readonly string[];
  readonly inventor: ListingPerson | null;
  readonly applicant: ListingPerson | null;
}

/** `compounds/index.json`. The order gives the numbers. */
export interface StoredCompoundsIndex {
  /** Word before the numbers; "compound" when missing. */
  readonly prefix: string;
  /** Entry paths. */
  readonly compounds: readonly string[];
}

/** A record as read: with its id, the name of its file, and times that can be computed with. */
export type ReadRecord<Stored extends ReferenceRecord> = Omit<Stored, 'dateCreated'> & {
  readonly id: string;
  /** Now, when the record has no date. */
  readonly dateCreated: Date;
  /** Milliseconds. */
  readonly lastModified: number;
};

export type TermData = ReadRecord<TermRecord>;
export type RGroupData = ReadRecord<RGroupRecord>;
export type SequenceData = ReadRecord<SequenceRecord>;
export type CompoundData = ReadRecord<CompoundRecord>;

export const legacyCriticalFlags: readonly FlagKey[] = ['flag1'];
