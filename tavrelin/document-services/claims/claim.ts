/** A claim of the open document. What it depends on is read from the claim references in its text. */
import { cached, tracked } from '@glimmer/tracking';
import { walkClaimGraph } from '../../claim-language/claims/claim-graph.ts';
import type { ClaimStatus } from '../../claim-language/claims/claim-status.ts';
import { claimKindOf, type ClaimKind } from '../../claim-language/claims/method-steps.ts';
import { captureException } from '../../common/report.ts';
import type { RichTextEditor } from '../../editor/create-editor.ts';
import { getRangeText } from '../../editor/fields/model-text.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { SleepingText } from '../../editor/fields/sleeping-text.ts';
import type { PathLocator } from '../../editor/locator.ts';
import type { Tag, Taggable } from '../../editor/taggable.ts';
import { isInStruckText, withoutStruckText } from '../../editor/tagging/struck-text.ts';
import type { TaggableObject } from '../base/tagging-service.ts';
import { claimPath } from '../storage/entry-paths.ts';
import { AmendingState, type ClaimStatusAction } from './amending-state.ts';
import { setTagData } from './claim-references.ts';
import { ClaimTagRendering } from './claim-tag-rendering.ts';
import type { ClaimsService } from './claims-service.ts';
import { takeListings } from './pasted-listing.ts';

export interface NewClaimData {
  /** Default: a random UUID. */
  readonly tagValue?: string;
  readonly html?: string;
  readonly previousStatus?: ClaimStatus | null;
  readonly statusAction?: ClaimStatusAction | null;
  /** Sets the levels of its clauses from their text. */
  readonly autoIndent?: boolean;
}

export class Claim implements TaggableObject {
  readonly tagType = 'claim';
  /** Its id. */
  readonly tagValue: string;
  readonly service: ClaimsService;
  /** Where the text is shown and edited. It has an editor only while a screen shows it. */
  readonly body: SleepingText;
  readonly amendingState: AmendingState;
  readonly tagRenderings: readonly [Taggable];
  /** 1-based place in the list; 0 before it is there. */
  @tracked number = 0;
  /** What it was when an answer to a European office action was begun; shown beside the present one where that differs. */
  @tracked importedNumber: number | undefined;

  constructor(service: ClaimsService, body: SleepingText, { tagValue, previousStatus, statusAction }: NewClaimData & { tagValue: string }) {
    this.service = service;
    this.tagValue = tagValue;
    this.body = body;
    this.tagRenderings = [new ClaimTagRendering(tagValue, [this])];
    this.amendingState = new AmendingState(this, previousStatus, statusAction);
    body.on('change', (flags) => service.onClaimDirty(this, flags));
    body.on('awake', (editor) => {
      this.showLabel(editor);
      takeListings(this, editor);
      editor.ui.focusTracker.on('change:isFocused', (_event, _name, isFocused) => isFocused || service.tagTypedReferences());
    });
  }

  destroy(): void {
    this.amendingState.destroy();
    this.body.destroy().catch(captureException);
  }

  get id(): string {
    return this.tagValue;
  }
  get defaultRendering(): Taggable {
    return this.tagRenderings[0];
  }
  getRendering(name: string): Taggable | undefined {
    return this.tagRenderings.find((rendering) => rendering.name === name);
  }

  // Its text

  /** Ask each time: it is another one when the text wakes or falls asleep. */
  get domContainer(): RichText {
    return this.body.content;
  }
  /** Wait for `body.wake()` to have one. */
  get editor(): RichTextEditor | undefined {
    return this.body.editor;
  }
  get html(): string {
    return this.domContainer.html;
  }
  set html(html: string) {
    this.domContainer.html = html;
  }
  /** One line per block that has text. Deleted text does not count. */
  @cached
  get text(): string {
    const { domContainer } = this;
    domContainer.follow();
    const { model, modelRoot } = domContainer;
    const lines = Array.from(modelRoot.getChildren(), (block) => {
      const written = withoutStruckText(model, model.createRangeOn(block));
      return written.map((range) => getRangeText(model, range)).join('');
    });
    return lines
      .map((line) => line.replaceAll(/\s+/g, ' ').trim())
      .filter(Boolean)
      .join('\n');
  }
  @cached
  get type(): ClaimKind {
    return claimKindOf(this.text.split('\n', 1)[0]!);
  }
  /** HTML such as "for closing a valve", from the first paragraph of the claim it depends on; may be empty. */
  get purpose(): string {
    const [first = ''] = this.independentAncestor?.html.split(/<\/(?:p|li)>/, 1) ?? [];
    return /\bfor\s+\w+ing\b.*?(?=,?(?:\s+the\s+\w+)?\s+comprising\b)/is.exec(first)?.[0] ?? '';
  }

