/** PDFs of cited documents, with text recognition when the user agrees, and with the cited passages marked. US and EP. */
import type Owner from '@ember/owner';
import type { AnnotationRequest, CitationMetadata, SignedUpload } from '../../lib/service-interfaces/citations.ts';
import { jobResultQueries, jobTimeouts } from '../../lib/service-interfaces/server-job.ts';
import type { ServiceUrls } from '../../lib/service-interfaces/service-urls.ts';
import type { Vorlane } from '../../tolvenic/page-services.ts';
import { PDF_MIME_TYPE } from '../common/files/mime-types.ts';
import { ANSWER_MS, FILE_MS, patientFetch } from '../common/outside/patient-fetch.ts';
import { captureException } from '../common/report.ts';
import { resultAddress, runServerJob } from '../common/outside/server-job.ts';
import type { SystemMessages } from '../common/status-message.ts';
import type ApiService from '../services/api.ts';
import type AppConfigService from '../services/app-config.ts';
import { getAnnotationClientFromBaseUrl } from './annotation-client.ts';
import { collectPinCites, decoratePinCites } from './office-action/mark-passages.ts';
import { ConfirmOcrCitedArtModal, OcrCitedArtFailureModal } from './ocr-cited-art-modals.gts';

export interface CitedDocument {
  readonly pdfLink?: string;
  readonly firstInventor?: string;
  readonly formattedDocNumber?: string;
  readonly docNumber?: string;
  /** As the office action names it; may be empty. */
  readonly shortRef?: string;
}

/** Bytes; the service's answer where it is no PDF; or null without a link or an answer. */
export type FetchedPdf = Uint8Array | Response | null;

/** Why there is no PDF, for the user. Nothing for a document that the service does not have, or that there is not. */
export function reasonOf(result: Response | null | undefined): string | undefined {
  if (!result) return result === null ? 'The service did not answer.' : undefined;
  if (result.ok) return 'The service sent something else.';
  return result.status === 404 ? undefined : `The service failed (${result.status}).`;
}

/** `info` is the caller's own record. */
export interface CitationPdfResult<Info extends CitedDocument = CitedDocument> {
  readonly info: Info;
  readonly result: FetchedPdf;
}

type Fetch = typeof globalThis.fetch;

/** A reader accepts other bytes in front of the header. */
const HEADER_WITHIN = 1024;
export const isPdf = (bytes: Uint8Array): boolean => new TextDecoder('latin1').decode(bytes.subarray(0, HEADER_WITHIN)).includes('%PDF');

/** Who is signed out gets a page to sign in, with the status of a good answer. */
export async function readPdf(answer: Response): Promise<FetchedPdf> {
  const bytes = answer.ok ? new Uint8Array(await answer.arrayBuffer()) : undefined;
  return bytes && isPdf(bytes) ? bytes : answer;
}

/** A document that the service does not have is no fault. */
async function fetchPdf(request: () => Promise<Response>, what: string, pdfLink: string): Promise<FetchedPdf> {
  try {
    const answer = await request();
    const pdf = await readPdf(answer);
    if (pdf !== answer) return pdf;
    if (answer.status !== 404) captureException(`Error response fetching ${what}`, { pdfLink, status: answer.status });
    return answer;
  } catch (error) {
    captureException(error, { pdfLink });
    return null;
  }
}

const cacheAddress = (pdfLink: string, urls: ServiceUrls, docId?: string): string =>
  `${urls.citationCacheService}?${new URLSearchParams({ url: pdfLink, ...(docId && { docId }) })}`;

/** Some publications lie in the cache under their number. */
export const fetchCitationPdf = async (
  pdfLink: string | undefined,
  fetch: Fetch,
  urls: ServiceUrls,
  docId?: string,
): Promise<FetchedPdf> => (pdfLink ? fetchPdf(() => fetch(cacheAddress(pdfLink, urls, docId)), 'citation PDF', pdfLink) : null);

/** Nothing when the cache does not say: the PDF may have no text then. */
async function fetchMetadata(pdfLink: string, fetch: Fetch, urls: ServiceUrls): Promise<CitationMetadata | null> {
  try {
    const answer = await fetch(cacheAddress(pdfLink, urls), {
      headers: { Accept: 'application/json' },
      signal: AbortSignal.timeout(ANSWER_MS),
    });
    if (answer.ok) return (await answer.json()) as CitationMetadata;
    captureException('Error response fetching citation metadata', { pdfLink });
  } catch (error) {
    captureException(error, { pdfLink });
  }
  return null;
}

interface Loaded<Info extends CitedDocument> {
  readonly info: Info;
  readonly metadata: CitationMetadata | null;
  result: FetchedPdf;
}

const nameOf = ({ firstInventor, formattedDocNumber }: CitedDocument): string =>
  [firstInventor, formattedDocNumber].filter(Boolean).join(' ');

