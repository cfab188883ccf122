/** Gives elements the size that their labels need. Linked steps of a flowchart make room. */
import type { ElementCell } from '../cells/cell.ts';
import type { Figure } from '../figures/figure.ts';
import { keepFlowchartSpacing, keepStepsOnPage } from '../figures/flowchart-spacing.ts';
import { trackCellChangeOperation } from './cell-operations.ts';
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
