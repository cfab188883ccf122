import { htmlToPlainText } from '../../common/text/html-text.ts';

const alphabet = new Intl.Collator('en', { numeric: true });

/** As lists show them: "part 2" stands before "part 10", and formats do not count. */
export function sortTerms<Term extends { readonly richText: string }>(terms: readonly Term[]): readonly Term[] {
  const names = new Map(terms.map((term) => [term, htmlToPlainText(term.richText)]));
  return terms.toSorted((one, other) => alphabet.compare(names.get(one)!, names.get(other)!));
}
