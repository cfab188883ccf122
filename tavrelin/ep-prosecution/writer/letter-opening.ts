/**
 * How a response to the Office begins: where it goes, which application it is about, and what it answers. What only the attorney knows
 * stands in square brackets, which the export names before it writes the letter.
 */
import { printEpApplicationNumber } from '../../common/outside/ep-application-number.ts';
import { registerDocumentTypes } from '../register/register-documents.ts';

export interface AnsweredLetter {
  readonly applicationNumber: string;
  /** "14.10.2025" */
  readonly date: string;
  /** In the register's words. */
  readonly docType: string;
  /** As plain text. */
  readonly text: string;
  readonly firstApplicant: string;
  readonly reference: string;
}

const OFFICE = ['European Patent Office', '80298 Munich', 'Germany'];
/** The name of a letter stands at its top; further down others may be mentioned. */
const HEAD_LENGTH = 2000;
const FILED = 'the applicant files amended claims and the following observations.';
const ON_OPINION = 'the applicant comments on the written opinion of the International Searching Authority as follows.';
const TO_SEARCH_OPINION = `In response to the European search opinion, and pursuant to Rule 70a EPC, ${FILED} The applicant wishes to proceed further with the application.`;

/** By what a letter calls itself. */
const preambles: readonly (readonly [name: RegExp, preamble: string])[] = [
  [/pursuant to Article 94\(3\)/, `In response to the communication pursuant to Article 94(3) EPC {dated}, ${FILED}`],
  [/(?:pursuant to|under) Rules? 161/, `In response to the communication pursuant to Rules 161(1) and 162 EPC {dated}, ${ON_OPINION}`],
  [
    /under Rule 71\(3\)/,
    'In response to the communication under Rule 71(3) EPC {dated}, the applicant [approves the text proposed for grant / requests the following amendments].',
  ],
  [
    /Summons to attend/,
    'In view of the oral proceedings fixed for [date], and within the time limit set under Rule 116(1) EPC, the applicant files the following requests and observations.',
  ],
  [/European search (?:report|opinion) (?:is|are) enclosed/, TO_SEARCH_OPINION],
];

/** Paragraphs of plain text. Each line is one, as texts here have no other breaks. */
export function letterOpening(letter: AnsweredLetter): readonly string[] {
  const { applicationNumber, firstApplicant, reference } = letter;
  const kind = applicationNumber.startsWith('PCT/') ? 'International' : 'European patent';
  return [
    ...OFFICE,
    '',
    `${kind} application No. ${printEpApplicationNumber(applicationNumber)}`,
    ...(firstApplicant ? [`Applicant: ${firstApplicant}`] : []),
    ...(reference ? [`Our reference: ${reference}`] : []),
    '',
    preambleTo(letter).replace('{dated}', `dated ${letter.date || '[date]'}`),
  ];
}

function preambleTo({ docType, text }: AnsweredLetter): string {
  const head = text.replace(/\s+/g, ' ').slice(0, HEAD_LENGTH);
  const [named] = preambles
    .map(([name, preamble]) => ({ at: head.search(name), preamble }))
    .filter(({ at }) => at >= 0)
    .sort((one, other) => one.at - other.at);
  if (named) return named.preamble;
  if (docType === registerDocumentTypes.searchOpinion) return TO_SEARCH_OPINION;
  if (docType === registerDocumentTypes.pctReport)
    return `In response to the international preliminary report on patentability, ${ON_OPINION}`;
  return `In response to the communication {dated}, ${FILED}`;
}
