/** Finds names of which a word begins with what was just typed: "second a" finds "first and second arm". */

export interface PrefixCandidate {
  readonly matchingText: string;
  /** Tried in turn when the text itself does not match. */
  readonly matchingAlternatives?: readonly { readonly text: string }[];
}

export interface PrefixMatch<Candidate extends PrefixCandidate> {
  readonly candidate: Candidate;
  readonly alternative: NonNullable<Candidate['matchingAlternatives']>[number] | undefined;
  /** Where in the candidate's text the typed words begin. */
  readonly offset: number;
  /** How many letters before the caret belong to the match. */
  readonly length: number;
  /** Listed first, and once more without it: the match begins a sentence. */
  readonly capitalizeFirstChar?: boolean;
}

interface Typing {
  readonly words: readonly string[];
  /** Without brackets and the like in front. */
  readonly lastLetters: string;
  readonly minimumLength: number;
}

export const WORD_CHARACTER = /[\p{L}\p{N}_]/u;

export function findPrefixMatches<Candidate extends PrefixCandidate>(
  candidates: Iterable<Candidate>,
  typed: string,
  minimumLength: number,
): PrefixMatch<Candidate>[] {
  const lower = typed.toLowerCase();
  const words = (lower.length === typed.length ? lower : typed).split(/\s/); // places are counted in letters
  const typing: Typing = { words, lastLetters: words.at(-1)!.replace(/^[^\p{L}\p{N}_]+/u, ''), minimumLength };
  const matches: PrefixMatch<Candidate>[] = [];
  for (const candidate of candidates) {
    const match = matchCandidate(candidate, typing);
    if (!match) continue;
    if (isSentenceStart(typed.slice(0, typed.length - match.length))) matches.push({ ...match, capitalizeFirstChar: true });
    matches.push(match);
  }
  return matches;
}

function matchCandidate<Candidate extends PrefixCandidate>(candidate: Candidate, typing: Typing): PrefixMatch<Candidate> | undefined {
  const match = matchText(candidate, candidate.matchingText, typing);
  if (match) return { candidate, alternative: undefined, ...match };
  for (const alternative of candidate.matchingAlternatives ?? []) {
    const found = alternative.text && matchText(alternative, alternative.text, typing);
    if (found) return { candidate, alternative, ...found };
  }
  return undefined;
}

function matchText(
  owner: object,
  text: string,
  { words, lastLetters, minimumLength }: Typing,
): { offset: number; length: number } | undefined {
  const target = wordsOf(owner, text);
  // most names fail here: their words must not cost time at every key
  if (!target.some((word) => word.includes(lastLetters))) return undefined;
  for (let typed = words.slice(-target.length); typed.length; typed = typed.slice(1)) {
    const { length } = typed.join(' ');
    if (!typed.some(Boolean) || (length < minimumLength && length !== text.length)) return undefined;
    for (let first = 0; first + typed.length <= target.length; first++) {
      const lead = align(typed, target.slice(first, first + typed.length));
      if (lead !== undefined) return { offset: target.slice(0, first).join(' ').length + (first ? 1 : 0), length: length - lead };
    }
  }
  return undefined;
}

/** Gives the number of typed characters in front of the match, such as a bracket. */
function align(typed: readonly string[], target: readonly string[]): number | undefined {
  const [lastTyped, lastTarget] = [typed.at(-1)!, target.at(-1)!];
  if (target.slice(0, -1).every((word) => word === 'and') && (!lastTyped || lastTarget === 'and')) return undefined;
  if (typed.length === 1) {
    for (let lead = 0; ; lead++) {
      if (lastTarget.startsWith(lastTyped.slice(lead))) return lead;
      if (lead >= lastTyped.length - 1 || WORD_CHARACTER.test(lastTyped[lead]!)) return undefined;
    }
  }
  const lead = typed[0]!.length - target[0]!.length;
  const fits =
    typed[0]!.endsWith(target[0]!) &&
    !WORD_CHARACTER.test(typed[0]!.slice(0, lead)) &&
    lastTarget.startsWith(lastTyped) &&
    typed.slice(1, -1).every((word, index) => word === target[index + 1]);
  return fits ? lead : undefined;
}

const splitWords = new WeakMap<object, { readonly text: string; readonly words: readonly string[] }>();

function wordsOf(owner: object, text: string): readonly string[] {
  const known = splitWords.get(owner);
  if (known?.text === text) return known.words;
  const words = text.toLowerCase().split(/\s/);
  splitWords.set(owner, { text, words });
  return words;
}

/** Whether a sentence begins behind this text. "e.g." and "U.S." do not end one. */
export function isSentenceStart(before: string): boolean {
  if (!before.trim() || /^\.\s*$/.test(before)) return true;
  const word = before.trim().split(/\s/).at(-1)!;
  return /[\p{L}\p{N}_)\]'"”’]\.[)\]'"”’]*$/u.test(word) && !/\.[A-Z]/.test(word) && !/^\W*(?:i\.e|e\.g|cf)\.$/i.test(word);
}
