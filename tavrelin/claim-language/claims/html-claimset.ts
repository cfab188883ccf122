/**
 * Claims held as marked HTML paragraphs, as imports produce them.
 * The first block of a claim holds its label, status and body, each in a span; further blocks hold a body only.
 */
import { TreeReading } from '../../common/text/tree-version.ts';
import { CachedLinkedClaim, type LinkedClaim } from './claim-base.ts';
import { ClaimGraph } from './claim-graph.ts';
import { ClaimsetBase } from './claimset-base.ts';
import type { StatusCase } from './claim-status.ts';
import { acceptAmendments } from './html-rollover.ts';
import { detectStatusCase } from './status-case.ts';
import { visibleText } from '../visible-text.ts';

/** On every block of a claim, beside one "js-claim-<number>" per number of its label. */
export const CLAIM_CLASS = 'js-claim';
/** Spans inside the blocks. */
export const claimSpanClasses = {
  label: 'js-claim-label',
  status: 'js-claim-status',
  body: 'js-claim-body',
  reference: 'js-claim-ref',
} as const;

/** One block of a claim, without label and status. */
export class ClaimParagraph {
  readonly block: HTMLElement;

  constructor(block: HTMLElement) {
    this.block = block;
  }

  /**
   * The clone of the block is shallow, so it keeps the tag and its attributes but no content; deep
   * copies of the body spans are then put in. Whatever stands outside a body span, such as label
   * and status, is thereby left out, and the document itself isn't touched.
   */
  #bodies(): HTMLElement {
    const copy = this.block.cloneNode() as HTMLElement;
    copy.append(...[...this.block.querySelectorAll(`.${claimSpanClasses.body}`)].map((body) => body.cloneNode(true)));
    return copy;
  }
  get html(): string {
    return this.outerHTML;
  }
  get outerHTML(): string {
    return this.#bodies().outerHTML;
  }
  get text(): string {
    return this.#bodies().textContent;
  }
}

/** Alone it is a claim set of one. */
export class HtmlClaim extends CachedLinkedClaim<HTMLElement> {
  readonly blocks: HTMLElement[];
  readonly statusCase: StatusCase;
  readonly id: number = 0;
  /**
   * The graph is built anew on each reading, so it follows later changes to the blocks.
   * HtmlLinkedClaim replaces this set with the one it belongs to.
   */
  readonly claimset: LinkedClaim<HTMLElement>['claimset'] = {
    claims: [this],
    get graph() {
      return new ClaimGraph(this.claims);
    },
  };

  constructor(blocks: Iterable<HTMLElement>, statusCase: StatusCase = 'lower') {
    super();
    // Copied into an array of its own, because removeP splices it and must not shorten a list of
    // the caller's.
    this.blocks = [...blocks];
    this.statusCase = statusCase;
  }

  /**
   * The copied blocks have no parent and no siblings. The clone of a linked claim is a plain claim
   * again, with id 0 and a set of its own.
   */
  clone(): HtmlClaim {
    return new HtmlClaim(copies(this.blocks), this.statusCase);
  }

  /**
   * Looks only inside the blocks, never at the blocks themselves, and stops at the first block
   * with a match.
   */
  queryOne(selector: string, blocks: readonly HTMLElement[] = this.blocks): HTMLElement | null {
    for (const block of blocks) {
      const element = block.querySelector<HTMLElement>(selector);
      if (element) return element;
    }
    return null;
  }
  query(selector: string, blocks: readonly HTMLElement[] = this.blocks): HTMLElement[] {
    return blocks.flatMap((block) => [...block.querySelectorAll<HTMLElement>(selector)]);
  }

  getClaimLabelElement(): HTMLElement | null {
    return this.queryOne(`.${claimSpanClasses.label}`);
  }
  getClaimReferenceElement(): HTMLElement | null {
    return this.queryOne(`.${claimSpanClasses.reference}`);
  }
  getClaimStatusElement(): HTMLElement | null {
    return this.queryOne(`.${claimSpanClasses.status}`);
  }
  /**
   * Setting textContent replaces whatever the span held, including marks of insertion or deletion.
   * Without a status span nothing is written and the result is null.
   */
  setClaimStatusElement(text: string): HTMLElement | null {
    const element = this.getClaimStatusElement();
    if (element) element.textContent = text;
    return element;
  }
  /** Without deleted text: "claim 1" amended to "claim 2" must not read "claim 12". */
  getText(element: HTMLElement | null | undefined): string {
    return element ? visibleText(element) : '';
  }

