/** Sequence listings by WIPO Standard ST.26, in XML. */
import { inSteps } from '../../common/in-steps.ts';
import { replaceInvalidXmlCharacters } from '../../common/text/invalid-xml-characters.ts';
import { xmlFault } from '../../common/text/xml-fault.ts';
import { toNucleotideCodes, toOneLetterAminoAcid } from './residue-codes.ts';
import { fromStandardName, toStandardName } from './sequence-features.ts';
import { qualifierLabels, type MoleculeType, type QualifierMoleculeType, type Sequence, type SequenceFeature } from './sequence.ts';
import type { ListingPerson } from './sequences-service.ts';

/**
 * DNA stands before DNA/RNA on purpose of the lookup: keyOf returns the first key with a matching
 * value, so "DNA" reads as DNA, and readSequence decides afterwards whether it is the combined
 * type.
 */
const xmlMoleculeTypes: Readonly<Record<MoleculeType, string>> = { PRT: 'AA', DNA: 'DNA', RNA: 'RNA', 'DNA/RNA': 'DNA' };
/**
 * Stands in place of the residues of a skipped sequence, on writing and on reading.
 */
const SKIPPED = '000';
/** Older listings write it, and its qualifiers, in capitals for amino acids. */
const SOURCE = 'source';
const isSource = ({ featureType }: SequenceFeature) => featureType.toLowerCase() === SOURCE;

/** What a listing is written from. */
export interface ListedDocument {
  readonly caseData: { readonly docketNumber: string; readonly titleText: string };
  readonly sequences: {
    readonly applicant: ListingPerson | null;
    readonly inventor: ListingPerson | null;
    readonly sequences: readonly ListedSequence[];
  };
}

export type ListedSequence = Pick<
  Sequence,
  'number' | 'isSkipped' | 'codes' | 'moleculeType' | 'qualifierMoleculeType' | 'organism' | 'features'
>;

/**
 * Kept apart so that sequences can be written and read piece by piece: writeHead cuts it off, both
 * writers append it after the last sequence, and readST26InSteps closes each piece with it.
 */
const END = '</ST26SequenceListing>';

export const writeST26SequenceListing = (listed: ListedDocument): string =>
  writeHead(listed) + listed.sequences.sequences.map(writeSequence).join('') + END;

/** The same for a screen, which goes on answering. */
export async function writeST26InSteps(listed: ListedDocument): Promise<string> {
  const parts = [writeHead(listed)];
  // The head, with the number of sequences, is already written here, so the list must not grow or
  // shrink until the steps are done.
  await inSteps(listed.sequences.sequences, (sequence) => void parts.push(writeSequence(sequence)));
  return parts.join('') + END;
}

function writeHead({ caseData, sequences: { applicant, inventor, sequences } }: ListedDocument): string {
  const { implementation } = document;
  const type = implementation.createDocumentType(
    'ST26SequenceListing',
    '-//WIPO//DTD Sequence Listing 1.3//EN',
    'ST26SequenceListing_V1_3.dtd',
  );
  // Without a namespace for the root and its children, the serializer writes no xmlns attributes.
  const page = implementation.createDocument(null, 'ST26SequenceListing', type);
  const root = page.documentElement;
  root.setAttribute('dtdVersion', 'V1_3');
  root.setAttribute('softwareName', 'Kelvo Variraz');

  // An empty language code falls back to "en" as well as a missing person does, hence || for the
  // code.
  const languageOf = (person: ListingPerson | null) => ({ languageCode: person?.languageCode || 'en' });
  add(root, 'ApplicantFileReference', caseData.docketNumber);
  add(root, 'ApplicantName', applicant?.name, languageOf(applicant));
  add(root, 'ApplicantNameLatin', applicant?.nameLatin);
  add(root, 'InventorName', inventor?.name, languageOf(inventor));
  add(root, 'InventorNameLatin', inventor?.nameLatin);
  add(root, 'InventionTitle', caseData.titleText, { languageCode: 'en' });
  // Skipped sequences count too.
  add(root, 'SequenceTotalQuantity', `${sequences.length}`);
  // The serializer adds no XML declaration, so it is put in front by hand. The root has children
  // and therefore ends with a full closing tag, whose length is cut off to leave it open for the
  // sequences.
  return `<?xml version="1.0" encoding="UTF-8"?>${new XMLSerializer().serializeToString(page).slice(0, -END.length)}`;
}

function writeSequence(sequence: ListedSequence): string {
  // Each sequence is serialized from a small document of its own, so its text can be joined to the
  // others without a tree of the whole listing.
  const page = document.implementation.createDocument(null, 'SequenceData');
  page.documentElement.setAttribute('sequenceIDNumber', `${sequence.number}`);
  addSequence(add(page.documentElement, 'INSDSeq'), sequence);
  return new XMLSerializer().serializeToString(page);
}

