/**
 * Decides what counts as text in a Word document: whatever counts text positions gets its paragraphs and runs from here.
 * Text boxes and notes are texts of their own, beside a paragraph (`side-texts`).
 */
const groups = ['sdt', 'sdtContent', 'customXml', 'AlternateContent', 'Choice', 'Fallback'];
const blockContainers = new Set(['tbl', 'tr', 'tc', ...groups]);
/** Moved text is deleted at its old place and inserted at the new one. */
const [insertions, deletions] = [new Set(['ins', 'moveTo']), new Set(['del', 'moveFrom'])];
const inlineContainers = new Set([
  ...[...insertions, ...deletions, ...groups],
  ...['hyperlink', 'fldSimple', 'smartTag', 'bdo', 'dir', 'oMathPara'],
]);
const roots = new Set(['body', 'hdr', 'ftr', 'txbxContent', 'footnote', 'endnote']);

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

/** The paragraphs of the body, text box or note that the paragraph stands in. */
export function collectNeighbours(paragraph: Element): Element[] {
  let root: Element | null = paragraph;
  while (root && !roots.has(root.localName)) root = root.parentElement;
  return root ? collectParagraphs(root) : [paragraph];
}

/** What only wraps runs: a content control around it holds them, too. */
export const isInlineWrapper = ({ localName }: Element): boolean => inlineContainers.has(localName) && !localName.startsWith('sdt');

export const isDeletion = ({ localName }: Element): boolean => deletions.has(localName);
export const isInsertion = ({ localName }: Element): boolean => insertions.has(localName);

/** The nearest insertion and the nearest deletion around a run, in this order: text that is deleted again has both. */
export function findTrackedChanges(run: Element): Element[] {
  let [insertion, deletion]: (Element | undefined)[] = [];
  for (let parent = run.parentElement; parent && inlineContainers.has(parent.localName); parent = parent.parentElement) {
    if (isDeletion(parent)) deletion ??= parent;
    else if (isInsertion(parent)) insertion ??= parent;
  }
  return [insertion, deletion].filter((change) => !!change);
}
/** What was moved away or deleted is gone, whoever inserted it. */
export const findTrackedChange = (run: Element): Element | null => findTrackedChanges(run).at(-1) ?? null;
export function isTrackedDeletion(run: Element): boolean {
  const change = findTrackedChange(run);
  return change !== null && isDeletion(change);
}

/** Word stores what older programs do not know a second time, in another way: the first branch with text counts. */
export function chooseBranch(alternatives: Element): Element | null {
  let branch = alternatives.firstElementChild;
  while (branch && !branch.querySelector('*|t')) branch = branch.nextElementSibling;
  return branch ?? alternatives.firstElementChild;
}

/** A paragraph may stand in a text box inside another one, so the ancestors decide. */
function isInText(element: Element, isWanted: Test<Element>, isContainer: Test<string>, whenDetached: boolean): boolean {
  let below: Element | undefined;
  for (let at: Element | null = element; at; at = at.parentElement) {
    if (roots.has(at.localName)) return true;
    if (!isContainer(at.localName) && !(at === element && isWanted(at))) return false;
    if (below && at.localName === 'AlternateContent' && chooseBranch(at) !== below) return false;
    below = at;
  }
  return whenDetached;
}

type Test<Subject> = (subject: Subject) => boolean;

function collect(element: Element, isWanted: Test<Element>, isContainer: Test<string>, found: Element[] = []): Element[] {
  for (let child = element.firstElementChild; child; child = child.nextElementSibling) {
    if (isWanted(child)) found.push(child);
    else if (isContainer(child.localName)) {
      collect((child.localName === 'AlternateContent' && chooseBranch(child)) || child, isWanted, isContainer, found);
    }
  }
  return found;
}
