/** Bulleted paragraphs of Word become lists, one within the other by their indents. */
import { wordHtmlClasses } from '../../docx-library/word-html.ts';

const BULLET = `.${wordHtmlClasses.autoNumber}[data-is-bullet]`;

export function makeLists(root: HTMLElement): void {
  const lists = new Set<Element>();
  for (const p of root.querySelectorAll<HTMLElement>('p[data-do-not-number]')) {
    const bullet = p.querySelector(BULLET);
    if (!bullet || !p.textContent.trimStart().startsWith(bullet.textContent.trim())) continue;
    bullet.remove();
    const item = root.ownerDocument.createElement('li');
    for (const { name, value } of p.attributes) if (name !== 'data-do-not-number') item.setAttribute(name, value);
    item.append(...p.childNodes);
    const previous = p.previousElementSibling;
    const list = previous?.localName === 'ul' ? previous : root.ownerDocument.createElement('ul');
    if (list === previous) p.remove();
    else p.replaceWith(list);
    list.append(item);
    lists.add(list);
  }
  lists.forEach(nestItems);
}

/** An item stands in a list inside the last item of the level above it. */
function nestItems(list: Element): void {
  const items = [...list.children] as HTMLElement[];
  const indentOf = ({ style }: HTMLElement) => parseInt(style.marginLeft, 10) || 0;
  const indents = [...new Set(items.map(indentOf))].sort((one, other) => one - other);
  const lists = [list];
  list.replaceChildren();
  for (const item of items) {
    const level = indents.indexOf(indentOf(item));
    item.removeAttribute('style');
    lists.length = Math.min(lists.length, level + 1);
    const above = lists.at(-1)!.lastElementChild;
    if (level >= lists.length && above) lists.push(above.appendChild(list.ownerDocument.createElement('ul')));
    lists.at(-1)!.append(item);
  }
}
