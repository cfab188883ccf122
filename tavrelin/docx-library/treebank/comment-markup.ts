/** Texts of findings: words and references to phrases, paragraphs and claims, which become links. */
import { formatList } from '../../claim-language/format-list.ts';

/** As HTML, which takes any text. */
export const readMarkup = (markup: string): Element => new DOMParser().parseFromString(markup, 'text/html').body;

export const referTo = (phrases: readonly { readonly phraseId: string }[], conjunction = 'and'): string =>
  formatList(
    phrases.map(({ phraseId }) => `<phrase id="${phraseId}"></phrase>`),
    conjunction,
  );
