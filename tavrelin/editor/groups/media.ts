/** Stored pictures, chemistry and formulas. */
import type { AsyncPasteFeature } from '../editor-features.ts';
import type { PluginGroup } from './plugin-group.ts';

/** By the name that an `AsyncPasteFeature` gives. */
export const uploadPlugins: Record<AsyncPasteFeature['asyncPastePlugin'], PluginGroup> = {
  Media: [],
  ChemicalData: [],
};

export const equationPlugins: PluginGroup = [];
