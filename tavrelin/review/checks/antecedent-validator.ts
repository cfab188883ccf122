/** Whether each thing in the claims is introduced once ("a lever") before it is referred to ("the lever"). */
import { formatList } from '../../claim-language/format-list.ts';
import type { Claim } from '../../document-services/claims/claim.ts';
import type { ValidationProblem } from '../validation-problem.ts';
import type { AuthoringPhrase, EditorToken } from './authoring-phrase.ts';
import type { ClaimNames } from './claim-names.ts';
import type { Search } from './phrase-search.ts';

/** Two levers may each be in a rest position. */
const recurs = /\b(?:condition|mode|position|state)$/i;
/** "X is a carbonyl group", "or a carbonyl group" */
const beforeKinds = /^(?:are|as|be|being|denotes?|is|means|or|represents?)$/i;
/** "An indication of the weight" is another one than that of the length, and "a file stored on another computer" another file. */
const isOfSomething = ({ succeedingText }: AuthoringPhrase): boolean =>
  /^\s+(?:of|corresponding to|ranging from|represented by|(?:[\w-]+ ){0,3}another)\b/.test(succeedingText);
/** "Selected from the class of the quinolones", "the compound represented by the formula" */
const isDefined = ({ precedingText, succeedingText }: AuthoringPhrase): boolean =>
  /\b(?:class|family|kind|type) of the $/.test(precedingText) || /^\s+represented by\b/.test(succeedingText);
