/** Numbers, dependencies and statuses of the claims of a Word file. What is wrong comes as XML, which parsed claims take in. */
import { applyStatusCase } from '../../claim-language/claims/status-case.ts';
import { formatList } from '../../claim-language/format-list.ts';
import { validatorKeys, type ValidatorKey } from '../../claim-language/validator-keys.ts';
import { escapeMarkup } from '../../common/text/element-text.ts';
import { parseXml } from '../dom/parse-xml.ts';
import type { OoxmlClaim } from '../patent/ooxml-claim.ts';
import type { OoxmlClaimset } from '../patent/ooxml-claimset.ts';

/**
 * What a finding is about: the claim's number, the claim it depends on, or its status. "Apply markup" asks for its amendments to be
 * made part of the text.
 */
export type ClaimAnchor = 'label' | 'parent' | 'status' | 'apply markup';

interface ClaimNumberFinding {
  readonly validator: ValidatorKey;
  readonly claim: OoxmlClaim;
  readonly anchor: ClaimAnchor;
  readonly meta: string;
  /** Markup: `<claim number="3">claim 3</claim>` becomes a link. */
  readonly message: string;
  /** Takes the place of the anchor. */
  readonly suggestion?: string;
}

export function checkClaimNumbers(claimset: OoxmlClaimset): Element {
  let last = 0;
  const isAmendment = claimset.claims.some(({ displayStatus }) => displayStatus); // an application as filed has no statuses
  const findings = claimset.claims.flatMap((claim) => {
    const own = [...checkNumber(claim, last + 1), ...checkParents(claimset, claim)];
    last = claim.numbers.at(-1) ?? last + 1;
    return isAmendment ? [...own, ...checkStatus(claim)] : own;
  });
  return parseXml(`<claim-number-validations>${findings.map(write).join('')}</claim-number-validations>`).documentElement;
}

function write({ claim, message, suggestion, ...fields }: ClaimNumberFinding): string {
  const attributes = Object.entries({ claimid: claim.id, ...fields }).map(([name, value]) => ` ${name}="${escapeMarkup(value)}"`);
  const change = suggestion === undefined ? '' : `<suggestion>${escapeMarkup(suggestion)}</suggestion>`;
  return `<validation${attributes.join('')}><message>${message}</message>${change}</validation>`;
}

const link = (number: number, text = String(number)): string => `<claim number="${number}">${text}</claim>`;

function* checkNumber(claim: OoxmlClaim, expected: number): Generator<ClaimNumberFinding> {
  if (!claim.claimLabel || claim.intNumber === expected) return;
  const message = `Claims are numbered consecutively. This should be claim ${expected}.`;
  // a list's own number cannot be written over
  const suggestion = claim.getClaimLabelElement().length ? claim.claimLabel.trim().replace(/\d+/, String(expected)) : undefined;
  yield { validator: validatorKeys.unexpectedNumbers, claim, anchor: 'label', meta: 'Unexpected claim number', message, suggestion };
}

function* checkParents(claimset: OoxmlClaimset, claim: OoxmlClaim): Generator<ClaimNumberFinding> {
  const orphan = { validator: validatorKeys.orphan, claim, anchor: 'parent', meta: 'Invalid parent claim' } as const;
  for (const number of claim.parentNumbers) {
    const parent = claimset.closest(claim, number);
    if (!parent) yield { ...orphan, message: `Claim ${number} does not exist.` };
    else if (parent.isCanceled) yield { ...orphan, message: `${link(number, `Claim ${number}`)} is canceled.` };
    else if (number >= claim.intNumber) yield { ...orphan, message: 'A claim can refer only to earlier claims.' };
  }
  const cycle = claimset.getAncestorCycle(claimset.collectAncestors(claim).errors);
  if (cycle[0] !== claim || cycle.length < 2) return; // told at the first of them
  const message = `Claims ${formatList(cycle.map(({ intNumber }) => link(intNumber)))} depend on each other.`;
  yield { validator: validatorKeys.circularity, claim, anchor: 'parent', meta: 'Dependency loop', message };
}

function* checkStatus(claim: OoxmlClaim): Generator<ClaimNumberFinding> {
  const common = { validator: validatorKeys.claimStatus, claim, meta: 'Unexpected status' } as const;
  if (!claim.displayStatus) {
    yield { ...common, anchor: 'label', message: 'In an amendment every claim has a status.' };
    return;
  }
  const isChanged = claim.preAmendmentText !== claim.postAmendmentText;
  const suggest = (status: string) => `(${applyStatusCase(status, claim.statusCase)})`;
  if (isChanged && /^(?:original|previously presented)$/i.test(claim.displayStatus))
    yield { ...common, anchor: 'status', message: 'This claim is amended.', suggestion: suggest('currently amended') };
  if (!isChanged && claim.isCurrentlyAmended)
    yield { ...common, anchor: 'status', message: 'This claim has no changes.', suggestion: suggest('previously presented') };
}
