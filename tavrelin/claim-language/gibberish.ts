/** Finds codes, chemical names and other strings that must stay whole. */
import type { TokenSpan } from './acronyms.ts';

const elements =
  'Ac Ag Al Am Ar As At Au B Ba Be Bh Bi Bk Br C Ca Cd Ce Cf Cl Cm Co Cr Cs Cu Db Ds Dy Er Es Eu F Fe Fm Fr Ga Gd Ge ' +
  'H He Hf Hg Ho Hs In Ir K Kr La Li Lr Lu Md Mg Mn Mo Mt N Na Nb Nd Ne Ni No Np O Os P Pa Pb Pd Pm Po Pr Pt Pu ' +
  'Ra Rb Re Rf Rg Rh Rn Ru S Sb Sc Se Sg Si Sm Sn Sr Ta Tb Tc Te Th Ti Tl Tm U Uub Uuh Uuo Uup Uuq Uus Uut V W Xe Y Yb Zn Zr';
const locant = `(?:\\d|${elements.split(' ').join('|')})'?`;
const chemicalPrefix = new RegExp(`\\b(?:${locant},${locant}-\\w{4}|\\d-${locant}-\\w)`);

const chunks = /\S+/g;
const simpleWord = /^\w+[.,;:]?$/;
const plainWord = /^\(?\p{Quotation_Mark}?\w+(?:-\w+)?\p{Quotation_Mark}?\)?[.,;:]?$/u;
/** Marks, digits and brackets where no word has them. */
const oddSpots = /[^-\p{L}\p{N}.?,;:'"()]|\p{L}(?=\p{N})|(?<=\w)\(|\)(?=\w)|[()[\]]-|-[()[\]]|,(?=\S)/gu;
const MOST_ODD_SPOTS = 0.15;

export function findGibberish(line: string): TokenSpan[] {
  const found: TokenSpan[] = [];
  for (const { 0: chunk, index } of line.matchAll(chunks)) {
    if (simpleWord.test(chunk)) continue;
    const token = chunk.replace(/[.?!,;:]$/, '');
    if (token && !plainWord.test(token) && isGibberish(token)) found.push({ token, start: index, type: 'gibberish' });
  }
  return found;
}

const isGibberish = (token: string): boolean =>
  (token.length > 2 && (token.match(oddSpots)?.length ?? 0) / token.length > MOST_ODD_SPOTS) ||
  chemicalPrefix.test(token) ||
  /\w-\d-\w/.test(token);
