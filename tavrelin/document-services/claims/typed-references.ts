/**
 * Makes references of "any one of claims 1 to 3", "the preceding claims" and their like, which the user has typed. While they are
 * being typed nobody can tell where they end, so it is done when the caret leaves the claim, or before the numbers change.
 */
import type { Model, ModelElement, ModelRange } from 'ckeditor5';
import { expandClaimNumbers, parseClaimReferences, type ClaimReference } from '../../claim-language/claims/claim-references.ts';
import { dependencyKindOf } from '../../claim-language/claims/dependency-kind.ts';
import { getAllDescendants, isTextBlock, textWithObjects } from '../../editor/fields/model-text.ts';
import { newTagId, type TagData } from '../../editor/tag-data.ts';
import { isInStruckText, isStruck, withoutStruckText } from '../../editor/tagging/struck-text.ts';
import { getTags } from '../../editor/tagging/tag.ts';
import { claimRefFromExamples } from './claim-tag-rendering.ts';
import type { Claim } from './claim.ts';

export function tagTypedReferences(claim: Claim): void {
  const { model, modelRoot } = claim.domContainer;
  for (const block of [...getAllDescendants(modelRoot)]) {
    if (!isTextBlock(model, block)) continue;
    const { parent, references } = parseClaimReferences(unstruckText(model, block));
    for (const reference of parent ? [parent, ...references] : references) tagReference(claim, block, reference);
  }
}

/** Blanks stand for what is struck, so that places stay the same: in "claim 1claim 2" the new reference would be no word. */
function unstruckText(model: Model, block: ModelElement): string {
  const text = textWithObjects(block);
  const add = (before: string, { start, end }: ModelRange) => before.padEnd(start.offset) + text.slice(start.offset, end.offset);
  return withoutStruckText(model, model.createRangeIn(block)).reduce(add, '');
}

function tagReference(claim: Claim, block: ModelElement, { claimReference: text, parentString, index }: ClaimReference): void {
  const parents = parentString === 'preceding' ? claim.getPrecedingClaims(text) : namedClaims(claim, parentString);
  if (!parents.length) return;

  const { model } = claim.domContainer;
  const range = model.createRange(model.createPositionAt(block, index), model.createPositionAt(block, index + text.length));
  const tags = getTags(block).filter((tag) => tag.createRange(model).isIntersecting(range));
  if (isStruck(model, range) || tags.some((tag) => tag.createRange(model).containsRange(range, true))) return;
  const rendering = wordingOf(text, parents);
  if (!rendering) return;
  const { parentTag } = claim; // when it is struck, this one takes its place
  const hasParent = !!parentTag && !isInStruckText(model, parentTag.createRange(model));
  const meta = tags.length ? tags[0]!.tagData.meta : hasParent && 'claimReference';
  const value = parents.map(({ id }) => id).join(',');
  const tagData: TagData = { id: newTagId(), type: 'claim', value, rendering, ...(meta && { meta }) };
  model.enqueueChange({ isUndoable: false }, (writer) => writer.setAttribute('tagData', tagData, range));
}

/** None if one of them cannot be meant. */
function namedClaims({ claimset, service, id }: Claim, parentString: string): readonly Claim[] {
  const numbers = expandClaimNumbers(parentString);
  const claims = numbers.flatMap((number) => claimset[number - 1] ?? []);
  const isSound = claims.length === numbers.length && claims.every((claim) => claim.id !== id && !service.index.lapsed.has(claim.id));
  return isSound ? claims : [];
}

/** The set that gives these very words, a new one if need be. Without one the text stays as it is. */
function wordingOf(text: string, parents: readonly Claim[]): string | undefined {
  const { claimTagTemplateData } = parents[0]!.service;
  if (!/\d/.test(text)) return claimTagTemplateData.addNumberless(text);
  const kind = dependencyKindOf(parents);
  const givesText = (example: string | undefined) => {
    try {
      return !!example && claimRefFromExamples(parents, { getExample: () => example }).claimRef.toLowerCase() === text.toLowerCase();
    } catch {
      return false;
    }
  };
  const known = Object.entries(claimTagTemplateData.templates).find(([, examples]) => givesText(examples[kind]));
  return known?.[0] ?? (givesText(text) ? claimTagTemplateData.addExample(kind, text) : undefined);
}
