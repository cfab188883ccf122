/** Makes, finds and removes our content controls in a Word document. Controls of other programs are never touched. */
import { CONTROL_WORD, makeClaimNumberTag } from '../patent/claim-tags.ts';
import { runIsDeleted } from './deleted-runs.ts';
import { DocxAnnotation, type TagQuery } from './docx-annotation.ts';
import type { Docx, InspectedRun } from '../docx.ts';
import { makeIdIterator, type IdIterator } from '../id-iterator.ts';
import { nextIncluding, ooxmlEl } from '../ooxml-functions.ts';
import { isInlineWrapper } from '../run-walker.ts';
import { w } from '../dom/selector-makers.ts';

export { DocxAnnotation, type TagQuery };

const CONTROLS = w`sdt:has(> sdtPr > tag[val~="${CONTROL_WORD}"])`;

/** `root` is the body when absent. */
export class DocxAnnotations {
  readonly docx: Docx;
  readonly idIterator: IdIterator;

  constructor(docx: Docx, { idIterator = makeIdIterator() }: { readonly idIterator?: IdIterator } = {}) {
    this.docx = docx;
    this.idIterator = idIterator;
  }

  get document(): Element {
    return this.docx.body;
  }
  get header(): Element {
    return this.docx.wDefaultHeader;
  }
  get footer(): Element {
    return this.docx.wDefaultFooter;
  }
  getNextId(): number | string {
    return this.idIterator.next().value;
  }

  makeAnnotation(
    tag: string,
    {
      placeholder = '',
      lock = false,
      alias = tag,
    }: { readonly placeholder?: string; readonly lock?: boolean; readonly alias?: string } = {},
  ): DocxAnnotation {
    const control = ooxmlEl('sdt');
    const properties = ooxmlEl('sdtPr');
    properties.append(
      ooxmlEl('id', { val: this.getNextId() }),
      ooxmlEl('tag', { val: CONTROL_WORD }),
      ooxmlEl('alias', { val: alias }),
      ooxmlEl('richText'),
    );
    if (lock) properties.append(ooxmlEl('lock', { val: 'sdtLocked' }));
    control.append(properties, ooxmlEl('sdtContent'));
    const annotation = new DocxAnnotation(control);
    annotation.appendTag(tag);
    if (placeholder) annotation.placeholderText = placeholder;
    return annotation;
  }
  newAnnotationForElement(element: Element, tag: string, options?: Parameters<DocxAnnotations['makeAnnotation']>[1]): DocxAnnotation {
    const annotation = this.makeAnnotation(tag, options);
    element.before(annotation.annotation);
    annotation.appendChild(element);
    return annotation;
  }

  /** Siblings that a control holds already get the tag added there. */
  applyTag(elements: readonly Element[], tag: string): DocxAnnotation | undefined {
    const [first, ...others] = elements;
    if (!first) return undefined;
    const known = this.getAnnotationForElement(first);
    const held = known?.contents() ?? [];
    if (known && held.length === elements.length && held.every((element, index) => element === elements[index])) {
      known.appendTag(tag);
      return known;
    }
    const annotation = this.newAnnotationForElement(first, tag);
    annotation.appendChild(...others);
    return annotation;
  }
  annotateElements(first: Element, last: Element, tag: string): DocxAnnotation | undefined {
    return this.applyTag(this.nextIncluding(first, last), tag);
  }
  nextIncluding(first: Element, last?: Element): Element[] {
    return nextIncluding(first, last);
  }

  /** The control that holds the element directly, or around its tracked change, link or table. */
  getAnnotationForElement(element: Element, tags?: readonly string[]): DocxAnnotation | undefined {
    let start = element;
    while (start.parentElement && isInlineWrapper(start.parentElement)) start = start.parentElement;
    if (start.parentElement?.localName === 'tc') start = start.closest('*|tbl') ?? start;
    const control = start.parentElement?.localName === 'sdtContent' ? start.parentElement.parentElement : null;
    const annotation = control && new DocxAnnotation(control);
    if (!annotation?.tagsArray.includes(CONTROL_WORD)) return undefined;
    return !tags || annotation.hasAnnotationTag(tags.join(', ')) ? annotation : undefined;
  }
  annotationObjectForElement(element: Element): DocxAnnotation {
    return new DocxAnnotation(element);
  }

  findAnnotations(root: Element): Element[] {
    return [...root.querySelectorAll(CONTROLS)];
  }
  getAllAnnotationElements(root: Element = this.document): Element[] {
    return this.findAnnotations(root);
  }
  getAnnotationElements(query?: TagQuery, root?: Element): Element[] {
    const elements = this.getAllAnnotationElements(root);
    return query ? elements.filter((element) => this.hasAnnotationTag(element, query)) : elements;
  }
  getAnnotations(query?: TagQuery, root?: Element): DocxAnnotation[] {
    return this.getAnnotationElements(query, root).map((element) => new DocxAnnotation(element));
  }
  getAnnotationContents(query?: TagQuery, root?: Element): Element[] {
    return this.getAnnotations(query, root).flatMap(({ content }) => content ?? []);
  }
  getAnnotatedContent(query?: TagQuery, root?: Element): Element[] {
    return this.getAnnotations(query, root).flatMap((annotation) => annotation.contents());
  }
  getAnnotatedRunsByTag(query: TagQuery, root?: Element): Element[] {
    return this.docx.getVisibleRuns(this.getAnnotatedContent(query, root));
  }
  getAnnotationById(id: string, root?: Element): Element[] {
    return this.getAllAnnotationElements(root).filter((element) => new DocxAnnotation(element).id === id);
  }

  hasAnnotationTag(element: Element, query: TagQuery): boolean {
    return new DocxAnnotation(element).hasAnnotationTag(query);
  }
  hasClaimTag(element: Element, claimNumber: number): boolean {
    return this.hasAnnotationTag(element, makeClaimNumberTag(claimNumber));
  }
  filterAnnotatedRunsByTag(runs: readonly Element[], ...tags: string[]): Element[] {
    return runs.filter((run) => this.getAnnotationForElement(run, tags));
  }

  getContent(element: Element): Element[] {
    return new DocxAnnotation(element).contents();
  }
  getVisibleRunData(element: Element): InspectedRun[] {
    return this.docx.getVisibleRuns(this.getContent(element)).map((run) => this.docx.inspectRun(run));
  }
  getText(element: Element, filter: (run: InspectedRun) => boolean = () => true): string {
    return this.getVisibleRunData(element)
      .filter(filter)
      .map(({ text }) => text)
      .join('');
  }
  getNonDeletedText(element: Element): string {
    return this.getText(element, ({ wr }) => !runIsDeleted(this.docx, wr));
  }
  /** Without tracked insertions and what amended claims underline. */
  getNonInsertedText(element: Element): string {
    const isInserted = (run: Element) =>
      run.closest(w`ins, moveTo`) !== null || !!this.docx.stylex.inspectRunStyle(run).getAttr('inserted');
    return this.getText(element, ({ wr }) => !isInserted(wr));
  }

  removeAnnotations(root?: Element): this {
    for (const annotation of this.getAnnotations(undefined, root)) annotation.unwrap();
    return this;
  }
}
