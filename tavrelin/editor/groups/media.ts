/** Stored pictures, chemistry and formulas. */
import type { AsyncPasteFeature } from '../editor-features.ts';
import { ChemicalData } from '../media/chemical-data.ts';
import { Media } from '../media/media.ts';
import type { PluginGroup } from './plugin-group.ts';

/** By the name that an `AsyncPasteFeature` gives. */
export const uploadPlugins: Record<AsyncPasteFeature['asyncPastePlugin'], PluginGroup> = {
  Media: [Media],
  ChemicalData: [ChemicalData],
};

export const equationPlugins: PluginGroup = [];
