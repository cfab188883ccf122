/** The places that can set a format. What styles and defaults contribute is worked out once for all elements of the same styles. */
import type { DocxDocuments } from '../docx.ts';
import type { ContributorType, InspectorKey } from './inspector-keys.ts';
import type { InspectorFor, InspectorSet } from './inspector-sets.ts';
import { TreeReading } from '../../common/text/tree-version.ts';

export interface Contributor {
  readonly type: ContributorType;
  readonly subjectEl: Element;
  readonly inspectors: InspectorSet;
}

/** The first contributor with a value wins; else the first that could have one. */
export function resolve<Key extends InspectorKey>(
  contributors: readonly Contributor[],
  key: Key,
): { readonly inspector: InspectorFor<Key>; readonly isSet: boolean } | undefined {
  let first: InspectorFor<Key> | undefined;
  for (const { type, inspectors } of contributors) {
    const inspector = inspectors[key] as InspectorFor<Key> | undefined;
    if (!inspector) continue;
    first ??= inspector;
    const { value } = inspector;
    // a character style that strikes nothing out leaves the paragraph's struck text struck
    if (value !== null && !(key === 'deleted' && type === 'namedRunStyle' && value === false)) return { inspector, isSet: true };
  }
  return first && { inspector: first, isSet: false };
}

export class SharedContributors {
  readonly contributors: readonly Contributor[];
  readonly #resolved = new Map<InspectorKey, ReturnType<typeof resolve<any>>>();

  constructor(contributors: readonly Contributor[]) {
    this.contributors = contributors;
  }
  resolve<Key extends InspectorKey>(key: Key): ReturnType<typeof resolve<Key>> {
    if (!this.#resolved.has(key)) this.#resolved.set(key, resolve(this.contributors, key));
    return this.#resolved.get(key);
  }
  forget(): void {
    this.#resolved.clear();
  }
}

type ByStyles = Map<string, SharedContributors>;
const known = new WeakMap<DocxDocuments, TreeReading<ByStyles>>();

/** Kept until a style or list of the document changes. */
export function sharedContributorsOf(documents: DocxDocuments, styles: string, collect: () => readonly Contributor[]): SharedContributors {
  let reading = known.get(documents);
  if (!reading) known.set(documents, (reading = new TreeReading((): ByStyles => new Map(), documents.styles, documents.numbering)));
  const byStyles = reading.current;
  let shared = byStyles.get(styles);
  if (!shared) byStyles.set(styles, (shared = new SharedContributors(collect())));
  return shared;
}
