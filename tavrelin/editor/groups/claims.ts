/** Editing of claims: labels, clause levels, keys, amendment markup. */
import type { PluginGroup } from './plugin-group.ts';

export const claimPlugins: PluginGroup = [];