function addSequence(parent: Element, sequence: ListedSequence): void {
  const { isSkipped, moleculeType, qualifierMoleculeType, organism, features } = sequence;
  // The elements are appended in the order in which they must appear in the XML, so the calls
  // below cannot be swapped freely. Length and source location both come from these converted
  // residues, not from the codes.
  const residues = isSkipped ? SKIPPED : residuesOf(sequence);
  add(parent, 'INSDSeq_length', isSkipped ? '' : `${residues.length}`);
  add(parent, 'INSDSeq_moltype', isSkipped ? '' : xmlMoleculeTypes[moleculeType]);
  add(parent, 'INSDSeq_division', isSkipped ? '' : 'PAT');
  if (!isSkipped) {
    const table = add(parent, 'INSDSeq_feature-table');
    const qualifiers = [
      { name: 'mol_type', value: qualifierLabels[qualifierMoleculeType] },
      { name: 'organism', value: organism },
    ];
    // The source feature comes first and spans the whole sequence: four residues give "1..4". It
    // carries molecule type and organism, which readSequence looks for there.
    for (const feature of [{ featureType: SOURCE, location: `1..${residues.length}`, qualifiers }, ...features]) addFeature(table, feature);
  }
  add(parent, 'INSDSeq_sequence', residues);
}

function residuesOf({ moleculeType, codes }: ListedSequence): string {
  if (moleculeType !== 'PRT') return toNucleotideCodes(codes.join(''));
  // A code without a one-letter form is kept as it is, so "Met", "ala", "?" becomes "MA?". A
  // longer unknown code would count with all its letters in the length.
  return codes.map((code) => toOneLetterAminoAcid(code) ?? code).join('').toUpperCase(); // prettier-ignore
}

function addFeature(table: Element, { featureType, location, qualifiers }: SequenceFeature): void {
  const feature = add(table, 'INSDFeature');
  // Feature keys and qualifier values are translated to the names of the standard, and readFeature
  // translates them back; qualifier names are written unchanged.
  add(feature, 'INSDFeature_key', toStandardName('featureKey', featureType));
  add(feature, 'INSDFeature_location', location);
  if (!qualifiers.length) return; // an empty list is invalid
  const list = add(feature, 'INSDFeature_quals');
  for (const { name, value } of qualifiers) {
    const qualifier = add(list, 'INSDQualifier');
    add(qualifier, 'INSDQualifier_name', name);
    add(qualifier, 'INSDQualifier_value', toStandardName('value', value));
  }
}

/**
 * The default text also serves callers that pass undefined for a missing person. Empty text adds
 * no text node, so the element is written as an empty one but is still there. Returns the new
 * element, so that children can be added to it.
 */
function add(parent: Element, name: string, text = '', attributes: Readonly<Record<string, string>> = {}): Element {
  const element = parent.ownerDocument.createElement(name);
  for (const [attribute, value] of Object.entries(attributes)) element.setAttribute(attribute, value);
  if (text) element.textContent = replaceInvalidXmlCharacters(text, '');
  parent.append(element);
  return element;
}

/** What a listing says of a sequence. What it says in words that nobody knows is null. */
export interface ReadSequence {
  /** One letter a residue; empty for a skipped sequence. */
  readonly listing: string;
  /**
   * Null when the listing's molecule type matches none in xmlMoleculeTypes, as with the empty one
   * of a skipped sequence.
   */
  readonly moleculeType: MoleculeType | null;
  readonly qualifierMoleculeType: QualifierMoleculeType | null;
  readonly organism: string;
  readonly isSkipped: boolean;
  readonly features: readonly SequenceFeature[];
}

/** A text that is no XML gives an empty listing, not the part before the fault. */
export class ST26SequenceListingReader {
  readonly inventor: ListingPerson;
  readonly applicant: ListingPerson;
  readonly listings: readonly ReadSequence[];
  /** Why nothing was read: "Line 12: ...". */
  readonly fault: string | undefined;

  constructor(text: string) {
    const entity = /<!ENTITY[^>]*/i.exec(text);
    const page = new DOMParser().parseFromString(entity ? '<none/>' : text, 'application/xml');
    // the page leaves out what foreign entities stand for: residues would be missing
    this.fault = entity ? `Line ${lineAt(text, entity.index)}: the listing defines entities of its own.` : xmlFault(page);
    this.inventor = readPerson(page, 'Inventor');
    this.applicant = readPerson(page, 'Applicant');
    // Sequences for which readSequence gives null drop out, so a position in listings need not
    // match the number in the XML.
    this.listings = this.fault ? [] : Array.from(page.querySelectorAll('INSDSeq')).flatMap((sequence) => readSequence(sequence) ?? []);
  }
}

/** Parsed at once, a long listing would hold up the page. */
const PIECE = 200_000;

