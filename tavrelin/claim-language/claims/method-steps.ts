/**
 * Reads method claims: whether a claim is one, where its preamble ends, and which words open its steps.
 * A wrong mark makes nonsense of the claims that are reworded from it, so in doubt a word is left as it stands.
 */
import { posTag } from '../pos-tags.ts';
import type { TaggedToken } from '../tagged-token.ts';
import { readWords } from '../tagger/read-words.ts';
import { stemVerb } from '../verb-forms.ts';

export type ClaimKind = 'method' | 'product';

const SUBJECT_END =
  /[:;,]|(?<![\w-])(?:for|of|to|in|by|that|which|wherein|compris\w+|includ\w+|using|as|performed|implemented|carried|executed|with|according)(?![\w-])/i;

/** From a claim's first paragraph: "A computer-implemented method for …" is a method, "A process chamber …" is none. */
export function claimKindOf(preamble: string): ClaimKind {
  const subject = preamble
    .trim()
    .replace(/^in\b[^,]*,\s*/i, '')
    .split(SUBJECT_END)[0]!;
  return /(?:^|\s)(?:method|process|procedure)\s*$/i.test(subject) ? 'method' : 'product';
}

const TRANSITION =
  '(?:compris(?:ing|es)|includ(?:ing|es)|consist(?:ing|s)(?: essentially)? of)(?:\\s+(?:an?\\s+|the\\s+)?(?:following\\s+)?(?:steps?|acts|operations)(?:\\s+of)?)?';
const wholePreamble = new RegExp(`^(.*\\b${TRANSITION})(\\s*[:,]?\\s*)()$`, 'is');
const preambleAndStep = new RegExp(`^(.*?\\b${TRANSITION})(?=\\s*:|\\s+(?:\\w+ly\\s+)?\\w+ing\\b)(\\s*:?\\s*)(.*)$`, 'is');

/**
 * The preamble with its "comprising", the punctuation after it, and the first step if it stands in the same paragraph.
 * A preamble can have an earlier "comprising": "operating a system comprising a valve, the method comprising:".
 */
export function splitIndependentClaim(text: string): readonly [preamble: string, transition: string, step: string] | null {
  const match = wholePreamble.exec(text) ?? preambleAndStep.exec(text);
  return match && [match[1]!, match[2]!, match[3]!];
}

/** The words of a paragraph that open a step, each with its place. */
export const findSteps = (paragraph: string): TaggedToken[] =>
  markOperativeGerunds(readWords(paragraph, 0)).filter(({ pos }) => pos?.tag === 'VBGO');

const subordinate = /\b(?:using|during|while|until)\b/;
/** "…, thereby storing" */
const stepAfterComma = /, (?:[\w-]+ )?[\w-]{2,}ing/;

/**
 * Tags the words that open a step. After "using" and its like the verbs describe, up to the next punctuation, and after
 * "filtering a signal, including removing …" up to the next step.
 */
export function markOperativeGerunds(tokens: TaggedToken[]): TaggedToken[] {
  let isSubordinate = false;
  let isDetailed = false;
  let hasStep = false;
  for (const [index, token] of tokens.entries()) {
    if (hasStep && /^(?:including|comprising)$/.test(token.normalised) && tokens[index + 1]?.normalised.endsWith('ing')) isDetailed = true;
    if (token.text.endsWith(';')) isDetailed = false;
    if (subordinate.test(token.normalised)) {
      const rest = tokens.slice(index + 1).map(({ text }) => text);
      isSubordinate = stepAfterComma.test(rest.join(' '));
    } else if (!isSubordinate && !isDetailed && opensStep(token, tokens.slice(0, index), hasStep) && stemVerb(token.normalised)) {
      token.pos = posTag('VBGO');
      hasStep = true;
    }
    if (token.punctuated) isSubordinate = false;
  }
  return tokens;
}

type Word = Pick<TaggedToken, 'text' | 'normalised'>;

/** Words in "ing" that describe instead of act. */
const NOT_A_STEP =
  /^(?:comprising|including|consisting|containing|having|being|according|depending|corresponding|using|based|resulting|during|following|thing|string|ring|spring|wing|swing)$/;
/** "causing the valve to close" is a step only where a step begins anew. */
const RESULT = /^(?:indicating|representing|causing|allowing|enabling)$/;
const BETWEEN = /^(?:and|or|then|otherwise|thereafter|next|subsequently|finally|also|further|optionally|first|second|repeatedly)$/;
const INTRODUCTION = /^(?:in|after|upon|when|if|for|at|on|by|from|with|responsive|based|prior|before|once|where|as|subsequent)$/;
const PREPOSITION = /^(?:by|for|of|from|while|when|after|before|without|in|to|via|through)$/;

function opensStep(word: Word, before: readonly Word[], hasStep: boolean): boolean {
  if (!word.normalised.endsWith('ing') || NOT_A_STEP.test(word.normalised)) return false;
  const words = before.flatMap(singleWords);
  const names = words.map(({ normalised }) => normalised);
  const clause = Math.max(...['wherein', 'whereby', 'thereby'].map((name) => names.lastIndexOf(name)));
  if (clause >= 0 && !names.some((name, at) => at > clause && name === 'further' && names[at + 1] === 'comprising')) return false;

  const isBetween = ({ normalised, text }: Word) => (BETWEEN.test(normalised) || normalised.endsWith('ly')) && !/[;:,]$/.test(text);
  const last = words.findLastIndex((other) => !isBetween(other));
  const previous = words[last];
  const isFirst = (other: Word | undefined) => !other || /[;:]$/.test(other.text);
  if (isFirst(previous)) return true;
  const isLabel = /^\(?(?:\d{1,2}|[a-z]|[ivx]+)[).]$/i.test(previous!.text); // "(a)"
  if (isLabel && isFirst(words.slice(0, last).findLast((other) => !isBetween(other)))) return true;
  if (!hasStep && /^(?:comprising|including)$/.test(previous!.normalised)) return true;
  if (!hasStep && /\bsteps?(?: of)?$/.test(names.slice(0, last + 1).join(' '))) return !names.includes('comprises');
  if (RESULT.test(word.normalised)) return false;
  if (previous!.text.endsWith(',')) {
    const comma = words.slice(0, last).findLastIndex(({ text }) => text.endsWith(','));
    const [verb, insertion] = names.slice(comma);
    const isInserted = comma >= 0 && (PREPOSITION.test(insertion!) || INTRODUCTION.test(insertion!));
    if (isInserted && verb!.endsWith('ing') && !NOT_A_STEP.test(verb!)) return false; // "obtaining, by a server, training data"
    const opening = names.slice(names.lastIndexOf('comprising') + 1).find((name) => !BETWEEN.test(name));
    return hasStep || INTRODUCTION.test(opening ?? '');
  }
  if (!hasStep || !names.slice(last + 1).some((name) => /^(?:and|or|then)$/.test(name))) return false;
  const verb = names.findLastIndex((name, at) => at <= last && name.endsWith('ing')); // "by coding and sending" is no step
  return verb < 1 || !PREPOSITION.test(names[verb - 1]!);
}

/** A fixed expression such as "further comprising" is one token. */
function singleWords(word: Word): Word[] {
  const texts = word.text.split(' ');
  const names = word.normalised.split(/[| ]/);
  return names.length > 1 ? names.map((normalised, at) => ({ normalised, text: texts[at] ?? normalised })) : [word];
}
