/** What a response to a US office action asks for: the patent office's data portal, statistics, and documents made for the response. */
import { ANNOTATE_PATH } from '../../lib/service-interfaces/citations.ts';
import type { ApplicationMetadataAnswer, PortalDocument } from '../../lib/service-interfaces/office-actions.ts';
import {
  EP_CLAIM_CHART_PATH,
  TEMPLATE_LIBRARY_PATH,
  type LibraryFilesAnswer,
  type PdfFromHtmlAnswer,
} from '../../lib/service-interfaces/response-documents.ts';
import type { PublishedSpecification } from '../../lib/service-interfaces/publications.ts';
import type { ServerJob, ServerJobState } from '../../lib/service-interfaces/server-job.ts';
import type { DemoService } from '../answer.ts';
import { applications, type DemoApplication } from '../applications.ts';
import { couplingPdf } from '../coupling.ts';
import { application, claimsFile, officeActionFile, scannedOfficeAction } from '../office-action.ts';

const { number, title, artUnit, examiner } = application;
const PORTAL = '/patent-office/applications';
const FILES = '/patent-office/files';
const WORD = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document';

const all: readonly DemoApplication[] = [
  {
    number,
    metadata: {
      filingDate: '2021-08-27',
      firstApplicantName: 'Norvale Instruments, Inc.',
      applicantBag: [{}],
      firstInventorName: 'Lena Hartwell',
      inventorBag: [{}, {}],
      customerNumber: 99001,
      class: '137',
      earliestPublicationNumber: 'US20230068104A1',
      inventionTitle: title,
      groupArtUnitNumber: artUnit,
      applicationConfirmationNumber: 4417,
      docketNumber: 'MO-1042-US',
      examinerNameText: examiner,
    },
    documents: [
      { code: 'CTNF', title: 'Non-Final Rejection', date: '2024-03-14', wordFile: officeActionFile },
      { code: '892', title: 'List of references cited by examiner', date: '2024-03-14' },
      { code: 'IDS', title: 'Information Disclosure Statement (IDS) Form (SB08)', date: '2021-11-18' },
      { code: 'DRW', title: 'Drawings-only black and white line drawings', date: '2021-08-27' },
      { code: 'CLM', title: 'Claims', date: '2021-08-27', wordFile: claimsFile },
      { code: 'SPEC', title: 'Specification', date: '2021-08-27' },
    ],
  },
  ...applications,
];
const find = (wanted: string | null | undefined) => all.find((each) => each.number === wanted); // the first of a number counts

const listDocuments = ({ number, documents }: DemoApplication, server: URL): readonly PortalDocument[] =>
  documents.map(({ code, title, date, wordFile }) => {
    const download = (type: string, ending: string) => ({
      'content-type': type,
      downloadUrl: new URL(`${FILES}/${number}/${date}-${code}.${ending}`, server).href,
    });
    return {
      documentCode: code,
      documentCodeDescriptionText: title,
      officialDate: date,
      kelvoDownloadOptions: [...(wordFile ? [download(WORD, 'docx')] : []), download('application/pdf', 'pdf')],
    };
  });

/** From filing to disposition, in months. */
const statistics = (percentDisposedAllowed: number, filingToDisposition: number, numberOfficeActions: number) => ({
  percentDisposedAllowed,
  filingToDisposition,
  numberOfficeActions,
  grantedWithAppeal: 61.5,
});
const examinersOf = (unit: string | null): readonly string[] => [
  ...new Set(
    all.map(({ metadata }) => metadata).flatMap((each) => (each['groupArtUnitNumber'] === unit ? String(each['examinerNameText']) : [])),
  ),
];

const notHere = () => new Response('Not here', { status: 404 });
const specification: PublishedSpecification = {
  sections: [
    {
      title: 'DETAILED DESCRIPTION',
      paragraphs: [
        { number: 12, text: 'The fluid coupling 10 has a valve body 12 that defines a flow path, and a poppet 20 that is received in it.' },
        { number: 13, text: 'A wear indicator 31 changes its position when the poppet is worn. A spring 33 closes the poppet.' },
      ],
    },
  ],
};

const claimChart = `<!doctype html><meta charset="utf-8"><h1>${title}</h1><table><tr><td>a wear indicator that changes its position</td><td>Alder, paragraph [0031]</td></tr></table>`;

export const patentOffice: DemoService = {
  answers: {
    [`GET ${PORTAL}/:number/documents`]: ({ params, url }) => {
      const found = find(params.number);
      return found ? listDocuments(found, url) : notHere();
    },
    [`GET ${PORTAL}/:number/documents/SPEC.PDF`]: ({ params }) => (find(params.number) ? couplingPdf() : notHere()),
    [`GET ${PORTAL}/${number}/documents/SPEC.json`]: specification,
    [`GET ${FILES}/:number/:name`]: ({ params: { number: wanted, name = '' } }) => {
      const file = find(wanted)?.documents.find(({ code, date }) => name.startsWith(`${date}-${code}.`));
      if (file && name.endsWith('.pdf')) return couplingPdf();
      return file?.wordFile?.() ?? notHere();
    },
    [`GET ${FILES}/claims.docx`]: claimsFile(),
    'GET /patent-office/metadata': ({ url }) => {
      const found = find(url.searchParams.get('id'));
      return found ? ({ applicationMetaData: found.metadata } satisfies ApplicationMetadataAnswer) : notHere();
    },
    'POST /recognition/office-action': { path: '/recognition/office-action/state' } satisfies ServerJob,
    'GET /recognition/office-action/state': { state: 'SUCCESS', result: '/recognition/office-action/result' } satisfies ServerJobState,
    'GET /recognition/office-action/result': ({ url }) =>
      url.searchParams.get('format') === 'xml' ? scannedOfficeAction() : couplingPdf(),
    'POST /recognition/claims': { path: '', result: `${FILES}/claims.docx` } satisfies ServerJob,
    'GET /statistics/examiner': ({ url: { searchParams } }) => {
      const name = examinersOf(searchParams.get('artunit')).find((each) => each === searchParams.get('examiner'));
      return name ? { ...statistics(74.2, 41, 1.8), examiner: name } : notHere();
    },
    'GET /statistics/examiners': ({ url }) =>
      [...examinersOf(url.searchParams.get('artunit')), 'FIXTURE, LEE F'].map((name) => ({ examiner: name })),
    'GET /statistics/art-unit': ({ url }) => ({
      artunit: examinersOf(url.searchParams.get('artunit')).map(() => statistics(78.1, 38, 1.6)),
    }),
    'GET /statistics/classification': ({ url }) =>
      ['137', '429'].includes(url.searchParams.get('classification') ?? '') ? statistics(76.5, 40, 1.7) : notHere(),
    'GET /publications/cached': ({ headers }) => (headers.get('Accept') === 'application/json' ? { hasText: true } : couplingPdf()),
    [`POST /publications${ANNOTATE_PATH}`]: couplingPdf(),
    [`GET ${TEMPLATE_LIBRARY_PATH.replace(/\?.*/, '')}`]: { objects: [] } satisfies LibraryFilesAnswer,
    'POST /responses/claim-chart': claimChart,
    [`POST /responses/european${EP_CLAIM_CHART_PATH}`]: claimChart,
    'POST /responses/examiner-report': `<h1>${examiner}</h1>`,
    'POST /responses/pdf': { pdfBase64: Buffer.from(couplingPdf(1)).toString('base64') } satisfies PdfFromHtmlAnswer,
  },
};
