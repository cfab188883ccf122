/**
 * Finds where all words of a query stand close together in one clause, whatever their form and order,
 * and how acronyms are spelled out.
 */
import { AcronymExpansion } from './acronym-expansion.ts';
import { Token, TokenType } from './claim-token.ts';
import { stemWord } from './stem-word.ts';
import { TokenPhrase } from './token-phrase.ts';
import { tokenizeBlocks, tokenizeLine } from './tokenize.ts';

export type TokenFilter = (token: { readonly token: string; readonly stem: string }) => boolean;

const skipped = new Set(['and', 'the', 'said']);
/** Words from one word of a query to the next. */
const LARGEST_GAP = 15;
/** How far from an acronym its long form is looked for. */
const MOST_TOKENS_AWAY = 100;

/** Add all blocks before the first search: results are kept for good. */
export class PhraseSearch<T extends Token = Token, Phrase extends TokenPhrase<T> = TokenPhrase<T>> {
  /** By stem. */
  readonly mmap = new Map<string, Set<T>>();
  readonly acronyms = new Map<string, Phrase[]>();
  /** By query. */
  readonly found = new Map<string, readonly Phrase[] & { readonly key: string }>();
  /** By joined stems. */
  readonly foundPhrases = new Map<string, readonly Phrase[]>();
  /** By first token: the places of phrases repeat from field to field. */
  readonly expanded = new Map<T | undefined, Phrase | undefined>();
  /** An acronym's long form may hold another whose long form leads back to the first. */
  readonly #expanding = new Set<string>();

  /** Subclasses choose their kind of phrase. */
  newPhrase(tokens: Iterable<T>): Phrase {
    return new TokenPhrase(tokens) as Phrase;
  }

  addBlock(tokens: readonly T[]): void {
    let acronym: Phrase | undefined;
    for (const token of tokens) {
      const { stem } = token;
      const same = this.mmap.get(stem);
      if (same) same.add(token);
      else this.mmap.set(stem, new Set([token]));

      if (!token.acronym) acronym = undefined;
      else if (acronym) acronym.add(token);
      else {
        acronym = this.newPhrase([token]);
        const others = this.acronyms.get(token.acronym);
        if (others) others.push(acronym);
        else this.acronyms.set(token.acronym, [acronym]);
      }
    }
  }

  /** Also finds the long forms of acronyms. The list carries its query as `key`. `filter` drops by default "and", "the" and "said". */
  search(query: string, filter?: TokenFilter, maximum = Infinity): readonly Phrase[] & { readonly key: string } {
    const stems = this.tokenize(query, filter).sort();
    const key = `${stems.join(':')}/${maximum}`;
    const known = this.found.get(key);
    if (known) return known;

    let phrases = this.findPhrases(stems);
    for (const [acronym, alternative] of phrases.length < maximum ? this.#alternatives(query, stems) : []) {
      this.#expanding.add(acronym);
      phrases = withLonger(phrases, this.search(alternative, filter, maximum));
      this.#expanding.delete(acronym);
      if (phrases.length >= maximum) break;
    }
    const result = Object.assign(phrases.slice(0, maximum), { key });
    if (!this.#expanding.size) this.found.set(key, result); // inside an expansion some acronyms were left alone
    return result;
  }

  /** The query with each of its acronyms spelled out. */
  #alternatives(query: string, stems: readonly string[]): Map<string, string> {
    const queries = new Map<string, string>();
    for (const acronym of new Set(stems)) {
      const longForm = this.acronyms.has(acronym) && !this.#expanding.has(acronym) ? this.expandAcronym(acronym).text : '';
      if (!longForm) continue;
      const word = new RegExp(`\\b${acronym}\\b`, 'gi');
      const alternative = query.replace(word, () => longForm);
      if (alternative.search(word) < 0 && ![...queries.values()].includes(alternative)) queries.set(acronym, alternative);
    }
    return queries;
  }

  /** The stems of a query. */
  tokenize(query: string, filter: TokenFilter = ({ token }) => !skipped.has(token)): string[] {
    return tokenizeLine(query)
      .filter(({ type }) => type !== TokenType.Whitespace && type !== TokenType.Punctuation)
      .map(({ token }) => ({ token, stem: stemWord(token) }))
      .filter(filter)
      .map(({ stem }) => stem);
  }

  findPhrases(stems: readonly string[]): readonly Phrase[] {
    const key = stems.join(':');
    const known = this.foundPhrases.get(key);
    if (known) return known;
    if (!stems.length || stems.some((stem) => !this.mmap.has(stem))) return [];

    const clauses: Set<T>[] = [];
    const byBlock = new Map<readonly Token[], Set<T>[]>();
    for (const token of [...new Set(stems)].flatMap((stem) => [...this.mmap.get(stem)!])) {
      let inBlock = byBlock.get(token.blockTokens);
      if (!inBlock) byBlock.set(token.blockTokens, (inBlock = []));
      if (!inBlock[token.clauseIdx]) clauses.push((inBlock[token.clauseIdx] = new Set()));
      inBlock[token.clauseIdx]!.add(token);
    }
    const phrases = clauses.flatMap((clause) => this.#inClause(clause, stems));
    this.foundPhrases.set(key, phrases);
    return phrases;
  }

  /** Every run of as many tokens as the query has stems, when they are the query's and none is far from the next. */
  #inClause(clause: ReadonlySet<T>, stems: readonly string[]): Phrase[] {
    const tokens = [...clause].sort((a, b) => a.tkIdx - b.tkIdx);
    const missing = new Map<string, number>();
    /** Stems of which the run has too few or too many. */
    let wrong = 0;
    const change = (stem: string, by: 1 | -1): void => {
      const before = missing.get(stem) ?? 0;
      missing.set(stem, before + by);
      if (!before) wrong++;
      else if (before + by === 0) wrong--;
    };
    for (const stem of stems) change(stem, 1);

    const runs: Run[] = [];
    let start = 0;
    for (const [index, token] of tokens.entries()) {
      if (index && token.wordIdx - tokens[index - 1]!.wordIdx > LARGEST_GAP) while (start < index) change(tokens[start++]!.stem, 1);
      change(token.stem, -1);
      if (index - start === stems.length) change(tokens[start++]!.stem, 1);
      if (!wrong) runs.push({ start, end: index, first: tokens[start]!.tkIdx, last: token.tkIdx });
    }
    return shortest(runs).map((run) => this.newPhrase(tokens.slice(run.start, run.end + 1)));
  }

