/** Which noun phrase of the claims a word belongs to: the "valve" of "a valve body" is no valve. */
import { namesIn } from '../../claim-language/antecedent-terms.ts';
import { stemWord } from '../../claim-language/stem-word.ts';
import type { EditorToken } from './authoring-phrase.ts';

const firstWord = (text: string): string => /^\W*\w*/.exec(text)![0];

export class ClaimNames {
  private readonly phrases: readonly string[];
  /** The longest first. */
  private readonly byFirstWord: ReadonlyMap<string, readonly string[]>;
  private readonly blocks = new WeakMap<readonly EditorToken[], ReadonlyMap<EditorToken, string>>();

  constructor(phrases: readonly string[]) {
    this.phrases = [...new Set(phrases.map((phrase) => phrase.toLowerCase()))].sort((one, other) => other.length - one.length);
    this.byFirstWord = Map.groupBy(this.phrases, firstWord);
  }

  /** Whether the word may stand for this term. */
  isIn(token: EditorToken, term: string): boolean {
    const name = this.at(token);
    const stem = stemWord(term.toLowerCase());
    return name === undefined || stemWord(name) === stem || namesIn(name).includes(stem);
  }

  /** "Pneumatic tire" for "tire". */
  longer(term: string): readonly string[] {
    return this.phrases.filter((phrase) => phrase.endsWith(` ${term.toLowerCase()}`));
  }

  /** The things that these words name: "payment information" of "accepting payment information". */
  split(tokens: readonly EditorToken[]): readonly (readonly EditorToken[])[] {
    return [...Map.groupBy(tokens, (token) => this.at(token))].flatMap(([name, words]) => (name ? [words] : []));
  }

  /** In lower case. */
  private at(token: EditorToken): string | undefined {
    const { blockTokens, isTermTag, tag } = token;
    return this.read(blockTokens).get(token) ?? (isTermTag ? tag!.text.toLowerCase() : undefined);
  }

  /** Takes a while for all claims, so it may be done for one after the other beforehand. */
  read(tokens: readonly EditorToken[]): ReadonlyMap<EditorToken, string> {
    const known = this.blocks.get(tokens);
    if (known) return known;
    const names = new Map<EditorToken, string>();
    this.blocks.set(tokens, names);
    const text = tokens.join('').toLowerCase();
    let name = '';
    let end = 0;
    for (const token of tokens) {
      const { charOffset, tk, isTextContent } = token;
      if (charOffset >= end && isTextContent) {
        const isHere = (phrase: string) => text.startsWith(phrase, charOffset) && !/\w/.test(text[charOffset + phrase.length] ?? '');
        name = this.byFirstWord.get(firstWord(tk.toLowerCase()))?.find(isHere) ?? '';
        end = charOffset + name.length;
      }
      if (charOffset < end) names.set(token, name);
    }
    return names;
  }
}
