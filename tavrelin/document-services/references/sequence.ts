/** A biological sequence. Its place in the list is its SEQ ID NO. */
import type { RichTextContainer } from '../../editor/fields/rich-text.ts';
import type { ReferenceRecord, ReferenceText } from './reference-text.ts';

const dnaQualifiers = ['genomicDNA', 'otherDNA', 'unassignedDNA'] as const;

/** Molecule types as stored, their labels, and the qualifiers each allows, the default first. */
export const moleculeTypes = {
  PRT: { label: 'amino acid', qualifiers: ['protein'] },
  DNA: { label: 'DNA', qualifiers: dnaQualifiers },
  RNA: {
    label: 'RNA',
    qualifiers: ['genomicRNA', 'mRNA', 'tRNA', 'rRNA', 'otherRNA', 'transcribedRNA', 'viralRNA', 'unassignedRNA'],
  },
  'DNA/RNA': { label: 'DNA/RNA', qualifiers: dnaQualifiers },
} as const;

export type MoleculeType = keyof typeof moleculeTypes;
export type QualifierMoleculeType = (typeof moleculeTypes)[MoleculeType]['qualifiers'][number];

export const qualifierLabels: Readonly<Record<QualifierMoleculeType, string>> = {
  protein: 'protein',
  genomicDNA: 'genomic DNA',
  otherDNA: 'other DNA',
  unassignedDNA: 'unassigned DNA',
  genomicRNA: 'genomic RNA',
  mRNA: 'mRNA',
  tRNA: 'tRNA',
  rRNA: 'rRNA',
  otherRNA: 'other RNA',
  transcribedRNA: 'transcribed RNA',
  viralRNA: 'viral cRNA',
  unassignedRNA: 'unassigned RNA',
};

export interface SequenceFeature {
  readonly featureType: string;
  readonly location: string;
  readonly qualifiers: readonly { readonly name: string; readonly value: string }[];
}

/** Setting a property marks it changed. An unknown molecule type is refused, an unfitting qualifier replaced. */
export interface Sequence extends ReferenceText {
  readonly tagType: 'sequence';
  /** 1-based. */
  readonly number: number;
  /** "SEQ ID NO: 3". */
  readonly numberText: string;
  /** HTML; may be empty. */
  nickname: string;
  readonly nicknameRichText: string;
  listing: string;
  readonly listingText: string;
  readonly listingDomContainer: RichTextContainer;
  moleculeType: MoleculeType;
  qualifierMoleculeType: QualifierMoleculeType;
  organism: string;
  /** Keeps its number; exported with the residues "000". */
  isSkipped: boolean;
  features: readonly SequenceFeature[];
  /** Residues: three-letter codes or single letters. */
  readonly codes: readonly string[];
  readonly hasInvalidCodes: boolean;
  getJson(): SequenceRecord;
}

/** Stored as `sequence/<id>.json`. */
export interface SequenceRecord extends ReferenceRecord {
  readonly nickname: string;
  readonly listing: string;
  readonly moleculeType: MoleculeType;
  readonly qualifierMoleculeType: QualifierMoleculeType;
  readonly organism: string;
  readonly isSkipped: boolean;
  readonly features: readonly SequenceFeature[];
}