  get numberText(): string {
    return `claim ${this.number}`;
  }
  get contentFileName(): string {
    return `${this.id}.html`;
  }
  get contentFilePath(): string {
    return claimPath(this.id);
  }
  get locator(): PathLocator {
    return { path: this.contentFilePath };
  }
  get isAmending(): boolean {
    return this.amendingState.isAmending;
  }

  // Its place among the claims

  get claimset(): readonly Claim[] {
    return this.service.claims;
  }
  get previousClaim(): Claim | undefined {
    return this.claimset[this.number - 2];
  }
  /** Meant by "the preceding claim", or by "any preceding claim" and "the preceding claims". Canceled ones are not. */
  getPrecedingClaims(words: string): readonly Claim[] {
    const preceding = this.claimset.slice(0, this.number - 1).filter(({ id }) => !this.service.index.lapsed.has(id));
    return /claims$|\b(?:any|one|either)\b/i.test(words) ? preceding : preceding.slice(-1);
  }
  get nextClaim(): Claim | undefined {
    return this.claimset[this.number];
  }

  /** Names the claims that this one depends on. */
  @cached
  get parentTag(): Tag | undefined {
    const { domContainer } = this;
    const [first, ...others] = domContainer.tags.filter(({ tagData }) => tagData.type === 'claim' && tagData.meta !== 'claimReference');
    if (!others.length) return first;
    domContainer.follow(); // "claim 1" may be struck, with "claim 2" behind it
    const { model } = domContainer;
    return [first!, ...others].find((tag) => !isInStruckText(model, tag.createRange(model))) ?? first;
  }
  get claimReferenceTags(): readonly Tag[] {
    return this.domContainer.tags.filter(({ tagData }) => tagData.meta === 'claimReference');
  }
  get termTags(): readonly Tag[] {
    return this.domContainer.tags.filter(({ tagData }) => tagData.type === 'term');
  }
  get isIndependent(): boolean {
    const { isCanceled, isNotEntered } = this.amendingState;
    return !this.parentTag && !isCanceled && !isNotEntered;
  }

  /** In claim order, as are all lists of claims here. */
  @cached
  get parents(): readonly Claim[] {
    const ids = this.parentTag?.tagData.value.split(',') ?? [];
    return inOrder(ids.flatMap((id) => this.service.index.get(id) ?? []));
  }
  get children(): readonly Claim[] {
    return this.service.index.childrenOf(this);
  }
  get ancestors(): readonly Claim[] {
    return inOrder(walkClaimGraph<Claim>(({ parents }) => parents, this));
  }
  get descendants(): readonly Claim[] {
    return inOrder(walkClaimGraph<Claim>(({ children }) => children, this));
  }
  /** The way up while there is exactly one parent. */
  get ancestry(): readonly Claim[] {
    const way: Claim[] = [];
    for (let { parents } = this as Claim; parents.length === 1 && !way.includes(parents[0]!); { parents } = parents[0]!)
      way.push(parents[0]!);
    return way;
  }
  get independentAncestor(): Claim | undefined {
    return this.isIndependent ? this : this.ancestry.find(({ isIndependent }) => isIndependent);
  }
  get independentAncestors(): readonly Claim[] {
    return this.isIndependent ? [this] : this.ancestors.filter(({ isIndependent }) => isIndependent);
  }
  /** Each independent ancestor with its descendants. */
  get ancestorFamilies(): readonly (readonly Claim[])[] {
    return this.independentAncestors.map((claim) => [claim, ...claim.descendants]);
  }

  modifyParents(parents: readonly Claim[]): void {
    const { parentTag, domContainer } = this;
    const ids = parents.map(({ id }) => id);
    if (parents.includes(this)) return captureException('Cannot add this claim to its list of parents');
    if (!parentTag) return captureException('Cannot add parents to an independent claim', { ids });
    setTagData(domContainer, parentTag, { value: ids.join(',') });
    this.service.setTaggablesDirty();
  }

  withoutDirty<Result>(action: () => Result): Result {
    return this.domContainer.withChangeFlags({ noDirty: true }, action);
  }

  /** Number and status stand in front of the text, and are none of it. */
  showLabel(editor = this.editor): void {
    if (!editor?.commands.get('updateClaimUIData')) return;
    const { number, importedNumber = number } = this;
    const isOther = importedNumber !== number;
    const label = [
      ['claim-number', isOther ? '' : String(number)],
      ['claim-number-old', isOther ? String(importedNumber) : ''],
      ['claim-number-new', isOther ? String(number) : ''],
      ['claim-status', this.amendingState.displayStatus],
    ] as const;
    for (const [field, text] of label)
      if ((editor.execute('getClaimUIData', field) ?? '') !== text) editor.execute('updateClaimUIData', field, text);
  }
}

const inOrder = (claims: readonly Claim[]): readonly Claim[] => claims.toSorted((one, other) => one.number - other.number);
