/** What the understanding service is asked to read in European documents. The words are instructions to a model: a change makes it read every document again. */
import type { AnalyzerDefinition, FieldSchema } from '../../../lib/service-interfaces/content-understanding.ts';

type Method = NonNullable<FieldSchema['method']>;
const text = (method: Method, description: string): FieldSchema => ({ type: 'string', method, description });
const number = (method: Method, description: string): FieldSchema => ({ type: 'number', method, description });
const list = (method: Method, description: string, items: FieldSchema): FieldSchema => ({ type: 'array', method, description, items });
const record = (properties: Readonly<Record<string, FieldSchema>>): FieldSchema => ({ type: 'object', properties });

const analyzer = (description: string, returnDetails: boolean, fields: Readonly<Record<string, FieldSchema>>): AnalyzerDefinition => ({
  description,
  baseAnalyzerId: 'prebuilt-document',
  models: { completion: 'gpt-4.1', embedding: 'text-embedding-3-large' },
  config: {
    returnDetails,
    enableFormula: false,
    disableContentFiltering: false,
    estimateFieldSourceAndConfidence: true,
    tableFormat: 'html',
  },
  fieldSchema: { fields },
});

const applicationNumber =
  'Number of the application as printed beside "Application No.", such as "24 999 101.9" or "PCT/EP2023/999105". Leave out a dash and four digits behind it (" - 1012").';
const letterDate = 'Date of the letter as printed in its field "Date", in the form dd.mm.yyyy.';
const reference = 'Reference of the applicant or representative, as printed in the field "Ref." or "Reference".';
const applicants = list('generate', 'Names of the applicants, without addresses.', text('generate', 'Name of one applicant.'));

const searchOpinionFields = {
  DocumentTitle: text(
    'generate',
    'Title of the document, such as "European search opinion" or "Communication pursuant to Article 94(3) EPC".',
  ),
  Date: text(
    'extract',
    'Date of the document in the form dd.mm.yyyy. It stands in the field "Date" of the letter or beside "Datum / Date / Date" at the top of the pages. When these fields are empty, give nothing: dates in the running text are those of other documents.',
  ),
  ApplicationNo: text('extract', applicationNumber),
  PageCount: number('extract', 'Number of pages of this document.'),
  ClaimsUnderExamination: text(
    'extract',
    'Range of the claims that were examined, such as "1-15". It often stands below "Claims, Numbers".',
  ),
  PriorArtCitations: list(
    'extract',
    'The documents that the examiner calls D1, D2 and so on. Most are listed near the beginning; others may be introduced later in the running text. One entry for each short form, in the order of the numbers.',
    record({
      ShortReference: text('extract', 'The short form, such as "D1".'),
      FullReference: text(
        'extract',
        'What the short form stands for, complete and as printed. A patent document: "WO 2018/999456 A1 (CORNICE DATA LTD [GB]) 1 November 2018 (2018-11-01)". Other literature: authors, title, journal, volume, date and pages.',
      ),
    }),
  ),
};

const sentence = (example: string) =>
  text(
    'extract',
    `The one sentence that names the claims or the part of the application at fault and the Article or Rule, word for word from its first to its last word, without the section number in front. Join words that are divided at a line end. Example: "${example}"`,
  );

const issuesRaised = (description: string, example: string, discussion: string) =>
  list('extract', description, record({ IssueStatementSentence: sentence(example), DetailedDiscussion: text('extract', discussion) }));

const notIssues =
  'Give them in the order of the text. Leave out statements that a requirement is met, objections that were overcome, general advice on filing amendments, and the printed text of forms.';
const reasons = 'The reasons that belong to this objection, up to the next objection. They are usually several paragraphs.';

export const defaultAnalyzer = analyzer('Default analyzer for Azure Content Understanding', true, {});

export const searchOpinionAnalyzer = analyzer('EPO search opinion analyzer', true, {
  ...searchOpinionFields,
  IssuesRaised: issuesRaised(
    `Every objection to the application or to certain claims under an Article or Rule of the EPC, such as lack of novelty, lack of inventive step, lack of clarity or added subject-matter. ${notIssues}`,
    'The subject-matter of claims 1 to 3 is not new (Article 54(1) and (2) EPC).',
    reasons,
  ),
});

