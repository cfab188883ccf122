/** Turns the reviewed claims and office action into a response, and takes it back. */
import type Owner from '@ember/owner';
import { EP_CLAIM_CHART_PATH, type EpClaimChartRequest } from '../../lib/service-interfaces/response-documents.ts';
import { captureException } from '../common/report.ts';
import { findClaims } from '../document-services/claims/import-claims.ts';
import { issueMarkersToStatements } from '../document-services/prosecution/issue-markers.ts';
import { EPIssue } from '../document-services/prosecution/office-action-issue.ts';
import type { ServicesManager } from '../document-services/session/services-manager.ts';
import type ApiService from '../services/api.ts';
import type AppConfigService from '../services/app-config.ts';
import { fetchAndStoreCitationPdfs, isPatentCitation } from './builder/citation-pdfs.ts';
import { importClaimsFromHtmlForEPAmending } from './builder/claims-import.ts';
import { addEpResponseSections } from './writer/response-sections.ts';

/** All that services answer is there before the document changes. */
export async function generateEpPackage(owner: Owner, services: ServicesManager): Promise<void> {
  const { epProsecution } = services;
  await fetchAndStoreCitationPdfs(owner, services);
  const chart = await requestEpClaimChart(owner, services);
  await services.inTurn(async () => {
    await importClaimsFromHtmlForEPAmending(epProsecution.claimsHtml ?? '', services);
    const isError = chart === 'noClaims' || chart === 'responseError';
    epProsecution.rejectionNavigatorData = isError ? undefined : chart;
    epProsecution.rejectionNavigatorError = isError ? chart : undefined;
    await addEpResponseSections(services);
    epProsecution.isPackageBuilt = true;
  });
}

/** A page that sets the claims beside the objections. */
async function requestEpClaimChart(owner: Owner, { epProsecution }: ServicesManager): Promise<string> {
  const { citedArt = [], claimsHtml = '', officeActionHtml = '' } = epProsecution;
  const claims = findClaims(claimsHtml).claims.flatMap(({ blocks }) => blocks.map(({ outerHTML }) => outerHTML));
  if (!claims.length) return 'noClaims';
  const request: EpClaimChartRequest = {
    jurisdiction: 'ep',
    citedArt: citedArt.filter(isPatentCitation).map(({ id, docNumber, formattedDocNumber, pdfLink }) => ({
      ...{ id, shortRef: id, docId: docNumber!, prettyDocId: formattedDocNumber ?? docNumber! },
      ...(pdfLink && { pdfLink }),
    })),
    claimsHtml: claims.join(''),
    officeActionHtml: issueMarkersToStatements(officeActionHtml, EPIssue.getIssueDataFromHtml(officeActionHtml)),
  };
  const { rejectionNavigatorService } = (owner.lookup('service:app-config') as AppConfigService).urls;
  if (!rejectionNavigatorService) return 'responseError';
  try {
    const answer = await (owner.lookup('service:api') as ApiService).fetch(rejectionNavigatorService + EP_CLAIM_CHART_PATH, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(request),
    });
    if (answer.ok) return await answer.text();
    captureException('The claim chart failed', { status: answer.status });
  } catch (error) {
    captureException(error); // the response can be written without it
  }
  return 'responseError';
}

/** Keeps what was reviewed, to build the package anew. */
export function unfinalizePackage({ claims, epProsecution, inTurn, spec }: ServicesManager): Promise<void> {
  return inTurn(() => {
    epProsecution.citationPdfs = undefined;
    for (const claim of [...claims.claims]) claims.deleteClaim(claim);
    for (const section of [...spec.dynamicSections]) spec.deleteSection(section);
    epProsecution.rejectionNavigatorData = epProsecution.rejectionNavigatorError = undefined;
    epProsecution.isPackageBuilt = false;
  });
}
