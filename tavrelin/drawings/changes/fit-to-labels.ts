/** Gives elements the size that their labels need. Linked steps of a flowchart make room. */
import type { ElementCell } from '../cells/cell.ts';
import type { Figure } from '../figures/figure.ts';
import { keepFlowchartSpacing, keepStepsOnPage } from '../figures/flowchart-spacing.ts';
import { isFlowchartStep } from '../figures/flowchart-order.ts';
import { trackCellChangeOperation } from './cell-operations.ts';
import { trackCellChanges, type CellChange } from './object-changes.ts';
import { sizePropApplies } from './property-host.ts';
import type { Operation } from './undo-stack.ts';

export const canFitToLabel = (element: ElementCell): boolean =>
  !element.isLocked && sizePropApplies(element) && element.shape !== 'numberLabel';

export function trackFitToLabelsOperation(
  figure: Figure,
  elements: readonly ElementCell[],
  direction: 'horizontal' | 'vertical',
): Operation | undefined {
  const fitted = elements.filter(canFitToLabel);
  const fit = () => {
    for (const element of fitted) keepFlowchartSpacing(element, () => figure.canvas.autosizeElement(element, direction));
    keepStepsOnPage(figure);
  };
  return trackCellChangeOperation(figure, figure.elements, ['size', 'position'], fit, fitted);
}

/** A step of a flowchart whose words need more height gets it. Gives what changed, of the next steps too. */
export function growToLabel(figure: Figure, step: ElementCell): readonly CellChange[] {
  if (!isFlowchartStep(step) || !canFitToLabel(step)) return [];
  const { width, height } = step.size;
  const isInRow = linksOf(figure, step).some((other) => other && Math.abs(middleOf(other) - middleOf(step)) < 1);
  const grow = () => {
    keepFlowchartSpacing(step, () => {
      figure.canvas.autosizeElement(step, 'vertical');
      if (step.size.height < height) step.resize(width, height);
      if (isInRow) step.translate(0, (height - step.size.height) / 2); // its arrow stays level
    });
    keepStepsOnPage(figure);
  };
  return trackCellChanges(figure.elements, ['size', 'position'], grow).changes;
}

const middleOf = ({ position, size }: ElementCell): number => position.y + size.height / 2;
const linksOf = ({ links }: Figure, { id }: ElementCell) =>
  links
    .map((link) => [link.getSourceElement(), link.getTargetElement()])
    .flatMap((ends) => (ends.some((end) => end?.id === id) ? ends.filter((end) => end?.id !== id) : []));
