/** Cuts a sentence into words. Fixed expressions ("at least one of") become one token, contractions two. */
import { multiWordExpressions, type MultiWordExpressions } from '../lexicon.ts';
import { posTag } from '../pos-tags.ts';
import { joinTokens, TaggedToken } from '../tagged-token.ts';
import { formOf } from './word-evidence.ts';

type Expressions = ReadonlyMap<string, MultiWordExpressions>;
let known: Expressions | undefined;
const expressions = (): Expressions => (known ??= Map.groupBy(multiWordExpressions(), ([first]) => first!));

/** `offset` is the sentence's place in the whole text. */
export function readWords(sentence: string, offset: number): TaggedToken[] {
  const words = sentence.split(/\s+/);
  const tokens: TaggedToken[] = [];
  let place = 0;
  for (let at = 0, length = 1; at < words.length; at += length) {
    const word = formOf(words[at]!);
    length = expressionAt(words, at, word.normalised)?.length ?? 1;
    const text = length === 1 ? words[at]! : words.slice(at, at + length).join(' ');
    place = sentence.indexOf(words[at]!, place);
    const isAsWritten = length === 1 || sentence.startsWith(text, place);
    const { normalised, capitalised, punctuated, text: shared } = length === 1 ? word : formOf(text);
    tokens.push(new TaggedToken(shared, normalised, isAsWritten ? offset + place : -1, capitalised, punctuated));
    place += isAsWritten ? text.length : words[at]!.length;
  }
  tokens[0]!.start = tokens.at(-1)!.end = true;
  return tokens;
}

function expressionAt(words: readonly string[], at: number, first: string): readonly string[] | undefined {
  return expressions()
    .get(first)
    ?.find((expression) => {
      for (let index = 1; index < expression.length; index++)
        if (at + index >= words.length || formOf(words[at + index]!).normalised !== expression[index]) return false;
      return true;
    });
}

const inpPhrase =
  /^in\s+this\s+(?:\w+\s+)?(?:context|disclosure|description|specification|document|definition|embodiment|application|regard|figure|example|case|invention|manner|way|state|respect|illustration)\W?$/;

/** "In this embodiment" names no term. */
export function mergeInpPhrases(tokens: TaggedToken[]): TaggedToken[] {
  if (!tokens.some(({ normalised }, index) => normalised === 'this' && tokens[index - 1]?.text === 'in')) return tokens;
  const merged: TaggedToken[] = [];
  for (let at = 0; at < tokens.length; at++) {
    const length =
      tokens[at]!.text === 'in' && at + 3 <= tokens.length ? [4, 3].find((count) => isInpPhrase(tokens.slice(at, at + count))) : 0;
    merged.push(length ? joinTokens(tokens.slice(at, at + length), posTag('INP')) : tokens[at]!);
    at += length ? length - 1 : 0;
  }
  return merged;
}

const isInpPhrase = (tokens: readonly TaggedToken[]): boolean => inpPhrase.test(tokens.map(({ text }) => text).join(' '));

const contractions = new Map(
  `i'd i would, she'd she would, he'd he would, they'd they would, we'd we would, i'll i will, she'll she will, he'll he will,
   they'll they will, we'll we will, i've i have, they've they have, we've we have, should've should have, would've would have,
   could've could have, must've must have, i'm i am, he's he is, she's she is, we're we are, they're they are, cannot can not`
    .split(',')
    .map((row) => row.trim().split(' ') as [string, string, string])
    .map(([word, first, second]) => [word, [first, second]] as const),
);

export function expandContractions(tokens: TaggedToken[]): TaggedToken[] {
  if (!tokens.some(({ normalised }) => contractions.has(normalised))) return tokens;
  return tokens.flatMap((token) => {
    const words = contractions.get(token.normalised);
    return words ? [token.copy({ text: '', normalised: words[0] }), token.copy({ normalised: words[1], start: undefined })] : [token];
  });
}