export async function fetchAndOcrCitationPdfs<Info extends CitedDocument>(
  owner: Owner,
  citations: readonly Info[],
): Promise<CitationPdfResult<Info>[]> {
  const { fetch, urls, messages, vorlane } = servicesOf(owner);
  const load = async (info: Info): Promise<Loaded<Info>> => {
    const result = await fetchCitationPdf(info.pdfLink, fetch, urls);
    return { info, result, metadata: result instanceof Uint8Array ? await fetchMetadata(info.pdfLink!, fetch, urls) : null };
  };
  const loaded = await saying(messages, 'Getting citation PDFs...', () => Promise.all(citations.map(load)));
  const withoutText = loaded.filter(({ result, metadata }) => result instanceof Uint8Array && !metadata?.hasText);
  if (
    withoutText.length &&
    (await isWanted(
      vorlane,
      withoutText.map(({ info }) => nameOf(info)),
    ))
  ) {
    const failed = await saying(messages, 'OCRing citation PDFs...', () => recogniseAll(withoutText, fetch, urls));
    if (failed.length)
      await new Promise<void>((onClose) => void vorlane.render(OcrCitedArtFailureModal, { citationNames: failed, onClose }));
  }
  return loaded.map(({ info, result }) => ({ info, result }));
}

const isWanted = (vorlane: Vorlane, citationNames: readonly string[]): Promise<boolean> =>
  new Promise((answer) => {
    vorlane.render(ConfirmOcrCitedArtModal, { citationNames, yesOcr: () => answer(true), noSkip: () => answer(false) });
  });

/** Gives the names of those that could not be read. One after the other: each keeps the service busy for a while. */
async function recogniseAll(citations: readonly Loaded<CitedDocument>[], fetch: Fetch, urls: ServiceUrls): Promise<string[]> {
  const failed: string[] = [];
  for (const citation of citations) {
    try {
      const pdf = await recogniseText(citation.result as Uint8Array, fetch, urls);
      citation.result = pdf;
      if (citation.metadata?.s3Url) await putBack(pdf, citation.metadata.s3Url, fetch, urls).catch(captureException);
    } catch (error) {
      captureException(error);
      failed.push(nameOf(citation.info));
    }
  }
  return failed;
}

/** The same PDF with a text layer. */
async function recogniseText(pdf: Uint8Array, fetch: Fetch, urls: ServiceUrls): Promise<Uint8Array> {
  if (!urls.ocrOfficeAction) throw new Error('No address for text recognition');
  const file = new Blob([pdf as BlobPart], { type: PDF_MIME_TYPE });
  const result = await runServerJob(fetch, urls.ocrOfficeAction, { pdf_file: file }, jobTimeouts.ocrOfficeAction);
  const read = await readPdf(await fetch(resultAddress(result, jobResultQueries.searchablePdf)));
  if (!(read instanceof Uint8Array)) throw new Error(`The recognised text could not be fetched: ${read?.status}`);
  return read;
}

/** The next user gets it with its text. */
async function putBack(pdf: Uint8Array, s3key: string, fetch: Fetch, urls: ServiceUrls): Promise<void> {
  const answer = await fetch(`${urls.citationCacheUpdate}?${new URLSearchParams({ s3key })}`);
  if (!answer.ok) return;
  const { url, fields } = (await answer.json()) as SignedUpload;
  const body = new FormData();
  for (const [name, value] of Object.entries({ acl: 'public-read', ...fields })) body.append(name, value);
  body.append('file', new Blob([pdf as BlobPart], { type: PDF_MIME_TYPE }));
  const uploaded = await fetch(url, { method: 'POST', body });
  // what stands behind the "?" is the right to write there
  if (!uploaded.ok)
    captureException('Failed to POST citation PDF to signed AWS URL', { url: url.replace(/\?.*/s, ''), answer: await uploaded.text() });
}

/** Only documents with a link and a number. Those that are not wanted help to read the office action: it also speaks of them. */
export async function fetchAnnotatedCitationPdfs<Info extends CitedDocument>(
  owner: Owner,
  officeActionHtml: string,
  citations: readonly Info[],
  isWanted: (citation: Info) => boolean = () => true,
): Promise<CitationPdfResult<Info>[]> {
  const { fetch, urls } = servicesOf(owner);
  const wanted = citations.filter((info) => info.pdfLink && info.docNumber && isWanted(info));
  if (!wanted.length || !urls.pdfAnnotationService) return [];
  const client = getAnnotationClientFromBaseUrl(urls.pdfAnnotationService, fetch);
  const named = citations.map((info, index) => ({ info, id: `cited-${index}`, shortRef: info.shortRef ?? '' }));
  const passages = collectPinCites(
    decoratePinCites(
      officeActionHtml,
      named.filter(({ shortRef }) => shortRef),
    ),
  );
  const annotate = async ({ info, id }: (typeof named)[number]): Promise<CitationPdfResult<Info>> => {
    const { paragraph = [], line = [] } = passages[id] ?? {};
    const request: AnnotationRequest = {
      publicationNumber: info.docNumber!.replace(/\s/g, ''),
      pdfUrl: info.pdfLink!,
      paragraphAnnotations: paragraph,
      lineAnnotations: line,
    };
    return { info, result: await fetchPdf(() => client.annotate(request), 'annotated citation PDF', info.pdfLink!) };
  };
  return Promise.all(named.filter(({ info }) => wanted.includes(info)).map(annotate));
}

function servicesOf(owner: Owner) {
  const appConfig = owner.lookup('service:app-config') as AppConfigService;
  return {
    fetch: patientFetch((owner.lookup('service:api') as ApiService).fetch as Fetch, FILE_MS),
    urls: appConfig.urls,
    messages: owner.lookup('service:system-message') as unknown as SystemMessages,
    vorlane: owner.lookup('service:vorlane') as unknown as Vorlane,
  };
}

async function saying<Result>(messages: SystemMessages, text: string, work: () => Promise<Result>): Promise<Result> {
  const message = messages.loading(text);
  try {
    return await work();
  } finally {
    message.dismiss();
  }
}
