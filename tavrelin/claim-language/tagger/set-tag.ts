import { posTag, type PosTagKey } from '../pos-tags.ts';
import type { TaggedToken } from '../tagged-token.ts';

export function setTag(token: TaggedToken, tag: PosTagKey, reason: string): void {
  token.pos = posTag(tag);
  token.posReason = reason;
}

/** The forms of comprise, include and have, which part a claim's preamble from its body. */
export const isMadeUpOf = (token: TaggedToken | undefined): boolean => token?.pos?.tag === 'VBC' || token?.pos?.tag === 'VBCF';
