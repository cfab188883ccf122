/** The files of a built US package, what is known of its examination, and its claim chart. */
import type { PortalDocument } from '../lib/service-interfaces/office-actions.ts';
import { PDF_MIME_TYPE } from '../tavrelin/common/files/mime-types.ts';
import type { PackageViewerFile, PackageViewerSection } from '../tavrelin/prosecution/package-viewer/package-files.ts';
import type { PackageSummary } from '../tavrelin/us-prosecution/summary/summary-page.gts';

/** A page that says what it stands for. */
export async function samplePdf(lines: readonly string[]): Promise<Blob> {
  const { jsPDF } = await import('jspdf');
  const pdf = new jsPDF({ unit: 'pt', format: 'letter' });
  pdf.setFont('times', 'normal');
  lines.forEach((line, index) => pdf.setFontSize(index ? 12 : 16).text(line, 72, 96 + index * 24));
  return pdf.output('blob');
}

const prefix = 'MO-1042-US_2024-03-14';
const art = [
  ['Alder US20190123456A1', 'Alder_US20190123456A1'],
  ['Birch US10234567B2', 'Birch_US10234567B2'],
] as const;

const file = async (displayName: string, path: string): Promise<PackageViewerFile> => ({
  displayName,
  path,
  didError: false,
  contents: new File([path.endsWith('.pdf') ? await samplePdf([displayName, 'A page of the sample.']) : 'sample'], path, {
    type: path.endsWith('.pdf') ? PDF_MIME_TYPE : '',
  }),
});

export async function makeEpPackageSections(): Promise<readonly PackageViewerSection[]> {
  const documents = [
    ['D1 Pennyweight US20170990456A1', 'Pennyweight_US20170990456A1'],
    ['D2 Cornice WO2018999456A1', 'Cornice_WO2018999456A1'],
  ] as const;
  return [
    {
      files: [
        await file('Description (original filing)', '21999102-description.pdf'),
        await file('Office Action', '21 999 102.3 2025-10-14 unknown.pdf'),
      ],
    },
    {
      title: 'Cited Documents (clean)',
      files: await Promise.all(documents.map(([name, path]) => file(name, `cited-art/clean/${path}.pdf`))),
    },
    {
      title: 'Cited Documents (annotated)',
      files: [await file(documents[0][0], `cited-art/annotated/${documents[0][1]}-annotated.pdf`)],
    },
  ];
}

export async function makePackageSections(): Promise<readonly PackageViewerSection[]> {
  return [
    {
      files: [
        await file('Response Shell', `${prefix}_shell.docx`),
        await file('Client Letter', `${prefix}_client-letter.docx`),
        await file('Examiner Report', `${prefix}_report.pdf`),
        await file('IDS Template', `${prefix}_ids.docx`),
        { displayName: 'No filed specification found for the office action.', path: `${prefix}_filed_specification.pdf`, didError: true },
        await file('Original Office Action (docx)', `${prefix}_OA.docx`),
        await file('Published Application', `${prefix}_specification.pdf`),
        { displayName: 'KVR file', path: `${prefix}.kvr`, didError: false },
      ],
    },
    { title: 'Cited Art (clean)', files: await Promise.all(art.map(([name, path]) => file(name, `cited-art/clean/${path}.pdf`))) },
    {
      title: 'Cited Art (annotated)',
      files: await Promise.all(art.map(([name, path]) => file(name, `cited-art/annotated/${path}-annotated.pdf`))),
    },
    { title: 'Other Art (clean)', files: [await file('Cole US20150234567A1', 'other-art/Cole_US20150234567A1.pdf')] },
  ];
}

const record = (officialDate: string, documentCode: string, documentCodeDescriptionText: string): PortalDocument => ({
  officialDate,
  documentCode,
  documentCodeDescriptionText,
});

export const summary = (tell: (text: string) => void): PackageSummary => ({
  statistics: [
    {
      title: 'Examiner',
      name: 'TELLER, JORDAN A',
      statistics: { percentDisposedAllowed: 74.2, filingToDisposition: 27, numberOfficeActions: 1.8, grantedWithAppeal: 61.5 },
      expected: 'Nov 2023',
    },
    {
      title: 'Art unit',
      name: '3753',
      statistics: { percentDisposedAllowed: 78.1, filingToDisposition: 26, numberOfficeActions: 1.6, grantedWithAppeal: 64 },
      expected: 'Oct 2023',
    },
    { title: 'Classification', name: '', statistics: null },
  ],
  notFoundTextArray: ['*Note: Could not determine classification.'],
  selectedNav: 'examination',
  onNavSelect: (id) => document.getElementById(id)?.scrollIntoView(),
  artCitations: [
    { prettyDocId: 'US 2019/0123456 A1', firstInventor: 'Alder', categories: '§102, §103' },
    { prettyDocId: 'US 10,234,567 B2', firstInventor: 'Birch', categories: '§103' },
  ],
  fileWrapperRecords: [
    record('03/14/24', 'CTNF', 'Non-Final Rejection'),
    record('11/02/23', 'IDS', 'Information Disclosure Statement (IDS) Form (SB08)'),
    record('03/02/23', 'NTC.PUB', 'Notice of Publication'),
    record('09/08/21', 'APP.FILE.REC', 'Filing Receipt'),
    record('08/27/21', 'SPEC', 'Specification'),
    record('08/27/21', 'CLM', 'Claims'),
    record('08/27/21', 'DRW', 'Drawings-only black and white line drawings'),
  ],
  isLoadingFileWrapper: false,
  fetchFileWrapperDoc: ({ documentCodeDescriptionText }) => tell(`Here "${documentCodeDescriptionText}" opens in another program.`),
});

const chart = `<!doctype html><meta charset="utf-8"><style>body{font:15px/1.5 serif;margin:24px}td{border:1px solid #bbb;padding:6px 10px;vertical-align:top;width:50%}table{border-collapse:collapse}</style>
<table><tr><td><b>Claim 1</b> A fluid coupling, comprising: a valve body that defines a flow path;</td><td>Alder discloses a fluid coupling comprising a valve body 12 that defines a flow path (paragraph [0021])</td></tr>
<tr><td>a poppet received in the valve body; and</td><td>a poppet 20 received in the valve body (paragraphs [0023]-[0025])</td></tr>
<tr><td>a wear indicator that changes its position when the poppet is worn.</td><td>a wear indicator 31 that changes its position when the poppet is worn (Fig. 4; ¶ 0031)</td></tr></table>`;
export const claimChart = new Blob([chart], { type: 'text/html;charset=utf-8' });
