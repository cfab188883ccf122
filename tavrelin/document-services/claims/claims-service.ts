/** The document's claims in claim order. */
import type { ChangeFlags } from '../../editor/fields/change-flags.ts';
import type { RichTextEditor } from '../../editor/create-editor.ts';
import type { Taggable } from '../../editor/taggable.ts';
import type { StatusCapitalization } from './amending-state.ts';
import type { ClaimPhrase, ClaimTagTemplates, ClaimToSummaryTemplate, TransformationTemplate } from './claim-templates.ts';
import type { Claim, NewClaimData } from './claim.ts';
import type { DocumentService, DocumentServiceEvents } from '../base/document-service.ts';
import type { Filesystem } from '../storage/filesystem.ts';

export interface ClaimsServiceEvents extends DocumentServiceEvents {
  /** After every change of order or membership. */
  claimNumbersUpdated: [];
}

/** Operations that make editors are asynchronous. */
export interface ClaimsService extends DocumentService<ClaimsServiceEvents> {
  /** Assigning renumbers. */
  claims: readonly Claim[];
  statusCapitalization: StatusCapitalization;
  statusIsBold: boolean;
  statusIsItalic: boolean;
  /** One sentence per group of claims with one status. */
  readonly statusSummary: string;
  readonly claimTagTemplateData: ClaimTagTemplates;

  /** The custom template or a copy of the default. */
  readonly transformationTemplateCRM: TransformationTemplate<'crm-short'>;
  readonly transformationTemplateApparatus: TransformationTemplate<'apparatus-short'>;
  readonly claimToSummaryTemplate: ClaimToSummaryTemplate;
  readonly claimPhrases: readonly ClaimPhrase[];
  /** Null while not customised. */
  customTransformationTemplateCRM: TransformationTemplate<'crm-short'> | null;
  customTransformationTemplateApparatus: TransformationTemplate<'apparatus-short'> | null;
  customClaimToSummaryTemplate: ClaimToSummaryTemplate | null;
  customClaimPhrases: readonly ClaimPhrase[] | null;
  setCustomClaimToSummaryTemplate(template: ClaimToSummaryTemplate, phrases: readonly ClaimPhrase[]): void;

  addClaim(claim?: NewClaimData & { readonly index?: number }): Promise<Claim>;
  deleteClaims(claims: readonly Claim[]): void;
  deleteClaim(claim: Claim): void;
  /** Without a claim to follow, they go to the front. */
  moveClaims(claims: readonly Claim[], after?: Claim | null): void;
  moveClaim(claim: Claim, after?: Claim | null): void;
  /** Copies that are not in the list yet; fills the map from old to new ids. */
  cloneClaims(claims: readonly Claim[], newIds: Record<string, string>): Promise<Claim[]>;
  duplicateClaims(claims: readonly Claim[]): Promise<Claim[]>;
  transformToDependentClaim(claim: Claim, kind: 'crm-short' | 'apparatus-short'): Promise<Claim | null>;
  transformClaimFamily(claims: readonly Claim[], kind: 'family-crm' | 'family-apparatus'): Promise<Claim[] | null>;

  createClaim(claim: NewClaimData & { readonly editor: RichTextEditor }): Claim;
  createClaimEditor(claimId: string): Promise<RichTextEditor>;
  replaceClaims(claims: readonly Claim[]): void;
  updateNumbers(): void;
  getTaggables(): readonly Taggable[];
  countInFilesystem(filesystem: Filesystem): Promise<number>;
  onClaimDirty(claim: Claim, flags: ChangeFlags): void;
  setDirty(): void;
  setTaggablesDirty(): void;
}
