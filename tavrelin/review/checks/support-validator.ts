/**
 * Whether the specification describes what the claims say: the defined terms, and the phrases that set a claim apart.
 * A phrase counts by its rare words, as in a search engine: those that stand in every claim weigh nothing.
 */
import type { TokenFilter } from '../../claim-language/phrase-search.ts';
import type { TokenPhrase } from '../../claim-language/token-phrase.ts';
import type { ValidationProblem } from '../validation-problem.ts';
import { AuthoringPhrase, type EditorToken } from './authoring-phrase.ts';
import type { ClaimNames } from './claim-names.ts';
import type { Search, SpecificationSearch } from './phrase-search.ts';

type Block = readonly EditorToken[];

/** By stem. */
type Weights = ReadonlyMap<string, number>;

/** Words that say nothing of the thing itself, as stems. */
const emptyStems = new Set(
  `and accord associ also base be claim concern compris correspond defin fifth first five four fourth for from further iii least multipl one
  plural respect recit second this these three third two upon via when with wherein
  ar have that which wa been more into such configur adapt arrang provid
  about act addit after against along anoth befor between can carri caus chosen dure enabl exist follow includ instruct it least may mean not number occur
  onto over partial perform permit receiv reduc repres requir same select step than their then thereof through thu under us within without`.split(
    /\s+/,
  ),
);

const isImportant: TokenFilter = ({ token, stem }) =>
  /\w/.test(token) && token.length > 2 && !/^(?:the|said|each|characteriz.*|there.*)$/i.test(token) && !emptyStems.has(stem);

/** The share of words of a claim that are left alone. */
const COMMON = 0.67;
/** "steel rod" of "steel hollow rod" belongs together. */
const LARGEST_GAP = 1;

export class SupportValidator {
  private readonly claimBlocks: readonly Block[];
  /** In how many blocks of the claims a stem stands. */
  private readonly frequencies = new Map<string, number>();
  private readonly longForms: ReadonlyMap<Block, readonly AuthoringPhrase[]>;
  private readonly claims: Search;
  private readonly specification: SpecificationSearch;
  private readonly names: ClaimNames;

  constructor(
    blocks: readonly Block[],
    searches: { readonly claimSearch: Search; readonly specSearch: SpecificationSearch },
    names: ClaimNames,
  ) {
    this.names = names;
    this.claims = searches.claimSearch;
    this.specification = searches.specSearch;
    this.claimBlocks = blocks.filter(([first]) => first?.claim);
    for (const block of this.claimBlocks)
      for (const stem of new Set(importantStems(block))) this.frequencies.set(stem, (this.frequencies.get(stem) ?? 0) + 1);
    const expansions = [...this.claims.acronyms.values()].flat().flatMap((use) => this.claims.expandAcroPhrase(use) ?? []);
    this.longForms = Map.groupBy(expansions, ({ blockTokens }) => blockTokens);
  }

  checkTermSupport(term: string, tagText = term): ValidationProblem | undefined {
    if (this.specification.search(term).length) return undefined;
    const found = this.claims.search(term);
    const names = [term.toLowerCase(), tagText.toLowerCase()];
    const target =
      found.find(({ first }) => first!.tag && names.includes(first!.tag.text.toLowerCase())) ??
      found.find(({ first }) => !first!.isTermTag);
    const content = `The term "${term}" is not described in the specification.`;
    return target && { key: 'unsupported-concept', type: 'unsupported-term', target, content };
  }

  /** Also gives the phrases that are supported, with so many passages at most. */
  *checkImportantPhrases(maximumPassages: number): Generator<ValidationProblem> {
    for (const block of this.claimBlocks) yield* this.checkBlock(block, maximumPassages);
  }

