/** Sentences of office actions, which are full of abbreviations, list numbers and remarks such as "See Fig. 2." */
import { splitSentences } from '../../claim-language/split-sentences.ts';
import { patOrPubNumber } from './document-numbers.ts';

export interface TextRange {
  readonly start: number;
  readonly end: number;
}

/** "Id" and "No" stay out: a blank and a capital may follow only because the next sentence begins. */
const abbreviations: ReadonlySet<string> = new Set(
  `
col cols Cols ln lns Ln para paras Para Paras par pars Par sec secs pg pgs pat pats pub pubs appl appln ser no nos vol v
Cir Fed Supp App USPQ Ex Exh Tbl Dkt Assn Ltd LLC Bros Univ Int Jr Sr Comm
Acad Adv Am Ann Anal Appl Biochem Bioeng Biol Biomed Biotechnol Bull Chem Clin Commun Comput Electr Electron Eng Environ Eur Exp Immunol
Inst J Lett Mach Mater Mech Med Microbiol Natl Nucl Opt Org Pharm Pharmacol Phys Physiol Proc Res Sci Sens Soc Symp Technol Trans Vis
`
    .trim()
    .split(/\s+/),
);

/** Each with the blanks behind it. */
export function findSentences(text: string): TextRange[] {
  let end = 0;
  return splitSentences(text, 'trailing', abbreviations).map((sentence) => ({ start: end, end: (end += sentence.length) }));
}

/** "1." or "(a)" before "Claims": not part of what is said. */
const LABEL = /^\S{0,5}[^\w\s]\s+(?=[A-Z]\w)/;
const NEW_STATEMENT = /^(?:\(?\w{1,3}[.)]\s*)?Claims?\b/;

/** Without the blanks around them. A sentence that only goes on with the one before is joined to it. */
export function findStatements(text: string): TextRange[] {
  const textOf = ({ start, end }: TextRange) => text.slice(start, end);
  const sentences = findSentences(text)
    .map((sentence) => trimRange(text, sentence))
    .filter(({ start, end }) => start < end);
  const found: TextRange[] = [];
  for (let index = 0; index < sentences.length; index++) {
    const sentence = sentences[index]!;
    const next = sentences[index + 1];
    const label = LABEL.exec(textOf(sentence))?.[0];
    if (label) {
      found.push({ start: sentence.start, end: sentence.start + label.trimEnd().length });
      sentences[index--] = { start: sentence.start + label.length, end: sentence.end };
    } else if (next && belongTogether(textOf(sentence), textOf(next))) {
      found.push({ start: sentence.start, end: next.end });
      index++;
    } else found.push(sentence);
  }
  return found;
}

function belongTogether(sentence: string, next: string): boolean {
  if (/^see\s/i.test(next)) return true;
  if (/\([^)]*$/.test(sentence) && /^[^(]+\)/.test(next)) return true;
  // two rejections of one paragraph may both name documents
  return patOrPubNumber.test(sentence) && patOrPubNumber.test(next) && !NEW_STATEMENT.test(next);
}

export const sentenceTokenizer = (text: string): string[] => findStatements(text).map(({ start, end }) => oneLine(text.slice(start, end)));

/** Scans keep the line ends of the page. */
export const oneLine = (text: string): string => text.replace(/\s+/g, ' ');

export function trimRange(text: string, { start, end }: TextRange): TextRange {
  const range = text.slice(start, end);
  return { start: start + range.length - range.trimStart().length, end: end - range.length + range.trimEnd().length };
}
