/** Which service reads and writes an entry. Nobody else touches it. */
import type { ContentServiceName, MetadataServiceName } from '../base/service-names.ts';

/** `usPackage` is the US response package, which is no service. null: read by the zip-level model, written by nobody. */
export type EntryOwner = MetadataServiceName | ContentServiceName | 'usPackage' | null;

/** The first row whose path is the entry, or a folder above it, counts. */
const owners: readonly (readonly [path: string, owner: EntryOwner])[] = [
  ['casedata.json', 'caseData'],
  ['title.html', 'caseData'],
  ['anaqua.json', 'caseData'],
  ['comments.json', 'comments'],
  ['suggestions.json', 'suggestions'],
  ['media', 'media'],
  ['graveyard', 'media'],
  ['styles', 'styles'],
  ['spec', 'spec'],
  ['claims', 'claims'],
  ['term', 'terms'],
  ['glossary', 'terms'],
  ['sequence', 'sequences'],
  ['compounds', 'compounds'],
  ['r-group', 'rGroups'],
  ['parts', 'parts'],
  ['drawings', 'drawings'],
  ['office-action.json', 'officeAction'],
  ['prosecution-package/index.json', 'usPackage'],
  ['prosecution-package/source-files', 'usPackage'],
  ['prosecution-package/generated-files', 'usPackage'],
  ['prosecution-package', 'prosecutionPackage'],
  ['ep-prosecution', 'epProsecution'],
  ['review', 'review'],
  ['profanity-list.json', null],
];

/** undefined for an entry that no document has. */
export function entryOwner(path: string): EntryOwner | undefined {
  return owners.find(([owned]) => path === owned || path.startsWith(`${owned}/`))?.[1];
}
