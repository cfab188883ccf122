/** Runs whose text counts as deleted: by their format, by a tracked deletion, or by a mark of ours that lives in memory only. */
import type { Docx } from '../docx.ts';
import { findDescendantByTags } from '../ooxml-functions.ts';
import { isTrackedDeletion } from '../run-walker.ts';

const marked = new WeakSet<Element>();

export const runIsDeleted = (docx: Docx, run: Element): boolean =>
  marked.has(run) || isTrackedDeletion(run) || !!docx.stylex.inspectRunStyle(run).getAttr('deleted') || isDoublyStruck(run);

/** Word's comparison of two files writes some deletions so. */
function isDoublyStruck(run: Element): boolean {
  const line = findDescendantByTags(run, 'w:rPr', 'w:dstrike');
  return !!line && !/^(?:0|false|off)$/.test(line.getAttribute('w:val') ?? '');
}

/** `DecoratedDocx.serialize` stores it. */
export const markRunDeleted = (run: Element): void => void marked.add(run);

/** For the second half of a run that is split. */
export function copyDeletedMark(run: Element, copy: Element): void {
  if (marked.has(run)) marked.add(copy);
}
