/**
 * Names of the batches in which the user's tools change a sheet. Each finished one becomes one undo step, so what a tool changes
 * outside of them can't be undone; only a link's ends and bends can, when the change has the option `ui`.
 */
import type { ElementAttributes, LinkAttributes } from '../cells/cell-attributes.ts';

export const graphBatches = [
  /** One element, its outside number or its lead line; or a link with free ends. */
  'pointer',
  'selection-translate',
  'free-transform',
  'path-edit',
  'arrowhead-move',
  'anchor-move',
  'segment-move',
  'vertex-add',
  'vertex-move',
  /** A link drawn out of an element, which is added when the drag starts. */
  'halo',
] as const;

/** What the tools change. All else that changes meanwhile follows from it. */
export const toolAttributes = {
  elements: ['position', 'size', 'angle', 'numberPosition', 'pathData'],
  links: ['source', 'target', 'vertices', 'routing', 'routerArgs'],
} as const satisfies { readonly elements: readonly (keyof ElementAttributes)[]; readonly links: readonly (keyof LinkAttributes)[] };