  /**
   * The result is a fixed array and no live collection, so acceptAmendments can replace the
   * elements while it walks through them.
   */
  getInsertedElements(): HTMLElement[] {
    return this.query('ins');
  }
  getDeletedElements(): HTMLElement[] {
    return this.query('del');
  }
  getClaimRefs(blocks?: readonly HTMLElement[]): HTMLElement[] {
    return this.query(`.${claimSpanClasses.reference}`, blocks);
  }
  getClaimBodies(blocks?: readonly HTMLElement[]): HTMLElement[] {
    return this.query(`.${claimSpanClasses.body}`, blocks);
  }

  get html(): string {
    return this.blocks.map(({ outerHTML }) => outerHTML).join('');
  }
  /**
   * Label and status are included, as whole blocks are read. For "a <del>red</del><ins>blue</ins>
   * lid" this gives "a red lid", and postAmendmentText gives "a blue lid".
   */
  get preAmendmentText(): string {
    return textWithout('ins', this.blocks);
  }
  get postAmendmentText(): string {
    return textWithout('del', this.blocks);
  }
  get paragraphs(): readonly ClaimParagraph[] {
    return this.blocks.filter((block) => block.matches('p, figure')).map((block) => new ClaimParagraph(block));
  }
  /**
   * Only the empty string is dropped; a text of blanks stays.
   */
  get nonEmptyParagraphs(): readonly string[] {
    return this.paragraphs.map(({ text }) => text).filter(Boolean);
  }
  /** Without label and status, one line per block. */
  get text(): string {
    return this.paragraphs.map(({ text }) => text).join('\n');
  }
  /** Indentation of each paragraph, counted from 0; -1 for the first. */
  get listLevels(): readonly number[] {
    // The unit is ignored, and a missing or unreadable length counts as 0.
    const pixels = (length: string): number => parseInt(length, 10) || 0;
    // Margin and indent are added so that a hanging indent cancels out: a margin of 36px with an
    // indent of -18px is 18, which makes step 1. Figures are left out, so the places in the result
    // are those of the "p" blocks.
    const steps = this.blocks
      .filter((block) => block.matches('p'))
      .slice(1)
      .map(({ style }) => Math.round((pixels(style.marginLeft) + pixels(style.textIndent)) / 18));
    // Steps become ranks, so gaps between them don't matter: steps 2, 4, 2 give levels 0, 1, 0.
    // The comparison by number is needed because a plain sort would put 10 before 2.
    const levels = [...new Set(steps)].sort((a, b) => a - b);
    return [-1, ...steps.map((step) => levels.indexOf(step))];
  }

  /**
   * Takes the block out of the document and out of the claim's list, which must stay in step. The
   * check matters for a block of another claim: splice with -1 would remove this claim's last
   * block.
   */
  removeP(block: HTMLElement): void {
    block.remove();
    const place = this.blocks.indexOf(block);
    if (place >= 0) this.blocks.splice(place, 1);
  }

  rolloverAmendedElements(): void {
    acceptAmendments(this);
  }
}

const copies = (elements: readonly HTMLElement[]): HTMLElement[] => elements.map((element) => element.cloneNode(true) as HTMLElement);

const textWithout = (tag: 'ins' | 'del', elements: readonly HTMLElement[]): string =>
  copies(elements)
    .map((copy) => {
      for (const amendment of copy.querySelectorAll(tag)) amendment.remove();
      return copy.textContent;
    })
    .join('\n');

/**
 * A claim inside an HtmlClaimset. The base constructor first gives it a set of one and id 0, and
 * the assignments after super() replace both.
 */
export class HtmlLinkedClaim extends HtmlClaim {
  override readonly claimset: HtmlClaimset;
  /** Place of its label among all labels; numbers may be missing. */
  override readonly id: number;
  readonly paragraphIds: readonly [] = [];

