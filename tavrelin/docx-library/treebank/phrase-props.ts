/** What the checks know of a phrase, stored inside it: its content words and what was found. */
import { OoxmlPropertySet } from '../patent/ooxml-property-set.ts';
import type { Component } from './component-phrase.ts';

interface Finding {
  /** One of `validatorKeys`. */
  readonly validator: string;
  readonly paragraphId: string;
  readonly phraseId?: string;
  /** Offsets in the text of the paragraph. */
  readonly start: number;
  readonly end: number;
  /** Names the kind of finding. */
  readonly meta: string;
  /** Shared by the parts of one finding only. */
  readonly issueId: number;
}

export interface CommentAnnotation extends Finding {
  readonly type: 'comment';
  readonly anchorText: string;
  /** Text with `<phrase id="np3"/>` and `<paragraph sourceId="7"/>`, which become links. */
  readonly comment: string;
  /** Such links to the phrases for which the same was found. */
  readonly duplicates?: string;
}

export interface SuggestionAnnotation extends Finding {
  readonly type: 'suggestion';
  readonly remove?: string;
  readonly insert?: string;
  /** After this text something is to be inserted. */
  readonly preceding?: string;
}

export type TreebankAnnotation = CommentAnnotation | SuggestionAnnotation;
type New<Annotation> = Omit<Annotation, 'type' | 'issueId'> & { readonly issueId?: number };
type AnnotationQuery = Partial<Omit<CommentAnnotation, 'type'> & Omit<SuggestionAnnotation, 'type'>> & { readonly type?: string };

const ANNOTATION = 'annotation';
const COMPONENT = 'component';
const NO_COMPLAINT = 'noComplaint';
const LAST_ISSUE = 'lastIssue';

export class PhraseProps extends OoxmlPropertySet {
  private known: readonly Component[] | undefined;

  constructor(phrase: Element, propertiesTag = 'phrasePr') {
    super(phrase, { propertiesTag });
  }

  get components(): readonly Component[] {
    return (this.known ??= this.getArray(COMPONENT) as unknown as readonly Component[]);
  }
  set components(components: readonly Component[]) {
    this.setArray(COMPONENT, components);
    this.known = undefined;
  }
  pushComponent(component: Component): void {
    this.pushToArray(COMPONENT, component);
    this.known = undefined;
  }
  get noComplaint(): boolean {
    return this.getBool(NO_COMPLAINT);
  }
  set noComplaint(noComplaint: boolean) {
    this.setBool(NO_COMPLAINT, noComplaint);
  }

  get annotations(): readonly TreebankAnnotation[] {
    return this.getArray(ANNOTATION).map(readAnnotation);
  }
  clearAnnotations(): void {
    this.removeProperty(ANNOTATION);
  }
  /** The texts of comments are not compared. */
  findAnnotation({ comment: _comment, duplicates: _duplicates, ...query }: AnnotationQuery): readonly Element[] {
    const wanted = Object.entries(query);
    const all = this.findProperty(ANNOTATION, { noCache: true })?.toElements() ?? [];
    return all.filter((element) => wanted.every(([name, value]) => element.getAttribute(name) === String(value)));
  }
  updateAnnotation(query: AnnotationQuery, fields: AnnotationQuery): void {
    for (const element of this.findAnnotation(query)) this.setAttrs(element, fields);
  }
  removeAnnotation(query: AnnotationQuery): void {
    for (const element of this.findAnnotation(query)) element.remove();
  }
  pushComment(comment: New<CommentAnnotation>): void {
    this.pushToArray(ANNOTATION, { ...comment, type: 'comment', issueId: this.newIssueId(comment) });
  }
  pushSuggestion(suggestion: New<SuggestionAnnotation>): void {
    this.pushToArray(ANNOTATION, { ...suggestion, type: 'suggestion', issueId: this.newIssueId(suggestion) });
  }
  /** Counted in the text itself, so that a stored one goes on where it stopped. */
  newIssueId({ issueId }: { readonly issueId?: number } = {}): number {
    if (issueId !== undefined) return issueId;
    const { documentElement } = this.root.ownerDocument;
    const next = Number(documentElement.getAttribute(LAST_ISSUE)) + 1;
    documentElement.setAttribute(LAST_ISSUE, String(next));
    return next;
  }
}

export function readAnnotation(fields: Readonly<Record<string, string>>): TreebankAnnotation {
  const { type, start, end, issueId } = fields;
  if (type !== 'comment' && type !== 'suggestion') throw new Error(`unknown annotation type ${JSON.stringify(fields)}`);
  return { ...fields, start: Number(start), end: Number(end), issueId: Number(issueId) } as unknown as TreebankAnnotation;
}
