/** A sequence as it was read from a file: a row of the preview. All texts are plain, but for `formattedListing`. */
import { escapeMarkup } from '../../../../common/text/element-text.ts';
import {
  moleculeTypes,
  type MoleculeType,
  type NewSequence,
  type QualifierMoleculeType,
  type SequenceFeature,
} from '../../../../document-services/references/sequence.ts';
import type { ListingPerson } from '../../../../document-services/references/sequences-service.ts';
import { toNucleotideCodes } from '../../../../document-services/references/residue-codes.ts';

export interface SequenceImportRow {
  readonly nickname: string;
  readonly listing: string;
  /** Without words that begin with a digit: workbooks often hold the positions of residues too. */
  readonly noNumbersListing: string;
  /** HTML: those words struck through. */
  readonly formattedListing: string;
  readonly moleculeType: MoleculeType;
  readonly qualifierMoleculeType: QualifierMoleculeType;
  readonly organism: string;
  readonly isSkipped: boolean;
  readonly features: readonly SequenceFeature[];
}

export interface ReadSequences {
  readonly rows: readonly SequenceImportRow[];
  readonly inventor?: ListingPerson;
  readonly applicant?: ListingPerson;
}

/** What is wrong with a file and where, in words for the user. Nothing of the file is taken. */
export class ImportFault extends Error {}

type Fields = Partial<SequenceImportRow> & Pick<SequenceImportRow, 'listing' | 'moleculeType'>;

export function importRow({ listing, moleculeType, ...fields }: Fields): SequenceImportRow {
  const residues = asCodes(moleculeType, listing);
  return {
    nickname: '',
    listing: residues,
    moleculeType,
    qualifierMoleculeType: moleculeTypes[moleculeType].qualifiers[0],
    organism: '',
    isSkipped: false,
    features: [],
    formattedListing: escapeMarkup(residues),
    ...fields,
    noNumbersListing: asCodes(moleculeType, fields.noNumbersListing ?? listing),
  };
}

/** Files often have nucleotides in capitals, which are no codes of a listing. */
const asCodes = (type: MoleculeType, text: string): string => (type === 'PRT' ? text : toNucleotideCodes(text));

export function newSequenceOf(row: SequenceImportRow, excludeNumbers: boolean): NewSequence {
  const { moleculeType, qualifierMoleculeType, organism, isSkipped, features } = row;
  const listing = `<p>${escapeMarkup(excludeNumbers ? row.noNumbersListing : row.listing)}</p>`;
  return { moleculeType, qualifierMoleculeType, organism, isSkipped, features, listing, nickname: escapeMarkup(row.nickname) };
}
