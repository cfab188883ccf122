/** Copies of other fields that follow their source: reference fields, document info and the parts list. */
import type { PluginGroup } from './plugin-group.ts';

export const referenceFieldPlugins: PluginGroup = [];
export const partsListPlugins: PluginGroup = [];
