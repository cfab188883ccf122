/** A biological sequence. Its place in the list is its SEQ ID NO. */
import type { ModelDocumentFragment } from 'ckeditor5';
import { cached, tracked } from '@glimmer/tracking';
import { captureException } from '../../common/report.ts';
import { RichTextContainer } from '../../editor/fields/rich-text-container.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import { plainTextOf } from '../base/tag-rendering.ts';
import { watchReferenceSource } from '../base/watch-reference-source.ts';
import { NumberedText } from './numbered-text.ts';
import { tokenizeProteinSequence } from './protein-tokens.ts';
import type { NewReferenceText, ReferenceRecord } from './reference-text.ts';
import { isOneLetterAminoAcid, isThreeLetterAminoAcid } from './residue-codes.ts';
import type { SequencesService } from './sequences-service.ts';
import type { SequenceData } from './stored-reference-texts.ts';

/**
 * Shared by DNA and DNA/RNA, so a switch between these two keeps the qualifier. The first entry is
 * the default.
 */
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
/**
 * Derived from the table, so a qualifier added there does not compile until qualifierLabels names
 * it too.
 */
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

/**
 * Location and qualifiers are plain strings that this class stores and returns without checking
 * them.
 */
export interface SequenceFeature {
  readonly featureType: string;
  readonly location: string;
  readonly qualifiers: readonly { readonly name: string; readonly value: string }[];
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

/**
 * The html of the base is left out because the nickname takes its place.
 */
export interface NewSequence extends Omit<NewReferenceText, 'html'> {
  readonly nickname?: string;
  /** HTML or editor content. */
  readonly listing?: string | ModelDocumentFragment;
  readonly moleculeType?: MoleculeType;
  readonly qualifierMoleculeType?: QualifierMoleculeType;
  readonly organism?: string;
  readonly isSkipped?: boolean;
  readonly features?: readonly SequenceFeature[];
}

/**
 * Kept in one object that is replaced as a whole, so that type and qualifier are always checked
 * together and can't be seen half changed.
 */
interface Properties {
  readonly moleculeType: MoleculeType;
  readonly qualifierMoleculeType: QualifierMoleculeType;
  readonly organism: string;
  readonly isSkipped: boolean;
  readonly features: readonly SequenceFeature[];
}

/** Setting a property marks it changed. An unknown molecule type is refused, an unfitting qualifier replaced. */
export class Sequence extends NumberedText {
  readonly tagType = 'sequence';
  /**
   * Only narrows the type. A real field declaration could overwrite what the base constructor has
   * assigned.
   */
  declare readonly service: SequencesService;
  readonly listingDomContainer: RichTextContainer;
  /**
   * These defaults must fit each other, since the constructor lays the given values over them.
   */
  @tracked private properties: Properties = {
    moleculeType: 'PRT',
    qualifierMoleculeType: 'protein',
    organism: '',
    isSkipped: false,
    features: [],
  };

  constructor(service: SequencesService, { nickname = '', listing, ...data }: NewSequence) {
    super(service, { ...data, html: nickname });
    // Assigned directly and not through change(), so making a sequence doesn't mark it dirty by
    // its properties. Whoever adds it to the list does that.
    this.properties = this.validated(data);
    this.listingDomContainer = new RichTextContainer(service.listingsEditor, listing);
    watchReferenceSource(this.listingDomContainer, this, 'listing');
  }

  get reference(): string {
    return this.numberText;
  }
  /** "SEQ ID NO: 3". */
  get numberText(): string {
    // Put together on each read and not part of the stored record, because the number follows from
    // the list.
    return `SEQ ID NO: ${this.number}`;
  }

  /** HTML; may be empty. */
  get nickname(): string {
    return this.html;
  }
  /**
   * Goes through the setter of the base, which cleans the name: tags of kinds that are not
   * allowed, or that lead back to this sequence, are removed.
   */
  set nickname(html: string) {
    this.html = html;
  }
  get nicknameRichText(): string {
    return this.domContainer.richText;
  }

  get listing(): string {
    return this.listingDomContainer.html;
  }
  set listing(html: string) {
    this.listingDomContainer.html = html;
  }
  /**
   * The residues in `codes` are computed from this text, so an edit of the listing renews both
   * caches, and repeated reads cost nothing.
   */
  @cached
  get listingText(): string {
    return plainTextOf(this.listingDomContainer);
  }
  /** Residues: three-letter codes or single letters. */
  @cached
  get codes(): readonly string[] {
    const text = this.listingText.trim();
    // Only proteins need the tokenizer, as their codes may have one or three letters. For the
    // others each character that is not a blank is one residue: "acg tta" gives six. match()
    // returns null for an empty listing, hence the empty array.
    return this.moleculeType === 'PRT' ? tokenizeProteinSequence(text).map((token) => token.text) : (text.match(/\S/g) ?? []);
  }
  @cached
  get hasInvalidCodes(): boolean {
    return this.codes.some((code) => !isOneLetterAminoAcid(code) && !isThreeLetterAminoAcid(code));
  }

