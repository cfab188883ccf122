/** Shows a place in the document window, selected. */
import type { ModelElement } from 'ckeditor5';
import { captureException } from '../../../common/report.ts';
import shellBridge from '../../../common/shell-bridge.ts';
import type { RichText } from '../../../editor/fields/rich-text.ts';
import type { Match } from './find-text.ts';

interface ShownField {
  readonly path: string;
  readonly domContainer: RichText;
}

export function showInDocument(fields: readonly ShownField[], match: Match): void {
  const field = fields.find(({ domContainer }) => isIn(match, domContainer.modelRoot));
  if (!field) return;
  const { modelRoot } = field.domContainer;
  const place = { path: field.path, range: { start: positionIn(modelRoot, match, 'start'), end: positionIn(modelRoot, match, 'end') } };
  shellBridge.invokeIpcCommand('sendToDocumentWindow', 'scroll-to-editor-range', place).catch(captureException);
}

export const isIn = ({ block }: Match, root: Match['block']): boolean => block.getAncestors({ includeSelf: true }).includes(root);

/** Here a text may be one of many in a hidden editor; the document window gives it an editor alone. */
const positionIn = (root: ModelElement, match: Match, side: 'start' | 'end'): number[] => [
  ...match.block.getPath().slice(root.getPath().length),
  match[side],
];
