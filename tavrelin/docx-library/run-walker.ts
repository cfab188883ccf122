/**
 * Walks the paragraphs and runs of a Word document. Whatever counts text positions gets its runs from here.
 * Text in hyperlinks, tracked moves, text boxes and notes is not read.
 */
const blockContainers = new Set(['tbl', 'tr', 'tc', 'sdt', 'sdtContent']);
const inlineContainers = new Set(['ins', 'del', 'fldSimple', 'smartTag', 'sdt', 'sdtContent', 'oMathPara']);
const roots = new Set(['body', 'hdr', 'ftr']);

export const isRun = (element: Element): boolean => element.localName === 'r' || element.localName === 'oMath';
const isParagraph = (element: Element): boolean => element.localName === 'p';
const isInlineItem = (element: Element): boolean =>
  isRun(element) || element.localName === 'commentRangeStart' || element.localName === 'commentRangeEnd';

const holdsRuns = (name: string): boolean => blockContainers.has(name) || inlineContainers.has(name) || name === 'p';
const holdsParagraphs = (name: string): boolean => blockContainers.has(name);
const holdsInlineItems = (name: string): boolean => inlineContainers.has(name);

/** A formula counts as one run. The element itself may be one. */
export function collectRuns(element: Element, found: Element[] = []): Element[] {
  if (!isInText(element, isRun, holdsRuns, true)) return found;
  if (isRun(element)) found.push(element);
  else collect(element, isRun, holdsRuns, found);
  return found;
}

/** An element with no document root above it has no paragraphs. */
export function collectParagraphs(element: Element): Element[] {
  if (!isInText(element, isParagraph, holdsParagraphs, false)) return [];
  return isParagraph(element) ? [element] : collect(element, isParagraph, holdsParagraphs);
}

/** Runs, formulas and the marks of comment ranges, also of paragraphs that stand in comments. */
export const paragraphInlineItems = (paragraph: Element): Element[] => collect(paragraph, isInlineItem, holdsInlineItems);

/** The nearest `w:ins` or `w:del` around a run. */
export function findTrackedChange(run: Element): Element | null {
  for (let parent = run.parentElement; parent && inlineContainers.has(parent.localName); parent = parent.parentElement) {
    if (parent.localName === 'ins' || parent.localName === 'del') return parent;
  }
  return null;
}

/** A paragraph may stand in a text box inside another one, so the ancestors decide. */
function isInText(element: Element, isWanted: Test<Element>, isContainer: Test<string>, whenDetached: boolean): boolean {
  for (let at: Element | null = element; at; at = at.parentElement) {
    if (roots.has(at.localName)) return true;
    if (!isContainer(at.localName) && !(at === element && isWanted(at))) return false;
  }
  return whenDetached;
}

type Test<Subject> = (subject: Subject) => boolean;

function collect(element: Element, isWanted: Test<Element>, isContainer: Test<string>, found: Element[] = []): Element[] {
  for (let child = element.firstElementChild; child; child = child.nextElementSibling) {
    if (isWanted(child)) found.push(child);
    else if (isContainer(child.localName)) collect(child, isWanted, isContainer, found);
  }
  return found;
}