  private *checkBlock(block: Block, maximumPassages: number): Generator<ValidationProblem> {
    const told = new Set<string>();
    for (const target of this.findImportantPhrases(block)) {
      const { text } = target;
      if (
        [...told].some((other) => other.includes(text.toLowerCase())) ||
        target.tokens.some(({ isTermTag }) => isTermTag) ||
        !target.tokens.some(isPlainWord)
      )
        continue;
      told.add(text.toLowerCase());
      const supportingPhrases = this.findSupport(target, maximumPassages);
      yield supportingPhrases.length
        ? { key: 'supported', type: 'supported-phrase', target, content: '', supportingPhrases }
        : {
            key: 'unsupported-concept',
            type: 'unsupported-phrase',
            target,
            content: `The phrase "${text}" is not described in the specification.`,
          };
    }
  }

  /** Support for the whole phrase, else for each thing that it names. */
  private findSupport(phrase: AuthoringPhrase, maximum: number): readonly TokenPhrase[] {
    // "global positioning system (GPS) receiver" is described where only the long form is
    const search = (text: string) => this.specification.search(text.replace(/\s*\([A-Z][\w-]*\)/g, ''), isImportant, maximum);
    const whole = search(phrase.text);
    if (whole.length) return whole;
    const parts = this.names.split(phrase.tokens).map((tokens) => search(new AuthoringPhrase(tokens).text));
    return parts.length && parts.every(({ length }) => length) ? parts.flat().slice(0, maximum) : [];
  }

  private findImportantPhrases(block: Block): AuthoringPhrase[] {
    const weights = this.weigh(block);
    const threshold = quantile([...weights.values()], COMMON);
    const spelledOut = new Set(this.longForms.get(block)?.flatMap(({ phraseTokens }) => phraseTokens));
    const phrases: AuthoringPhrase[] = [];
    let phrase: AuthoringPhrase | undefined;
    for (const token of block) {
      if (/[,;:.]/.test(token.tk) || (token.tk.includes('(') && !block[token.tkIdx + 1]?.acronym)) phrase = undefined;
      else if (token.isTextContent && (spelledOut.has(token) || (weights.get(token.stem) ?? -1) >= threshold)) {
        if (phrase && phrase.wordDist(token) <= LARGEST_GAP) phrase.add(token);
        else phrases.push((phrase = new AuthoringPhrase([token])));
      }
    }
    for (const each of phrases) closeParenthesis(each);
    return phrases;
  }

  private weigh(block: Block): Weights {
    const stems = importantStems(block);
    const weightOf = (stem: string, count: number) =>
      (count * Math.log10(this.claimBlocks.length / this.frequencies.get(stem)!)) / stems.length;
    return new Map(
      Array.from(
        Map.groupBy(stems, (stem) => stem),
        ([stem, same]) => [stem, weightOf(stem, same.length)],
      ),
    );
  }
}

/** A description often has another member of a series such as "(C2-C6)-alkenyl". */
const isPlainWord = ({ tk }: EditorToken): boolean => /^[\p{L}'’-]{3,}$/u.test(tk);

const importantStems = (block: Block): string[] =>
  block
    .filter((token) => token.isTextContent && !token.isClaimTag && isImportant({ token: token.tk, stem: token.stem }))
    .map(({ stem }) => stem);

/** Infinite for no values. */
function quantile(values: readonly number[], share: number): number {
  const sorted = values.toSorted((one, other) => one - other);
  const place = sorted.length * share;
  if (!sorted.length) return Infinity;
  if (!Number.isInteger(place)) return sorted[Math.ceil(place) - 1]!;
  return sorted.length % 2 ? sorted[place]! : (sorted[place - 1]! + sorted[place]!) / 2;
}

/** "light emitting diode (LED" */
function closeParenthesis(phrase: AuthoringPhrase): void {
  const { blockTokens, last } = phrase;
  const [before, after] = [blockTokens[last!.tkIdx - 1], blockTokens[last!.tkIdx + 1]];
  if (before?.tk.endsWith('(') && after?.tk.startsWith(')')) phrase.add(after);
}