export async function readST26InSteps(text: string): Promise<ST26SequenceListingReader> {
  // The closing tag is taken off and the text cut in front of each SequenceData, which stays with
  // its own piece. The head keeps the declaration, the opening root tag and the people.
  const [head = '', ...sequences] = text.replace(/<\/ST26SequenceListing>\s*$/, '').split(/(?=<SequenceData\b)/);
  const pieces = [head];
  for (const sequence of sequences) {
    // The length is tested before a sequence is added, so a piece may exceed the limit by its last
    // one. With a head of 1,000 characters and sequences of 150,000, the first piece takes two and
    // reaches 301,000; the third opens a new piece, which needs a root tag of its own.
    if (pieces.at(-1)!.length > PIECE) pieces.push('<ST26SequenceListing>');
    pieces.push(pieces.pop()! + sequence);
  }
  const read: ST26SequenceListingReader[] = [];
  // With END added, each piece is parsed as a document of its own.
  await inSteps(pieces, (piece) => void read.push(new ST26SequenceListingReader(piece + END)));
  // The people come from the first piece, the one with the head. It exists even for an empty text,
  // because pieces starts with the head.
  const { inventor, applicant } = read[0]!;
  // only the whole text tells in which line a fault is
  if (read.some(({ fault }) => fault)) return new ST26SequenceListingReader(text);
  // A plain object with the reader's fields, not an instance of the class, so instanceof would not
  // recognise it. The listings keep the order of the pieces.
  return { inventor, applicant, fault: undefined, listings: read.flatMap(({ listings }) => listings) };
}

const lineAt = (text: string, offset: number): number => text.slice(0, offset).split('\n').length;
const textOf = (parent: ParentNode, name: string): string => parent.querySelector(name)?.textContent ?? '';
/**
 * Matches the whole text, including its case, and gives the first key when several share a value.
 */
const keyOf = <Key extends string>(table: Readonly<Record<Key, string>>, text: string): Key | null =>
  (Object.keys(table) as Key[]).find((key) => table[key] === text) ?? null;

const readPerson = (page: Document, role: 'Applicant' | 'Inventor'): ListingPerson => ({
  guid: crypto.randomUUID(),
  name: textOf(page, `${role}Name`),
  languageCode: page.querySelector(`${role}Name`)?.getAttribute('languageCode') ?? '',
  nameLatin: textOf(page, `${role}NameLatin`),
});

/** Null without the feature that tells type and organism, unless the sequence is skipped. */
function readSequence(element: Element): ReadSequence | null {
  const residues = textOf(element, 'INSDSeq_sequence').trim();
  const isSkipped = residues === SKIPPED;
  // The features are already translated by readFeature here, so names are compared in the form the
  // program uses.
  const all = Array.from(element.querySelectorAll('INSDFeature'), readFeature);
  const source = all.find(isSource);
  if (!source && !isSkipped) return null;
  // Pass the name in small letters, since just the name in the listing is lowered. A missing
  // source or qualifier gives an empty string, which is how a skipped sequence gets its empty
  // organism.
  const valueOf = (name: string) => source?.qualifiers.find((qualifier) => qualifier.name.toLowerCase() === name)?.value.trim() ?? '';
  const organism = valueOf('organism');
  const qualifierMoleculeType = keyOf(qualifierLabels, valueOf('mol_type'));
  const moleculeType = keyOf(xmlMoleculeTypes, textOf(element, 'INSDSeq_moltype').trim());
  // Undoes the mapping of DNA/RNA to "DNA". All three must hold: DNA with another organism or
  // another qualifier type stays DNA.
  const isCombined = moleculeType === 'DNA' && qualifierMoleculeType === 'otherDNA' && organism === 'synthetic construct';
  return {
    listing: isSkipped ? '' : residues,
    moleculeType: isCombined ? 'DNA/RNA' : moleculeType,
    qualifierMoleculeType,
    organism,
    isSkipped,
    features: all.filter((feature) => feature.featureType && !isSource(feature)),
  };
}

/** Older listings write the qualifiers of amino acids in capitals. */
const presentName = (name: string): string => (name === 'NOTE' ? 'note' : name);

/**
 * Missing elements give empty strings instead of a failure; readSequence then drops a feature
 * whose type is empty. Key and qualifier name are trimmed, location and value are kept as they
 * stand.
 */
const readFeature = (feature: Element): SequenceFeature => ({
  featureType: fromStandardName('featureKey', textOf(feature, 'INSDFeature_key').trim()),
  location: textOf(feature, 'INSDFeature_location'),
  qualifiers: Array.from(feature.querySelectorAll('INSDQualifier'), (qualifier) => ({
    name: presentName(textOf(qualifier, 'INSDQualifier_name').trim()),
    value: fromStandardName('value', textOf(qualifier, 'INSDQualifier_value')),
  })),
});
