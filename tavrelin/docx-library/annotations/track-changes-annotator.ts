/** Writes tracked insertions and deletions. */
import { renameText } from './accept-changes.ts';
import { DocxAnnotator } from './docx-annotator.ts';
import { cloneElement, ooxmlEl, toElements, type Elements } from '../ooxml-functions.ts';

export interface TrackChangeOptions {
  readonly date?: Date;
}

export class TrackChangesAnnotator extends DocxAnnotator {
  get insertSelector(): string {
    return `*|ins${this.attrSelector}`;
  }
  get deleteSelector(): string {
    return `*|del${this.attrSelector}`;
  }
  get annotationSelector(): string {
    return `${this.insertSelector},${this.deleteSelector}`;
  }

  makeAnnotation(tag: string, date?: Date): Element {
    if (tag !== 'ins' && tag !== 'del') throw new Error(`Unknown annotation tag ${tag}`);
    return ooxmlEl(tag, this.newAnnotationAttrs(date));
  }
  makeInsertElement(date?: Date): Element {
    return this.makeAnnotation('ins', date);
  }
  makeDeleteElement(date?: Date): Element {
    return this.makeAnnotation('del', date);
  }

  trackInsertion(elements: Elements, options?: TrackChangeOptions): Element {
    return this.trackChange(elements, { ...options, insert: true });
  }
  trackDeletion(elements: Elements, options?: TrackChangeOptions): Element {
    return this.trackChange(elements, { ...options, insert: false });
  }
  /** The change holds copies; the elements themselves leave the document. Text that this annotator changed so already stays. */
  trackChange(elements: Elements, { insert = false, date }: TrackChangeOptions & { readonly insert?: boolean } = {}): Element {
    const tracked = toElements(elements);
    const known = findAround(tracked, insert ? this.insertSelector : this.deleteSelector);
    if (known) return known;
    const change = insert ? this.makeInsertElement(date) : this.makeDeleteElement(date);
    change.append(...tracked.map((element) => cloneElement(element)));
    if (!insert) this.fixDeletionTextRuns(change);
    replaceElements(tracked, change);
    return change;
  }

  /** What this annotator inserted before is replaced without a trace. */
  replaceElement(oldElements: Elements, newElement: Element, options?: TrackChangeOptions): void {
    const old = toElements(oldElements);
    if (findAround(old, this.insertSelector)) {
      replaceElements(old, newElement);
      return;
    }
    if (!newElement.isConnected) old.at(-1)!.after(newElement);
    this.trackDeletion(old, options);
    this.trackInsertion(newElement, options);
  }

  append(changeElement: Element, ...nodes: Node[]): void {
    if (changeElement.matches(this.insertSelector)) this.appendToInsertion(changeElement, ...nodes);
    else if (changeElement.matches(this.deleteSelector)) this.appendToDeletion(changeElement, ...nodes);
    else throw new Error('Cannot append to unknown change element');
  }
  appendToInsertion(changeElement: Element, ...nodes: Node[]): void {
    changeElement.append(...nodes);
  }
  appendToDeletion(changeElement: Element, ...nodes: Node[]): void {
    changeElement.append(...nodes);
    this.fixDeletionTextRuns(changeElement);
  }
  prependToDeletion(changeElement: Element, ...nodes: Node[]): void {
    changeElement.prepend(...nodes);
    this.fixDeletionTextRuns(changeElement);
  }
  fixDeletionTextRuns(changeElement: Element): void {
    for (const text of changeElement.querySelectorAll('*|t')) {
      if (text.tagName === 'w:t') text.replaceWith(renameText(text, 'delText'));
    }
  }
}

const findAround = (elements: readonly Element[], selector: string): Element | undefined =>
  elements.map((element) => element.closest(selector)).find((found) => found !== null) ?? undefined;

/** The new element stands where the last one stood. */
function replaceElements(elements: readonly Element[], newElement: Element): void {
  elements.at(-1)!.before(newElement);
  for (const element of elements) element.remove();
}
