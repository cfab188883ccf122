/** The references between claims, when claims go and come back. */
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { TagData } from '../../editor/tag-data.ts';
import type { Tag } from '../../editor/taggable.ts';
import { updateTag } from '../../editor/tagging/write-tag.ts';
import { contentFromText } from '../base/tag-rendering.ts';
import { BROKEN_CLAIM_REFERENCE } from './claim-tag-rendering.ts';
import type { Claim } from './claim.ts';

/** Says something else of the tag. Its text follows with the next update of all tags. */
export function setTagData({ model }: Pick<RichText, 'model'>, tag: Tag, changes: Partial<TagData>): void {
  const data = { ...tag.tagData, ...changes };
  model.enqueueChange({ isUndoable: false }, (writer) => writer.setAttribute('tagData', data, tag.createRange(model)));
}

export const claimTags = ({ domContainer }: Claim): readonly Tag[] => domContainer.tags.filter(({ tagData }) => tagData.type === 'claim');

/** "A pump comprising the valve of claim 1" is about another thing than claim 1, "The valve of claim 1" is not. */
export function isAboutAnother({ parentTag, text }: Claim): boolean {
  const reference = parentTag?.nodes.map(({ data }) => data).join('') ?? '';
  return /^\W*\w+\b.*\b(?:an?|the|said)\b/is.test(text.slice(0, text.indexOf(reference)));
}

/** The old number may be another claim's by now. */
function breakReference({ domContainer: { editor, model } }: Claim, tag: Tag): void {
  model.enqueueChange({ isUndoable: false }, () =>
    updateTag(editor, tag, contentFromText(BROKEN_CLAIM_REFERENCE), { extraTagData: { broken: true } }),
  );
}

/** "claim 1 or 2" without claim 2 is "claim 1"; a reference to nothing else says that it is broken and keeps its ids, so that it can mend. */
export function dropReferences(claims: readonly Claim[], deletedIds: ReadonlySet<string>): void {
  for (const claim of claims)
    for (const tag of claimTags(claim)) {
      const ids = tag.tagData.value.split(',');
      const rest = ids.filter((id) => !deletedIds.has(id));
      if (!rest.length) breakReference(claim, tag);
      else if (rest.length < ids.length) setTagData(claim.domContainer, tag, { value: rest.join(',') });
    }
}

/** The values of all references in the claim, with those ids in them exchanged that have a new one. */
export function newReferences(claim: Claim, newIds: Readonly<Record<string, string>>): Record<string, string> {
  const values = claimTags(claim).map(({ tagData }) => tagData.value);
  const renew = (value: string) => value.split(',').map((id) => newIds[id] ?? id);
  return Object.fromEntries(values.map((value) => [value, renew(value).join(',')]));
}

/** References of another document follow the wording of this one. */
export function useOwnWordings(claim: Claim): void {
  const { templates } = claim.service.claimTagTemplateData;
  for (const tag of claimTags(claim))
    if (!((tag.tagData.rendering ?? 'default') in templates)) setTagData(claim.domContainer, tag, { rendering: 'default' });
}

/** "the preceding claims" are others when claims come, go or move. */
export function renewNumberless(claims: readonly Claim[]): void {
  for (const claim of claims)
    for (const tag of claimTags(claim)) {
      const words = claim.service.claimTagTemplateData.getNumberless(tag.tagData.rendering);
      if (!words) continue;
      const value = claim
        .getPrecedingClaims(words)
        .map(({ id }) => id)
        .join(',');
      if (value && value !== tag.tagData.value) setTagData(claim.domContainer, tag, { value });
    }
}
