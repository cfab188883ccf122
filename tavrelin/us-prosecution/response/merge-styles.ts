/** Brings the lists and styles of one Word file into another, whose own ones stay as they are. */
import { captureException } from '../../common/report.ts';
import { wordNamespace } from '../../docx-library/dom/namespaces.ts';
import { WordStyleIds } from '../../docx-library/formatting/word-style-ids.ts';

const elementsOf = (part: Document, name: string): Element[] => [...part.querySelectorAll(`:root > *|${name}`)];
const numberOf = (element: Element, name: string): number => Number(element.getAttribute(`w:${name}`)) || 0;
export const setWordAttribute = (element: Element, name: string, value: string | number): void =>
  element.setAttributeNS(wordNamespace, `w:${name}`, String(value));

/** Gives the new number of each list. */
export function mergeNumbering(source: Document, target: Document): ReadonlyMap<string, string> {
  const abstractLists = copyNumbered(source, target, 'abstractNum', 'abstractNumId');
  const lists = copyNumbered(source, target, 'num', 'numId');
  for (const list of lists.copies) {
    const reference = list.querySelector(':scope > *|abstractNumId');
    const id = reference && abstractLists.ids.get(reference.getAttribute('w:val') ?? '');
    if (id) setWordAttribute(reference, 'val', id);
  }
  return lists.ids;
}

/** Lists stand before their instances, and both before what Word for Mac puts at the end. */
function copyNumbered(source: Document, target: Document, name: 'abstractNum' | 'num', idName: string) {
  const own = elementsOf(target, name);
  const copies = elementsOf(source, name).map((element) => target.importNode(element, true) as Element);
  const ids = new Map<string, string>();
  let next = Math.max(0, ...own.map((element) => numberOf(element, idName))) + 1;
  for (const copy of copies) {
    ids.set(copy.getAttribute(`w:${idName}`) ?? '', String(next));
    setWordAttribute(copy, idName, next++);
    copy.querySelector(':scope > *|nsid')?.remove(); // Word takes lists of one id for the same
  }
  const follower = elementsOf(target, name === 'num' ? 'numIdMacAtCleanup' : 'num')[0] ?? elementsOf(target, 'numIdMacAtCleanup')[0];
  if (own.length) own.at(-1)!.after(...copies);
  else if (follower) follower.before(...copies);
  else target.documentElement.append(...copies);
  return { ids, copies };
}

export function renumberLists(root: ParentNode, lists: ReadonlyMap<string, string>): void {
  for (const reference of root.querySelectorAll('*|numPr > *|numId')) {
    const id = lists.get(reference.getAttribute('w:val') ?? '');
    if (id) setWordAttribute(reference, 'val', id);
  }
}

const idOf = (style: Element): string => style.getAttribute('w:styleId') ?? '';
const nameOf = (style: Element): string =>
  `${style.getAttribute('w:type')} ${style.querySelector(':scope > *|name')?.getAttribute('w:val')?.toLowerCase()}`;

const sizesOf = (style: Element): Element[] => [...style.querySelectorAll(':scope > *|rPr > *|sz, :scope > *|rPr > *|szCs')];

const ownHeadings: Readonly<Record<string, string>> = {
  [WordStyleIds.heading1]: 'paragraph heading 1',
  [WordStyleIds.heading2]: 'paragraph heading 2',
  [WordStyleIds.heading3]: 'paragraph heading 3',
};

/**
 * Gives the ids under which the target has styles that the source calls otherwise: "Normal" may have the id "Standard" there. In a template
 * without styles of ours, headings look like its own headings, and texts like the texts whose place they take (`bodyStyle`).
 */
export function mergeStyles(
  source: Document,
  target: Document,
  lists: ReadonlyMap<string, string>,
  bodyStyle?: string,
): ReadonlyMap<string, string> {
  renumberLists(source, lists);
  deriveClaimLevels(target);
  const own = elementsOf(target, 'style');
  const ids = new Set(own.map(idOf));
  const byName = new Map(own.map((style) => [nameOf(style), idOf(style)]));
  const ownIdOf = (style: Element): string | undefined => {
    const isBody = idOf(style) === WordStyleIds.normal;
    return (
      byName.get(nameOf(style)) ?? (isBody ? (bodyStyle ?? byName.get('paragraph normal')) : byName.get(ownHeadings[idOf(style)] ?? ''))
    );
  };
  const missing = elementsOf(source, 'style').filter((style) => !ids.has(idOf(style)));
  const renamed = new Map(missing.flatMap((style) => (ownIdOf(style) ? [[idOf(style), ownIdOf(style)!]] : [])));
  const size = renamed.has(WordStyleIds.normal) ? sizesOf(missing.find((style) => idOf(style) === WordStyleIds.normal)!)[0] : undefined;
  for (const style of missing) {
    if (renamed.has(idOf(style))) continue;
    const copy = target.importNode(style, true) as Element;
    copy.removeAttribute('w:default');
    renameStyles(copy, renamed);
    for (const same of sizesOf(copy)) if (same.getAttribute('w:val') === size?.getAttribute('w:val')) same.remove();
    target.documentElement.append(copy);
  }
  return renamed;
}

export function renameStyles(root: ParentNode, renamed: ReadonlyMap<string, string>): void {
  if (!renamed.size) return;
  for (const reference of root.querySelectorAll('*|pStyle, *|rStyle, *|tblStyle, *|basedOn, *|next, *|link')) {
    const id = renamed.get(reference.getAttribute('w:val') ?? '');
    if (id) setWordAttribute(reference, 'val', id);
  }
}

const derivedLevels = [3, 4, 5, 6] as const;

/** Templates describe two levels of clauses; deeper ones are indented by the same steps. */
function deriveClaimLevels(styles: Document): void {
  const find = (id: string) => elementsOf(styles, 'style').find((style) => idOf(style) === id);
  const [first, second] = [find(WordStyleIds.claimLevel1), find(WordStyleIds.claimLevel2)];
  if (!first || !second) return;
  const [one, two] = [first, second].map((style) => style.querySelector('*|ind'));
  if (!one || !two) return captureException('Claim styles have no indentation');
  for (const level of derivedLevels) {
    const id = WordStyleIds[`claimLevel${level}`];
    if (find(id)) continue;
    const style = first.cloneNode(true) as Element;
    setWordAttribute(style, 'styleId', id);
    const name = style.querySelector(':scope > *|name');
    if (name) setWordAttribute(name, 'val', `Kelvo Claim Lvl ${level}`);
    const indentation = style.querySelector('*|ind')!;
    for (const attribute of ['firstLine', 'left', 'start']) {
      const [a, b] = [one, two].map((element) => parseInt(element.getAttribute(`w:${attribute}`) ?? '', 10));
      if (Number.isNaN(a! + b!)) indentation.removeAttribute(`w:${attribute}`);
      else setWordAttribute(indentation, attribute, b! + (level - 2) * (b! - a!));
    }
    styles.documentElement.append(style);
  }
}
