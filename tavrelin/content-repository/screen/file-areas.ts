/** What a file's preview can open: its claims, specification, terms, figures and parts. */
import { tracked } from '@glimmer/tracking';
import { isEmptyHtml } from '../../common/text/html-text.ts';
import { onceForEach } from '../../common/once-for-each.ts';
import { isClaimFieldId, isFigureFieldId, isPartFieldId, isSpecFieldId, isTermFieldId } from '../../document-services/base/field-ids.ts';
import type { SearchResult } from '../library/search-blocks.ts';
import type { SearchSession } from '../library/search-session.ts';
import type { DocumentFile, RepositoryContents } from '../library/stored-contents.ts';

interface Area {
  readonly label: string;
  /** By the field it is in. */
  readonly hasHit: (fieldId: string) => boolean;
  readonly count: (contents: RepositoryContents) => number;
}

const areas = {
  claims: {
    label: 'Claims',
    hasHit: isClaimFieldId,
    count: ({ claims: { claims } }) => (claims.length === 1 && isEmptyHtml(claims[0]!.html) ? 0 : claims.length),
  },
  spec: { label: 'Spec', hasHit: isSpecFieldId, count: ({ spec }) => spec.length },
  terms: { label: 'Terms', hasHit: isTermFieldId, count: ({ termsList }) => termsList.terms.length },
  figures: { label: 'Figures', hasHit: isFigureFieldId, count: ({ figuresList }) => figuresList.figures.length },
  parts: { label: 'Parts', hasHit: isPartFieldId, count: ({ partsList }) => partsList.parts.length },
} as const satisfies Readonly<Record<string, Area>>;

export type AreaName = keyof typeof areas;
export const areaNames = Object.keys(areas) as AreaName[];
/** "total" shows the hits of all areas. */
export type ShownArea = AreaName | 'total';

export const areaLabel = (area: AreaName): string => areas[area].label;

export const hitsInArea = (session: SearchSession, file: DocumentFile, area: AreaName): readonly SearchResult[] =>
  session.resultsForFile(file, ({ locator }) => areas[area].hasHit(locator.fieldId));

/** While something is searched, the number of its hits, else of what is there. */
export function countInArea(session: SearchSession, file: DocumentFile, area: AreaName): number {
  if (session.query) return countMarks(hitsInArea(session, file, area));
  return file.contents ? areas[area].count(file.contents) : 0;
}

export const countMarks = (hits: readonly SearchResult[]): number =>
  hits.reduce((count, { occurrenceCount }) => count + occurrenceCount, 0);

class FilePreviewState {
  @tracked openArea: ShownArea | undefined;
  /** Follows the area chosen for the whole screen. */
  @tracked showGlobalArea = true;
}

/** All views of a file share it, and it outlasts them. */
export const previewStateOf = onceForEach<DocumentFile, FilePreviewState>(() => new FilePreviewState());
