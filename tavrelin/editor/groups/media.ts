/** Stored pictures, chemistry and formulas. */
import type { AsyncPasteFeature } from '../editor-features.ts';
import { MathType } from '../formulas/math-type.ts';
import { MathtypeBlock } from '../formulas/mathtype-block.ts';
import { MathtypeReview } from '../formulas/mathtype-review.ts';
import { ChemicalData } from '../media/chemical-data.ts';
import { Media } from '../media/media.ts';
import type { PluginGroup } from './plugin-group.ts';

/** By the name that an `AsyncPasteFeature` gives. */
export const uploadPlugins: Record<AsyncPasteFeature['asyncPastePlugin'], PluginGroup> = {
  Media: [Media],
  ChemicalData: [ChemicalData],
};

export const equationPlugins: PluginGroup = [MathType, MathtypeBlock, MathtypeReview];