  /** The first long form that the text gives; an empty phrase when the acronym is never spelled out. */
  expandAcronym(acronym: string): Phrase {
    for (const phrase of this.acronyms.get(acronym) ?? []) {
      const expansion = this.expandAcroPhrase(phrase);
      if (expansion?.first) return expansion;
    }
    return this.newPhrase([]);
  }

  /** `keep` says which words may belong to the long form. */
  expandAcroPhrase(phrase: Phrase, keep: (token: T) => boolean = () => true): Phrase | undefined {
    if (!this.expanded.has(phrase.first)) {
      const find = { before: wordsBefore<T>, after: wordsAfter<T>, none: () => undefined }[phrase.acronymIntroHint];
      const expansion = find(phrase, keep);
      this.expanded.set(phrase.first, expansion && expansion.error < Infinity ? this.newPhrase(expansion.tokens) : undefined);
    }
    return this.expanded.get(phrase.first);
  }
}

/** From one token of a clause to another, with their places in the block. */
interface Run {
  readonly start: number;
  readonly end: number;
  readonly first: number;
  readonly last: number;
}

/** Keeps only the shortest of runs that overlap. */
function shortest(runs: readonly Run[]): Run[] {
  const length = ({ first, last }: Run): number => last - first;
  const best = runs.map((run, index) => {
    let shortestRun = run;
    for (let at = index + 1; at < runs.length && runs[at]!.first <= run.last; at++)
      if (length(runs[at]!) < length(shortestRun)) shortestRun = runs[at]!;
    return shortestRun;
  });
  return [...new Set(best)];
}

/** Adds phrases to the known ones; what lies inside an added phrase goes. */
function withLonger<Phrase extends TokenPhrase<any>>(known: readonly Phrase[], added: readonly Phrase[]): Phrase[] {
  const all = new Set(known);
  const byStart = Map.groupBy(known, ({ first }) => first);
  for (const phrase of added) {
    for (const token of phrase.phraseTokens) for (const other of byStart.get(token) ?? []) if (phrase.intersects(other)) all.delete(other);
    byStart.set(phrase.first, [...(byStart.get(phrase.first) ?? []), phrase]);
    all.add(phrase);
  }
  return [...all];
}

/** "light emitting diode (LED)": words are taken in front for as long as that fits the letters no worse. */
function wordsBefore<T extends Token>(phrase: TokenPhrase<T>, keep: (token: T) => boolean): AcronymExpansion<T> | undefined {
  const start = phrase.tkIdx!;
  const tokens = phrase.blockTokens.slice(Math.max(0, start - MOST_TOKENS_AWAY), start);
  if (/^(?:or|=)$/.test(String(tokens.at(-2))) && tokens.at(-1)!.tk === ' ') tokens.splice(-2);

  let best: AcronymExpansion<T> | undefined;
  let candidate = new AcronymExpansion<T>(phrase.text);
  for (const token of tokens.reverse()) {
    const longer = keep(token) ? candidate.precededBy(token) : candidate;
    if (longer === candidate) continue;
    candidate = longer;
    const { error } = candidate;
    if (!candidate.isValid || error > (best?.error ?? Infinity)) break;
    if (error < (best?.error ?? Infinity)) best = candidate;
  }
  return best;
}

/** "LED (light emitting diode)", "LED = light emitting diode". */
function wordsAfter<T extends Token>(phrase: TokenPhrase<T>, keep: (token: T) => boolean): AcronymExpansion<T> | undefined {
  const end = phrase.last!.tkIdx + 1;
  const [, opening, ...tokens] = phrase.blockTokens.slice(end, end + MOST_TOKENS_AWAY);
  const isEquation = opening?.tk === '=';
  if (!isEquation && !opening?.tk.startsWith('(')) return undefined;
  const closing = tokens.findIndex(({ tk }) => (isEquation ? tk === '=' : tk.startsWith(')')));
  if (closing < 0 && !isEquation) return undefined;
  return new AcronymExpansion(phrase.text, (closing < 0 ? tokens : tokens.slice(0, closing)).filter(keep));
}

/** The long form of an acronym in a single line, as a pattern's match would be given. */
export function matchAcronymExpansion(
  acronym: string,
  text: string,
): (string[] & { readonly index: number; readonly input: string }) | null {
  const search = new PhraseSearch();
  for (const records of tokenizeBlocks(text)) {
    const block: Token[] = [];
    for (const record of records) block.push(new Token(record.tk === 'NOACRO' ? { ...record, acronym: undefined } : record, block));
    search.addBlock(block);
  }
  const expansion = search.expandAcronym(acronym);
  return expansion.first ? Object.assign([expansion.text], { index: expansion.charOffsets.start, input: text }) : null;
}
