/** Capital letters, the marks at the ends of lines and the blanks around marks in claims, each with its correction. */
import { TokenType } from '../../claim-language/claim-token.ts';
import type { Claim } from '../../document-services/claims/claim.ts';
import type { ProblemType, ValidationProblem } from '../validation-problem.ts';
import { AuthoringPhrase, type EditorToken } from './authoring-phrase.ts';

type Line = readonly EditorToken[];

const markNames: Readonly<Record<string, string>> = { ';': 'semi-colon', ',': 'comma', '.': 'period', ':': 'colon' };

export class FormatValidator {
  readonly byClaim: ReadonlyMap<Claim, readonly Line[]>;

  constructor(claimBlocks: readonly Line[]) {
    const lines = claimBlocks.filter((line) => line[0]?.claim && lastToken(line));
    this.byClaim = Map.groupBy(lines, (line) => line[0]!.claim!);
  }

  *findProblems(): Generator<ValidationProblem> {
    for (const claim of this.byClaim.keys()) yield* this.checkClaim(claim);
  }

  *checkClaim(claim: Claim): Generator<ValidationProblem> {
    const lines = this.byClaim.get(claim) ?? [];
    const usual = mostCommonEnd(lines.slice(1, -1));
    for (const [index, line] of lines.entries()) {
      if (!index) yield* checkCapital(line);
      if (index === lines.length - 1) yield* checkEnd(line, '.');
      else if (opensList.test(line.join(''))) yield* checkEnd(line, ':');
      else if (!goesOnBelow(line, lines[index + 1]!)) yield* checkEnd(line, ';,:', usual);
      yield* checkBlanks(line);
    }
  }
}

function* checkCapital(line: Line): Generator<ValidationProblem> {
  const first = line.find(hasText)!;
  if (/^[A-Z]/.test(first.tk)) return;
  const content = `Claim ${first.claimNumber} should begin with a capital letter.`;
  yield problem('capitalization', first, content, first.tk[0]!.toUpperCase(), [0, 1]);
}

const opensList = /\b(?:compris\w+|includ\w*|consist\w+\s+of)\W*$/i;
/** "wherein x is", "and an arm, wherein", "of formula (I)", "x + y = z (2)": such a line goes on without a mark. */
const needsNoMark = /(?: is|\b(?:wherein|where|whereby|which|that))$|\bformula \([\w′'-]{1,6}\)|\s\([IVX\d]{1,4}[a-z]?\)$/i;
/** A formula or the rest of the sentence follows. */
const goesOn = /\b(?:an?|by|formula|from|groups?|having|in|of|represents?|the|to|with)$/i;
/** The next line is a mere "or", begins "with a base", or has one more symbol: "X represents oxygen and". */
const goesOnBelow = (line: Line, next: Line): boolean =>
  /^\s*(?:\(\S\)\s*)?(?:(?:and|or)\s*$|(?:by|having|is|of|represents?|to|with)\b)/.test(next.join('')) ||
  /^\W*[A-Za-z]\w{0,3}\W(?:.* )?(?:has|have|is|represents?)\b.* and\s*$/.test(line.join(''));
/** "i.e.," but not "i.e.the arm". */
const abbreviation = /^[a-z]\.[a-z]\.(?![a-z])/i;

/** `usual` is the mark that most lines of the claim have. Without it, the mark must stand behind all else. */
function* checkEnd(line: Line, marks: string, usual?: string): Generator<ValidationProblem> {
  if (needsNoMark.test(line.slice(-6).join('').trim())) return;
  const end = significantEnd(line);
  if (!end || marks.includes(end.tk.at(-1)!) || (usual !== undefined && goesOn.test(end.tk))) return;
  const last = usual === undefined ? lastToken(line)! : end;
  const mark = usual ?? marks;
  const content = `Claim ${last.claimNumber} needs a ${markNames[mark] ?? ';'} after "${last.tk}".`;
  const isOtherMark = last.tk in markNames; // a period in the place of the semicolon, not behind it
  yield problem('lineEnd', last, content, mark || ';', isOtherMark ? [0, 1] : [last.length, last.length]);
}

/** Empty when no line ends with a comma or semicolon. */
function mostCommonEnd(lines: readonly Line[]): string {
  const ends = lines.map((line) => significantEnd(line)?.tk ?? '');
  const marks = ends.flatMap((end) => (end.includes(',') ? ',' : end.includes(';') ? ';' : []));
  const [most] = [...Map.groupBy(marks, (mark) => mark)].sort(([, one], [, other]) => other.length - one.length);
  return most?.[0] ?? '';
}

function* checkBlanks(line: Line): Generator<ValidationProblem> {
  const text = line.join('');
  for (const [index, mark] of line.entries()) {
    if (mark.tokenType !== TokenType.Punctuation || !/[,;:.]/.test(mark.tk)) continue;
    const [before, after] = [line[index - 1], line[index + 1]];
    const isInNumber = /^\d/.test(after?.tk ?? '') && (mark.tk === '.' || /\d$/.test(before?.tk ?? '')); // ".5", "2:1"
    if (isInNumber || abbreviation.test(text.slice(mark.charOffset - 1))) continue;
    if (before && /\s$/.test(before.tk)) {
      const word = line.slice(0, index - 1).findLast(hasText)?.tk ?? '';
      const content = `Claim ${mark.claimNumber} has extra whitespace in "${word}${before.tk}${mark.tk}".`;
      yield problem('whitespace', before, content, '', [0, before.length]);
    } else if (after && !/^\s/.test(after.tk)) {
      const name = markNames[mark.tk] ?? mark.tk;
      const content = `In Claim ${mark.claimNumber}, there's a missing space after the ${name} in "${mark.tk}${after.tk}".`;
      yield problem('whitespace', mark, content, ' ', [mark.length, mark.length]);
    }
  }
}

/** The letters to replace count from the start of the token. */
function problem(
  type: ProblemType,
  token: EditorToken,
  content: string,
  correction: string,
  [from, to]: [number, number],
): ValidationProblem {
  const suggestion = {
    content: correction,
    get range() {
      return token.block.findRange(token.charOffset + from, token.charOffset + to);
    },
  };
  return { key: 'claim-format', type, target: new AuthoringPhrase([token]), content, suggestion };
}

const hasText = ({ tk }: EditorToken): boolean => !!tk.trim();
const lastToken = (line: Line): EditorToken | undefined => line.findLast(hasText);
/** "a screw; and": the semicolon counts. */
const significantEnd = (line: Line): EditorToken | undefined => line.findLast((token) => hasText(token) && !/^(?:and|or)$/.test(token.tk));
