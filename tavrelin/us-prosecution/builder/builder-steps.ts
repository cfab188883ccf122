/** The steps to a US response, in their order. A package that only amends claims has no office action to review. */
import type { BuilderStep } from '../../prosecution/package-builder/step-frame.gts';

const steps = [
  { id: 'start', title: 'Upload Office Action' },
  { id: 'template', title: 'Template' },
  { id: 'add-review-claims', title: 'Add & Review Claims' },
  { id: 'review-office-action', title: 'Review Office Action' },
] as const satisfies readonly BuilderStep[];

const claimsOnly = steps.filter(({ id }) => id === 'template' || id === 'add-review-claims');

export const stepsOf = (isClaimsOnly: boolean): readonly BuilderStep[] => (isClaimsOnly ? claimsOnly : steps);
