/** A small method with a dependent claim, as a template words it. */
import { rewordClaimPreamble, rewordWholeClaim } from '../../../../document-services/claims/reword-claim.ts';
import type { GeneratedClaimWording } from '../../../../document-services/claims/claim-templates.ts';

type SourceClaim = Parameters<typeof rewordWholeClaim>[0];

const reference = {
  tagData: { type: 'claim', value: 'sample', text: 'claim 1', rendering: 'default' },
} as unknown as SourceClaim['parentTag'];
const method: SourceClaim = {
  id: 'sample',
  html: '<p>A method comprising:</p><p>receiving a signal from a sensor; and</p><p>storing the signal.</p>',
  parentTag: undefined,
  parents: [],
};
const dependent: SourceClaim = {
  id: 'dependent',
  html: '<p>The method of claim 1, further comprising sending an alert.</p>',
  parentTag: reference,
  parents: [],
};

/** HTML of each claim. */
export function generatedSample(template: GeneratedClaimWording, short: string): string[] {
  const options = { preambleTemplate: short, verbTense: template.verbTense, preface: '', shortForm: true };
  const claims = [rewordWholeClaim(method, template), rewordWholeClaim(dependent, template), rewordClaimPreamble(method, options)];
  return claims.map((claim) => claim.replaceAll('claim 0', 'claim 1')); // the number comes with the claim
}
