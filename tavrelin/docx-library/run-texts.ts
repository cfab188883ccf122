/** The text that a run shows, element by element. Positions in a paragraph's text count these texts, and runs are split by them. */
import type { Docx } from './docx.ts';
import { cloneElement, findDescendantByTags, getOoxAttr, isProperties, setOoxAttr } from './ooxml-functions.ts';
import { WordStyleIds } from './formatting/word-style-ids.ts';
import { copyDeletedMark } from './annotations/deleted-runs.ts';
import { specialCharacters } from './run-text.ts';
import { chooseBranch, isTrackedDeletion } from './run-walker.ts';
import { getNoteMark } from './side-texts.ts';
import { readSymbol } from './symbol-fonts.ts';

export interface RunText {
  readonly text: string;
  readonly el: Element;
}

/** Hidden and tracked deleted runs show none. A formula is one text. */
export function readRunTexts(docx: Docx, run: Element): RunText[] {
  return run.localName === 'r' && (docx.runIsHidden(run) || isTrackedDeletion(run)) ? [] : readAllTexts(docx, run);
}

/** Also those of hidden and deleted runs. */
export function readAllTexts(docx: Docx, run: Element): RunText[] {
  if (run.localName === 'oMath') return [{ text: run.textContent, el: run }];
  const texts: RunText[] = [];
  for (let el = run.firstElementChild; el; el = el.nextElementSibling) {
    const text = readText(docx, run, el);
    if (text !== undefined) texts.push({ text, el });
  }
  return texts;
}

function readText(docx: Docx, run: Element, element: Element): string | undefined {
  switch (element.localName) {
    case 't':
    case 'delText':
      return show(docx, run, trimLostSpaces(docx, element));
    case 'sym':
      return readSymbol(parseInt(element.getAttribute('w:char') ?? '', 16) || 0, element.getAttribute('w:font'));
    case 'instrText':
      return docx.isAutonum(element) ? `${docx.autonumFields.indexOf(element) + 1}.` : undefined;
    case 'footnoteReference':
    case 'endnoteReference':
    case 'footnoteRef':
    case 'endnoteRef':
      return getNoteMark(docx, element);
    case 'ruby':
      return joinTexts(docx, run, element.querySelectorAll('*|rubyBase > *|r > *'));
    case 'AlternateContent':
      return joinTexts(docx, run, chooseBranch(element)?.children ?? []);
    default:
      return specialCharacters.get(element.localName);
  }
}

const joinTexts = (docx: Docx, run: Element, elements: Iterable<Element>): string =>
  Array.from(elements, (element) => readText(docx, run, element) ?? '').join('');

/** Without `xml:space`, Word drops the blanks at both ends. */
function trimLostSpaces(docx: Docx, element: Element): string {
  const text = element.textContent;
  if ((element.getAttribute('xml:space') ?? docx.wDocument.getAttribute('xml:space')) === 'preserve') return text;
  let start = 0;
  let end = text.length;
  while (text[start] === ' ') start++;
  while (end > start && text[end - 1] === ' ') end--;
  return text.slice(start, end);
}

const SYMBOLS = /[\uf000-\uf8ff]/g;

function show(docx: Docx, run: Element, text: string): string {
  const style = docx.stylex.inspectRunStyle(run);
  if (text.search(SYMBOLS) >= 0) {
    const font = style.getAttr('fontName');
    text = text.replace(SYMBOLS, (character) => readSymbol(character.charCodeAt(0), font));
  }
  return style.getAttr('allCaps') && !hasOwnStyle(run) ? text.toUpperCase() : text;
}

/** Headings of our own files are in capitals only by their style, which the application has, too: "Background" stays what it is. */
function hasOwnStyle(run: Element): boolean {
  const style = getOoxAttr(findDescendantByTags(run.closest('*|p'), 'w:pPr', 'w:pStyle'), 'w:val');
  return Object.values<string | null>(WordStyleIds).includes(style) && !findDescendantByTags(run, 'w:rPr', 'w:caps');
}

