/** Common words of specifications whose endings would mislead. */
import type { PosTagKey } from '../pos-tags.ts';

export const commonWords: Readonly<Partial<Record<PosTagKey, string>>> = {
  NN: `spring`,
};
