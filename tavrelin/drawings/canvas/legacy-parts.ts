/** The parts of older documents. They lie in the drawings index, in files beside it, or only in the cells of the sheets. */
import { detectTermPlural } from '../../claim-language/plural-html.ts';
import { captureException } from '../../common/report.ts';
import type { Filesystem, FilesystemFile } from '../../document-services/storage/filesystem.ts';
import {
  isRecord,
  readFileRecord,
  storedHtml,
  storedRecords,
  storedText,
  type StoredRecord,
} from '../../document-services/storage/stored-record.ts';
import type { StoredPart } from '../figures/stored-parts.ts';

export interface LegacyPart extends Pick<StoredPart, 'name' | 'pluralName' | 'isCustomPlural'> {
  readonly id: string;
  /** Undefined comes last. */
  readonly order: number | undefined;
  /** Parts that share it are numbered together, by their `subNumberOrder`. */
  readonly subNumberId: string;
  /**
   * Zero when the stored value is missing or isn't a number.
   */
  readonly subNumberOrder: number;
}

/**
 * Each call makes a new id, since numberParts keeps parts in a map by id and two empty ones would
 * otherwise overwrite each other.
 */
export const emptyPart = (): LegacyPart => ({
  id: crypto.randomUUID(),
  name: '',
  pluralName: '',
  isCustomPlural: false,
  order: 0,
  subNumberId: '',
  subNumberOrder: 0,
});

export async function readLegacyParts(
  filesystem: Filesystem,
  index: StoredRecord,
  sheetFiles: readonly FilesystemFile[],
): Promise<readonly LegacyPart[]> {
  // The keys of the index tell where the parts lie: without `parts` they are gathered from the
  // cells, and without `migrations` the entries themselves are complete. Otherwise each entry is
  // joined with its own file.
  if (!('parts' in index)) return readPartsOfCells(sheetFiles);
  const entries = storedRecords(index['parts']);
  if (!('migrations' in index)) return entries.map(readPart);
  const complete = entries.map(async (entry) => {
    const file = filesystem.getFile(`drawings/parts/${storedText(entry['id'])}.json`);
    const record = file && (await readFileRecord(file));
    // Fields of the file win over those of the index. An entry without a readable file is reported
    // and left out.
    if (record) return [readPart({ ...entry, ...record })];
    captureException('No part file for part', { id: entry['id'] });
    return [];
  });
  return (await Promise.all(complete)).flat();
}

/** The first cell of a part tells its name. */
async function readPartsOfCells(sheetFiles: readonly FilesystemFile[]): Promise<LegacyPart[]> {
  const sheets = await Promise.all(sheetFiles.map(readFileRecord));
  const cells = sheets.flatMap((sheet) => (isRecord(sheet?.['drawingData']) ? storedRecords(sheet['drawingData']['cells']) : []));
  const parts = new Map<string, LegacyPart>();
  for (const { isNumbered, objectID, hasName, name, label, pluralName, order } of cells) {
    const id = storedText(objectID);
    // Later cells with the same objectID are ignored, even when their name differs. A cell without
    // `hasName` gives its label as the name.
    if (isNumbered && id && !parts.has(id)) parts.set(id, readPart({ id, name: hasName ? name : label, pluralName, order }));
  }
  // Orders 2, undefined and 1 come out as 1, 2, undefined. Equal orders are tested first because
  // Infinity - Infinity is NaN, which is no use for sorting.
  return [...parts.values()].sort(({ order: a = Infinity }, { order: b = Infinity }) => (a === b ? 0 : a - b));
}

function readPart({ id, order, subNumberId, subNumberOrder, ...record }: StoredRecord): LegacyPart {
  const name = storedHtml(record['name']);
  const stored = storedHtml(record['pluralName']);
  const { isCustomPlural } = record;
  // A stored boolean settles the question and the stored plural is kept as it is; otherwise both
  // are worked out from the name and the stored plural.
  const { plural, isCustom } =
    typeof isCustomPlural === 'boolean' ? { plural: stored, isCustom: isCustomPlural } : detectTermPlural(name, stored);
  // An order that isn't a number, even a string of digits, becomes undefined and so sorts last,
  // while a subNumberOrder of '2' is converted to 2.
  return {
    id: storedText(id),
    name,
    pluralName: plural,
    isCustomPlural: isCustom,
    order: typeof order === 'number' ? order : undefined,
    subNumberId: storedText(subNumberId),
    subNumberOrder: Number(subNumberOrder) || 0,
  };
}
