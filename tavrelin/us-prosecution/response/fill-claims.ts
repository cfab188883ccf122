/** The claims block of a template: a passage that is repeated per claim, with model paragraphs for clauses of the first and the deeper levels. */
import { wordNamespace } from '../../docx-library/dom/namespaces.ts';
import { insertInOrder } from '../../docx-library/dom/schema-order.ts';
import { WordStyleIds } from '../../docx-library/formatting/word-style-ids.ts';
import { deepClone } from '../../docx-library/templates/template-elements.ts';
import { findBookmark, type Bookmark } from '../../docx-library/templates/word-bookmarks.ts';
import { findVariableField, replaceField } from '../../docx-library/templates/word-fields.ts';
import { htmlRunProperties } from './html-runs.ts';
import { CLAIMS_BOOKMARK } from './template-bookmarks.ts';
import type { RelMap, TemplateClaim } from './template-data.ts';

/** Without such a block, nothing happens. */
export function fillClaims(part: Document, claims: readonly TemplateClaim[], relMap: RelMap): void {
  findBookmark(part, CLAIMS_BOOKMARK)?.replaceParagraphs(claimIndentation(part, claims, relMap));
}

export function claimIndentation(part: Document, claims: readonly TemplateClaim[], relMap: RelMap): Element[] {
  return fillClaimsBookmark(part, claims, relMap, true);
}

/** A copy of the block for each claim, which the caller places. With `hasLevelStyles`, styles of ours count more than the indentation. */
export function fillClaimsBookmark(
  part: Document,
  claims: readonly TemplateClaim[],
  relMap: RelMap = {},
  hasLevelStyles = false,
): Element[] {
  const block = findBookmark(part, CLAIMS_BOOKMARK);
  if (!block) return [];
  const rules = findIndentRules(block);
  return claims.flatMap((claim) => new ClaimFiller(part, block.cloneContents(), relMap, rules, hasLevelStyles).fill(claim));
}

/** An attribute of the indentation grows by `step` with each level. */
interface IndentRule {
  readonly name: string;
  readonly base: number;
  readonly step: number;
}

function findIndentRules(block: Bookmark): IndentRule[] {
  const read = (field: string, name: string) => {
    const paragraph = block.getVariableField(field)?.getPNode();
    const value = paragraph?.querySelector(':scope > *|pPr > *|ind')?.getAttribute(`w:${name}`);
    return value === null || value === undefined ? undefined : parseInt(value, 10);
  };
  return ['firstLine', 'left', 'start'].flatMap((name) => {
    const [first, second] = [read('claim.indent1', name), read('claim.indent2', name)];
    if (first === undefined) return second === undefined ? [] : [{ name, base: 0, step: second }];
    return [{ name, base: first, step: second === undefined ? 0 : second - first }];
  });
}

class ClaimFiller {
  private readonly part: Document;
  private readonly paragraphs: readonly Element[];
  private readonly relMap: RelMap;
  private readonly rules: readonly IndentRule[];
  private readonly hasLevelStyles: boolean;

  constructor(part: Document, paragraphs: readonly Element[], relMap: RelMap, rules: readonly IndentRule[], hasLevelStyles: boolean) {
    this.part = part;
    this.paragraphs = paragraphs;
    this.relMap = relMap;
    this.rules = rules;
    this.hasLevelStyles = hasLevelStyles;
  }

  fill({ number, displayStatus, paragraphs: [preamble, ...clauses] }: TemplateClaim): Element[] {
    const [first, second] = ['claim.indent1', 'claim.indent2'].map((name) => {
      const paragraph = findVariableField(this.part, this.paragraphs, name)?.getPNode();
      return this.paragraphs.find((each) => each === paragraph); // not one in a table
    });
    if (!first || !second) throw new Error('Improper claim indentation in this template');
    this.replace('claim.number', number);
    this.replace('claim.status', displayStatus);
    this.replace('claim.preamble', preamble ? htmlRunProperties(this.part, preamble.html, this.relMap) : null);
    const written = clauses.map(({ html, listLevel }) => this.makeClause(html, listLevel, first, second));
    return this.paragraphs.flatMap((paragraph) => (paragraph === first ? written : paragraph === second ? [] : [paragraph]));
  }

  private replace(field: string, value: string | readonly Node[] | null): void {
    replaceField(this.part, this.paragraphs, field, value);
  }

  /** Styles of our own say how their levels look; other paragraphs are indented by the two models. */
  private makeClause(html: string, level: number, first: Element, second: Element): Element {
    const isDeep = level > 0;
    const hasStyle = (each: Element, style: string) => this.hasLevelStyles && styleOf(each) === style;
    const model = isDeep && hasStyle(second, WordStyleIds.claimLevel2) ? second : first;
    const clause = deepClone(this.part, model);
    replaceField(this.part, clause, model === second ? 'claim.indent2' : 'claim.indent1', htmlRunProperties(this.part, html, this.relMap));
    if (model === first && (isDeep || !hasStyle(first, WordStyleIds.claimLevel1))) this.indent(clause, level);
    return clause;
  }

  private indent(paragraph: Element, level: number): void {
    if (!this.rules.length) return;
    const ensure = (parent: Element, name: string): Element => {
      const known = [...parent.children].find(({ localName }) => localName === name);
      if (known) return known;
      const made = this.part.createElementNS(wordNamespace, `w:${name}`);
      if (name === 'pPr') parent.prepend(made);
      else insertInOrder(parent, made);
      return made;
    };
    const indentation = ensure(ensure(paragraph, 'pPr'), 'ind');
    for (const { name, base, step } of this.rules) indentation.setAttributeNS(wordNamespace, `w:${name}`, String(base + level * step));
  }
}

const styleOf = (paragraph: Element): string | null | undefined =>
  paragraph.querySelector(':scope > *|pPr > *|pStyle')?.getAttribute('w:val');
