/** List paragraphs of Word become lists, one within the other by their indents. Other programs' numbers stay text: they may be cited. */
import { wordHtmlClasses } from '../../docx-library/word-html.ts';

const MARKER = `.${wordHtmlClasses.autoNumber}`;

interface Item {
  readonly element: HTMLElement;
  readonly type: 'ol' | 'ul';
  readonly number: number;
  readonly indent: number;
}

export function makeLists(root: HTMLElement): void {
  const lists: Item[][] = [];
  for (const marker of root.querySelectorAll<HTMLElement>(`p[data-do-not-number] ${MARKER}[data-is-bullet], ${MARKER}[data-list]`)) {
    const p = marker.closest('p');
    if (!p?.textContent.trimStart().startsWith(marker.textContent.trim())) continue;
    marker.remove();
    const element = root.ownerDocument.createElement('li');
    for (const { name, value } of p.attributes)
      if (!/^(?:style|data-do-not-number)$/.test(name) && !value.startsWith('claim-level')) element.setAttribute(name, value);
    element.append(...p.childNodes);
    const { list: type, number } = marker.dataset;
    const item: Item = { element, type: type === 'ol' ? type : 'ul', number: Number(number), indent: indentOf(p) };
    const isNext = lists.at(-1)?.at(-1)?.element === p.previousElementSibling;
    p.replaceWith(element);
    if (isNext) lists.at(-1)!.push(item);
    else lists.push([item]);
  }
  lists.forEach(nestItems);
}

/** Claims have levels. */
const indentOf = ({ className, style }: HTMLElement): number =>
  parseInt(style.marginLeft, 10) || Number(/claim-level-(\d)/.exec(className)?.[1] ?? 0);

/** An item stands in a list inside the last item of the level above it. */
function nestItems(items: readonly Item[]): void {
  const indents = [...new Set(items.map(({ indent }) => indent))].sort((one, other) => one - other);
  const open: { readonly list: HTMLElement; next: number }[] = [];
  for (const { element, type, number, indent } of items) {
    const level = Math.min(indents.indexOf(indent), open.length);
    open.length = Math.min(open.length, level + 1);
    const same = open[level];
    if (same?.list.localName !== type || (type === 'ol' && same.next !== number)) {
      const list = element.ownerDocument.createElement(type);
      if (number > 1) list.setAttribute('start', String(number));
      if (level) open[level - 1]!.list.lastElementChild!.append(list);
      else element.before(list);
      open[level] = { list, next: number };
    }
    open[level]!.list.append(element);
    open[level]!.next++;
  }
}
