/** Bibliographic data and cited art of the US office action that the document answers. */
import { cached } from '@glimmer/tracking';
import type { Taggable } from '../../editor/taggable.ts';
import type { TaggingService } from '../base/tagging-service.ts';
import { entryPaths } from '../storage/entry-paths.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import { readRecord, storedRecords, storedText, type StoredRecord } from '../storage/stored-record.ts';
import type { CitationRecord } from './citation-record.ts';
import { citedArtRenderings, unknownArtRendering } from './cited-art-rendering.ts';
import { stored } from './stored-property.ts';
import { WholeService } from './whole-service.ts';

export const finalityOptions = ['final', 'non-final'] as const;
/** The place in the list is the number of months; the first stands for no period. */
export const shortenedStatutoryPeriodOptions = ['Choose One', '1 month', '2 months', '3 months'] as const;

/** In stored order. Everything is kept as the screens show it; empty when unknown. */
export const officeActionDataKeys = [
  'firstApplicant',
  'numApplicants',
  'firstInventor',
  'numInventors',
  'artUnit',
  'confirmationNum',
  'filingDate',
  'examiner',
  'notificationDate',
  'finality',
  'customerNum',
  'classification',
  'pubNum',
  'applicationNumber',
  'sspMonths',
] as const;

type NumberKey = 'numApplicants' | 'numInventors' | 'sspMonths';

export type OfficeActionData = {
  [Key in (typeof officeActionDataKeys)[number]]: Key extends NumberKey
    ? number | ''
    : Key extends 'finality'
      ? (typeof finalityOptions)[number] | ''
      : string;
};

const emptyData: OfficeActionData = {
  firstApplicant: '',
  numApplicants: '',
  firstInventor: '',
  numInventors: '',
  artUnit: '',
  confirmationNum: '',
  filingDate: '',
  examiner: '',
  notificationDate: '',
  finality: '',
  customerNum: '',
  classification: '',
  pubNum: '',
  applicationNumber: '',
  sspMonths: '',
};

type Values = OfficeActionData & { citations: readonly CitationRecord[]; unknownArt: readonly string[] };

/** Setting a property marks the document changed. */
export class OfficeActionService extends WholeService<Values, StoredRecord> implements OfficeActionData {
  @stored declare firstApplicant: string;
  @stored declare numApplicants: number | '';
  @stored declare firstInventor: string;
  @stored declare numInventors: number | '';
  @stored declare artUnit: string;
  @stored declare confirmationNum: string;
  @stored declare filingDate: string;
  @stored declare examiner: string;
  @stored declare notificationDate: string;
  @stored declare finality: OfficeActionData['finality'];
  @stored declare customerNum: string;
  @stored declare classification: string;
  @stored declare pubNum: string;
  @stored declare applicationNumber: string;
  @stored declare sspMonths: number | '';
  @stored declare citations: readonly CitationRecord[];
  /** Names of cited art that matched no citation. */
  @stored declare unknownArt: readonly string[];
  /** Not stored. */
  oaCount = 0;
  private readonly tagging: Pick<TaggingService, 'registerTagProvider'>;

  constructor(tagging: OfficeActionService['tagging']) {
    super({ ...emptyData, citations: [], unknownArt: [] });
    this.tagging = tagging;
  }

  initialize(): void {
    this.tagging.registerTagProvider(this);
  }

  get data(): Readonly<OfficeActionData> {
    return Object.fromEntries(officeActionDataKeys.map((key) => [key, this.values[key]])) as unknown as OfficeActionData;
  }
  /** An application number alone only says which office action is wanted. */
  get isLoaded(): boolean {
    return officeActionDataKeys.some((key) => key !== 'applicationNumber' && this.values[key]);
  }
  /** Digits only. */
  get flatApplicationNumber(): string {
    return this.applicationNumber.replace(/\D/g, '');
  }

  @cached
  private get taggables(): readonly Taggable[] {
    const cited = this.citations.flatMap(({ id, firstInventor, prettyDocId }) =>
      citedArtRenderings({ id, name: firstInventor, document: prettyDocId }),
    );
    return [...cited, ...this.unknownArt.map(unknownArtRendering)];
  }
  getTaggables(): readonly Taggable[] {
    return this.taggables;
  }

  toJSON(): OfficeActionData & { readonly citationHints: readonly CitationRecord[]; readonly unknownArt: readonly string[] } {
    return { citationHints: this.citations, unknownArt: this.unknownArt, ...this.data };
  }
  writeToFilesystem(filesystem: Filesystem): void {
    filesystem.createFile(entryPaths.officeAction).setJson(this);
  }

  protected read(filesystem: Filesystem): Promise<StoredRecord> {
    return readRecord(filesystem, entryPaths.officeAction);
  }
  /** What another window has emptied is empty here, too; a document without such data leaves what is there. */
  protected takeOver(record: StoredRecord, isReload: boolean): void {
    const taken = officeActionDataKeys.filter((key) => (isReload ? key in record : record[key]));
    Object.assign(this.values, Object.fromEntries(taken.map((key) => [key, record[key]])), {
      citations: storedRecords<CitationRecord>(record['citationHints']),
      unknownArt: Array.isArray(record['unknownArt']) ? record['unknownArt'].map(storedText) : [],
    });
  }
}
