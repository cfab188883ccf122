/** While a sentence is being tagged its words share the records of their tags; `ownTag` gives each its own in the end. */
import { posTag, posTagKeys, type PosTag, type PosTagKey } from '../pos-tags.ts';
import type { TaggedToken } from '../tagged-token.ts';

const shared = Object.fromEntries(posTagKeys.map((key) => [key, posTag(key)])) as Readonly<Record<PosTagKey, PosTag>>;
const sharedRecords = new Set(Object.values(shared));

export function setTag(token: TaggedToken, tag: PosTagKey, reason: string): void {
  token.pos = shared[tag];
  token.posReason = reason;
}

export function ownTag(token: TaggedToken): void {
  if (token.pos && sharedRecords.has(token.pos)) token.pos = { ...token.pos };
}

/** The forms of comprise, include and have, which part a claim's preamble from its body. */
export const isMadeUpOf = (token: TaggedToken | undefined): boolean => token?.pos?.tag === 'VBC' || token?.pos?.tag === 'VBCF';
