/** Recognises the label of a claim ("12.", "Claim 3 (Canceled)") at the start of a paragraph. */
import { regex } from '../../common/text/regex.ts';
import { claimStatusTable, statusKeyFromText } from './claim-status.ts';

export interface ClaimLabelOptions {
  readonly statusRequired?: boolean;
  readonly wordClaimRequired?: boolean;
}

/** The variant of labels that a document uses. */
export interface ClaimLabelChoice {
  readonly pattern: RegExp;
  /** Missing when the document has no labels. */
  readonly flags?: ClaimLabelOptions;
}

const statusPhrases = claimStatusTable.flatMap(
  ({ alternatives, pattern }) => pattern?.source ?? [...alternatives].sort((a, b) => b.length - a.length),
);

/** "(Currently amended)", or a known status without parentheses. */
export const statusIndicatorPattern = regex`/
  \( [^)\n\d]{3,200} \)
  | \(? (?:${statusPhrases.map((phrase) => phrase.replaceAll(' ', '\\ ')).join('|')}) \b \)?
/i`;

const blanks = '[^\\S\\r\\n]*';
const number = '\\b[1-9]\\d{0,2}';
/** "1 through 5", "35 USC 101" and "37 CFR 1.1" are no labels. */
const labelEnd = regex`(?= [(\w]) (?! thro?u(?:gh)? | \d | U\.?S\.?C | C\.?F\.?R)`.source;
/** Without a mark behind its number it needs a capital: a wrapped line may begin with "claim 1 or 2". */
const labelWithWord = regex`(?:\[${blanks})? \b claims? ${blanks} ${number} (?: \s* [\-.\]:] [\-.\s\]:]* | \s+ (?= \( | (?-i:[A-Z]) ) )`
  .source;
const bareLabel = regex`
  ${number} (?:
    (?! - (?-i:[a-z])) ${blanks} [\-.:]+ (?= \s* \w [a-z\-]* ,? \s) \s*  // 12. A method, but not 6-membered
    | [\-.:\s)]* (?= ${statusIndicatorPattern})             // 3. (Canceled)
  )`.source;

/** Its groups are the number as written, the status and the marks behind it. */
export function claimLabelPattern(extraFlags = '', { statusRequired = false, wordClaimRequired = false }: ClaimLabelOptions = {}): RegExp {
  const label = wordClaimRequired ? labelWithWord : `${labelWithWord}|${bareLabel}`;
  const source = regex`^ ${blanks} ((?:${label}) ${labelEnd}) (${statusIndicatorPattern}) ${statusRequired ? '' : '?'} ([^\w\r\n()]*)`
    .source;
  return new RegExp(source, [...new Set(`i${extraFlags}`)].join(''));
}

/** "5-7", "5 to 7" and "5, 6 and 7", whose numbers follow each other as well. Its groups are the first and the last number. */
export const claimRangePattern = regex`/
  (\d{1,3}) [.\s]* (?: [\-–—] | to | thro?u(?:gh)? | (?: , [.\s]* \d{1,3} [.\s]* ){0,99} (?: , (?: [.\s]* (?: and | & ))? | and | & ) ) [.\s]* (\d{1,3})
/i`;

/** "5-7. (Canceled)". Its groups are the label, the two numbers and the status. */
export const claimLabelWithStatusPattern = regex`/
  ^ ((?: \[? [^\S\n]* claims?)? \s* ${claimRangePattern} (?: [.:\]\s] \s* | (?= \s* \( [^)]* cancel)))
  (${statusIndicatorPattern})
/i`;

export const isCanceledStatus = (status: string | undefined): boolean => /^(?:canceled|not_entered)$/.test(statusKeyFromText(status));

/** "1) A lid" and "1 A lid" count only where no claim has another label, and one refers to another: "2 The lid of claim 1". */
const unmarkedLabel = regex`/ ^ ${blanks} (${number} \)? [^\S\r\n]+ (?=[A-Z])) () () /`;
const unmarkedDependentClaim = new RegExp(`${unmarkedLabel.source}.*\\bclaims? \\d`, 'm');

const variants: readonly ClaimLabelOptions[] = [
  { wordClaimRequired: true, statusRequired: true },
  { wordClaimRequired: false, statusRequired: true },
  { wordClaimRequired: true, statusRequired: false },
  { wordClaimRequired: false, statusRequired: false },
];

/** Takes the variant whose numbers repeat and skip least. Numbers of canceled ranges count as present. */
export function chooseClaimLabelPattern(texts: readonly string[]): ClaimLabelChoice {
  const canceled = texts.flatMap((text) => {
    const [, , start, end, status] = claimLabelWithStatusPattern.exec(text) ?? [];
    return isCanceledStatus(status) ? numbersBetween(Number(start), Number(end)) : [];
  });
  const text = texts.join('\n');
  let best: { readonly flags: ClaimLabelOptions; readonly problems: number; readonly matches: number } | undefined;
  for (const flags of variants) {
    const found = [...text.matchAll(claimLabelPattern('gm', flags))]
      .filter(([, , status]) => !flags.statusRequired || statusKeyFromText(status))
      .map(([, label]) => Number(/\d+/.exec(label!)![0]));
    if (!found.length) continue;
    const numbers = [...found, ...canceled];
    const distinct = new Set(numbers).size;
    const highest = numbers.reduce((one, other) => Math.max(one, other));
    const problems = numbers.length - distinct + highest - distinct;
    if (!best || problems < best.problems || (problems === best.problems && found.length > best.matches))
      best = { flags, problems, matches: found.length };
  }
  if (!best && unmarkedDependentClaim.test(text)) return { pattern: unmarkedLabel };
  return { pattern: claimLabelPattern('', best?.flags), ...(best && { flags: best.flags }) };
}

/** In either order. */
export const numbersBetween = (one: number, other: number): number[] =>
  Array.from({ length: Math.abs(other - one) + 1 }, (_, index) => Math.min(one, other) + index);
