/** The sections that an imported Word document gets, by what its headings say. Headings stand in the text of their section. */
import type { SectionTag } from '../claim-language/section-tag.ts';
import type { StoredInlineSection } from '../document-services/spec/stored-specification.ts';

/** The same object means the same section; a copy begins a new one. */
export type ImportedSectionTemplate = Omit<StoredInlineSection, 'path'>;

export const untitledSection: ImportedSectionTemplate = { title: '', featureConfigName: 'default', options: {} };

const make = (title: string, others: Partial<ImportedSectionTemplate> = {}): ImportedSectionTemplate => ({
  ...untitledSection,
  title,
  ...others,
});

/** Other headings begin an untitled section that takes their text as title. */
export const makeSectionTemplates = (): Readonly<Partial<Record<SectionTag, ImportedSectionTemplate>>> => ({
  'cross-reference': make('Cross-Reference to Related Applications'),
  field: make('Technical Field'),
  background: make('Background'),
  'brief-summary': make('Summary'),
  // their own texts stand in sections of the claims and figures behind them
  'brief-description': make('Drawings, Introduction'),
  'detailed-description': make('Detailed Description, Introduction', { featureConfigName: 'description' }),
  claims: make('Claims, Introduction', { featureConfigName: 'unnumbered', options: { pageBreakBefore: true } }),
  abstract: make('Abstract', { featureConfigName: 'unnumbered', options: { pageBreakBefore: true, isAbstract: true } }),
});
