/** Neighbouring sections that are printed on pages of one orientation, without a page break between them. */
import type { SpecSection } from './spec-section.ts';

type PrintedSection = Pick<SpecSection, 'options'>;

export class PageSection<Section extends PrintedSection = SpecSection> {
  /** At least one. */
  readonly sections: readonly [Section, ...Section[]];
  private readonly list: [Section, ...Section[]];

  constructor(first: Section) {
    this.sections = this.list = [first];
  }

  static fromSections<Section extends PrintedSection>(sections: readonly Section[]): PageSection<Section>[] {
    const pages: PageSection<Section>[] = [];
    for (const section of sections) if (!pages.at(-1)?.consume(section)) pages.push(new PageSection(section));
    return pages;
  }

  get isLandscape(): boolean {
    return isSectionLandscape(this.sections[0]);
  }

  /** False for a section that begins other pages. */
  consume(section: Section): boolean {
    if (section.options.pageBreakBefore || isSectionLandscape(section) !== this.isLandscape) return false;
    this.list.push(section);
    return true;
  }
}

export const isSectionLandscape = ({ options }: PrintedSection): boolean => !!options.isLandscape;
