/** Keeps the PDFs of the cited patent documents in the response, clean and with the cited passages marked. */
import type Owner from '@ember/owner';
import type { EPCitation } from '../../document-services/prosecution/citation-record.ts';
import { issueMarkersToStatements } from '../../document-services/prosecution/issue-markers.ts';
import { EPIssue } from '../../document-services/prosecution/office-action-issue.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { fetchAndOcrCitationPdfs, fetchAnnotatedCitationPdfs, type FetchedPdf } from '../../prosecution/citation-pdfs.ts';
import type SystemMessageService from '../../services/system-message.ts';
import { replaceUnsafeFileNameCharacters } from '../../common/files/file-name.ts';

export const isPatentCitation = ({ docNumber }: EPCitation): boolean => !!docNumber;

/** "Kim_US20170990456A1-annotated.pdf"; names from services never lead into another folder. */
export const citationPdfFileName = ({ firstInventor, docNumber = '' }: EPCitation, isAnnotated: boolean): string =>
  replaceUnsafeFileNameCharacters([firstInventor, docNumber].filter(Boolean).join('_')) + (isAnnotated ? '-annotated.pdf' : '.pdf');

/** A PDF that cannot be had is null, and the package is built without it. */
export async function fetchAndStoreCitationPdfs(
  owner: Owner,
  services: Pick<ServicesManager, 'epProsecution' | 'media' | 'inTurn'>,
): Promise<void> {
  const { epProsecution, media } = services;
  const { citedArt = [], officeActionHtml = '' } = epProsecution;
  const clean = await fetchAndOcrCitationPdfs(owner, citedArt.filter(isPatentCitation));
  const loading = (owner.lookup('service:system-message') as SystemMessageService).loading('Annotating citation PDFs...');
  try {
    // the passages get the claims of the objection in which they are cited
    const html = issueMarkersToStatements(officeActionHtml, EPIssue.getIssueDataFromHtml(officeActionHtml));
    const annotated = await fetchAnnotatedCitationPdfs(
      owner,
      html,
      citedArt.map((citation) => ({ ...citation, shortRef: citation.id })),
    );
    const store = async (citation: EPCitation, pdf: FetchedPdf | undefined, isAnnotated: boolean): Promise<string | null> =>
      pdf instanceof Uint8Array
        ? media.createMediaFile(new File([pdf as BlobPart], citationPdfFileName(citation, isAnnotated), { type: 'application/pdf' }))
        : null;
    await services.inTurn(async () => {
      epProsecution.citationPdfs = await Promise.all(
        clean.map(async ({ info, result }) => ({
          citationId: info.id,
          cleanHash: await store(info, result, false),
          annotatedHash: await store(info, annotated.find((other) => other.info.id === info.id)?.result, true),
        })),
      );
    });
  } finally {
    loading.dismiss();
  }
}
