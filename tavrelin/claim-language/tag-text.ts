/**
 * Tags the words of a text with their parts of speech, by rules made for claims.
 * First each word by itself, then by its neighbours, then runs of words become noun phrases and phrasal verbs.
 */
import { splitSentences } from './split-sentences.ts';
import type { TaggedSentence, TaggedToken } from './tagged-token.ts';
import { combinePhrases } from './tagger/combine-phrases.ts';
import { applyContextRules } from './tagger/context-rules.ts';
import { expandContractions, mergeInpPhrases, readWords } from './tagger/read-words.ts';
import { ownTag, setTag } from './tagger/set-tag.ts';
import { applySignals } from './tagger/signal-pass.ts';
import { evidenceFor } from './tagger/word-evidence.ts';

export interface TagTextOptions {
  /** Tags words before the tagger's own evidence counts; gets one sentence at a time. */
  readonly preprocessor?: (tokens: TaggedToken[]) => TaggedToken[];
  /** Leaves noun phrases and phrasal verbs in single words. */
  readonly dont_combine?: boolean;
}

export function tagText(text: string, { preprocessor, dont_combine }: TagTextOptions = {}): TaggedSentence[] {
  const sentences: TaggedSentence[] = [];
  let offset = 0;
  for (const piece of splitSentences(text, 'split')) {
    if (piece.trim()) {
      const words = expandContractions(mergeInpPhrases(readWords(piece, offset)));
      const tagged = tagWords(preprocessor ? preprocessor(words) : words);
      const tokens = dont_combine ? tagged : combinePhrases(tagged);
      tokens.forEach((token, place) => {
        ownTag(token);
        token.placeIn(tokens, place);
      });
      sentences.push({ tokens, sentence: tokens.map((token) => token.text).join(' ') });
    }
    offset += piece.length;
  }
  return sentences;
}

function tagWords(tokens: TaggedToken[]): TaggedToken[] {
  tokens.forEach((token, index) => {
    if (token.pos) {
      token.posReason = 'preprocessor';
    } else if (index && token.capitalised) {
      setTag(token, 'NN', 'capitalised');
    } else {
      const evidence = evidenceFor(token.normalised);
      if (evidence) setTag(token, evidence[0], evidence[1]);
    }
  });
  tokens.forEach((token, index) => readEnding(token, tokens[index + 1]));
  applySignals(tokens);
  for (const token of tokens) if (!token.pos) setTag(token, 'NN', 'noun fallback');
  applyContextRules(tokens);
  applyContextRules(tokens);
  return tokens;
}

function readEnding(token: TaggedToken, next: TaggedToken | undefined): void {
  if (token.posReason !== 'lexicon' && /[^\We]ed$/.test(token.normalised)) {
    if (/\w-\w/.test(token.normalised)) setTag(token, 'JJ', 'hyphenat-ed');
    else setTag(token, 'VB', 'ed');
  }
  if (token.pos?.parent === 'adjective' && next?.pos?.tag === 'INN' && /\w-\w/.test(token.text))
    setTag(token, 'NN', 'misinterpreted adjective before noun-preceding preposition');
}
