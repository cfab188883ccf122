/** Whether margins leave room on the paper. All lengths are in twips, 1440 to the inch. */
import type { PageSides } from '../document-services/base/page-dimensions.ts';

const PAPER = { a4: { height: 16833.6, width: 11908.8 }, letter: { height: 15840, width: 12240 } };

export function marginsFit({ top, bottom, left, right }: PageSides, isPageSizeA4: boolean): boolean {
  const { height, width } = PAPER[isPageSizeA4 ? 'a4' : 'letter'];
  return top + bottom <= height && left + right <= width;
}
