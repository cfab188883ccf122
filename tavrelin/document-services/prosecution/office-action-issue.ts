/** The issues that an examiner raised, read out of the office action's stored HTML. */
import { cached } from '@glimmer/tracking';
import { expandNumberRanges } from '../../claim-language/number-ranges.ts';
import { formatList } from '../../claim-language/format-list.ts';
import { captureException } from '../../common/report.ts';
import { epIssueCategories, type EpIssueCategory, type EpIssueDefinition } from '../../editor/issue-categories.ts';
import { decodeEpIssueData, getCategoryAnnotation, getIssueId } from '../../editor/marker-names.ts';
import { issueCategoryLabel, isUsIssueCategory, usCategoryFromText, type FoundUsCategory } from './issue-category.ts';
import { claimsAttribute, getIssueMetadata, type IssueMetadata } from './issue-statement.ts';
import { findSentences } from './office-action-sentences.ts';

/** Around an issue in displayed office actions; both carry `data-issue-id`. */
export const issueStatementClasses = { start: 'js-issue-statement-start', end: 'js-issue-statement-end' } as const;

interface IssueClass<Issue> {
  new (startMarker: Element, endMarker: Element): Issue;
}

export abstract class BaseIssue {
  /** The `issue-start` element and the `issue-end` element of the same name. */
  readonly startMarker: Element;
  readonly endMarker: Element;

  constructor(startMarker: Element, endMarker: Element) {
    this.startMarker = startMarker;
    this.endMarker = endMarker;
  }

  /** In the order of the text. One without an end is reported and left out. */
  static getIssuesFromElement<Issue extends BaseIssue>(this: IssueClass<Issue>, element: Element): Issue[] {
    const ends = new Map(Array.from(element.querySelectorAll('issue-end'), (end) => [end.getAttribute('name'), end] as const).reverse());
    return Array.from(element.querySelectorAll('issue-start')).flatMap((start) => {
      const name = start.getAttribute('name');
      const end = ends.get(name);
      if (name !== null && end) return new this(start, end);
      captureException("Issue doesn't have end marker", { id: getIssueId(name ?? '') });
      return [];
    });
  }
  static getIssuesFromHtml<Issue extends BaseIssue>(this: IssueClass<Issue> & typeof BaseIssue, html: string): Issue[] {
    return this.getIssuesFromElement(new DOMParser().parseFromString(html, 'text/html').body) as unknown as Issue[];
  }
  /** By id. */
  static getIssueDataFromHtml<Issue extends BaseIssue>(this: IssueClass<Issue> & typeof BaseIssue, html: string): Record<string, Issue> {
    return Object.fromEntries((this.getIssuesFromHtml(html) as unknown as Issue[]).map((issue) => [issue.id, issue]));
  }

  abstract readonly category: string;

  protected get markerName(): string {
    return this.startMarker.getAttribute('name') ?? '';
  }
  get id(): string {
    return getIssueId(this.markerName);
  }
  get range(): Range {
    const range = this.startMarker.ownerDocument.createRange();
    range.setStartAfter(this.startMarker);
    range.setEndBefore(this.endMarker);
    return range;
  }
  @cached
  get text(): string {
    return this.range.toString();
  }
  /** "Claims 1-3 stand together. They are rejected …": the sentences beside it may name its claims. */
  @cached
  get metadata(): IssueMetadata {
    const own = getIssueMetadata(this.text);
    return own.claims ? own : getIssueMetadata(this.text, this.neighbours);
  }
  private get neighbours(): readonly string[] {
    const { range, startMarker, endMarker } = this;
    range.setStartBefore(startMarker.parentElement!.firstChild!);
    range.setEndBefore(startMarker);
    const before = range.toString();
    range.setEndAfter(endMarker.parentElement!.lastChild!);
    range.setStartAfter(endMarker);
    const behind = range.toString().trimStart();
    return [before.slice(findSentences(before).at(-1)?.start), behind.slice(0, findSentences(behind)[0]?.end)];
  }
  get claimsArray(): readonly number[] {
    return this.metadata.claims ?? [];
  }
  /** "1–3 and 5". */
  get claims(): string {
    return formatList(this.claimsArray);
  }
  /** "1-3, 5", for the attribute of the displayed issue. */
  get claimsAttr(): string {
    return claimsAttribute(this.claimsArray);
  }
  get subject(): IssueMetadata['subject'] {
    return this.metadata.subject;
  }
  get displayCategory(): string {
    return issueCategoryLabel(this.category);
  }
}

export class USIssue extends BaseIssue {
  /** Chosen by a person; wins over the computed category when it is one of ours. */
  get categoryAnnotation(): string | null {
    return getCategoryAnnotation(this.markerName);
  }
  @cached
  get category(): FoundUsCategory {
    const { categoryAnnotation } = this;
    return isUsIssueCategory(categoryAnnotation) ? categoryAnnotation : usCategoryFromText(this.text, this.metadata);
  }
  get superCategory(): Exclude<FoundUsCategory, '112_a' | '112_b'> {
    const { category } = this;
    return category === '112_a' || category === '112_b' ? '112' : category;
  }
  get authority(): string | null {
    return this.metadata.authority;
  }
  /** Over prior art, or for double patenting. */
  get isArtRejection(): boolean {
    return ['102', '103', 'doublePatenting'].includes(this.superCategory);
  }

  /** "claims 1–3 are rejected"; empty when the issue names no claims. */
  formatClaims(singularSuffix = '', pluralSuffix = ''): string {
    const { length } = this.claimsArray;
    if (!length) return '';
    return (length === 1 ? `claim ${this.claims} ${singularSuffix}` : `claims ${this.claims} ${pluralSuffix}`).trim();
  }

  get citationsArray(): readonly Element[] {
    return [...this.range.cloneContents().querySelectorAll('.js-cited-art')];
  }
  /** From the first citation to the last, with what stands between them. */
  formatCitations(): string {
    const content = this.range.cloneContents();
    const citations = content.querySelectorAll('.js-cited-art');
    if (!citations.length) return '';
    const range = content.ownerDocument.createRange();
    range.setStartBefore(citations[0]!);
    range.setEndAfter(citations[citations.length - 1]!);
    return range.toString().trim();
  }
  /** "Smith in view of Jones and Lee". */
  formatShortCitations(): string {
    const [first = '', ...others] = this.citationsArray.map((citation) =>
      (citation.querySelector('.js-cited-art-short') ?? citation).textContent.replace(/\W+$/, ''),
    );
    return [first, formatList(others)].filter(Boolean).join(' in view of ');
  }
}

export class EPIssue extends BaseIssue {
  get issueDefinition(): EpIssueDefinition {
    const category = getCategoryAnnotation(this.markerName) || 'unknown';
    return epIssueCategories.find((definition) => definition.category === category) ?? epIssueCategories.at(-1)!;
  }
  get category(): EpIssueCategory {
    return this.issueDefinition.category;
  }
  /** Type, "-" and number, such as "Article-56". */
  get authority(): string {
    return this.issueDefinition.authority;
  }
  /** What the marker says counts more than the text. */
  @cached
  override get metadata(): IssueMetadata {
    const metadata = getIssueMetadata(this.text);
    const { issueData } = decodeEpIssueData(this.markerName);
    if (!issueData) return { ...metadata, authority: null };
    const { authorityType, authorityNumber, claims } = issueData;
    const authority = authorityType && authorityNumber ? `${authorityType}-${authorityNumber}` : null;
    return { ...metadata, claims: expandNumberRanges(claims ?? ''), authority };
  }
}
