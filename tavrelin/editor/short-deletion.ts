/** Which deletions of a claim practice writes in double brackets: few letters of one block. */
import type { Editor, ModelRange } from 'ckeditor5';
import { getRangeText } from './fields/model-text.ts';

const LONGEST = 5;

export function isShortDeletion({ model }: Editor, markerName: string, range: ModelRange): boolean {
  if (!markerName.startsWith('suggestion:deletion') || range.start.parent !== range.end.parent) return false;
  if ([...range.getItems()].some((item) => item.is('element', 'imageInline') || item.is('element', 'mathml'))) return false;
  return getRangeText(model, range).length <= LONGEST;
}
