/** The text of a Word file with its comments and changes, for tests. */
import type { Docx } from '../../docx-library/docx.ts';

/**
 * "[A:inserted]" by Ann, "{B:deleted}" by Bob, "<commented>", "_underlined_", "~struck~"; "¶" is the break of a paragraph, and "row" or
 * "cell" stands before those that are changed as a whole.
 */
export function showChanges(docx: Pick<Docx, 'body'>): string {
  return read(docx.body).replace(/¶$/, '');
}

function read(element: Element): string {
  return Array.from(element.children, (child) => {
    switch (child.localName) {
      case 'ins':
      case 'del':
        return showChange(child, read(child));
      case 'commentRangeStart':
        return '<';
      case 'commentRangeEnd':
        return '>';
      case 't':
      case 'delText':
        return showLook(child);
      case 'p':
        return read(child) + showMarks(child.querySelectorAll(':scope > *|pPr > *|rPr > *'), '¶');
      case 'tr':
        return showMarks(child.querySelectorAll(':scope > *|trPr > *|ins, :scope > *|trPr > *|del'), 'row', '') + read(child);
      case 'tc':
        return showMarks(child.querySelectorAll(':scope > *|tcPr > *|cellIns, :scope > *|tcPr > *|cellDel'), 'cell', '') + read(child);
      default:
        return child.localName.endsWith('Pr') ? '' : read(child);
    }
  }).join('');
}

function showChange(change: Element, content: string): string {
  const text = `${change.getAttribute('w:author')!.replace('KV: ', '')[0]}:${content}`;
  return /ins$/i.test(change.localName) ? `[${text}]` : `{${text}}`;
}

const showMarks = (marks: Iterable<Element>, content: string, without = content): string =>
  [...marks].reduceRight((text, mark) => showChange(mark, text === without ? content : text), without);

function showLook(text: Element): string {
  const has = (name: string) => text.parentElement!.querySelector(`:scope > *|rPr > *|${name}`);
  const sign = has('strike') ? '~' : has('u') ? '_' : '';
  return sign + text.textContent + sign;
}
