/** How reference signs and the part names before them are written, and what numbers in prose mean otherwise. */
import { regex } from '../../common/text/regex.ts';

/** "12", "200A", "125A-B" or "10′", but not "1st", "3.14", "100,000" or "10 The". */
const sign = regex`
  [1-9]\d* (?! st | nd | rd | th) (?:[A-Za-z] [A-Za-z\d\-–]*)? \b ['′]*
  (?! [.,]\d | \s+ [A-Z] | -[A-Za-z] | -\W)`.source;
export const referenceSignPattern = new RegExp(sign, 'g');

const connector = regex`(?: \s* [\-–] \s* | \s (?:through | though | thru | to) \s)`.source;
const signOrRange = `${sign}(?:${connector}${sign})?`;
const list = regex`\b ${signOrRange} (?: (?:\s*[,;])? \s* (?: (?:and\/or | and | or) \s?)? ${signOrRange})*`.source;

/** One word and the signs behind it: "gears 10, 12 and 14", "arm (20)", "arm(20)", "the MSP's 104". */
export const referenceSignWithNamePattern = regex`/
  \(? (?<! [A-Za-z]-?) \b (?! (?:[Aa]n? | [Tt]he | THE | [Ss]aid) (?![\w\-]) ) [A-Za-z\-]+ (?:['’]s)? \.? \)?
  (?: \s+ | (?= \( \d)) (?<openParen> \( \s?)? (?<sign> ${list}) (?= (?<closeParen> \s? \))?)
/g`;

const months = `jan january feb february mar march apr april may jun june jul july aug august sep sept september oct october nov november
  dec december`;

/** After these a number is no sign. */
export const exclusionWordsBefore = new Set(
  `about adding after and approximately are below between combining compound compounds comprise comprises comprising consist consists
   consisting contain contains containing either embodiment embodiments equal every essentially equation equations example examples fig figs
   figure figures for formula formulae formulas from generally had has have having included includes including iteration iterations its least
   length like need of often order para paras paragraph paragraphs particularly per preferably require required requires requiring resulting
   roughly sequence specifically than that the therefore through to under until usually variation variations with within which ${months}
   all any first last next only other these those version num number copyright claim claims pat patent pub publication pct vol volume p pp
   page pages`.split(/\s+/),
);
export const exclusionWordsAfter = new Set('row rows column columns time times usc vol volume p pp page pages'.split(' '));

const units = [
  '[mcdhkngtzμµ]?(?:m|l|g|s|wh?|v|pa|bits?|bytes?|bps|hz|mol)',
  '[a-z]*(?:met(?:er|re)|gram|lit(?:er|re))s?',
  'inch(?:es)?|ft|foot|feet|yds?|yards?|mi|miles?|lb|pounds?|oz|ounces?|gal|gallons?|pts?|pints?|qt?|quar|quart|gr|kt?|mph|kph|rpm',
  'cfm|pp(?:m|mv|mw)|psi|db[muμvabc]{0,2}|deg(?:rees?)?',
].join('|');
/** "10 mm", "10in" (but "10 in the"), "100°C". */
export const quantityPattern = regex`/ \d (?:e[+\-]?\d+)? (?: \s* (?:${units}) | in) \b | ° /i`;
export const durationPattern = /\b\d+\s*(?:years?|yr|months?|mos?|weeks?|wks?|days?|hours?|hrs?|minutes?|mins?|seconds?|secs?)\b/i;
/** What follows makes the number a part of a formula. */
export const formulaStart = /^\s*[\d=<>*+/^%:|~¬±×÷\u2200-\u22ff\u2a00-\u2aff\u2100-\u214f\u27c0-\u27ef\u2980-\u29ff\u2300-\u23ff]/;

/** Words that belong to no part name. */
const stopWord = regex`(?:
  an? | the | said | its | their | invention | disclosure | patent | that | this | these | such | which | when | where | wherein | while | each | every | both
  | another | between | compris\w* | includ\w* | contain(?:s | ing)? | having | has | and | or | of | on | in | by | as | at | per
  | if | although | though | so | because | since | whether | unless | until | into | onto | upon | thus | therefore | hence | however | assuming
  | with(?:in | out)? | is | be | are | for | through | thru | to | from | via | not | than | then | least | less | along | alongside
  | fig(?:s | ures?)? | examples? | tables? | equations? | formulas? | embodiments? | claims? | about | approximately | preferably | present
  | representative | one | two | three | four | five | six | seven | eight | nine | ten | ${months.split(/\s+/).join('|')}
  | (?<=\bto\s) (?: allow | create | define | form | generate | obtain | produce | provide | receive | yield)
  | (?<=\bshown\s) \w+ing | (?<=\bor\s) more
) (?=\s)`.source;
/** Up to five words at the end of a text. */
export const partNamePattern = regex`/ (?: \b (?!${stopWord}) (?: [a-z]\w+ | [a-z](?=-\w\w)) (?: [\-\/\s]+ | $) ){1,5} \(? $ /i`;
