/** What is wrong with a generated text, said to the model so that it mends it. Models are not trusted to keep to their instructions. */
import { regex } from '../common/text/regex.ts';
import type { Validate } from './message-lists.ts';

/** Words that a patent office or a court may hold against the text; not "inventory" and "claimant". */
const FORBIDDEN = regex`/\b(?: invent(?!or(?:y|ies)\b) | claim(?!ants?\b) | innovat | novel | patent ) \w*/gi`;

export const linesOf = (text: string): string[] => text.split(/\r?\n/).filter(Boolean);
const wordCount = (text: string): number => text.split(/\s+/).length;

/** Those that the request uses itself, in the same letters, are allowed. */
const forbiddenWords: Validate = (answer, request) => {
  const given = new Set(request.match(FORBIDDEN));
  const words = (answer.match(FORBIDDEN) ?? []).filter((word) => !given.has(word));
  return words.length ? `Please avoid using the following words: ${words.join(', ')}` : undefined;
};

const oneParagraph =
  (demand: string): Validate =>
  (answer) => {
    const { length } = linesOf(answer);
    return length === 1 ? undefined : `That response has ${length} paragraphs. ${demand}`;
  };

const abstractLength: Validate = (answer, claims) => {
  const count = wordCount(linesOf(answer)[0] ?? '');
  return count > 150 || (count < 50 && wordCount(claims) > 50)
    ? `That abstract is ${count} words, but abstracts must be between 50 - 150 words. Please rewrite it to fit within that range.`
    : undefined;
};

const fieldLength: Validate = (answer) => {
  const count = wordCount(linesOf(answer)[0] ?? '');
  if (count > 20) return `At ${count} words, that is too long; shorten it.`;
  return count < 7 ? `At ${count} words, that is too short; lengthen it.` : undefined;
};

const titleLength: Validate = (answer) => {
  const title = linesOf(answer)[0] ?? '';
  const [words, characters] = [wordCount(title), title.trim().length];
  if (words > 7) return `At ${words} words, that title is too long; shorten it.`;
  return characters > 500 ? `At ${characters} characters, that title is too long; shorten it.` : undefined;
};

const BACKGROUND_REQUEST = 'Write a few concise paragraphs briefly explaining';

/** The first that finds something counts. */
const all =
  (...checks: readonly Validate[]): Validate =>
  (answer, request) => {
    for (const check of checks) {
      const correction = check(answer, request);
      if (correction) return correction;
    }
    return undefined;
  };

export const answerChecks = {
  abstract: all(forbiddenWords, oneParagraph('Please rewrite the abstract as a single paragraph.'), abstractLength),
  backgroundRequest: (answer) =>
    answer.trim().startsWith(BACKGROUND_REQUEST) ? undefined : `The prompt should begin with "${BACKGROUND_REQUEST}".`,
  field: all(forbiddenWords, oneParagraph('Please rewrite it as a single sentence.'), fieldLength),
  title: titleLength,
  /** For every other text. */
  text: forbiddenWords,
} as const satisfies Readonly<Record<string, Validate>>;