export const pctSearchOpinionAnalyzer = analyzer('PCT search opinion analyzer', true, {
  ...searchOpinionFields,
  IssuesRaised: issuesRaised(
    `Every objection to the application or to certain claims under an Article or Rule of the PCT. They stand in the sections that answer items with Roman numbers, such as "Re Item V" and "Re Item VIII". ${notIssues}`,
    'The subject-matter of claims 1 to 4 is not new in the sense of Article 33(2) PCT.',
    `${reasons} Paragraphs that are numbered 2, 2.1, 2.2 and so on in the left margin belong together.`,
  ),
});

export const issueAnalyzer = analyzer('Schema for each issue in an EPO search opinion.', true, {
  EpcArticles: list(
    'generate',
    'Articles of the EPC that the text names as reasons of the objection, each once, in the order of the text. Nothing is inferred from the wording.',
    record({
      ArticleNumber: number('generate', 'The number alone: 54 for "Article 54(1) EPC".'),
      ArticleSubsection: text(
        'generate',
        'The first paragraph or letter behind it: "1" for "Article 54(1)", "c" for "Article 53(c)", "2" for "Article 52(2)(c)". Empty when there is none.',
      ),
    }),
  ),
  EpcRules: list(
    'generate',
    'Rules of the EPC that the text names as reasons of the objection, each once, in the order of the text.',
    record({
      RuleNumber: number('generate', 'The number alone: 42 for "Rule 42(1)(b) EPC".'),
      RuleSubsection: text('generate', 'The first paragraph behind it: "1" for "Rule 42(1)(b)". Empty when there is none.'),
    }),
  ),
  Claims: list(
    'generate',
    'Numbers of the claims of this application that the objection concerns, each number of a range by itself. Claims of cited documents are not meant.',
    number('generate', 'One claim number.'),
  ),
  Subject: {
    type: 'string',
    method: 'classify',
    description: 'The part of the application that is at fault. The description is "specification".',
    enum: ['claims', 'drawings', 'title', 'abstract', 'specification', 'other'],
  },
});

export const examiningDivisionAnalyzer = analyzer(
  'Data schema for "Communication from the Examining Division" documents of the EPO',
  false,
  {
    SubstantiveExaminerLastName: text(
      'extract',
      'Last name of the substantive examiner, who signs for the examining division at the end of the letter, without a comma behind it. Chairpersons, second examiners and formalities officers are not meant.',
    ),
    SubstantiveExaminerFirstAndMiddleName: text('extract', 'First and middle names of the same examiner.'),
    ApplicationNumber: text('extract', applicationNumber),
    RefNumber: text('extract', reference),
    Date: text('extract', letterDate),
    Applicants: applicants,
    NumberOfMonthsForReply: number(
      'extract',
      'Months within which an answer is due, counted from the letter: 4 for "within a period of 4 months".',
    ),
  },
);

export const searchReportTransmittalAnalyzer = analyzer(
  'Data schema for "Communication regarding the transmission of the European search report" documents of the EPO',
  false,
  {
    ApplicationNumber: text('extract', applicationNumber),
    ReferenceNumber: text('extract', reference),
    Date: text('extract', letterDate),
    Applicants: applicants,
  },
);

export const bibliographicTableAnalyzer = analyzer('Data schema for the page "About this file" of the European Patent Register', false, {
  EnglishTitle: text('generate', 'Title of the application in English. The register gives it in three languages, English as "[EN]".'),
  Applicants: list('generate', 'Names of the applicants, without addresses and countries.', text('generate', 'Name of one applicant.')),
  Inventors: list(
    'generate',
    'The inventors.',
    record({ LastName: text('generate', 'Last name.'), FirstAndMiddleName: text('generate', 'First and middle names.') }),
  ),
  ApplicationNumber: text('generate', 'Application number, such as "24999101.9".'),
  FilingDate: text('generate', 'Filing date in the form dd.mm.yyyy.'),
  PublicationNumber: text('generate', 'Number of the first publication, such as "EP9912345".'),
});
