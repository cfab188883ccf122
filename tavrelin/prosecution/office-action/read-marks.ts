/** Reads back what the marks of an office action say. Attributes come from stored documents: what does not fit is no mark. */
import { expandNumberRanges } from '../../claim-language/number-ranges.ts';
import { issueSubjects, issueTypes, type IssueSubject, type IssueType } from '../../document-services/prosecution/issue-statement.ts';
import { officeActionAttributes as attributes } from './office-action-markers.ts';
import {
  isLineData,
  isParagraphData,
  parseLineSpan,
  type PinCiteData,
  type PinCiteLineData,
  type PinCiteParagraphData,
} from './pin-cites.ts';

export interface IssueStartData {
  readonly id: string;
  readonly type: IssueType;
  readonly claims?: string;
  readonly authority?: string;
  readonly subject?: IssueSubject;
}

export interface Schema<Value> {
  safeParse(value: unknown): { readonly success: true; readonly data: Value } | { readonly success: false; readonly error: Error };
}

const schemaOf = <Value>(isValue: (value: any) => boolean): Schema<Value> => ({
  safeParse: (value) =>
    isValue(value) ? { success: true, data: value as Value } : { success: false, error: new Error(`unexpected: ${JSON.stringify(value)}`) },
});

/** @public */
export const IssueTypeSchema = schemaOf<IssueType>((value) => issueTypes.includes(value));
export const IssueStartDataSchema = schemaOf<IssueStartData>(
  ({ id, type, subject }) => !!id && issueTypes.includes(type) && (subject === undefined || issueSubjects.includes(subject)),
);
export const PinCiteParagraphDataSchema = schemaOf<PinCiteParagraphData>(
  (data) => !!data.citation && isParagraphData(data) && data.paragraphs.length > 0,
);
export const PinCiteLineDataSchema = schemaOf<PinCiteLineData>((data) => !!data.citation && isLineData(data) && !!data.lines);

const dataOf = <Value>(schema: Schema<Value>, value: unknown): Value | undefined => {
  const answer = schema.safeParse(value);
  return answer.success ? answer.data : undefined;
};

export function readIssueStartData(mark: Element): IssueStartData | undefined {
  const names = {
    id: attributes.issueId,
    type: attributes.issueType,
    claims: attributes.claims,
    authority: attributes.authority,
    subject: attributes.subject,
  };
  const entries = Object.entries(names).flatMap(([key, name]) => (mark.hasAttribute(name) ? [[key, mark.getAttribute(name)]] : []));
  return dataOf(IssueStartDataSchema, Object.fromEntries(entries));
}

export function readPinCiteData(mark: Element): PinCiteData | undefined {
  const numbersOf = (name: string) => expandNumberRanges(mark.getAttribute(name) ?? '');
  const cite = { citation: mark.getAttribute(attributes.citation), claims: numbersOf(attributes.claims) };
  const lines = parseLineSpan(mark.getAttribute(attributes.lines) ?? '');
  return lines
    ? dataOf(PinCiteLineDataSchema, { ...cite, lines })
    : dataOf(PinCiteParagraphDataSchema, { ...cite, paragraphs: numbersOf(attributes.paragraphs) });
}
