/** Marked regions of Word templates that are copied, hidden, replaced or removed. */
import { ooxmlLibraryConfig } from '../package/library-config.ts';
import { wordNamespace } from '../dom/namespaces.ts';
import { insertInOrder } from '../dom/schema-order.ts';
import { createParagraph, deepClone, hasTag } from './template-elements.ts';
import { Field, findAllFields, isFieldNode, isVariableNamed } from './word-fields.ts';

/** What a bookmark covers of one paragraph. Only direct runs and fields count. A table is covered as a whole. */
export interface BookmarkContentGroup {
  /** Or the table. */
  readonly pNode: Element;
  readonly contentNodes: readonly Element[];
  readonly isFullParagraph: boolean;
}

const isContent = (node: Element): boolean => hasTag(node, 'r') || isFieldNode(node);
const isMark = (node: Element): boolean => hasTag(node, 'bookmarkStart') || hasTag(node, 'bookmarkEnd');
const isLoneBreak = (node: Element): boolean => hasTag(node, 'r') && node.childElementCount === 1 && hasTag(node.firstElementChild, 'br');

export class Bookmark {
  readonly xmlDoc: Document;
  readonly startNode: Element;
  readonly endNode: Element;

  constructor(xmlDoc: Document, startNode: Element, endNode: Element) {
    this.xmlDoc = xmlDoc;
    this.startNode = startNode;
    this.endNode = endNode;
  }

  getName(): string {
    return this.startNode.getAttribute('w:name') ?? '';
  }

  /** Empty when a mark stands neither in a paragraph nor beside some. */
  _getContentNodes(): BookmarkContentGroup[] {
    const first = this.#findContainer(this.startNode, 'start');
    const last = this.#findContainer(this.endNode, 'end');
    if (!first || !last) return [];
    const startsInside = first !== this.startNode;
    const endsInside = last !== this.endNode;
    const cover = (pNode: Element): BookmarkContentGroup => {
      const children = [...pNode.children];
      const from = startsInside && pNode === first ? children.indexOf(this.startNode) + 1 : 0;
      const to = endsInside && pNode === last ? children.indexOf(this.endNode) : children.length;
      const contentNodes = children.slice(from, to).filter(isContent);
      return { pNode, contentNodes, isFullParagraph: contentNodes.length === children.filter(isContent).length };
    };
    if (first === last) return [cover(first)];

    const groups = startsInside ? [cover(first)] : [];
    let next = first.nextElementSibling;
    for (; next && next !== last; next = next.nextElementSibling) {
      if (hasTag(next, 'p')) groups.push(cover(next));
      else if (hasTag(next, 'tbl')) groups.push({ pNode: next, contentNodes: [next], isFullParagraph: true });
    }
    if (!next) {
      ooxmlLibraryConfig.logger(`Bookmark '${this.getName()}' does not end beside where it begins.`);
      return [];
    }
    if (endsInside) {
      const group = cover(last);
      // a page break before the mark belongs to what follows
      const contentNodes = group.contentNodes.filter((node) => !isLoneBreak(node));
      if (contentNodes.length) groups.push({ ...group, contentNodes });
    }
    return groups;
  }

  getFields(): Field[] {
    return this._getContentNodes().flatMap(({ contentNodes }) =>
      contentNodes.flatMap((node) => (isFieldNode(node) ? [new Field(this.xmlDoc, node)] : findAllFields(this.xmlDoc, node))),
    );
  }
  getVariableField(name: string): Field | undefined {
    return this.getFields().find((field) => isVariableNamed(field, name));
  }

  /** New paragraphs and tables, not in the document yet. */
  cloneContents(): Element[] {
    return this._getContentNodes().map(({ pNode, contentNodes }) => {
      if (pNode.localName === 'tbl') {
        const table = deepClone(this.xmlDoc, pNode);
        for (const mark of [...table.querySelectorAll('*')].filter(isMark)) mark.remove();
        return table;
      }
      const paragraph = createParagraph(this.xmlDoc, pNode.querySelector('*|pPr'));
      paragraph.querySelector('*|sectPr')?.remove(); // or each copy would begin a new page
      paragraph.append(...contentNodes.map((node) => deepClone(this.xmlDoc, node)));
      return paragraph;
    });
  }

