/** What is read out of European documents. Services leave out what they do not find: a missing text is empty. */
import type { AnalyzerDefinition, ContentUnderstandingResult, FieldValue } from '../../../lib/service-interfaces/content-understanding.ts';
import type { EpAuthority } from '../../document-services/prosecution/ep-issue-categories.ts';
import { epIssueSubjects, type EpIssueSubject } from '../../editor/ep-issue-data.ts';
import {
  bibliographicTableAnalyzer,
  examiningDivisionAnalyzer,
  issueAnalyzer,
  pctSearchOpinionAnalyzer,
  searchOpinionAnalyzer,
  searchReportTransmittalAnalyzer,
} from './analyzers.ts';
import { registerDocumentTypes as types } from './register-documents.ts';

/** The fields of an answer, or of a record in it. */
class Fields {
  private readonly values: Readonly<Record<string, FieldValue | undefined>>;

  constructor(values: Fields['values'] | undefined) {
    this.values = values ?? {};
  }

  text(name: string): string {
    return textOf(this.values[name]);
  }
  number(name: string): number {
    return numberOf(this.values[name]);
  }
  texts(name: string): string[] {
    return this.list(name).map(textOf).filter(Boolean);
  }
  numbers(name: string): number[] {
    return this.list(name).map(numberOf).filter(Boolean);
  }
  records(name: string): Fields[] {
    return this.list(name).map((value) => new Fields(value.valueObject));
  }
  private list(name: string): readonly FieldValue[] {
    const list = this.values[name]?.valueArray;
    return Array.isArray(list) ? list.filter((value) => value !== null && typeof value === 'object') : [];
  }
}

const textOf = (value: FieldValue | undefined): string => (typeof value?.valueString === 'string' ? value.valueString : '');
const numberOf = (value: FieldValue | undefined): number => (Number.isSafeInteger(value?.valueNumber) ? value!.valueNumber! : 0);

class UnderstoodData {
  protected readonly fields: Fields;

  constructor({ result }: ContentUnderstandingResult) {
    this.fields = new Fields(result.contents[0]?.fields);
  }
}

export interface RaisedIssue {
  readonly issueStatementSentence: string;
  readonly detailedDiscussion: string;
}

export class SearchOpinionData extends UnderstoodData {
  readonly documentTitle = this.fields.text('DocumentTitle');
  readonly date = this.fields.text('Date');
  readonly applicationNo = this.fields.text('ApplicationNo');
  readonly pageCount = this.fields.number('PageCount');
  readonly claimsUnderExamination = this.fields.text('ClaimsUnderExamination');
  /** "D1" and what it stands for. */
  readonly priorArtCitations = this.fields
    .records('PriorArtCitations')
    .map((citation) => ({ shortReference: citation.text('ShortReference'), fullReference: citation.text('FullReference') }))
    .filter(({ shortReference, fullReference }) => shortReference || fullReference);
  readonly issuesRaised: readonly RaisedIssue[] = this.fields
    .records('IssuesRaised')
    .map((issue) => ({
      issueStatementSentence: issue.text('IssueStatementSentence'),
      detailedDiscussion: issue.text('DetailedDiscussion'),
    }))
    .filter(({ issueStatementSentence, detailedDiscussion }) => issueStatementSentence || detailedDiscussion);
}

export class IssueAnalysisData extends UnderstoodData {
  readonly epcArticles = this.authorities('Article');
  readonly epcRules = this.authorities('Rule');
  readonly legalBases: readonly EpAuthority[] = [...this.epcArticles, ...this.epcRules];
  readonly claims: readonly number[] = this.fields.numbers('Claims');
  readonly subject: EpIssueSubject = epIssueSubjects.find((subject) => subject === this.fields.text('Subject')) ?? 'other';

  private authorities(type: EpAuthority['type']): EpAuthority[] {
    return this.fields.records(`Epc${type}s`).flatMap((authority) => {
      const number = authority.number(`${type}Number`);
      const subsection = authority.text(`${type}Subsection`);
      return number ? { type, number: subsection ? `${number}(${subsection})` : `${number}` } : [];
    });
  }
}

export class SearchReportTransmittalData extends UnderstoodData {
  readonly applicants = this.fields.texts('Applicants');
  readonly applicationNumber = this.fields.text('ApplicationNumber');
  readonly referenceNumber = this.fields.text('ReferenceNumber');
  readonly date = this.fields.text('Date');
}

export class ExaminingDivisionData extends UnderstoodData {
  readonly applicants = this.fields.texts('Applicants');
  readonly applicationNumber = this.fields.text('ApplicationNumber');
  readonly referenceNumber = this.fields.text('RefNumber');
  readonly date = this.fields.text('Date');
  readonly examinerLastName = this.fields.text('SubstantiveExaminerLastName').replace(/[,\s]+$/, '');
  readonly examinerFirstAndMiddleName = this.fields.text('SubstantiveExaminerFirstAndMiddleName');
  readonly examinerLastNameFirst = [this.examinerLastName, this.examinerFirstAndMiddleName].filter(Boolean).join(', ');
  readonly replyMonths: number | undefined = this.fields.number('NumberOfMonthsForReply') || undefined;
}

export class BibliographicTableData extends UnderstoodData {
  readonly title = this.fields.text('EnglishTitle');
  readonly applicants = this.fields.texts('Applicants');
  readonly inventors = this.fields
    .records('Inventors')
    .map((inventor) => ({ lastName: inventor.text('LastName'), firstAndMiddleName: inventor.text('FirstAndMiddleName') }))
    .filter(({ lastName, firstAndMiddleName }) => lastName || firstAndMiddleName);
  readonly applicationNumber = this.fields.text('ApplicationNumber');
  readonly filingDate = this.fields.text('FilingDate');
  readonly publicationNumber = this.fields.text('PublicationNumber');
}

interface ExtractionSchema<Data = unknown> {
  readonly analyzer: AnalyzerDefinition;
  readonly extractor: new (result: ContentUnderstandingResult) => Data;
}
const schema = <Data>(analyzer: AnalyzerDefinition, extractor: ExtractionSchema<Data>['extractor']) => ({ analyzer, extractor });

/** By type of register document, or kind of text. */
export const extractionSchemas = {
  'EU bibliographic table': schema(bibliographicTableAnalyzer, BibliographicTableData),
  'EU Issue': schema(issueAnalyzer, IssueAnalysisData),
  [types.searchReportTransmittal]: schema(searchReportTransmittalAnalyzer, SearchReportTransmittalData),
  [types.examiningDivision]: schema(examiningDivisionAnalyzer, ExaminingDivisionData),
  [types.searchOpinion]: schema(searchOpinionAnalyzer, SearchOpinionData),
  [types.annex]: schema(searchOpinionAnalyzer, SearchOpinionData),
  [types.pctReport]: schema(pctSearchOpinionAnalyzer, SearchOpinionData),
} as const satisfies Readonly<Record<string, ExtractionSchema>>;
