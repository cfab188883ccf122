/** Which value of a header field is right: what was read off the office action, or what the patent office says of the application. */
import { distance } from 'fastest-levenshtein';
import type { PackageData } from './package-data.ts';

type Value = string | number;

export interface ChosenValue {
  readonly value: Value;
  /** Where the patent office's value won: what was read, should nothing be known of the other. */
  readonly backupValues?: readonly Value[];
}

const hasBackups = ['examiner', 'artUnit', 'classification'];

/** A scan may have misread some letters; it knows how many. */
export function chooseMetadatum({ biblioData, suspiciousChars, pairBulkData }: PackageData['sourceData'], key: string): ChosenValue {
  const valueIn = (record: object) => (record as Readonly<Record<string, Value | undefined>>)[key];
  const [read, known] = [valueIn(biblioData), valueIn(pairBulkData)];
  if (!read) return { value: known || '' };
  if (!known) return { value: read };
  const doubtful = valueIn(suspiciousChars);
  const difference = distance(normalise(read), normalise(known));
  if (Number.isFinite(doubtful) && difference > Number(doubtful)) return { value: read };
  return { value: known, ...(hasBackups.includes(key) && known !== read && { backupValues: [read] }) };
}

const normalise = (value: Value): string => String(value).trim().toLowerCase().replace(/\W+/g, '');
