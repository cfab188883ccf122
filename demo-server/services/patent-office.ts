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
import type { Answer, DemoService } from '../answer.ts';
import { couplingPdf } from '../coupling.ts';
import { application, claimsFile, officeActionFile, scannedOfficeAction } from '../office-action.ts';

const { number, title, artUnit, examiner } = application;
const PORTAL = '/patent-office/applications';
const FILES = '/patent-office/files';
const WORD = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document';

const documents = (server: URL): readonly PortalDocument[] =>
  (
    [
      ['CTNF', 'Non-Final Rejection', '2024-03-14', 'office-action'],
      ['CLM', 'Claims', '2021-08-27', 'claims'],
    ] as const
  ).map(([documentCode, documentCodeDescriptionText, officialDate, file]) => ({
    documentCode,
    documentCodeDescriptionText,
    officialDate,
    kelvoDownloadOptions: [{ 'content-type': WORD, downloadUrl: new URL(`${FILES}/${file}.docx`, server).href }],
  }));

const metadata: ApplicationMetadataAnswer = {
  applicationMetaData: {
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
};

const statistics = { percentDisposedAllowed: 74.2, filingToDisposition: 41, numberOfficeActions: 1.8, grantedWithAppeal: 61.5 };
const notHere = () => new Response('Not here', { status: 404 });
const ifKnown =
  (name: string, value: string, answer: Answer): Answer =>
  ({ url }) =>
    url.searchParams.get(name) === value ? answer : notHere();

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
    [`GET ${PORTAL}/${number}/documents`]: ({ url }) => documents(url),
    [`GET ${PORTAL}/${number}/documents/SPEC.PDF`]: couplingPdf(),
    [`GET ${PORTAL}/${number}/documents/SPEC.json`]: specification,
    [`GET ${FILES}/office-action.docx`]: officeActionFile(),
    [`GET ${FILES}/claims.docx`]: claimsFile(),
    'GET /patent-office/metadata': ifKnown('id', number, metadata),
    'POST /recognition/office-action': { path: '/recognition/office-action/state' } satisfies ServerJob,
    'GET /recognition/office-action/state': { state: 'SUCCESS', result: '/recognition/office-action/result' } satisfies ServerJobState,
    'GET /recognition/office-action/result': ({ url }) =>
      url.searchParams.get('format') === 'xml' ? scannedOfficeAction() : couplingPdf(),
    'POST /recognition/claims': { path: '', result: `${FILES}/claims.docx` } satisfies ServerJob,
    'GET /statistics/examiner': ifKnown('examiner', examiner, { ...statistics, examiner }),
    'GET /statistics/examiners': ifKnown('artunit', artUnit, [{ examiner: 'MODEL, CASEY L' }, { examiner }]),
    'GET /statistics/art-unit': ifKnown('artunit', artUnit, { artunit: [statistics] }),
    'GET /statistics/classification': ifKnown('classification', '137', statistics),
    'GET /publications/cached': ({ headers }) => (headers.get('Accept') === 'application/json' ? { hasText: true } : couplingPdf()),
    [`POST /publications${ANNOTATE_PATH}`]: couplingPdf(),
    [`GET ${TEMPLATE_LIBRARY_PATH.replace(/\?.*/, '')}`]: { objects: [] } satisfies LibraryFilesAnswer,
    'POST /responses/claim-chart': claimChart,
    [`POST /responses/european${EP_CLAIM_CHART_PATH}`]: claimChart,
    'POST /responses/examiner-report': `<h1>${examiner}</h1>`,
    'POST /responses/pdf': { pdfBase64: Buffer.from(couplingPdf(1)).toString('base64') } satisfies PdfFromHtmlAnswer,
  },
};