  constructor(blocks: Iterable<HTMLElement>, statusCase: StatusCase, claimset: HtmlClaimset, id: number) {
    super(blocks, statusCase);
    this.claimset = claimset;
    this.id = id;
  }
}

export class HtmlClaimset extends ClaimsetBase<HtmlLinkedClaim, HTMLElement> {
  readonly rootEl: HTMLElement;
  readonly claims: HtmlLinkedClaim[] = [];
  /**
   * Keyed by element, so the ids outlast updateClaims, which makes new claims over the same
   * blocks. A clone of the set starts without ids, since its elements are new.
   */
  readonly paragraphIds = new WeakMap<HTMLElement, string | number>();
  readonly #graph: TreeReading<ClaimGraph<HtmlLinkedClaim>>;

  constructor(rootEl: HTMLElement) {
    super();
    this.rootEl = rootEl;
    // Has to be set before updateClaims runs, which calls forget on it.
    this.#graph = new TreeReading(() => super.graph, rootEl);
    this.updateClaims();
  }

  override get graph(): ClaimGraph<HtmlLinkedClaim> {
    return this.#graph.current;
  }
  clone(): HtmlClaimset {
    return new HtmlClaimset(this.rootEl.cloneNode(true) as HTMLElement);
  }

  getClaimLabelElements(): HTMLElement[] {
    return [...this.rootEl.querySelectorAll<HTMLElement>(`.${claimSpanClasses.label}`)];
  }
  getClaimStatusElements(): HTMLElement[] {
    return [...this.rootEl.querySelectorAll<HTMLElement>(`.${claimSpanClasses.status}`)];
  }
  async getClaimBodyTexts(): Promise<{ readonly id: number; readonly text: string }[]> {
    return this.claims.map(({ id, text }) => ({ id, text }));
  }
  setParagraphId(block: HTMLElement, id: string | number): void {
    this.paragraphIds.set(block, id);
  }
  getParagraphId(block: HTMLElement): string | number | undefined {
    return this.paragraphIds.get(block);
  }

  /**
   * Returns the real blocks, not copies. A block whose body has no text, such as a figure with a
   * picture alone, is left out.
   */
  protected override blocksOf(claim: HtmlLinkedClaim): readonly HTMLElement[] {
    return claim.paragraphs.filter(({ text }) => text).map(({ block }) => block);
  }

  /** Reads the claims again; run it after changing the HTML. */
  updateClaims(): void {
    const statuses = this.getClaimStatusElements().map(({ textContent }) => textContent.replace(/[()]/g, ''));
    const statusCase = detectStatusCase(statuses);
    // The array is emptied in place and refilled, so whoever holds it sees the new claims. Claim
    // objects taken from it earlier are no longer part of the set.
    this.claims.length = 0;
    this.#graph.forget();
    // The index counts labels, not claims: if the second of three labels stands in no claim
    // paragraph, the ids are 0 and 2.
    for (const [id, label] of this.getClaimLabelElements().entries()) {
      const first = label.closest<HTMLElement>(`p.${CLAIM_CLASS}`);
      if (first) this.claims.push(new HtmlLinkedClaim(blocksOfClaim(first), statusCase, this, id));
    }
  }
}

/** A label over several numbers has one paragraph; other claims go on up to the next label. */
function blocksOfClaim(first: HTMLElement): HTMLElement[] {
  const blocks = [first];
  // The digit in the pattern keeps the plain class and names such as "js-claim-label" from being
  // counted.
  if ([...first.classList].filter((name) => /^js-claim-\d/.test(name)).length > 1) return blocks;
  // Only siblings of the first block are visited. One that is not marked as a claim block is
  // passed over and doesn't end the claim.
  for (let next = first.nextElementSibling; next; next = next.nextElementSibling) {
    if (next.querySelector(`.${claimSpanClasses.label}`)) break;
    if (next.matches(`p.${CLAIM_CLASS}, figure.${CLAIM_CLASS}`)) blocks.push(next as HTMLElement);
  }
  return blocks;
}
