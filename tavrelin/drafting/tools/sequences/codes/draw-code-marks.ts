/** Gives the picture of a listing the marks that its editor shows. */
import { textNodes } from '../../../../common/text/text-nodes.ts';
import type { MoleculeType } from '../../../../document-services/references/sequence.ts';
import { codeMarkClasses, findCodeMarks, type CodeMarkGroup } from './code-marks.ts';

export function drawCodeMarks(picture: Element, moleculeType: MoleculeType): void {
  const paragraph = picture.querySelector('p');
  if (!paragraph) return;
  const text = paragraph.textContent;
  const classes = new Array<string>(text.length).fill('');
  for (const [group, ranges] of Object.entries(findCodeMarks(text, moleculeType)))
    for (const [start, end] of ranges) for (let at = start; at < end; at++) classes[at] += ` ${codeMarkClasses[group as CodeMarkGroup]}`;
  let begin = 0;
  for (const node of textNodes(paragraph)) {
    const end = begin + node.length;
    const pieces: (string | Element)[] = [];
    for (let start = begin, at = begin + 1; at <= end; at++) {
      if (at < end && classes[at] === classes[start]) continue;
      pieces.push(piece(text.slice(start, at), classes[start]!));
      start = at;
    }
    begin = end;
    if (pieces.length > 1 || pieces[0] instanceof Element) node.replaceWith(...pieces);
  }
}

function piece(text: string, classes: string): string | Element {
  if (!classes) return text;
  const span = document.createElement('span');
  span.className = classes.trim();
  span.textContent = text;
  return span;
}
