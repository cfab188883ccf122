/** What the user checks before the response is generated: the data on the cover page, the issues and the cited documents. */
import { getOwner, setOwner } from '@ember/owner';
import { service } from '@ember/service';
import { cached, tracked } from '@glimmer/tracking';
import dayjs from 'dayjs';
import type { ExaminerName } from '../../../lib/service-interfaces/examination-statistics.ts';
import { BasicActionsManager } from '../../../tolvenic/basic-actions-manager.ts';
import { captureException } from '../../common/report.ts';
import shellBridge from '../../common/shell-bridge.ts';
import type { CitationRecord } from '../../document-services/prosecution/citation-record.ts';
import type { ListedArt } from '../../prosecution/office-action/art-list.gts';
import type { ResponseDates } from '../../prosecution/office-action/bibliographic-data.ts';
import { getResponseDates, yearMonthDay } from '../../prosecution/office-action/response-dates.ts';
import type MetricsService from '../../services/metrics.ts';
import { askService } from '../package/outside-services.ts';
import type { PackageBuilder } from '../package/package-builder.ts';
import type { ExaminerSearch } from './biblio-section.gts';
import type { OfficeActionReview } from './review-office-action.gts';

const UNKNOWN = 'unknown:';

export class OfficeActionOfPackage implements OfficeActionReview, ExaminerSearch {
  @service declare private readonly metrics: MetricsService;
  readonly actionManager: BasicActionsManager;
  readonly examiners: ExaminerSearch = this;
  @tracked examinerOptions: readonly string[] = [];
  private searchedArtUnit = '';
  private readonly builder: PackageBuilder;
  readonly readAgain: () => Promise<void>;

  constructor(builder: PackageBuilder, readAgain: () => Promise<void>) {
    const owner = getOwner(builder)!;
    setOwner(this, owner);
    this.builder = builder;
    this.readAgain = readAgain;
    this.actionManager = new BasicActionsManager(owner, {});
    void this.searchForExaminers();
  }

  private get package() {
    return this.builder.package;
  }
  get caseData() {
    return this.package.caseData;
  }
  get officeAction() {
    return this.package.officeAction;
  }
  /** Null while it is read. */
  get officeActionHtml(): string | null {
    return this.package.officeActionHtml || (this.builder.isFetchingOfficeAction ? null : '');
  }
  set officeActionHtml(html: string) {
    this.package.officeActionHtml = html;
  }
  get issues() {
    return this.package.issues;
  }
  get isReading(): boolean {
    return this.builder.isFetchingOfficeAction;
  }
  get isUnreadable(): boolean {
    return this.officeActionHtml === '';
  }

  get hasOriginalOfficeAction(): boolean {
    return !!this.package.originalOfficeAction;
  }
  readonly replaceOfficeAction = async (file: File): Promise<void> => {
    await this.package.replaceOfficeAction(file);
    await this.readAgain();
  };
  readonly openOAExternally = (): void => {
    const { originalOfficeAction, originalOAExtName } = this.package;
    if (originalOfficeAction)
      shellBridge.invokeIpcCommand('openFileExternally', originalOfficeAction, 'oa', originalOAExtName).catch(captureException);
  };

  // Dates

  private get computedDates(): ResponseDates {
    return getResponseDates(this.officeAction.notificationDate, Number(this.officeAction.sspMonths));
  }
  /** Where they cannot be worked out, those that the package has. */
  private get dates(): ResponseDates {
    if (this.computedDates.sspDate) return this.computedDates;
    const { sspDate, dropDeadDate } = this.package.data.sourceData.biblioData;
    return { ...storedDate('sspDate', sspDate), ...storedDate('dropDeadDate', dropDeadDate) };
  }
  readonly keepDates = (): void => {
    const { notificationDate, sspMonths } = this.officeAction;
    const { sourceData } = this.package.data; // the same record: what is still being read goes there, too
    const dates = Object.fromEntries(Object.entries(this.computedDates).map(([key, date]: [string, Date]) => [key, yearMonthDay(date)]));
    sourceData.biblioData = { ...sourceData.biblioData, notificationDate, sspMonths, ...dates };
  };
  get sspDate(): string {
    return yearMonthDay(this.dates.sspDate);
  }
  get dropDeadDate(): string {
    return yearMonthDay(this.dates.dropDeadDate);
  }

  // The examiner

  get examinerDataVerified(): boolean {
    return this.package.examinerDataVerified;
  }
  readonly searchForExaminers = async (): Promise<void> => {
    const { artUnit } = this.officeAction;
    if (!artUnit || artUnit === this.searchedArtUnit) return;
    try {
      const found = await askService<readonly ExaminerName[]>(this.builder.outside, 'analyticsGetExaminers', { artunit: artUnit });
      if (artUnit !== this.officeAction.artUnit) return; // the next one is asked for when its field is left
      this.searchedArtUnit = found ? artUnit : ''; // asked again next time
      this.examinerOptions = (found ?? []).map(({ examiner }) => examiner);
      if (!this.examinerOptions.length) this.package.examinerDataVerified = false;
      else if (this.examinerOptions.includes(this.officeAction.examiner)) this.package.examinerDataVerified = true;
    } catch (error) {
      captureException(error);
    }
  };
  readonly chooseExaminer = (name: string): void => {
    this.officeAction.examiner = name;
    this.package.examinerDataVerified = true;
  };

  // Cited documents

  @cached
  get citedArt(): readonly ListedArt[] | undefined {
    if (this.officeActionHtml === null) return undefined;
    return this.builder.artCitations.map((citation) => ({ ...list(citation), artId: citation.id }));
  }
  get otherArt(): readonly ListedArt[] {
    return this.builder.otherCitations.map(list);
  }
  get unknownArt(): readonly ListedArt[] {
    return this.officeAction.unknownArt.map((name) => ({ id: UNKNOWN + name, label: name, canRemove: true }));
  }

  readonly addCitedArt = async (documentNumber: string): Promise<void> => {
    if (documentNumber.trim()) await this.builder.addCitation(documentNumber.trim(), { download: true });
  };

  readonly editArt = async (art: ListedArt, documentNumber: string): Promise<void> => {
    if (!documentNumber.trim()) return;
    const citation = this.officeAction.citations.find(({ id }) => id === art.id);
    const isFound = citation && (await this.builder.editCitation(citation, documentNumber, { download: true }));
    if (!citation) await this.addCitedArt(documentNumber);
    if (!isFound) this.remove(art);
  };
  readonly removeArt = (art: ListedArt): void => {
    this.metrics.trackEvent({ event: 'Pros.removeCitedArt' });
    this.remove(art);
  };
  /** The first of that name: another may have just been added. */
  private remove({ id, label }: ListedArt): void {
    const { officeAction } = this;
    if (id.startsWith(UNKNOWN)) officeAction.unknownArt = officeAction.unknownArt.toSpliced(officeAction.unknownArt.indexOf(label), 1);
    else officeAction.citations = officeAction.citations.filter((citation) => citation.id !== id);
  }
}

function storedDate(key: keyof ResponseDates, text: unknown): ResponseDates {
  const date = dayjs(String(text || ''));
  return date.isValid() ? { [key]: date.toDate() } : {};
}

const list = ({ id, prettyDocId, docId, firstInventor }: CitationRecord): ListedArt => ({
  id,
  label: prettyDocId ?? docId,
  note: firstInventor,
  canRemove: true,
});
