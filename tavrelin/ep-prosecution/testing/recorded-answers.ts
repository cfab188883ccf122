/** What the understanding service answers for the invented letters, as a demo server or a test plays it. */
import {
  citationsOf,
  issuesOf,
  layOut,
  printedNumber,
  understandingOf,
  type ExpectedIssue,
  type LayoutOptions,
  type OfficeLetter,
} from './office-letter.ts';

const string = (valueString: string) => ({ type: 'string', ...(valueString && { valueString }) });
const number = (valueNumber: number) => ({ type: 'number', valueNumber });
const array = (valueArray: readonly object[]) => ({ type: 'array', valueArray });
const object = (valueObject: object) => ({ type: 'object', valueObject });

export const searchOpinionFields = (letter: OfficeLetter, pageCount: number) => ({
  DocumentTitle: string(letter.docType === 'unknown' ? 'Communication' : letter.docType),
  Date: string(letter.date),
  ApplicationNo: string(printedNumber(letter)),
  PageCount: number(pageCount),
  ClaimsUnderExamination: string(letter.claims),
  PriorArtCitations: array(
    citationsOf(letter).map(({ shortReference, fullReference }) =>
      object({ ShortReference: string(shortReference!), FullReference: string(fullReference!) }),
    ),
  ),
  IssuesRaised: array(
    issuesOf(letter).map(({ sentence, discussion }) =>
      object({ IssueStatementSentence: string(sentence), DetailedDiscussion: string(discussion) }),
    ),
  ),
});

/** "Article 53(c)" is number 53 with subsection "c". PCT Articles are left out: only those of the EPC are asked for. */
export function issueFields({ basis, claims, subject }: ExpectedIssue, isPct = false) {
  const entries = (kind: 'Article' | 'Rule') =>
    array(
      basis.flatMap((each) => {
        const [, found, digits, subsection = ''] = /^(\w+) (\d+)(?:\((\w+)\))?/.exec(each)!;
        return found === kind && !isPct
          ? [object({ [`${kind}Number`]: number(Number(digits)), [`${kind}Subsection`]: string(subsection) })]
          : [];
      }),
    );
  const numbers = claims.split(', ').flatMap((range) => {
    const [first = 0, last = first] = range.split('-').map(Number);
    return first ? Array.from({ length: last - first + 1 }, (_, index) => first + index) : [];
  });
  return { EpcArticles: entries('Article'), EpcRules: entries('Rule'), Claims: array(numbers.map(number)), Subject: string(subject) };
}

export const letterFields = (letter: OfficeLetter) => {
  const [last = '', first = ''] = (letter.examiner ?? '').split(', ');
  return {
    SubstantiveExaminerLastName: string(last && `${last},`),
    SubstantiveExaminerFirstAndMiddleName: string(first),
    ApplicationNumber: string(printedNumber(letter)),
    RefNumber: string(letter.ref),
    ReferenceNumber: string(letter.ref),
    Date: string(letter.date),
    Applicants: array([string(letter.applicant)]),
    ...(letter.months && { NumberOfMonthsForReply: number(letter.months) }),
  };
};

/**
 * The final answer for a request body. A PDF is known by its subject "EP letter 07",
 * a text by the objection that it begins with, a bibliographic table by its application number.
 */
export function answerUnderstanding(
  request: {
    readonly contentFormat: string;
    readonly content: string;
    readonly schema: { readonly fieldSchema: { readonly fields: object } };
  },
  letters: ReadonlyMap<string, OfficeLetter>,
  options?: LayoutOptions,
) {
  const asked = Object.keys(request.schema.fieldSchema.fields);
  const only = (fields: object) => Object.fromEntries(Object.entries(fields).filter(([name]) => asked.includes(name)));
  if (request.contentFormat === 'pdf') {
    const id = /\(EP letter (\w+)\)/.exec(atob(request.content))?.[1] ?? '';
    const letter = letters.get(id);
    if (!letter) return { status: 'Failed' };
    const laidOut = layOut(letter, options);
    return understandingOf(laidOut, only({ ...searchOpinionFields(letter, laidOut.pageCount), ...letterFields(letter) }));
  }
  for (const letter of letters.values()) {
    const at = issuesOf(letter).findIndex(({ sentence, discussion }) => request.content.startsWith(`${sentence}\n${discussion}`));
    if (at >= 0) return textAnswer(issueFields(letter.issues[at]!, letter.number.startsWith('PCT')));
  }
  const row = (label: string) => new RegExp(`^\\| ${label} \\| (.*?) \\|$`, 'm').exec(request.content)?.[1] ?? '';
  const names = (label: string) => row(label).split('; ').filter(Boolean);
  return textAnswer({
    EnglishTitle: string(/\[EN\] ([^[]*)/.exec(row('Title'))?.[1]?.trim() ?? ''),
    Applicants: array(names('Applicant').map(string)),
    Inventors: array(
      names('Inventor').map((name) => {
        const [last = '', first = ''] = name.split(', ');
        return object({ LastName: string(last), FirstAndMiddleName: string(first) });
      }),
    ),
    ApplicationNumber: string(row('Application number')),
    FilingDate: string(row('Filing date')),
    PublicationNumber: string(row('Publication number')),
  });
}

const textAnswer = (fields: object) => ({
  status: 'Succeeded',
  result: { contents: [{ kind: 'document', fields, pages: [], paragraphs: [] }] },
});
