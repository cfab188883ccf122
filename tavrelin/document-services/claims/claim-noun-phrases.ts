/** Finds the things that claims speak of and that are no terms or parts yet, to be offered as terms. */
import { markOperativeGerunds, type ClaimKind } from '../../claim-language/claims/method-steps.ts';
import { posTag } from '../../claim-language/pos-tags.ts';
import { tagText } from '../../claim-language/tag-text.ts';
import { joinTokens, type TaggedToken } from '../../claim-language/tagged-token.ts';
import { textWithObjects } from '../../editor/fields/model-text.ts';
import type { Tag } from '../../editor/taggable.ts';
import { getTags } from '../../editor/tagging/tag.ts';
import type { Claim } from './claim.ts';

const NO_TERMS = new Set(['personal pronoun', 'claim reference', 'claim term noun phrase']);
const quantifier = /^(?:at least|each|\w+ or more)\b/;

/** "the widget" gives "widget", "at least one sensor" gives itself, and a bare "widget" nothing: only things with an article count. */
export function claimNounPhrases(claims: readonly Claim[]): string[] {
  const phrases = claims.flatMap((claim) => {
    const tokens = Array.from(claim.domContainer.modelRoot.getChildren(), (block, index) =>
      block.is('element') ? tagClaimParagraph(claim, index, textWithObjects(block), claim.type) : [],
    ).flat();
    const nouns = tokens.filter(({ pos }) => pos!.parent === 'noun' && !NO_TERMS.has(pos!.name));
    return [...new Set(nouns.map(({ text }) => text.replace(/^\W+|[^\w)]+$/g, '')))].flatMap((phrase) => {
      const thing = phrase.replace(/^(?:an?|the|said)\s+/i, '');
      return [...(thing !== phrase && thing ? [thing] : []), ...(quantifier.test(phrase) ? [phrase] : [])];
    });
  });
  return [...new Set(phrases)];
}

type Block = Claim['domContainer']['modelRoot'];

/** Tagged text is one token with its article, whatever words it has. */
export function tagClaimParagraph(
  { domContainer }: Pick<Claim, 'domContainer'>,
  paragraphIndex: number,
  paragraphText: string,
  kind: ClaimKind,
): readonly TaggedToken[] {
  const tags = getTags(domContainer.modelRoot.getChild(paragraphIndex) as Block);
  const tagAt = (offset: number) =>
    tags.find(({ firstNode, lastNode }) => firstNode.startOffset! <= offset && offset < lastNode.endOffset!);
  const preprocessor = (tokens: TaggedToken[]) => {
    const joined = joinTagged(tokens, tagAt);
    return kind === 'method' ? markOperativeGerunds(joined) : joined;
  };
  return tagText(paragraphText, { preprocessor })[0]?.tokens ?? [];
}

function joinTagged(tokens: readonly TaggedToken[], tagAt: (offset: number) => Tag | undefined): TaggedToken[] {
  const output: TaggedToken[] = [];
  let group: TaggedToken[] = [];
  for (const token of tokens) {
    if (token.offset < 0) continue;
    const tag = tagAt(token.offset);
    if (!tag) {
      output.push(token);
      continue;
    }
    if (!group.length && /\b(?:an?|the|said|each)\b/.test(output.at(-1)?.text ?? '')) group.push(output.pop()!);
    group.push(token);
    if (tagAt(token.offset + token.text.length) === tag) continue;
    output.push(joinTokens(group, posTag('NNCT')));
    group = [];
  }
  return output;
}