/** The "gate" of "a μ-gate" is no word. */
const isWord = ({ precedingText }: AuthoringPhrase): boolean => /^[\s([/"“]?$/.test(precedingText.slice(-1));
/** "The substance from a living organism": the name of a thing that was introduced with these words. */
const restated = /\b(?:the|said) ((?:[\w-]+ ){1,3}(?:for|from|in|of|on|with) an? )$/i;

export class AntecedentValidator {
  private readonly claims: Search;
  private readonly names: ClaimNames;
  /** The last word of each line "… selected from the group consisting of:". */
  private readonly lists: readonly EditorToken[];
  /** The last word of each line "…; or". */
  private readonly cases: readonly EditorToken[];

  constructor(claims: Search, names: ClaimNames) {
    const lineEnds = (word: string) => [...(claims.mmap.get(word) ?? [])].filter(({ nextWord }) => !nextWord);
    this.claims = claims;
    this.names = names;
    this.lists = lineEnds('of').filter(({ prevWord }) => prevWord?.tk === 'consisting');
    this.cases = lineEnds('or');
  }

  termSearch(term: string): { readonly intros: readonly AuthoringPhrase[]; readonly refs: readonly AuthoringPhrase[] } {
    const found = this.claims.search(term).filter(isWord);
    // "a valve body" does not introduce a valve
    const named = found.filter((phrase) => this.isNamed(phrase, term));
    const mentions = named.length ? named : found;
    const first = mentions.filter(({ article }) => article === 'a' || article === 'an');
    const candidates = first.length ? first : mentions.filter(({ article }) => !article);
    const exact = candidates.filter(({ text }) => text === term);
    return {
      intros: exact.length ? exact : candidates,
      refs: mentions.filter(({ article, text }) => article && article !== 'a' && article !== 'an' && text === term),
    };
  }

  *findProblems(term: string): Generator<ValidationProblem> {
    const { intros, refs } = this.termSearch(term);
    yield* this.findRepeated(
      term,
      intros.filter(({ prevWord }) => prevWord?.word.toLowerCase() !== 'wherein'),
    );
    const flagged = new Set<Claim | undefined>();
    for (const target of refs) {
      if (isDuplicate(target, flagged) || isDefined(target)) continue;
      const earlier = earlierThan(target, intros);
      const sameCase = earlier.filter((intro) => !this.isOtherCase(intro, target));
      const context = sameCase.length ? sameCase : earlier;
      if (context.length === 1 || (context.length && isOfSomething(target))) continue;
      if (!context.length && this.isKnown(target, term)) continue;
      flagged.add(target.claim);
      const content = context.length
        ? `${quote(target)} has ${context.length} possible introductions. See ${listReferences(context)}.`
        : `${quote(target)} has no introductions.`;
      yield { key: 'antecedent-basis', type: context.length ? 'ambiguousIntro' : 'missingIntro', target, content, context };
    }
  }

  private *findRepeated(term: string, intros: readonly AuthoringPhrase[]): Generator<ValidationProblem> {
    if (recurs.test(term)) return;
    const flagged = new Set<Claim | undefined>();
    for (const target of intros) {
      if (isDuplicate(target, flagged) || target.text.toLowerCase() !== term.toLowerCase() || !this.isNamed(target, term)) continue;
      if (isOfSomething(target) || beforeKinds.test(target.first!.nthWordAway(-2)?.tk ?? '') || this.isInList(target)) continue;
      const context = earlierThan(target, intros).filter((earlier) => !isOfSomething(earlier) && !this.isOtherCase(earlier, target));
      const [, name] = restated.exec(target.precedingText) ?? [];
      if (!context.length || (name && context.some(({ precedingText }) => precedingText.endsWith(name)))) continue;
      flagged.add(target.claim);
      const content = `${quote(target)} is already introduced. See ${listReferences(context)}.`;
      yield { key: 'antecedent-basis', type: 'redundantIntro', target, content, context };
    }
  }

  /** Without an article ("by optical means"), or by a longer name that no other thing shares ("a pneumatic tire" for "the tire"). */
  private isKnown(target: AuthoringPhrase, term: string): boolean {
    const isEarlier = (name: string): boolean =>
      earlierThan(target, this.claims.search(name)).some(
        (phrase) => (this.claims.acronyms.has(name) || this.isNamed(phrase, name)) && (!phrase.article || !name.startsWith(term)),
      );
    return isEarlier(term) || isEarlier(`${term}s`) || this.names.longer(term).filter(isEarlier).length === 1;
  }

  /** Below "selected from the group consisting of:" each line has a thing of its own. */
  private isInList({ claim, tokenIndex }: AuthoringPhrase): boolean {
    return this.lists.some((list) => list.claim === claim && list.tokenIndex < tokenIndex!);
  }
  /** Between the two a line ends with "or". */
  private isOtherCase(one: AuthoringPhrase, other: AuthoringPhrase): boolean {
    const isBetween = ({ claim, tokenIndex }: EditorToken) =>
      claim === one.claim && tokenIndex > one.tokenIndex! && tokenIndex < other.tokenIndex!;
    return one.claim === other.claim && this.cases.some(isBetween);
  }
  private isNamed({ tokens }: AuthoringPhrase, term: string): boolean {
    return tokens.every((token: EditorToken) => this.names.isIn(token, term));
  }
}

/** The same mistake in a claim and in those that depend on it is told once. */
const isDuplicate = ({ claim }: AuthoringPhrase, flagged: ReadonlySet<Claim | undefined>): boolean =>
  [claim, ...ancestorsOf(claim)].some((each) => flagged.has(each));

/** In its own claim before it, then in the claims that this one depends on. */
function earlierThan(phrase: AuthoringPhrase, intros: readonly AuthoringPhrase[]): AuthoringPhrase[] {
  const ancestors = ancestorsOf(phrase.claim);
  return [
    ...intros.filter(({ claim, tokenIndex }) => claim === phrase.claim && tokenIndex! < phrase.tokenIndex!),
    ...intros.filter(({ claim }) => ancestors.includes(claim!)),
  ];
}

/** One of several parents stands for all. */
function ancestorsOf(claim: Claim | undefined): readonly Claim[] {
  const ancestors: Claim[] = [];
  for (let parent = claim?.parents[0]; parent && parent !== claim && !ancestors.includes(parent); parent = parent.parents[0])
    ancestors.push(parent);
  return ancestors;
}

/** "[T]he lever", as it is quoted in the middle of a sentence. */
const quote = ({ withArticle }: AuthoringPhrase): string => `"${withArticle.replace(/^[a-z]/, (letter) => `[${letter.toUpperCase()}]`)}"`;

const listReferences = (phrases: readonly AuthoringPhrase[]): string =>
  formatList([...new Set(phrases.map(({ paragraphRef }) => paragraphRef))], 'and');
