/** The steps to a European response, in their order. Their ids are the last part of their routes. */
import type { BuilderStep } from '../../prosecution/package-builder/step-frame.gts';

export const epBuilderSteps: readonly BuilderStep[] = [
  { id: 'ep-prosecution', title: 'Upload EP Office Action' },
  { id: 'claims', title: 'Add & Review Claims' },
  { id: 'office-action', title: 'Review Office Action' },
];
