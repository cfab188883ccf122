/** The European register. It knows one application, with the office action that any PDF is read as, and the claims that it is about. */
import { epRegisterPaths, type EpDocumentsStarted, type EpDocumentsState } from '../../lib/service-interfaces/ep-register.ts';
import type { DemoRequest, DemoService } from '../answer.ts';
import { coupling } from '../coupling.ts';
import { europeanPdf, type EuropeanText } from '../european-letter.ts';

const number = coupling.numbers.epApplication;
const STATUS = '/register/jobs/documents';

const documents: readonly (readonly [date: string, docType: string, text: EuropeanText])[] = [
  ['2026-10-14', 'Annex to the communication', 'letter'],
  ['2026-10-14', 'Communication from the Examining Division', 'letter'],
  ['2023-07-04', 'Claims', 'claims'],
  ['2023-07-04', 'Description', 'description'],
];

const list = ({ url }: DemoRequest): EpDocumentsState => ({
  status: 'done',
  docs: documents.map(([date, docType, text], index) => ({
    ...{ date, docType, procedure: 'Search / examination', pageCount: 1 },
    pdfUrl: new URL(`/register/documents/${index}/${text}?appnumber=${number}`, url).href,
  })),
});

export const europeanRegister: DemoService = {
  answers: {
    [`GET /register${epRegisterPaths.startDocuments(number)}`]: ({ url }) =>
      ({ statusUrl: new URL(STATUS, url).href }) satisfies EpDocumentsStarted,
    [`GET ${STATUS}`]: list,
    [`GET /register${epRegisterPaths.biblioTable(number)}`]: new Response(`| Title | [EN] ${coupling.title} |`),
    'GET /register/documents/:index/:text': ({ params }) => europeanPdf(params.text as EuropeanText),
  },
};
