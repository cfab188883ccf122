/** What the lookup service knows of a cited patent document. */
import type { CitationAnswer } from '../../../lib/service-interfaces/citations.ts';
import { ANSWER_MS } from '../../common/outside/patient-fetch.ts';
import { captureException } from '../../common/report.ts';
import type { EPCitation } from '../../document-services/prosecution/citation-record.ts';

/** Its place in the list gives a citation its id. */
export type NewEPCitation = Omit<EPCitation, 'id'>;

/** Without an answer, only the reference. */
export async function enrichCitedArtData(
  fullReference: string,
  docNumber: string,
  fetch: typeof globalThis.fetch,
  lookupUrl: string,
): Promise<NewEPCitation> {
  const answer = await fetch(`${lookupUrl}?${new URLSearchParams({ number: docNumber })}`, { signal: AbortSignal.timeout(ANSWER_MS) });
  if (!answer.ok) {
    const { status, statusText } = answer;
    captureException('Error fetching EP cited art', { docNumber, status, statusText });
    return { fullReference };
  }
  const { pdfLink = '', firstInventor, publicationDate, prettyDocId } = (await answer.json()) as CitationAnswer;
  return {
    ...{ fullReference, docNumber, pdfLink },
    ...(firstInventor && { firstInventor }),
    ...(publicationDate && { publicationDate }),
    ...(prettyDocId && { formattedDocNumber: prettyDocId }),
  };
}
