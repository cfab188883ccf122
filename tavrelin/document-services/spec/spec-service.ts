/** The specification: dynamic sections that users arrange, and static ones (title page, header, footer). */
import type { Taggable } from '../../editor/taggable.ts';
import type { SectionFeatureConfigName } from '../../editor/feature-sets.ts';
import type { DocumentService } from '../base/document-service.ts';
import type { HtmlSection, ProxySection, SpecField, SpecSection } from './spec-section.ts';
import type { ProxyType, SectionOptions } from './stored-specification.ts';

export interface SpecService extends DocumentService {
  /** Static, then dynamic. */
  readonly sections: readonly SpecSection[];
  readonly dynamicSections: readonly SpecSection[];
  readonly inlineSections: readonly HtmlSection[];
  readonly staticSections: readonly HtmlSection[];
  readonly titleSection: HtmlSection;
  readonly headerSection: HtmlSection;
  readonly footerSection: HtmlSection;
  /** Null while the first page has the header and footer of the others. */
  readonly firstPageBannerSections: { readonly header: HtmlSection; readonly footer: HtmlSection } | null;

  /** Of the dynamic sections, in reading order. */
  readonly fields: readonly SpecField[];
  readonly documentMap: readonly { readonly path: string }[];
  /** Paths of the sections that are the abstract. */
  readonly abstractSections: readonly string[];
  readonly taggablesForSpec: readonly Taggable[];
  readonly taggablesForAbstract: readonly Taggable[];

  createInlineSection(section: NewSection & { readonly path: string }): Promise<HtmlSection>;
  createProxySection(section: {
    readonly proxyType: ProxyType;
    readonly title: string;
    readonly options: SectionOptions;
    readonly id: string;
  }): ProxySection;
  addSectionFromTemplate(template: SectionTemplate, position?: SectionPosition): Promise<SpecSection>;
  insertSection(section: SpecSection, position?: SectionPosition): void;
  deleteSection(section: SpecSection): void;
  /** Every section exactly once. */
  reorderSections(sections: readonly SpecSection[]): void;
  setDifferentFirstPageBanners(isOn: boolean): Promise<void>;
  setDirty(): void;
}

/** Without `before`, at the end. */
export interface SectionPosition {
  readonly before?: SpecSection;
}

export interface NewSection {
  readonly title: string;
  readonly options: SectionOptions;
  readonly featureConfigName: SectionFeatureConfigName;
}

export type SectionTemplate =
  | { readonly proxyType: ProxyType; readonly title: string; readonly options: SectionOptions }
  /** `content` is HTML. */
  | (NewSection & { readonly proxyType?: undefined; readonly content: string });
