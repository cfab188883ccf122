/** How cells are drawn on a paper, and the measuring that other code needs of it. */
import type { dia, g } from '@joint/core';
import type { NumberPosition } from '../cells/cell-styles.ts';
import type { Point, Size } from '../cells/cell-attributes.ts';
import type { BaseElementModel, CellModel, DrawingElement } from '../cells/graph-models.ts';

/** Draws a `qv.Element` with its outside number and lead line. */
export interface ElementView extends dia.ElementView<DrawingElement> {
  /** In the element's own coordinates. */
  getLeadLinePath(connectionAngle: number, leadLineAngle: number, leadLineLength: number): g.Line;
  /** The size that fits the label; undefined when the shape has no label inside. */
  fitToLabel(direction: 'horizontal' | 'vertical'): Size | undefined;
  /** A preview: the element keeps its own position. */
  layoutOutsideNumber(position: NumberPosition): void;
  /** Takes over the path as the path editor drew it. */
  pathEditUpdate(): void;
}

export interface ViewFunctions {
  viewClassForModel(model: CellModel): typeof dia.ElementView | typeof dia.LinkView;
  /**
   * Where a line that comes in from `line.start` meets the visible parts of the node.
   * `useFudgeFactor`: also outlines up to 2 pixels beside the line. `isLeadline`: without a hit, the line's end.
   */
  visibleBoundaryPoint(
    line: g.Line,
    view: dia.ElementView,
    magnet: SVGElement,
    options?: { readonly useFudgeFactor?: boolean; readonly isLeadline?: boolean },
  ): g.Point;
  /** With an off-screen copy in its shape's default size, which exists only during the call. */
  withTemporaryElementView<View extends dia.ElementView, Result>(
    element: BaseElementModel,
    paper: dia.Paper,
    viewClass: new (...args: never[]) => View,
    action: (view: View) => Result,
  ): Result;
  /** SVG path data. Default offset: 19; negative bends to the other side. */
  leadLinePathData(start: Point, end: Point, offset?: number): string;
  /** Throws when that end has no element. */
  moveLinkAnchorToBoundary(link: dia.LinkView, end: 'source' | 'target'): void;
}

/** Shown on the selected element; each changes it in a "pointer" batch. */
export const elementToolNames = ['connection-points', 'number-lead-line-angle', 'lead-line-position'] as const;

/** Of the application, beside the diagram library's own. */
export const ownRouterName = 'oneSideRightAngle';
export const ownConnectionPointName = 'legacyBoundary';
