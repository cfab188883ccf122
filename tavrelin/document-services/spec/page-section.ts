/** Neighbouring sections that are printed on pages of one orientation, without a page break between them. */
import type { SpecSection } from './spec-section.ts';

export interface PageSection {
  readonly sections: readonly SpecSection[];
  readonly isLandscape: boolean;
}

export type ToPageSections = (sections: readonly SpecSection[]) => PageSection[];
