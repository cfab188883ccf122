/** Published applications: the lookup and Word files of US ones, and the IP-data service with European ones. */
import { ipDataPaths } from '../../lib/service-interfaces/ip-data.ts';
import type { IpDataSearchRequest } from '../../lib/service-interfaces/ip-data.ts';
import type { DrawingSheetRange, PublicationLookup, PublicationLookupRequest } from '../../lib/service-interfaces/publications.ts';
import type { ServerJob } from '../../lib/service-interfaces/server-job.ts';
import { textOf, type DemoRequest, type DemoService } from '../answer.ts';
import { coupling, couplingPdf } from '../coupling.ts';
import { citedDocuments } from '../cited-documents.ts';
import { escapeXml, officeFile } from '../office-file.ts';

const { title, numbers, description, claims, abstract } = coupling;
const ID = `${numbers.epPublication}A1`;
const WORD = 'http://schemas.openxmlformats.org/wordprocessingml/2006/main';
const PDF = '/publications/coupling.pdf';
const FIGURES = '/publications/coupling/figures';

const digitsOf = (number: string) => number.replaceAll(/[^\d]/g, '');
/** With or without its kind code. */
const isUsNumber = (number: string) => digitsOf(number).startsWith(digitsOf(numbers.us).slice(0, 11));
const notHere = () => new Response('Not here', { status: 404 });

function wordFile(): Uint8Array {
  const lines = [
    title,
    ...description.flat(),
    'CLAIMS',
    'What is claimed is:',
    ...claims.flatMap(([first, ...others], index) => [`${index + 1}. ${first}`, ...others]),
    'ABSTRACT',
    abstract,
  ];
  const paragraphs = lines.map((line) => `<w:p><w:r><w:t>${escapeXml(line)}</w:t></w:r></w:p>`);
  return officeFile(
    'word/document.xml',
    { 'word/document.xml': 'application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml' },
    { 'word/document.xml': `<w:document xmlns:w="${WORD}"><w:body>${paragraphs.join('')}</w:body></w:document>` },
  );
}

const xml = (name: string, content: string) => `<tsxm:${name} xmlns:tsxm="urn:demo:text">${content}</tsxm:${name}>`;
const paragraphXml = (text: string) => `<tsxm:p>${escapeXml(text)}</tsxm:p>`;

const publishedText = {
  TITLES: { orig: { en: [title] } },
  DESCRIPTIONS: {
    orig: {
      en: [
        xml(
          'description',
          description.map(([heading, ...texts]) => `<tsxm:heading>${heading}</tsxm:heading>${texts.map(paragraphXml).join('')}`).join(''),
        ),
      ],
    },
  },
  CLAIMS: { orig: { en: [xml('claims', claims.map((claim, index) => paragraphXml(`${index + 1}. ${claim.join(' ')}`)).join(''))] } },
};

function search(request: DemoRequest): object {
  const { params } = JSON.parse(textOf(request)) as IpDataSearchRequest;
  const isKnown = [numbers.epPublication, numbers.epApplication].some((number) => digitsOf(params[0].query).includes(digitsOf(number)));
  return { body: isKnown ? [{ id: ID }] : [] };
}

export const publications: DemoService = {
  answers: {
    'POST /publications/lookup': (request) => {
      const { numbers: asked } = JSON.parse(textOf(request)) as PublicationLookupRequest;
      return asked.map((number): PublicationLookup => (isUsNumber(number) ? { patent: { publication_number: numbers.us, title } } : {}));
    },
    'GET /publications/word': ({ url }) => (isUsNumber(url.searchParams.get('number') ?? '') ? wordFile() : notHere()),
    'GET /publications/citation': ({ url }) => {
      const number = url.searchParams.get('number') ?? '';
      return { docId: number, ...citedDocuments[number.replace(/(?<=\d)[A-Z]\d?$/, '')], pdfLink: new URL(PDF, url).href };
    },
    [`GET ${PDF}`]: couplingPdf(),
    'POST /publications/figures': ({ url }) => ({ path: url.href, result: new URL(FIGURES, url).href }) satisfies ServerJob,
    [`GET ${FIGURES}`]: { start: 2, end: 3 } satisfies DrawingSheetRange,
    [`POST ${ipDataPaths.search}`]: search,
    [`GET ${ipDataPaths.document(':id')}`]: ({ params }) => (params.id === ID ? { results: { [ID]: publishedText } } : notHere()),
    [`GET ${ipDataPaths.pdf(':id')}`]: ({ params }) => (params.id === ID ? couplingPdf() : notHere()),
  },
};