  get moleculeType(): MoleculeType {
    return this.properties.moleculeType;
  }
  set moleculeType(moleculeType: MoleculeType) {
    // Checked at run time because the lookup of allowed qualifiers would throw for an unknown
    // type. That case is reported and the old type stays. A known type may bring a new qualifier:
    // RNA with mRNA set to DNA becomes genomicDNA.
    if (isMoleculeType(moleculeType)) this.change({ moleculeType });
    else captureException('Cannot set sequence to unknown molecule type', { moleculeType });
  }
  get qualifierMoleculeType(): QualifierMoleculeType {
    return this.properties.qualifierMoleculeType;
  }
  set qualifierMoleculeType(qualifierMoleculeType: QualifierMoleculeType) {
    const { moleculeType } = this;
    // The report doesn't end the setter. The value still goes to change(), which puts the default
    // of the molecule type in its place, not the previous qualifier: DNA with otherDNA that is
    // given mRNA ends as genomicDNA.
    if (!isAllowed(moleculeType, qualifierMoleculeType))
      captureException('Invalid qualifier molecule type', { moleculeType, qualifierMoleculeType });
    this.change({ qualifierMoleculeType });
  }
  get organism(): string {
    return this.properties.organism;
  }
  set organism(organism: string) {
    this.change({ organism });
  }
  /** Keeps its number; exported with the residues "000". */
  get isSkipped(): boolean {
    return this.properties.isSkipped;
  }
  set isSkipped(isSkipped: boolean) {
    this.change({ isSkipped });
  }
  get features(): readonly SequenceFeature[] {
    return this.properties.features;
  }
  set features(features: readonly SequenceFeature[]) {
    this.change({ features });
  }

  /**
   * All property setters end here. The service is told even when the value is the same as before;
   * it ignores the call while it takes over loaded records.
   */
  private change(changes: Partial<Properties>): void {
    this.properties = this.validated(changes);
    this.service.onObjectDirty(this, {});
  }
  /** A qualifier of another molecule type gives way to the first one allowed. */
  private validated(changes: Partial<Properties>): Properties {
    // Keys absent from `changes` keep their current value, but one that is present as undefined
    // would replace it. The molecule type must be a known one by now.
    const { moleculeType, qualifierMoleculeType, organism, isSkipped, features } = { ...this.properties, ...changes };
    const qualifier = isAllowed(moleculeType, qualifierMoleculeType) ? qualifierMoleculeType : moleculeTypes[moleculeType].qualifiers[0];
    // The five fields are named one by one because the constructor and reload() also pass others,
    // such as id or flagKeys, which must not end up in the properties.
    return { moleculeType, qualifierMoleculeType: qualifier, organism, isSkipped: !!isSkipped, features };
  }

  /**
   * The base class goes through this list to destroy texts, clean tags and suppress dirty marks,
   * so a text left out here would miss all three.
   */
  override get domContainers(): readonly RichText[] {
    return [this.domContainer, this.listingDomContainer];
  }

  /**
   * The id is not in the record, as it is the name of the file. Nickname and listing are written
   * as HTML.
   */
  getJson(): SequenceRecord {
    const { nickname, listing, moleculeType, qualifierMoleculeType, organism, isSkipped, features, flags } = this;
    const dateCreated = this.dateCreated.toJSON();
    return {
      nickname,
      listing,
      moleculeType,
      qualifierMoleculeType,
      dateCreated,
      organism,
      isSkipped,
      features,
      flagKeys: flags.keys,
    };
  }

  /** What another window wrote. An emptied listing stays. */
  reload({ nickname, listing, flagKeys, ...properties }: SequenceData): void {
    // Compared first, so that an unchanged text is not written into its editor again.
    if (nickname !== this.nickname) this.nickname = nickname;
    if (listing && listing !== this.listing) this.listing = listing;
    // Passes the molecule type on without the check of its setter, so the data must hold a known
    // one. An unfitting qualifier is still replaced.
    this.change(properties);
    this.flags.replace(flagKeys);
  }
}

/**
 * Own keys only, so that inherited names such as "toString" don't pass as types.
 */
export const isMoleculeType = (type: string): type is MoleculeType => Object.hasOwn(moleculeTypes, type);

/**
 * The cast widens the list, as includes() on the literal tuples would not accept a qualifier of
 * another type, which is the very case to test: RNA with otherDNA gives false.
 */
const isAllowed = (type: MoleculeType, qualifier: QualifierMoleculeType): boolean =>
  (moleculeTypes[type].qualifiers as readonly QualifierMoleculeType[]).includes(qualifier);
