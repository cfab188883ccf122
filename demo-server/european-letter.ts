/** The one European office action that the server knows, and what belongs to it, as the understanding service reads them. Everyone and everything in it is invented. */
import type { UnderstandingRequest, UnderstandingResult } from '../lib/service-interfaces/ai-proxy.ts';
import type { FieldValue } from '../lib/service-interfaces/content-understanding.ts';
import { coupling, couplingPdf } from './coupling.ts';

const objections = [
  {
    sentence: 'The subject-matter of claim 1 is not new within the meaning of Article 54(1) and (2) EPC.',
    discussion:
      'Document D1 discloses a fluid coupling comprising a valve body, a poppet and a spring that presses the poppet against a seal.',
    article: 54,
    claims: [1],
  },
  {
    sentence: 'The subject-matter of claim 2 does not involve an inventive step within the meaning of Article 56 EPC.',
    discussion: 'The skilled person would take the hollow poppet of document D2 to make the coupling of document D1 lighter.',
    article: 56,
    claims: [2],
  },
];
const cited = { D1: 'US 2019/0123456 A1 (ALDER)', D2: 'US 10,234,567 B2 (BIRCH)' };

const letter = [
  'Reference is made to the following documents:',
  ...Object.entries(cited).map(([id, reference]) => `${id} ${reference}`),
  ...objections.flatMap(({ sentence, discussion }) => [sentence, discussion]),
  'The applicant is invited to file new claims which take account of the above comments.',
];

const text = (valueString: string): FieldValue => ({ valueString });
const number = (valueNumber: number): FieldValue => ({ valueNumber });
const list = (valueArray: readonly FieldValue[]): FieldValue => ({ valueArray });
const record = (valueObject: Readonly<Record<string, FieldValue>>): FieldValue => ({ valueObject });

const texts = {
  letter,
  claims: coupling.claims.map((claim, index) => `${index + 1}. ${claim.join(' ')}`),
  description: coupling.description.flat(),
} as const;
export type EuropeanText = keyof typeof texts;

/** Its pages do not matter: a comment behind them tells the understanding service what it reads. */
export const europeanPdf = (text: EuropeanText): Uint8Array =>
  new Uint8Array([...couplingPdf(), ...new TextEncoder().encode(`\n%${text}`)]);

/** One page, of which each block is a paragraph. Places are in inches. */
function page(blocks: readonly string[]) {
  let offset = 0;
  const read = (content: string, left: number, top: number) => ({
    content,
    source: `D(1,${left.toFixed(2)},${top},${(left + content.length * 0.07).toFixed(2)},${top + 0.15})`,
    span: { offset, length: content.length },
  });
  const rows = blocks.map((block, index) => {
    const top = 1.5 + index / 2;
    const paragraph = read(block, 1, top);
    let left = 1;
    const words = block.split(' ').map((content) => {
      const word = read(content, left, top);
      offset += content.length + 1;
      left += (content.length + 1) * 0.07;
      return word;
    });
    return { paragraph, words };
  });
  const paragraphs = rows.map(({ paragraph }) => paragraph);
  return {
    paragraphs,
    pages: [{ pageNumber: 1, width: 8.27, height: 11.69, lines: paragraphs, words: rows.flatMap(({ words }) => words) }],
  };
}

const letterFields = {
  SubstantiveExaminerLastName: text('Pickerel'),
  SubstantiveExaminerFirstAndMiddleName: text('Oda'),
  RefNumber: text('MO-1042-EP'),
  ReferenceNumber: text('MO-1042-EP'),
  Applicants: list([text('Hartwell Couplings Ltd')]),
  Date: text('14.10.2026'),
  ApplicationNo: text('EP23999101.1'),
  PageCount: number(1),
  PriorArtCitations: list(
    Object.entries(cited).map(([id, reference]) => record({ ShortReference: text(id), FullReference: text(reference) })),
  ),
  IssuesRaised: list(
    objections.map(({ sentence, discussion }) => record({ IssueStatementSentence: text(sentence), DetailedDiscussion: text(discussion) })),
  ),
};

const tableFields = {
  EnglishTitle: text(coupling.title),
  FilingDate: text('04.07.2023'),
  Applicants: letterFields.Applicants,
};

/** Any PDF from elsewhere is that letter; a text is one of its objections, or the register's table. */
export function understand({ content, contentEncoding }: UnderstandingRequest): UnderstandingResult {
  if (contentEncoding === 'base64') {
    const [, name = 'letter'] = /\n%(claims|description)$/.exec(atob(content)) ?? [];
    return { status: 'Succeeded', result: { contents: [{ fields: letterFields, ...page(texts[name as EuropeanText]) }] } };
  }
  const { article, claims } = objections.find(({ sentence }) => content.startsWith(sentence)) ?? objections[0]!;
  const fields = { ...tableFields, EpcArticles: list([record({ ArticleNumber: number(article) })]), Claims: list(claims.map(number)) };
  return { status: 'Succeeded', result: { contents: [{ fields }] } };
}
