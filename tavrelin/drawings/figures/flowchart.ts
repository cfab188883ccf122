/** Laying out flowcharts, reading their order and keeping their steps apart. None of it records undo steps. */
import type { DrawingsService } from './drawings-service.ts';
import type { DocumentPart, DocumentPartSeries } from './parts-service.ts';
import type { Cell, ElementCell, LinkCell } from '../cells/cell.ts';
import type { FlowchartSpec, SequenceDiagram } from './diagram-text.ts';
import type { Figure } from './figure.ts';
import type { Direction } from '../canvas/sheet-paper.ts';

/** Centimetres; whole pixels in the drawing. */
export const flowchartGaps = { horizontal: 1.75, vertical: 0.6 } as const;

export interface FlowchartFunctions {
  /** `addToExisting`: only steps and links, no routine and no descriptions. */
  generateFlowchartOnFigure(figure: Figure, flowchart: FlowchartSpec, addToExisting?: boolean): void;
  drawSequenceDiagram(figure: Figure, diagram: SequenceDiagram): void;
  /** New order of the parts of the figure's series; undefined when it follows the flowchart already. */
  flowchartPartOrder(figure: Figure): readonly DocumentPart[] | undefined;

  /** The one step that is linked on that side. */
  linkedNeighbourInDirection(
    element: ElementCell,
    direction: Direction,
  ): { readonly link: LinkCell; readonly element: ElementCell } | undefined;
  /** Moves the neighbour and all steps after it; gives what moved. */
  pushFlowchartElementsApart(
    neighbour: ElementCell,
    element: ElementCell,
    direction: Direction,
    options?: { readonly ignoreElements?: readonly ElementCell[] },
  ): readonly Cell[];
  /** Around a change of the element's size. */
  keepFlowchartSpacing(element: ElementCell, resize: () => void): void;

  figureGroupOfSeries(series: DocumentPartSeries, drawings: DrawingsService): readonly Figure[] | undefined;
  isFlowchartStepPart(part: DocumentPart, drawings: DrawingsService): boolean;
}
