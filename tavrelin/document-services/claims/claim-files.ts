/** Reads and writes all that is stored of the claims but their texts. */
import type { LoadOptions } from '../base/document-service.ts';
import { entryPaths } from '../storage/entry-paths.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import type { ClaimsService } from './claims-service.ts';
import { readClaims, readClaimsIndex, readClaimTagTemplates, readTransformationTemplates } from './read-claims.ts';
import type { ClaimReferenceWordings, ClaimsData, StoredClaim, StoredClaimsIndex, TransformationTemplates } from './stored-claims.ts';

export interface ClaimsToLoad extends ClaimsData {
  readonly templates: TransformationTemplates;
  readonly wordings: ClaimReferenceWordings | null;
}

/** Without options for a reload, which reads what the present program has written. */
export async function readClaimFiles(filesystem: Filesystem, options?: LoadOptions): Promise<ClaimsToLoad> {
  return {
    ...(options ? await readClaims(filesystem, options) : await readClaimsIndex(filesystem)),
    templates: await readTransformationTemplates(filesystem),
    wordings: await readClaimTagTemplates(filesystem),
  };
}

export function writeClaimFiles(filesystem: Filesystem, service: ClaimsService): void {
  const index: StoredClaimsIndex = {
    claims: service.claims.map(({ contentFileName: filename, amendingState: { previousStatus, statusAction } }): StoredClaim => {
      return { filename, ...(previousStatus && { previousStatus }), ...(statusAction && { statusAction }) };
    }),
    numIndependent: service.claims.filter(({ isIndependent }) => isIndependent).length,
    statusStyleData: { capitalization: service.statusCapitalization, bold: service.statusIsBold, italic: service.statusIsItalic },
  };
  filesystem.createFile(entryPaths.claims.index).setJson(index);
  for (const [path, template] of [
    [entryPaths.claims.transformationCrm, service.customTransformationTemplateCRM],
    [entryPaths.claims.transformationApparatus, service.customTransformationTemplateApparatus],
    [entryPaths.claims.claimToSummary, service.customClaimToSummaryTemplate],
    [entryPaths.claims.claimPhrases, service.customClaimPhrases],
  ] as const) {
    if (template) filesystem.createFile(path).setJson({ template });
    else filesystem.getFile(path)?.delete();
  }
  filesystem.createFile(entryPaths.claims.multipleDependentText).setJson(service.claimTagTemplateData.templates);
}
