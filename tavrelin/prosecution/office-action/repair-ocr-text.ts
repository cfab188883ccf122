/** Mends what text recognition does to office actions: letters for digits, and words that stick together. */
import { patOrPubNumber } from './document-numbers.ts';

const NAME = String.raw`[A-Z][\w'’-]{2,30}`;

/** "35 U.S.C.112second paragraph" */
const gluedParagraph =
  /(\bU\s?[.,]?\s?S\s?[.,]?\s?C\s?[.,]?)\s{0,3}(112)\s{0,3},?\s{0,3}((?:first|second|third|fourth|fifth|sixth)\s{1,3}paragraph)/gi;
/** 'overSmith et al (US 1,234,567)("Smith")' */
const gluedName = new RegExp(String.raw`(?<=[a-z])(${NAME}.{1,30}?)\s*([("]{1,2}${NAME}[)"]{1,2})`, 'g');
const gluedEtAl = new RegExp(String.raw`(${NAME})(?=et\s*al.{1,25}?(?:${patOrPubNumber.source}))(?!.*et\s*al.*et\s*al)`, 'g');
/** "U.S.Pat.No.6,020,892", "et al.(US" */
const abbreviation = String.raw`\b(?:al|Pat|Pub|Publ|Appl|Nos?|Figs?|[Cc]ols?|[Pp]aras?|Sec)\.`;
const statute = /(?<!\s)\s*(?<![A-Za-z])([UC][.,]?\s*[SF][.,]?\s*[CR](?![A-Za-z])[.,]?)\s*/g;
/** The list of "claims 1. 3. 5 and 7. 9"; a sentence may end behind it. */
const claimsWithStops = /\b[Cc][Ll][Aa][Ii][Mm][(sS)]*\s*\d(?:[-\d\s,.;and]*\d)?(?=\.\s*[a-z\d])/;

export const repairOcrText = (text: string): string =>
  text
    .replace(gluedParagraph, '$1 $2, $3')
    .replace(/\bview of(?=[A-Z])/g, 'view of ')
    .replace(gluedName, (match, name: string, enclosed: string) =>
      name.startsWith(enclosed.replace(/[()"]/g, '')) ? ` ${name} ${enclosed}` : match,
    )
    .replace(/\b(e)(t\s*a)[it]\b/gi, (_, e: string, rest: string) => e + rest + (rest.startsWith('T') ? 'L' : 'l'))
    .replace(gluedEtAl, '$1 ')
    .replace(/\bet[.\s]+al\b/g, 'et al')
    .replace(/((?:\d?,?\d{3},?\d{3}|^)\s*[AB])l\b/g, '$11')
    .replace(new RegExp(String.raw`(${abbreviation})(?=[^\s,;:)\]])`, 'g'), '$1 ')
    .replace(new RegExp(String.raw`(?<=\.)(?=${abbreviation})`, 'g'), ' ')
    .replace(/(?<!\s)\s+(?=\.(?:\s|$))/g, '')
    .replaceAll('¬', '-')
    .replace(/\b([Cc]laim(?:s|\(s\))?)\s*[El][-–—](?=\d)/g, '$1 1-')
    .replace(statute, (_, code: string) => ` ${code.replace(/\s/g, '').replaceAll(',', '.')} `)
    .replace(/(?<=[^\s(])(?=3[57]\s*[UC][.,]?\s*[SF])/g, ' ')
    .replace(/\b(claims|claim\(s\))[^.,;:\d]{1,3}(?=\d)/gi, '$1 ')
    .replace(claimsWithStops, (list) => list.replaceAll('.', ','))
    .trim();
