/**
 * Walks the paragraphs and runs of a Word document. Whatever counts text positions gets its runs from here.
 * Text in hyperlinks, tracked moves, text boxes and notes is not read.
 */
const blockContainers = new Set(['tbl', 'tr', 'tc', 'sdt', 'sdtContent']);
const inlineContainers = new Set(['ins', 'del', 'fldSimple', 'smartTag', 'sdt', 'sdtContent', 'oMathPara']);
const roots = new Set(['body', 'hdr', 'ftr']);

export const isRun = (element: Element): boolean => element.localName === 'r' || element.localName === 'oMath';

/** A formula counts as one run. */
export function collectRuns(element: Element, found: Element[] = []): Element[] {
  return isInText(element, holdsRuns, true) ? walk(element, isRun, holdsRuns, found) : found;
}
const holdsRuns = (name: string) => blockContainers.has(name) || inlineContainers.has(name) || name === 'p';

/** An element with no document root above it has no paragraphs. */
export function collectParagraphs(element: Element): Element[] {
  return isInText(element, holdsParagraphs, false) ? walk(element, (child) => child.localName === 'p', holdsParagraphs, []) : [];
}
const holdsParagraphs = (name: string) => blockContainers.has(name);

/** Runs, formulas and the marks of comment ranges, also of paragraphs that stand in comments. */
export const paragraphInlineItems = (paragraph: Element): Element[] =>
  walkChildren(
    paragraph,
    (child) => isRun(child) || child.localName === 'commentRangeStart' || child.localName === 'commentRangeEnd',
    (name) => inlineContainers.has(name),
    [],
  );

/** The nearest `w:ins` or `w:del` around a run. */
export function findTrackedChange(run: Element): Element | null {
  for (let parent = run.parentElement; parent && inlineContainers.has(parent.localName); parent = parent.parentElement) {
    if (parent.localName === 'ins' || parent.localName === 'del') return parent;
  }
  return null;
}

/** A paragraph may stand in a text box inside another one, so the ancestors decide. */
function isInText(element: Element, isContainer: (name: string) => boolean, whenDetached: boolean): boolean {
  for (let at: Element | null = element; at; at = at.parentElement) {
    if (roots.has(at.localName)) return true;
    if (at !== element && !isContainer(at.localName)) return false;
  }
  return whenDetached;
}

function walk(
  element: Element,
  isWanted: (element: Element) => boolean,
  isContainer: (name: string) => boolean,
  found: Element[],
): Element[] {
  if (isWanted(element)) {
    found.push(element);
    return found;
  }
  return walkChildren(element, isWanted, isContainer, found);
}

function walkChildren(
  element: Element,
  isWanted: (element: Element) => boolean,
  isContainer: (name: string) => boolean,
  found: Element[],
): Element[] {
  for (let child = element.firstElementChild; child; child = child.nextElementSibling) {
    if (isWanted(child)) found.push(child);
    else if (isContainer(child.localName)) walkChildren(child, isWanted, isContainer, found);
  }
  return found;
}
