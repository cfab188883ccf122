/** Issues of an office action and the art it cites. */
import type { PluginGroup } from './plugin-group.ts';

export const citedArtPlugins: PluginGroup = [];
export const issuePlugins: PluginGroup = [];