  hide(): void {
    for (const { pNode, contentNodes, isFullParagraph } of this._getContentNodes()) {
      // a simple field has no properties of its own
      const runs = contentNodes.flatMap((node) => (node.localName === 'r' ? node : [...node.querySelectorAll('*|r')]));
      for (const run of runs) insertInOrder(this.#ensureProperties(run, 'rPr'), this.#make('w:vanish'));
      const paragraphs = pNode.localName === 'p' ? [pNode] : [...pNode.querySelectorAll('*|p')];
      for (const paragraph of isFullParagraph ? paragraphs : [])
        insertInOrder(this.#ensureProperties(this.#ensureProperties(paragraph, 'pPr'), 'rPr'), this.#make('w:vanish'));
      // a row whose text is hidden still takes its place
      for (const row of pNode.querySelectorAll('*|tr')) {
        const properties = this.#ensureProperties(row, 'trPr');
        properties.append(this.#make('w:hidden'));
        row.querySelector(':scope > *|tblPrEx')?.after(properties);
      }
    }
  }

  remove(): void {
    for (const { pNode, contentNodes, isFullParagraph } of this._getContentNodes()) {
      if (isFullParagraph) removeParagraph(pNode);
      else for (const node of contentNodes) node.remove();
    }
    this.unBookmark();
  }

  /** They take the place of every paragraph that the bookmark touches. */
  replaceParagraphs(paragraphs: readonly Element[]): void {
    const groups = this._getContentNodes();
    const section = groups.at(-1)?.pNode.querySelector(':scope > *|pPr > *|sectPr');
    groups[0]?.pNode.after(...paragraphs, ...(section ? [this.#endSection(section)] : []));
    for (const { pNode } of groups) removeParagraph(pNode);
    this.unBookmark();
  }

  /** The content stays. */
  unBookmark(): void {
    this.startNode.remove();
    this.endNode.remove();
  }

  #findContainer(mark: Element, name: 'start' | 'end'): Element | undefined {
    const parent = mark.parentNode;
    const parentName = mark.parentElement?.localName;
    if (parentName && /^(?:body|tc|sdtContent)$/.test(parentName)) return mark;
    if (hasTag(parent, 'p')) return parent;
    const fault = parentName ? `has ${parentName} parent, expected body or p.` : 'has non-element parent, which is unexpected.';
    ooxmlLibraryConfig.logger(`Bookmark '${this.getName()}' ${name} node ${fault}`);
    return undefined;
  }

  /** A section's properties stand in its last paragraph. */
  #endSection(properties: Element): Element {
    const [paragraph, format] = [this.#make('w:p'), this.#make('w:pPr')];
    format.append(properties);
    paragraph.append(format);
    return paragraph;
  }

  #ensureProperties(element: Element, localName: 'pPr' | 'rPr' | 'trPr'): Element {
    const found = element.querySelector(`:scope > *|${localName}`);
    if (found) return found;
    const created = this.#make(`w:${localName}`);
    if (element.localName === 'pPr') insertInOrder(element, created);
    else element.prepend(created);
    return created;
  }
  #make(tagName: string): Element {
    return this.xmlDoc.createElementNS(wordNamespace, tagName);
  }
}

/** Other bookmarks keep their marks. */
function removeParagraph(paragraph: Element): void {
  paragraph.before(...[...paragraph.querySelectorAll('*|bookmarkStart, *|bookmarkEnd')].filter(isMark));
  paragraph.remove();
}

export function findAllBookmarks(document: Document): Bookmark[] {
  const ends = new Map(Array.from(document.querySelectorAll('*|bookmarkEnd'), (end) => [end.getAttribute('w:id'), end]));
  const repeated = new Set<Element>();
  const starts = [...document.querySelectorAll('*|bookmarkStart')];
  return starts.flatMap((start, index) => {
    if (repeated.has(start)) return [];
    const id = start.getAttribute('w:id');
    const end = ends.get(id);
    if (end) return [new Bookmark(document, start, end)];
    // LibreOffice begins a bookmark once more in its last paragraph
    const isSame = (other: Element) =>
      other.getAttribute('w:name') === start.getAttribute('w:name') && ends.has(other.getAttribute('w:id'));
    const again = starts.slice(index + 1).find(isSame);
    if (again) {
      repeated.add(again);
      return [new Bookmark(document, start, ends.get(again.getAttribute('w:id'))!)];
    }
    ooxmlLibraryConfig.logger(`Can't find end node for bookmark with id '${id}'.`);
    return [];
  });
}

export const findBookmark = (document: Document, name: string): Bookmark | undefined =>
  findAllBookmarks(document).find((bookmark) => bookmark.getName() === name);
