/** A method claim as a flowchart, with the steps of the claims it depends on first. */
import { stepsOfParagraph } from '../../claim-language/claims/flowchart-steps.ts';
import { captureException } from '../../common/report.ts';
import type { FlowchartSpec } from '../../drawings/figures/diagram-text.ts';
import { readContent } from '../../editor/fields/copy-content.ts';
import type { Claim } from './claim.ts';

export function claimToDrawingItems(claim: Claim): FlowchartSpec | undefined {
  const { purpose } = claim;
  const own = stepsOf(claim);
  if (claim.type !== 'method' || (!own.length && !purpose)) {
    captureException('Could not parse any drawing items from this claim');
    return undefined;
  }
  const steps = [...claim.ancestry.toReversed().flatMap(stepsOf), ...own];
  const items = steps.map((step, index) => {
    const [id, end] = [String(index), String(index + 1)];
    return { ...step, id, outgoing: index + 1 < steps.length ? [{ start: id, end }] : [] };
  });
  return { purpose, items };
}

const stepsOf = ({ domContainer }: Claim) =>
  Array.from(readContent(domContainer).querySelectorAll('p, li:not(:has(ol, ul))')).flatMap(stepsOfParagraph);
