/** What the properties of a Word office action, and its signature, say about the application. */
import type { DocxZip } from '../../docx-library/package/docx-zip.ts';
import type { DocxBibliographicData } from './bibliographic-data.ts';
import { getResponseDates, yearMonthDay } from './response-dates.ts';
import { readLines } from './word-office-action.ts';

/** "/JORDAN A. TELLER/ Examiner, Art Unit 3753"; the title may stand on a line of its own. */
const signature = /^[ \t]*\/([^/\n]{3,60})\/\s{0,6}(?:[^\n/]{0,60}\s)?Examiner,?\s{1,6}Art Unit\s{1,6}\d{4}/m;
const nameSuffix = /^(?:JR|SR|II|III|IV)$/;

/** As the office writes names elsewhere: "TELLER, JORDAN A". */
export function formatExaminer(name: string): string {
  const words = name.toUpperCase().replace(/[.,]/g, ' ').trim().split(/\s+/);
  const suffix = nameSuffix.test(words.at(-1)!) ? words.splice(-1) : [];
  const family = words.splice(-1).concat(suffix).join(' ');
  return words.length ? `${family}, ${words.join(' ')}` : family;
}

/** The date of the office action is MM/DD/YYYY. */
export async function getBibliographicData(docxZip: DocxZip, notificationDate = ''): Promise<DocxBibliographicData> {
  const properties = await docxZip.getCustomProperties();
  const textOf = (name: string) => properties.get(name)?.trim() ?? '';
  const [finality = ''] = textOf('Name').toLowerCase().split(/\s+/);
  const sspMonths = finality === 'final' || finality === 'non-final' ? '3' : '';
  const modified = Number(textOf('LastModifiedServerDate'));
  const text = (await readLines(docxZip.docx)).join('\n');
  const data: DocxBibliographicData = {
    appNum: textOf('FormattedApplicationNumber'),
    firstApplicant: textOf('ApplicantName'),
    firstInventor: textOf('ApplicantName'),
    artUnit: textOf('HeaderArtUnit'),
    filingDate: textOf('ApplicationDate'),
    ...(modified && { documentModifiedDate: new Date(modified) }),
    examiner: formatExaminer(signature.exec(text)?.[1] ?? ''),
    finality,
    sspMonths,
    title: textOf('InventionTitle'),
  };
  if (!notificationDate) return data;
  const { sspDate, dropDeadDate } = getResponseDates(notificationDate, Number(sspMonths));
  return { ...data, notificationDate, sspDate: yearMonthDay(sspDate), dropDeadDate: yearMonthDay(dropDeadDate) };
}
