/** Whether the text speaks of a part that no drawing shows. */
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { Tag } from '../../editor/taggable.ts';
import type { DrawingsService } from './drawings-service.ts';
import type { DocumentPart } from './parts-service.ts';

interface Description {
  readonly spec: { readonly dynamicSections: readonly { readonly domContainers: readonly RichText[] }[] };
}

export const isPartMentioned = ({ tagValue }: DocumentPart, { spec }: Description): boolean =>
  spec.dynamicSections.some(({ domContainers }) => domContainers.some(({ tags }) => valuesOf(tags).has(tagValue)));

export const partReferenceError = (
  part: DocumentPart,
  services: Description & { readonly drawings: Pick<DrawingsService, 'cellsForPart'> },
): boolean => !services.drawings.cellsForPart(part)?.length && isPartMentioned(part, services);

const knownValues = new WeakMap<readonly Tag[], ReadonlySet<string>>();

/** A text keeps its list of tags while none of them changes, and it is asked for every part. */
function valuesOf(tags: readonly Tag[]): ReadonlySet<string> {
  let values = knownValues.get(tags);
  if (!values) knownValues.set(tags, (values = new Set(tags.map(({ tagData }) => tagData.value))));
  return values;
}
