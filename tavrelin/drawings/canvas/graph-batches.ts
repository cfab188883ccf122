/**
 * Names of the batches in which the paper's tools change the graph. The graph observer turns each finished batch into one undo step.
 * What a tool changes outside them can't be undone, except a link's ends and vertices when the change has the option `ui`.
 */
import type { dia } from '@joint/core';
import type { ElementAttributes, LinkAttributes } from '../cells/cell-attributes.ts';

/** What is compared before and after a batch, and of which cells. A null list: the added link is recorded. */
export const graphBatches = {
  /** Dragging one element, its outside number or its lead line. */
  pointer: { of: 'payload', attributes: ['position', 'numberPosition'] },
  'selection-translate': { of: 'selectedElements', attributes: ['position'] },
  'free-transform': { of: 'selectedElements', attributes: ['size', 'position', 'angle'] },
  'path-edit': { of: 'selectedElements', attributes: ['size', 'position', 'pathData'] },
  'arrowhead-move': { of: 'selectedLink', attributes: ['source', 'target'] },
  'anchor-move': { of: 'selectedLink', attributes: ['source', 'target'] },
  'segment-move': { of: 'selectedLink', attributes: ['routing', 'routerArgs'] },
  /** The link is added when the drag starts. */
  halo: { of: 'addedLink', attributes: null },
  'vertex-add': { of: 'payload', attributes: ['vertices'] },
  'vertex-move': { of: 'payload', attributes: ['vertices'] },
} as const satisfies Record<string, GraphBatchRecord>;

export type GraphBatchName = keyof typeof graphBatches;

interface GraphBatchRecord {
  readonly of: 'payload' | 'selectedElements' | 'selectedLink' | 'addedLink';
  readonly attributes: readonly (keyof ElementAttributes | keyof LinkAttributes)[] | null;
}

/** Argument of the graph's events "batch:start" and "batch:stop". Batches can nest. */
export interface GraphBatch {
  readonly batchName: string;
  /** Required for "pointer", "vertex-add" and "vertex-move". */
  readonly cell?: dia.Cell;
  /** Name or id of the tool. */
  readonly tool?: string;
  readonly ui?: boolean;
}

/** Records a figure's interactive edits from its construction (undo stack, figure) to `destroy`. */
export interface GraphObserver {
  destroy(): void;
}
