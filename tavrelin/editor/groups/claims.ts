/** Editing of claims: labels, clause levels, keys, amendment markup. */
import { ClaimAmendingShortDeletion } from '../amending/claim-amending-short-deletion.ts';
import { ClaimFormattingMarkupPlugin } from '../amending/claim-formatting-markup.ts';
import { RevertMarkup } from '../amending/revert-markup.ts';
import { ClaimUIElement } from '../claims/claim-ui-element.ts';
import { ClaimsEditing } from '../claims/claims-editing.ts';
import { SimilarClaimClauseSyncing } from '../claims/similar-claim-clause-syncing.ts';
import type { PluginGroup } from './plugin-group.ts';

export const claimPlugins: PluginGroup = [
  ClaimsEditing,
  ClaimUIElement,
  ClaimAmendingShortDeletion,
  ClaimFormattingMarkupPlugin,
  RevertMarkup,
  SimilarClaimClauseSyncing,
];
