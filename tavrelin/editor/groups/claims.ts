/** Editing of claims: labels, clause levels, keys, amendment markup. */
import { ClaimAmendingShortDeletion } from '../amending/claim-amending-short-deletion.ts';
import { ClaimFormattingMarkupPlugin } from '../amending/claim-formatting-markup.ts';
import { RevertMarkup } from '../amending/revert-markup.ts';
import type { PluginGroup } from './plugin-group.ts';

export const claimPlugins: PluginGroup = [ClaimAmendingShortDeletion, ClaimFormattingMarkupPlugin, RevertMarkup];
