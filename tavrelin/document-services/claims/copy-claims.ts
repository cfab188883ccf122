/** New claims from those that are there: copies, and claims of other categories. All go to the end of the list. */
import { captureException } from '../../common/report.ts';
import { copyContent } from '../../editor/fields/copy-content.ts';
import { newReferences } from './claim-references.ts';
import type { Claim } from './claim.ts';
import type { ClaimsService } from './claims-service.ts';
import { rewordClaimPreamble, rewordWholeClaim } from './reword-claim.ts';

/** They are not in the list yet. Fills the record from old to new ids. */
export function copyClaims(service: ClaimsService, claims: readonly Claim[], newIds: Record<string, string>): Claim[] {
  return claims
    .toSorted((one, other) => one.number - other.number)
    .map((claim) => {
      const copy = service.createClaim({ previousStatus: statusOfNew(claim) });
      copy.withoutDirty(() => copy.domContainer.setFromDocumentFragment(copyContent(claim.domContainer)));
      newIds[claim.id] = copy.id;
      return copy;
    });
}

const statusOfNew = ({ isAmending }: Claim) => (isAmending ? 'new' : null);

export async function duplicateClaims(service: ClaimsService, claims: readonly Claim[]): Promise<Claim[]> {
  const newIds: Record<string, string> = {};
  const copies = await service.cloneClaims(claims, newIds);
  return append(service, copies, () => newIds);
}

/** A claim of another category that refers back to the method claim. */
export async function transformToDependentClaim(
  service: ClaimsService,
  claim: Claim,
  kind: 'crm-short' | 'apparatus-short',
): Promise<Claim | null> {
  if (claim.type !== 'method') {
    captureException('Claim is not a transformable method claim.');
    return null;
  }
  const { preamble } = kind === 'crm-short' ? service.transformationTemplateCRM[kind] : service.transformationTemplateApparatus[kind];
  const html = rewordClaimPreamble(claim, { preambleTemplate: preamble, verbTense: 'infinitive', preface: '', shortForm: true });
  return service.addClaim({ html, previousStatus: statusOfNew(claim) });
}

/** Claims of another category that depend on each other as the method claims do. */
export async function transformClaimFamily(
  service: ClaimsService,
  claims: readonly Claim[],
  kind: 'family-crm' | 'family-apparatus',
): Promise<Claim[] | null> {
  if (claims.some(({ type }) => type !== 'method')) {
    captureException('Some selected claims are not transformable method claims.');
    return null;
  }
  const template = kind === 'family-crm' ? service.transformationTemplateCRM : service.transformationTemplateApparatus;
  const newIds: Record<string, string> = {};
  const copies = await service.cloneClaims(claims, newIds);
  for (const copy of copies) {
    copy.html = rewordWholeClaim(copy, template);
    copy.domContainer.execute('autoIndentClaim', copy.domContainer.modelRoot);
  }
  return append(service, copies, (copy) => newReferences(copy, newIds));
}

/** `newValues` says which references in a copy lead to other copies. */
function append(service: ClaimsService, copies: Claim[], newValues: (copy: Claim) => Readonly<Record<string, string>>): Claim[] {
  service.claims = [...service.claims, ...copies];
  const { tagRenderings } = service.tagging;
  for (const copy of copies) copy.domContainer.remapTags(newValues(copy), tagRenderings);
  service.setDirty();
  service.setTaggablesDirty();
  return copies;
}
