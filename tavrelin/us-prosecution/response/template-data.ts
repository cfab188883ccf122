/** What fills a response template: fields by name, claims, issues and the pictures of the claims. */
import type { ClaimFieldValues } from '../../document-services/claims/claim-fields.ts';
import type { OfficeActionData } from '../../document-services/prosecution/office-action-service.ts';
import type { USIssue } from '../../document-services/prosecution/office-action-issue.ts';
import type { AttorneyRecord } from '../../document-services/prosecution/prosecution-package-service.ts';

type IssueListName = 'Rejected' | 'Objected' | 'Allowed' | 'ConditionallyAllowed';

/** Field names are those of the templates. Claim lists read "1–3, 5, and 7"; dates are MM/DD/YYYY. */
export type BasicFields = Partial<OfficeActionData & ClaimFieldValues> & {
  readonly [Key in keyof AttorneyRecord as `atty${Capitalize<Key>}`]?: string;
} & { readonly [List in IssueListName as `${Uncapitalize<List>}Claims`]?: string } & {
  readonly [List in IssueListName as `num${List}Claims`]?: number;
} & {
  readonly appNum?: string;
  readonly title?: string;
  readonly docketNum?: string;
  readonly examinerLastName?: string;
  readonly sspDate?: string;
  readonly dropDeadDate?: string;
};

/** Pictures and formulas of the claims, by media hash. */
export type MediaMap = Readonly<Record<string, TemplateMedia>>;

export interface TemplateMedia {
  readonly buffer: Uint8Array;
  readonly contentType: string;
  /** EMU, 9,525 a pixel. */
  readonly cx: number;
  readonly cy: number;
}

/** Where the media lie in the template, once written there. */
export type RelMap = Readonly<Record<string, Pick<TemplateMedia, 'cx' | 'cy'> & { readonly rId: string }>>;

export interface TemplateClaim {
  /** Also a range: "3-5". */
  readonly number: string;
  readonly displayStatus: string;
  /** The first one is the preamble, at level -1. */
  readonly paragraphs: readonly { readonly html: string; readonly listLevel: number }[];
}

export interface PackageTemplateData {
  readonly basicFields: BasicFields;
  readonly claims: readonly TemplateClaim[];
  readonly issues: readonly USIssue[];
  readonly mediaMap: MediaMap;
}

/** Called with each XML part. */
export type ProcessPart = (part: Document, data: PackageTemplateData & { readonly relMap: RelMap }) => void | Promise<void>;