/** The run that begins at the offset of the runs' joined text, split off where needed. A formula is never split. */
export function splitWr(docx: Docx, offset: number, runs: readonly Element[]): Element | undefined {
  let start = 0;
  for (const run of runs) {
    if (offset === start) return run;
    const texts = readRunTexts(docx, run);
    const end = texts.reduce((sum, { text }) => sum + text.length, start);
    if (offset < end) return run.localName === 'oMath' ? run : splitRun(docx, run, offset - start, texts);
    start = end;
  }
  return undefined;
}

/** The runs before the offset of their joined text, and those from there on. */
export function cutRuns(docx: Docx, runs: readonly Element[], offset: number): [Element[], Element[]] {
  const first = splitWr(docx, offset, runs);
  if (!first) return [[...runs], []];
  const at = runs.indexOf(first);
  if (at >= 0) return [runs.slice(0, at), runs.slice(at)];
  const next = runs.indexOf(first.previousElementSibling!) + 1; // it was split off that one
  return [runs.slice(0, next), [first, ...runs.slice(next)]];
}

/** The same for several offsets in order: one list more than there are offsets. Halving keeps the cost low where a run is cut often. */
export function cutRunsAt(docx: Docx, runs: readonly Element[], offsets: readonly number[]): Element[][] {
  if (!offsets.length) return [[...runs]];
  const middle = offsets.length >> 1;
  const [before, after] = cutRuns(docx, runs, offsets[middle]!);
  const length = docx.getTextOfRuns(before).length; // a formula is not cut
  const others = offsets.slice(middle + 1).map((offset) => offset - length);
  return [...cutRunsAt(docx, before, offsets.slice(0, middle)), ...cutRunsAt(docx, after, others)];
}

function splitRun(docx: Docx, run: Element, offset: number, texts: readonly RunText[]): Element {
  let index = 0;
  while (offset >= texts[index]!.text.length) offset -= texts[index++]!.text.length;
  const { el: element, text } = texts[index]!;

  const rest = cloneElement(run, false);
  copyDeletedMark(run, rest);
  for (let child = run.firstElementChild; child && isProperties(child); child = child.nextElementSibling) rest.append(cloneElement(child));
  if (offset > 0 && element.localName === 't') {
    const stored = trimLostSpaces(docx, element);
    const at = text.length === stored.length ? offset : findStoredOffset(docx, run, stored, offset);
    setPreserved(element, stored);
    splitWt(element, at);
    while (element.nextSibling) rest.append(element.nextSibling);
  } else {
    for (let next: ChildNode | null = element; next;) {
      const moved = next;
      next = next.nextSibling;
      rest.append(moved);
    }
  }
  run.after(rest);
  return rest;
}

/** Splits one `w:t` inside its run, and gives the second half. */
export function splitWt(text: Element, offset: number): Element | undefined {
  const stored = text.textContent;
  if (offset <= 0 || offset >= stored.length) return undefined;
  const second = cloneElement(text);
  setPreserved(text, stored.slice(0, offset));
  setPreserved(second, stored.slice(offset));
  text.after(second);
  return second;
}

/** The `w:t` that begins at the offset of the run's stored text, split off where needed. */
export function ensureWtAtCharOffset(run: Element, offset: number): Element | undefined {
  for (const text of run.querySelectorAll('*|t')) {
    if (offset === 0) return text;
    if (offset < text.textContent.length) return splitWt(text, offset);
    offset -= text.textContent.length;
  }
  return undefined;
}

/** Capitals and symbols may be longer than what is stored ("ß" shows as "SS"). */
function findStoredOffset(docx: Docx, run: Element, stored: string, offset: number): number {
  let at = 0;
  while (at < stored.length && show(docx, run, stored.slice(0, at)).length < offset) at++;
  return at;
}

function setPreserved(element: Element, text: string): void {
  element.textContent = text;
  setOoxAttr(element, 'xml:space', 'preserve');
}
