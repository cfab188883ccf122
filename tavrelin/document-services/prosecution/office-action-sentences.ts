/** Sentences of office actions, which are full of abbreviations. */
import { splitSentences } from '../../claim-language/split-sentences.ts';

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
