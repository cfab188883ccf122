import { expect, test } from 'vitest';
import pages from '../fixtures/scanned-office-action.json';
import original from '../fixtures/01-non-final-mechanical.html?raw';
import { normalizeClaimPhrases } from '../claim-phrases.ts';
import { oneLine } from '../sentences.ts';
import { layoutXml, type ScannedPage } from '../testing/layout-xml.ts';
import { getBibliographicData } from './scanned-bibliographic-data.ts';
import { xmlDocToHtml } from './scanned-office-action.ts';
import { readScannedPages } from './scanned-pages.ts';

const scan = await readScannedPages(layoutXml(pages as unknown as readonly ScannedPage[]));
/** Lists of claims are written in one way. */
const linesOf = (html: string) =>
  Array.from(
    new DOMParser().parseFromString(html, 'text/html').querySelectorAll('h1, p'),
    ({ tagName, textContent }) => `${tagName} ${normalizeClaimPhrases(oneLine(textContent).trim())}`,
  );

test('a scanned office action reads like its Word file', async () => {
  const html = (await xmlDocToHtml(scan)).elementAt()!.innerHTML;
  expect(linesOf(html)).toEqual(linesOf(original));
  expect(await xmlDocToHtml(await readScannedPages('no layout')).then((empty) => empty.elementAt()!.innerHTML)).toBe('');
});

test('its forms tell about the application', () => {
  const { _suspiciousChars, ...data } = getBibliographicData(scan)!;
  expect(data).toEqual({
    AppNo: '17/412,386',
    FirstInventor: 'Lena Hartwell',
    ArtUnit: '3753',
    ConfirmationNo: '4417',
    DocketNo: 'MO-1042-US',
    FileDate: '08/27/2021',
    Examiner: 'TELLER, JORDAN A',
    NotificationDate: '03/14/2024',
    sspMonths: '3',
    sspDate: '06/14/2024',
    dropDeadDate: '09/16/2024',
    Finality: 'non-final',
    PendingClaims: '1–10',
    RejectedClaims: '1–8',
  });
  expect(_suspiciousChars).toMatchObject({ DocketNo: 1, AppNo: 0 });
});
