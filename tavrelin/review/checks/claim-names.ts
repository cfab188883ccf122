/** Which noun phrase of the claims a word belongs to: the "valve" of "a valve body" is no valve. */
import { namesIn } from '../../claim-language/antecedent-terms.ts';
import { stemWord } from '../../claim-language/stem-word.ts';
import type { EditorToken } from './authoring-phrase.ts';

const firstWord = (text: string): string => /^\W*\w*/.exec(text)![0];

export class ClaimNames {
  /** The longest first. */
  private readonly byFirstWord: ReadonlyMap<string, readonly string[]>;
  private readonly blocks = new WeakMap<readonly EditorToken[], ReadonlyMap<EditorToken, string>>();

  constructor(phrases: readonly string[]) {
    const longestFirst = phrases.map((phrase) => phrase.toLowerCase()).sort((one, other) => other.length - one.length);
    this.byFirstWord = Map.groupBy(longestFirst, firstWord);
  }

  /** Whether the word may stand for this term. */
  isIn(token: EditorToken, term: string): boolean {
    const name = this.at(token);
    return name === undefined || name === term.toLowerCase() || namesIn(name).includes(stemWord(term.toLowerCase()));
  }

  /** In lower case. */
  private at(token: EditorToken): string | undefined {
    const { blockTokens, isTermTag, tag } = token;
    let names = this.blocks.get(blockTokens);
    if (!names) this.blocks.set(blockTokens, (names = this.read(blockTokens)));
    return names.get(token) ?? (isTermTag ? tag!.text.toLowerCase() : undefined);
  }

  private read(tokens: readonly EditorToken[]): Map<EditorToken, string> {
    const names = new Map<EditorToken, string>();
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
