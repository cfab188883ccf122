/** Whether each acronym is spelled out, in one way only, and before it is used. */
import { formatList } from '../../claim-language/format-list.ts';
import { stemWord } from '../../claim-language/stem-word.ts';
import type { TokenPhrase } from '../../claim-language/token-phrase.ts';
import type { ValidationProblem } from '../validation-problem.ts';
import { AuthoringPhrase } from './authoring-phrase.ts';
import { Search, type SpecificationSearch } from './phrase-search.ts';

export class AcronymValidator {
  private readonly claims: Search;
  private readonly specification: SpecificationSearch | undefined;

  /** Without a specification, or with a published one, only the acronyms of the claims are checked. */
  constructor(claims: Search, specification?: SpecificationSearch) {
    this.claims = claims;
    this.specification = specification;
  }

  /** In the editors, so that they can be shown. */
  private get searches(): readonly Search[] {
    return this.specification instanceof Search ? [this.specification, this.claims] : [this.claims];
  }

  get acronyms(): readonly string[] {
    const acronyms = new Set(this.searches.flatMap((search) => [...search.acronyms.keys()]));
    // "the NAP-TA association" is that of a NAP and a TA
    const isJoined = (acronym: string) => /-/.test(acronym) && acronym.split('-').every((part) => acronyms.has(part));
    return [...acronyms].filter((acronym) => !isJoined(acronym) && (!acronym.endsWith('s') || !acronyms.has(singular(acronym))));
  }

  /** Long forms by their stems: "random access memory", "Random-Access Memories" and "random access memory module" are one. */
  expansions(...forms: string[]): ReadonlyMap<string, readonly TokenPhrase[]> {
    const found = forms.flatMap((form) => [
      ...(this.specification ? expansionsIn(this.specification as Search, form) : []),
      ...expansionsIn(this.claims, form),
    ]);
    const keyOf = ({ text }: TokenPhrase): string => stemWord(text.toLowerCase().replaceAll('_', ' '));
    const keys = [...new Set(found.map(keyOf))];
    return Map.groupBy(
      found,
      (phrase) => keys.find((key) => `${keyOf(phrase)} `.startsWith(`${key} `) && key !== keyOf(phrase)) ?? keyOf(phrase),
    );
  }

  *findProblems(): Generator<ValidationProblem> {
    for (const acronym of this.acronyms) yield* this.checkAcronym(acronym);
  }

  *checkAcronym(name: string): Generator<ValidationProblem> {
    const acronym = singular(name);
    const forms = [`${acronym}s`, acronym];
    const common = { key: 'acronym', acronym } as const;
    const occurrences = this.searches.map((search) =>
      search.getAcronymPhrases(...forms).filter((use) => !use.first!.block.isHeading && !isNone(use)),
    );
    const longForms = Array.from(this.expansions(...forms).values(), ([first]) => first!);
    const [longForm, ...others] = longForms;
    if (!longForm) {
      if (occurrences.flat().some(isNamed)) return;
      for (const [target] of occurrences)
        if (target) yield { ...common, type: 'missingLongForm', target, content: `"${name}" is never spelled out.` };
    } else if (others.length) {
      for (const target of longForms) {
        if (!(target instanceof AuthoringPhrase)) continue;
        const context = longForms.filter((other) => other !== target);
        const content = `"${name}" has conflicting long forms. See ${formatList(context.map(referTo), 'and')}.`;
        yield { ...common, type: 'conflictingLongForm', target, content, context };
      }
    } else if (longForm instanceof AuthoringPhrase) {
      const uses = occurrences.flat();
      const isEarly = (use: AuthoringPhrase) => use.acronymIntroHint === 'none' && use.tokenIndex! < longForm.tokenIndex!;
      const target = uses.some((use) => isSpelledOutBehind(use, longForm)) ? undefined : uses.find(isEarly);
      const content = `"${name}" is used in abbreviated form before being spelled out. See ${referTo(longForm)}.`;
      if (target) yield { ...common, type: 'lateLongForm', target, content, context: [longForm] };
    }
  }
}

const singular = (acronym: string): string => acronym.replace(/s$/, '');

const expansionsIn = (search: Search, form: string): AuthoringPhrase[] =>
  (search.acronyms.get(form) ?? [])
    .flatMap((use) => search.expandAcroPhrase(use) ?? [])
    .filter(({ first, text }) => first && !/["“”]/.test(text));

/** Everybody knows them. */
const known = new Set(['CAS', 'CD', 'CD-ROM', 'DVD', 'DVD-ROM', 'TV', 'UK', 'USA', 'VISA']);

/** "Hereinafter referred to as the group SB", a button called "START", "product name: RQ flex" */
const isNamed = ({ precedingText }: AuthoringPhrase): boolean =>
  /(?:\b(?:called|named|referred to as|abbreviated as|(?:product|trade) name:?|trademark:?)\s+(?:\w+\s+){0,2}|["“‘])$/i.test(precedingText);

/** A line of a claim that says what stands in a formula: "YG, ZG independently of one another are O or S". */
const definesSymbols = /^\W*(?:[A-Z][A-Z\d]{0,2},?\s+(?:and\s+)?)+(?:are|independently|is)\b/;

/** "EP 626 853", "JIS Z8110", "TABLE 1", "MD5", "J2ME", "400 MHz", "RF represents hydrogen" */
const isNone = ({ acronym, claim, first, succeedingText }: AuthoringPhrase): boolean =>
  known.has(acronym) ||
  (!!claim && definesSymbols.test(first!.block.text)) ||
  /\d|Hz$/.test(acronym) ||
  (/^(?:ANSI|ASTM|AU|CA|CN|DE|DIN|EP|FR|GB|IEC|IEEE|IN|ISO|JIS|JP|KR|TABLES?|US|WO)$/.test(acronym) &&
    /^\s+(?:\S+\s+){0,3}[A-Z]?\d/.test(succeedingText)) ||
  /^(?:\s*[=═]|\s+(?:denotes?|represents?)\b)/.test(succeedingText);

/** "An SPA object (Service Provider Agent)" */
const isSpelledOutBehind = ({ succeedingText }: AuthoringPhrase, { text }: AuthoringPhrase): boolean =>
  succeedingText
    .slice(0, text.length + 30)
    .toLowerCase()
    .includes(`(${text.toLowerCase().replaceAll('_', ' ')}`);

const referTo = ({ paragraphRef, text }: TokenPhrase): string => `${paragraphRef} ("${text}")`;
