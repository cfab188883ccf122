/** Puts the marks and new texts of a reviewed paragraph into the paragraph of the Word file, at their words. */
import { findDifferences, type Difference } from '../../common/text/differences.ts';
import type { Docx } from '../../docx-library/docx.ts';
import { findChildByTag, ooxmlEl } from '../../docx-library/ooxml-functions.ts';
import { makeTextRun } from '../../docx-library/run-text.ts';
import { cutRuns } from '../../docx-library/run-texts.ts';
import { markerGroup, markerGroups } from '../../editor/marker-names.ts';
import { makeMarkerElement } from '../kelvo-marker.ts';
import type { ReviewMark, WordItem } from './reviewed-text.ts';

const BREAK = 'kelvoBreak';

export function annotateParagraph(docx: Docx, paragraph: Element, items: readonly WordItem[]): void {
  if (items.every(({ kind }) => kind === 'text')) return;
  const runs = docx.getVisibleRuns(paragraph);
  const known = items.map((item) => (item.kind === 'text' && !item.isNew ? item.text : '')).join('');
  const differences = findDifferences(known.split(''), docx.getTextOfRuns(runs).split(''));
  const added: { readonly offset: number; readonly item: WordItem }[] = [];
  let offset = 0;
  for (const item of items) {
    if (item.kind === 'text' && !item.isNew) offset += item.text.length;
    else added.push({ offset: placeIn(differences, offset, isStart(item)), item });
  }
  for (const [at, here] of [...Map.groupBy(added, (each) => each.offset)].sort(([one], [other]) => other - one))
    insertAt(
      docx,
      paragraph,
      at,
      here.map(({ item }) => item),
    );
  for (const mark of [...paragraph.querySelectorAll(BREAK)].reverse()) splitAt(paragraph, mark);
}

/**
 * Word ignores comments in text boxes and notes: they go around the run that these hang on. Changes cannot be written there; then the
 * result is false.
 */
export function annotateBeside(run: Element | undefined, marks: readonly ReviewMark[]): boolean {
  const comments = marks.filter(({ name }) => markerGroup(name) === markerGroups.comment);
  for (const mark of run ? comments : [])
    if (mark.startOrEnd === 'start') run!.before(makeMarkerElement(mark));
    else run!.after(makeMarkerElement(mark));
  return comments.length === marks.length && !!(run ?? !marks.length);
}

/** Where a comment or deletion starts: it begins at its first letter, not at blanks before it that the review lacks. */
const isStart = (item: WordItem): boolean =>
  item.kind === 'mark' && item.startOrEnd === 'start' && !item.name.startsWith('suggestion:insertion');

/** In the text of the file: it may lack a picture's placeholder, or have a number more. */
function placeIn(differences: readonly Difference[], offset: number, isAfterBlanks: boolean): number {
  const before = differences.findLast(({ from }) => from < offset || (isAfterBlanks && from === offset));
  if (!before) return offset;
  return offset < before.to ? before.end : offset - before.to + before.end;
}

function insertAt(docx: Docx, paragraph: Element, offset: number, items: readonly WordItem[]): void {
  const [before, after] = cutRuns(docx, docx.getVisibleRuns(paragraph), offset);
  const [previous, next] = [before.at(-1), after[0]];
  const format = findChildByTag(previous ?? next ?? paragraph, 'w:rPr');
  const elements = items.map((item) => {
    if (item.kind === 'mark') return makeMarkerElement(item);
    if (item.kind === 'break') return paragraph.ownerDocument.createElementNS(null, BREAK);
    return makeTextRun(item.text, copyFormat(format));
  });
  const isBetween = previous && next && previous.parentElement === next.parentElement;
  const wrapper = isBetween && next.parentElement!;
  const isOnlyMarks = items.every(({ kind }) => kind === 'mark');
  if (wrapper && wrapper !== paragraph && !isOnlyMarks && /^(?:del|hyperlink|ins|move.*)$/.test(wrapper.localName)) {
    // not part of what another has inserted
    const rest = wrapper.cloneNode(false) as Element;
    while (next.nextSibling) rest.append(next.nextSibling);
    rest.prepend(next);
    wrapper.after(...elements, rest);
  } else if (next && (isBetween || isOnlyMarks || isFree(next))) next.before(...elements);
  else if (previous) (isFree(previous) ? previous : outermost(previous, paragraph)).after(...elements);
  else if (next) outermost(next, paragraph).before(...elements);
  else paragraph.append(...elements);
}

const isFree = (run: Element): boolean => /^(?:p|sdtContent)$/.test(run.parentElement!.localName);

function copyFormat(format: Element | null | undefined): Element {
  const copy = format ? (format.cloneNode(true) as Element) : ooxmlEl('rPr');
  for (const change of copy.querySelectorAll('*|rPrChange, *|ins, *|del')) change.remove();
  return copy;
}

function outermost(run: Element, paragraph: Element): Element {
  let element = run;
  while (element.parentElement !== paragraph) element = element.parentElement!;
  return element;
}

/** What follows goes on in a paragraph of its own, with all that stands in it. */
function splitAt(paragraph: Element, mark: Element): void {
  const next = paragraph.cloneNode(false) as Element;
  for (const { name } of [...next.attributes]) if (/paraId|textId|rsid/.test(name)) next.removeAttribute(name);
  const format = findChildByTag(paragraph, 'w:pPr');
  if (format) {
    next.append(format.cloneNode(true));
    findChildByTag(format, 'w:sectPr')?.remove(); // the last one ends the section
  }
  let from = mark;
  while (from.parentElement !== paragraph) from = from.parentElement!;
  while (from.nextSibling) next.append(from.nextSibling);
  mark.remove();
  paragraph.after(next);
}
