/** A claim of the open document, with an editor of its own. */
import type { ClaimStatus } from '../../claim-language/claims/claim-status.ts';
import type { RichTextEditor } from '../../editor/create-editor.ts';
import type { PathLocator } from '../../editor/locator.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { Tag } from '../../editor/taggable.ts';
import type { AmendingState, ClaimStatusAction } from './amending-state.ts';
import type { ClaimsService } from './claims-service.ts';
import type { TaggableObject } from '../base/tagging-service.ts';

/** Relations are read from the tags in the text: the parent tag names what the claim depends on. */
export interface Claim extends TaggableObject {
  readonly tagType: 'claim';
  /** The same as `tagValue`. */
  readonly id: string;
  readonly service: ClaimsService;
  readonly claimset: readonly Claim[];
  /** 1-based place in the list. */
  readonly number: number;
  /** "claim 3". */
  readonly numberText: string;
  readonly domContainer: RichText;
  readonly editor: RichTextEditor;
  html: string;
  /** One line per block. */
  readonly text: string;

  readonly amendingState: AmendingState;
  readonly isAmending: boolean;

  readonly parentTag: Tag | undefined;
  readonly claimReferenceTags: readonly Tag[];
  readonly termTags: readonly Tag[];
  readonly isIndependent: boolean;
  readonly parents: readonly Claim[];
  readonly children: readonly Claim[];
  readonly ancestors: readonly Claim[];
  readonly descendants: readonly Claim[];
  readonly previousClaim: Claim | undefined;
  readonly nextClaim: Claim | undefined;
  /** The way up while there is exactly one parent. */
  readonly ancestry: readonly Claim[];
  readonly independentAncestor: Claim | undefined;
  readonly independentAncestors: readonly Claim[];
  /** Each independent ancestor with its descendants. */
  readonly ancestorFamilies: readonly (readonly Claim[])[];

  /** "method" and other kinds. */
  readonly type: string;
  /** What the independent claim is for, as HTML; may be empty. */
  readonly purpose: string;

  readonly contentFileName: string;
  readonly contentFilePath: string;
  readonly locator: PathLocator;

  /** Refused for an independent claim and for the claim itself. */
  modifyParents(parents: readonly Claim[]): void;
  withoutDirty<Result>(action: () => Result): Result;
  destroy(): void;
}

export interface NewClaimData {
  readonly tagValue?: string;
  readonly html?: string;
  readonly previousStatus?: ClaimStatus | null;
  readonly statusAction?: ClaimStatusAction | null;
  /** Sets the levels of the clauses from their texts. */
  readonly autoIndent?: boolean;
}
