/** A chemical compound. Its place in the list is its number. */
import type { RichTextContainer } from '../../editor/fields/rich-text.ts';
import type { ReferenceRecord, ReferenceText } from './reference-text.ts';

/** Setting a property marks it changed. */
export interface Compound extends ReferenceText {
  readonly tagType: 'compound';
  /** 1-based. */
  readonly number: number;
  /** "Compound 3". */
  readonly numberText: string;
  /** HTML; may be empty. */
  name: string;
  readonly nameRichText: string;
  internalReference: string;
  /** Molecular weight as typed. */
  weight: string;
  structure: string;
  readonly structureDomContainer: RichTextContainer;
  getJson(): CompoundRecord;
}

/** Stored as `compounds/<id>.json`. */
export interface CompoundRecord extends ReferenceRecord {
  readonly name: string;
  readonly internalReference: string;
  readonly weight: string;
  readonly structure: string;
}
