/** The claims that a European response amends: from Word into the builder, and from there into the response. */
import type Owner from '@ember/owner';
import { captureException } from '../../common/report.ts';
import { setTracking } from '../../document-services/claims/amending-state.ts';
import type { Claim } from '../../document-services/claims/claim.ts';
import { extractDataFromClaims, importClaimsIntoServices, parseClaimsFromHtml } from '../../document-services/claims/import-claims.ts';
import { importedClaimFor, showImportedClaimNumbers } from '../../document-services/prosecution/claim-groups.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { ZipFilesystem } from '../../document-services/storage/zip-filesystem.ts';
import { readWordClaims } from '../../prosecution/word-claims.ts';
import type AppConfigService from '../../services/app-config.ts';
import type MetricsService from '../../services/metrics.ts';
import type SystemMessageService from '../../services/system-message.ts';

const NO_CLAIMS =
  'We were unable to extract claims from this document. Please ensure claims follow standard formatting (e.g., "Claim 1." or "1." followed by claim text on the same line) and try again.';

/** Shows its own messages. */
export async function loadClaimsFromDocx(owner: Owner, file: File, services: ServicesManager): Promise<void> {
  const messages = owner.lookup('service:system-message') as SystemMessageService;
  const loading = messages.loading();
  try {
    await importClaimsFromDocx(owner, file, services);
  } catch (error) {
    captureException(error);
    messages.error(`Sorry, we could not parse ${file.name}. Please contact Kelvo support.`);
  }
  loading.dismiss();
}

/** Into the text of the builder, which stays as it is when the file has no claims. */
export async function importClaimsFromDocx(owner: Owner, file: File, services: ServicesManager): Promise<void> {
  const { features } = owner.lookup('service:app-config') as AppConfigService;
  const metrics = owner.lookup('service:metrics') as MetricsService;
  const { zip, claimset } = await readWordClaims(file, {
    isChemDrawJsEnabled: !!features.ChemDrawJS,
    trackChanges: false,
    trackEvent: (event) => metrics.trackEvent(event),
  });
  const html = claimset.claims
    .map(({ claimNumber, document, paragraphs }) => {
      paragraphs[0]?.prepend(`${claimNumber}. `);
      return document.body.innerHTML;
    })
    .join('');
  if (!html.trim()) return void (owner.lookup('service:system-message') as SystemMessageService).error(NO_CLAIMS);
  await zip.updateZipObj();
  const media = await services.media.prepareMergeFromFilesystem(new ZipFilesystem(zip.zipObj));
  await services.inTurn(() => {
    services.media.mergeFromFilesystem(media);
    services.epProsecution.claimsHtml = html;
  });
}

/** In place of all claims. What they say now is what their changes are compared with. */
export async function importClaimsFromHtmlForEPAmending(
  claimsHtml: string,
  services: Pick<ServicesManager, 'claims' | 'epProsecution'>,
): Promise<void> {
  const { claims, epProsecution } = services;
  await importClaimsIntoServices(services, extractDataFromClaims(await parseClaimsFromHtml(claimsHtml)));
  epProsecution.importedClaimList = claims.claims.map(({ id, html }) => ({ id, html }));
  showImportedClaimNumbers(claims.claims, epProsecution);
}

const followed = new WeakSet<Claim>();

/**
 * Changes are tracked in imported claims only. A claim gets an editor of its own when it is first clicked. Until then all share one, in
 * which a reference that gets another number is a change, too; exports print new claims without such marks.
 */
export function syncClaimsTrackChanges({ claims, epProsecution }: Pick<ServicesManager, 'claims' | 'epProsecution'>): void {
  for (const claim of claims.claims) {
    const track = (editor = claim.body.editor) => setTracking(editor, !!importedClaimFor(epProsecution, claim));
    if (claim.body.editor) track();
    else setTracking(claim.body.content.editor, !!epProsecution.importedClaimList?.length);
    if (followed.has(claim)) continue;
    followed.add(claim);
    claim.body.on('awake', (editor) => track(editor));
  }
}
