/** `spec/index.json`: the sections in order. Their texts are HTML files. */
import type { SectionFeatureConfigName } from '../../editor/feature-sets.ts';

export interface StoredSpecIndex {
  /** Missing in older documents with a fixed list of sections. */
  readonly sections?: readonly StoredSection[];
  readonly useDifferentFirstPageBanners: boolean;
  /** Every editable entry in reading order. */
  readonly documentMap: readonly { readonly path: string }[];
  readonly migrations?: SpecMigrations;
}

export type StoredSection = StoredInlineSection | StoredProxySection;

/** A section with its own text. */
export interface StoredInlineSection {
  readonly featureConfigName: SectionFeatureConfigName;
  /** "spec/", a random id and ".html". */
  readonly path: string;
  readonly title: string;
  readonly options: SectionOptions;
}

/** A section that shows the claims or the figures' descriptions. */
export interface StoredProxySection {
  readonly proxyType: ProxyType;
  /** A new one when missing. */
  readonly id: string;
  readonly title: string;
  readonly options: SectionOptions;
}

export const proxyTypes = ['claims', 'briefDescription', 'detailedDescription'] as const;
export type ProxyType = (typeof proxyTypes)[number];

/** Unknown keys are kept. */
export interface SectionOptions {
  readonly isLandscape?: boolean;
  readonly isAbstract?: boolean;
  readonly pageBreakBefore?: boolean;
  readonly [option: string]: unknown;
}

/** Changes of the stored HTML that have been made; a missing mark means: still to do. */
export type SpecMigrations = Readonly<
  Partial<Record<'editableHeadings' | 'paragraphNumbers' | 'abstractPartNumbers' | 'blockLevelFigureCaptions', true>>
>;

/** An HTML file as read. */
export interface ReadHtml {
  readonly html: string;
  /** Milliseconds; now, for a missing file. */
  readonly lastModified: number;
}

export type SectionEntry = InlineSectionEntry | { readonly proxyData: StoredProxySection };

export interface InlineSectionEntry extends ReadHtml {
  readonly inlineData: StoredInlineSection;
  readonly path: string;
}

export interface SpecSectionsData {
  readonly sections: readonly SectionEntry[];
  /** Something was converted and must be written, though nobody edited it. */
  readonly didMigrate: boolean;
}

export interface StaticSectionsData {
  readonly titlePage: ReadHtml;
  readonly header: ReadHtml;
  readonly footer: ReadHtml;
  readonly useDifferentFirstPageBanners: boolean;
  readonly firstPageBanners?: { readonly header: ReadHtml; readonly footer: ReadHtml };
  readonly didMigrate: boolean;
}

export function isProxySectionEntry(entry: SectionEntry): entry is { readonly proxyData: StoredProxySection } {
  return 'proxyData' in entry;
}
