/** The numbers that a part can take by counting on from the part before it. */
import { TemplateExpression } from '../../claim-language/template-expression.ts';
import type { UndoStack } from '../../drawings/changes/undo-stack.ts';
import { trackSetPartIncrement } from '../../drawings/changes/part-operations.ts';
import { partIncrementOptions } from '../../drawings/figures/part.ts';
import type { DocumentPart } from '../../drawings/figures/parts-service.ts';

export interface NumberOption {
  readonly number: string;
  /** 0: the number of the figure itself. */
  readonly increment: number;
}

export function numberOptions(part: DocumentPart): readonly NumberOption[] {
  const { series, increment: current, isFigurePart, subNumber } = part;
  const { majorNumber } = part.numbering.bySeries;
  const previous = series.parts[series.parts.indexOf(part) - 1];
  const before = previous?.numbering.bySeries.minorNumber ?? 0;
  const options = partIncrementOptions
    .filter((increment) => isFigurePart || increment !== current)
    .map((increment) => {
      const minorNumber = new TemplateExpression('CountBy', increment).render(before).slotVal;
      return { number: `${majorNumber}${String(minorNumber).padStart(2, '0')}${subNumber}`, increment };
    });
  return previous || series.hasFigurePart ? options : [{ number: `${majorNumber}00`, increment: 0 }, ...options];
}

/** One undo step, if anything changes. */
export function setIncrement(part: DocumentPart, increment: number, undoStack: UndoStack): void {
  const operation = trackSetPartIncrement(part, () => {
    if (increment === 0) part.series.hasFigurePart = true;
    else {
      if (part.isFigurePart) part.series.hasFigurePart = false;
      part.increment = increment;
    }
  });
  if (operation) undoStack.add(operation);
}

/** "(FP)" for the part that numbers the figure. */
export const incrementTitle = ({ numbering, increment }: DocumentPart): string =>
  numbering.bySeries.minorNumber === 0 ? '(FP)' : `(count by ${increment})`;
