/** R-groups, sequences and compounds as a document holds them, with what is missing filled in. */
import { isEmptyHtml } from '../../common/text/html-text.ts';
import { entryFolders, entryPaths } from '../storage/entry-paths.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import { isRecord, readRecord, storedHtml, storedRecords, storedText, type StoredRecord } from '../storage/stored-record.ts';
import { readFolderObjects, readListedObjects, readNewerFlagKeys, readOlderFlagKeys } from './read-objects.ts';
import { moleculeTypes, type MoleculeType, type QualifierMoleculeType, type SequenceFeature } from './sequence.ts';
import type { ListingPerson } from './sequences-service.ts';
import type { CompoundData, RGroupData, SequenceData } from './stored-reference-texts.ts';

export interface ReadCompounds {
  readonly prefix: string;
  readonly compounds: readonly CompoundData[];
}

/**
 * The index gives the order. The spread object comes last and adds id, dateCreated and
 * lastModified, while the raw record is taken out and goes no further.
 */
export async function readCompounds(filesystem: Filesystem): Promise<ReadCompounds> {
  const index = await readRecord(filesystem, entryPaths.compounds);
  const objects = await readListedObjects(filesystem, index.compounds, entryPaths.compounds);
  const compounds = objects.map(({ record, ...object }) => ({
    name: storedHtml(record.name),
    internalReference: storedText(record.internalReference),
    weight: storedText(record.weight),
    structure: storedHtml(record.structure),
    flagKeys: readOlderFlagKeys(record),
    ...object,
  }));
  // Asks whether a prefix is stored, not whether it has text: a prefix left empty on purpose stays
  // empty, and only an index without one gets "compound".
  return { prefix: 'prefix' in index ? storedText(index.prefix) : 'compound', compounds };
}

/**
 * R-groups have no index, so they come in the order of the storage, and the service sorts them
 * into their known places on reload.
 */
export async function readRGroups(filesystem: Filesystem): Promise<readonly RGroupData[]> {
  const objects = await readFolderObjects(filesystem, entryFolders.rGroups);
  const groups = objects.map(({ record, ...object }) => ({
    html: storedHtml(record.html),
    descriptions: storedRecords(record.descriptions).map((description) => ({
      id: storedText(description.id),
      html: storedHtml(description.html),
      flagKeys: readNewerFlagKeys(description),
    })),
    flagKeys: readNewerFlagKeys(record),
    ...object,
  }));
  // RGroup refuses an empty name, so one such record would otherwise stop the loading of the
  // others.
  return groups.filter(({ html }) => !isEmptyHtml(html));
}

/**
 * Each person is null when the index holds no record for them.
 */
export interface ReadSequences {
  readonly sequences: readonly SequenceData[];
  readonly inventor: ListingPerson | null;
  readonly applicant: ListingPerson | null;
}

/**
 * Works like readCompounds, with the two persons taken from the index itself and not from the
 * files it lists.
 */
export async function readSequences(filesystem: Filesystem): Promise<ReadSequences> {
  const index = await readRecord(filesystem, entryPaths.sequences);
  const objects = await readListedObjects(filesystem, index.sequences, entryPaths.sequences);
  const sequences = objects.map(({ record, ...object }) => ({
    nickname: storedHtml(record.nickname),
    listing: storedHtml(record.listing),
    ...readMoleculeType(record),
    organism: storedText(record.organism),
    isSkipped: !!record.isSkipped,
    features: storedRecords(record.features).map(readFeature),
    flagKeys: readOlderFlagKeys(record),
    ...object,
  }));
  return { sequences, inventor: readPerson(index.inventor), applicant: readPerson(index.applicant) };
}

/** Older sequences have their type under "type", and no qualifier. What is unknown or does not fit becomes the default. */
function readMoleculeType(record: StoredRecord): Pick<SequenceData, 'moleculeType' | 'qualifierMoleculeType'> {
  // The mere presence of "type" marks an older record, and moleculeType is then not looked at.
  const stored = storedText('type' in record ? record.type : record.moleculeType);
  // Object.hasOwn keeps out inherited names such as "toString", which "in" would accept. After
  // this check the cast holds.
  const moleculeType = Object.hasOwn(moleculeTypes, stored) ? (stored as MoleculeType) : 'PRT';
  const qualifiers: readonly QualifierMoleculeType[] = moleculeTypes[moleculeType].qualifiers;
  // A qualifier counts only if it belongs to the chosen molecule type. RNA with mRNA is kept,
  // while a qualifier of another type is not found and gives way to the default.
  const qualifier = 'type' in record ? undefined : qualifiers.find((name) => name === record.qualifierMoleculeType);
  // The first qualifier is the default, so their order in moleculeTypes matters, and each type
  // there needs at least one.
  return { moleculeType, qualifierMoleculeType: qualifier ?? qualifiers[0]! };
}

/**
 * Values stay plain text, so a note of "<x>" is read as these three characters.
 */
const readFeature = (feature: StoredRecord): SequenceFeature => ({
  featureType: storedText(feature.featureType),
  location: storedText(feature.location),
  qualifiers: storedRecords(feature.qualifiers).map(({ name, value }) => ({ name: storedText(name), value: storedText(value) })),
});

/**
 * Picks the four known fields by name, so anything else stored with a person is not carried along.
 */
function readPerson(value: unknown): ListingPerson | null {
  if (!isRecord(value)) return null;
  const { guid, name, languageCode, nameLatin } = value;
  return {
    guid: storedText(guid),
    name: storedText(name),
    languageCode: storedText(languageCode),
    nameLatin: storedText(nameLatin),
  };
}
