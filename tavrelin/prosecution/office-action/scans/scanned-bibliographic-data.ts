/** What the forms at the front of a scanned office action say about it. */
import { getClaimListString } from '../../../document-services/prosecution/issue-statement.ts';
import type { OcrBibliographicData } from '../bibliographic-data.ts';
import { getResponseDates, yearMonthDay } from '../response-dates.ts';
import { getPageType, readActionSummary, readCoverPage } from './form-fields.ts';
import { textOfPage, type ScannedPage } from './scanned-pages.ts';

/** The first two pages are forms, whatever they look like; more may follow. */
export function countFormPages(pages: readonly ScannedPage[]): number {
  let count = Math.min(2, pages.length);
  while (count < pages.length && getPageType(pages[count])) count++;
  return count;
}

export function getBibliographicData(pages: readonly ScannedPage[]): OcrBibliographicData | undefined {
  const forms = pages.slice(0, countFormPages(pages));
  const find = (type: string, otherwise: number) => forms.find((page) => getPageType(page) === type) ?? forms[otherwise];
  const coverPage = find('cover page', 0);
  if (!coverPage) return undefined;
  const cover = readCoverPage(coverPage);
  const summaryPage = find('office action summary', 1);
  const { sspMonths = { text: '', susCount: 0 }, claims } = summaryPage ? readActionSummary(summaryPage) : {};
  const { sspDate, dropDeadDate } = getResponseDates(cover.notificationDate.text, Number.parseInt(sspMonths.text, 10));
  const list = (numbers: readonly number[] = []) => getClaimListString([...numbers]);

  const body = pages.slice(2).map(textOfPage).join('\n');
  const isFinal = /action\s+is\s+made\s+final/i.test(body);
  const isRestriction =
    !!claims?.restrictedClaims.length && !claims.rejectedClaims.length && !claims.allowedClaims.length && !claims.objectedClaims.length;
  const dated = cover.notificationDate.susCount;
  return {
    AppNo: cover.appNo.text,
    FirstInventor: cover.firstInventor.text,
    ArtUnit: cover.artUnit.text,
    ConfirmationNo: cover.confirmationNo.text,
    DocketNo: cover.docketNo.text,
    FileDate: cover.fileDate.text,
    Examiner: cover.examiner.text,
    NotificationDate: cover.notificationDate.text,
    sspMonths: sspMonths.text,
    sspDate: yearMonthDay(sspDate),
    dropDeadDate: yearMonthDay(dropDeadDate),
    Finality: isFinal ? 'final' : isRestriction || !claims ? 'n/a' : 'non-final',
    PendingClaims: list(claims?.pendingClaims),
    RejectedClaims: list(claims?.rejectedClaims),
    _suspiciousChars: {
      AppNo: cover.appNo.susCount,
      FirstInventor: cover.firstInventor.susCount,
      ArtUnit: cover.artUnit.susCount,
      ConfirmationNo: cover.confirmationNo.susCount,
      DocketNo: cover.docketNo.susCount,
      FileDate: cover.fileDate.susCount,
      Examiner: cover.examiner.susCount,
      NotificationDate: dated,
      sspMonths: sspMonths.susCount,
      sspDate: dated,
      dropDeadDate: dated * sspMonths.susCount,
    },
  };
}
