/** Which files the library shows, and in which order. A file that is still being read counts as one without title and docket number. */
import { tracked } from '@glimmer/tracking';
import { htmlToPlainText } from '../../common/text/html-text.ts';
import { onceForEach } from '../../common/once-for-each.ts';
import shellBridge from '../../common/shell-bridge.ts';
import type { DocumentFile } from '../library/stored-contents.ts';

export const fileNameOf = onceForEach(({ path }: Pick<DocumentFile, 'path'>): string => shellBridge.system.path.basename(path));
const titleOf = ({ contents }: DocumentFile): string => (contents ? htmlToPlainText(contents.caseData.title).trim() : '');

type Keeps = (file: DocumentFile, value: string) => boolean;

const includes = (text: string, value: string): boolean => text.toLowerCase().includes(value.toLowerCase());
/** Days are those of the user. */
const isChanged = (file: DocumentFile, day: string, isInTime: (changed: Date, day: Date) => boolean): boolean => {
  const date = new Date(`${day}T00:00`);
  return Number.isNaN(date.getTime()) || (!!file.contents && isInTime(file.contents.mtime, date));
};
const nextDay = (day: Date): Date => new Date(day.getFullYear(), day.getMonth(), day.getDate() + 1);

export class FileFilter {
  readonly label: string;
  readonly type: 'text' | 'date';
  private readonly keeps: Keeps;
  /** Empty: off. */
  @tracked value = '';

  constructor(label: string, keeps: Keeps, type: FileFilter['type'] = 'text') {
    this.label = label;
    this.keeps = keeps;
    this.type = type;
  }

  filterFiles(files: readonly DocumentFile[]): readonly DocumentFile[] {
    return this.value ? files.filter((file) => this.keeps(file, this.value)) : files;
  }
}

export const createFilters = (): readonly FileFilter[] => [
  new FileFilter('Docket number', ({ contents }, value) => !!contents && includes(contents.caseData.docketNumber, value)),
  new FileFilter('File name', (file, value) => includes(fileNameOf(file), value)),
  new FileFilter('Title', (file, value) => includes(titleOf(file), value)),
  new FileFilter('Changed from', (file, value) => isChanged(file, value, (changed, day) => changed >= day), 'date'),
  new FileFilter('Changed until', (file, value) => isChanged(file, value, (changed, day) => changed < nextDay(day)), 'date'),
];

const alphabet = new Intl.Collator();

const byText =
  (textOf: (file: DocumentFile) => string) =>
  (one: DocumentFile, other: DocumentFile): number =>
    alphabet.compare(textOf(one), textOf(other));
const ifRead =
  (compare: (one: DocumentFile, other: DocumentFile) => number) =>
  (one: DocumentFile, other: DocumentFile): number =>
    one.contents && other.contents ? compare(one, other) : 0;

/** "default" is by the number of hits. */
export const fileOrders = {
  default: undefined,
  docket: ifRead(byText(({ contents }) => contents!.caseData.docketNumber)),
  title: ifRead(byText(titleOf)),
  fileName: byText(fileNameOf),
  date: ifRead((one, other) => other.contents!.mtime.getTime() - one.contents!.mtime.getTime()),
} as const;
export type SortKey = keyof typeof fileOrders;
export const sortKeys = Object.keys(fileOrders) as SortKey[];
