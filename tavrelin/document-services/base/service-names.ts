/** The services of a document, by the names under which its root offers them. */

/** In the order of loading: metadata come first, so that text finds the records of its markers. */
export const metadataServiceNames = ['media', 'comments', 'suggestions'] as const;
export const contentServiceNames = [
  'caseData',
  'terms',
  'rGroups',
  'sequences',
  'compounds',
  'claims',
  'parts',
  'drawings',
  'officeAction',
  'prosecutionPackage',
  'epProsecution',
  'styles',
  'spec',
  'review',
] as const;

/** What a merge of a whole document takes part in; callers leave out what their options exclude. */
export const mergeableServiceNames = [...metadataServiceNames, ...contentServiceNames] as const;

export type MetadataServiceName = (typeof metadataServiceNames)[number];
export type ContentServiceName = (typeof contentServiceNames)[number];
