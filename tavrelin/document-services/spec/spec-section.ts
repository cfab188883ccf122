/** The sections of the specification: own text, or a view of the claims or of the figures' descriptions. */
import type { EditorFeatures } from '../../editor/editor-features.ts';
import type { RichTextEditor } from '../../editor/create-editor.ts';
import type { SectionFeatureConfigName } from '../../editor/feature-sets.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { SleepingText } from '../../editor/fields/sleeping-text.ts';
import type { Figure } from '../../drawings/figures/figure.ts';
import type { Claim } from '../claims/claim.ts';
import type { SpecService } from './spec-service.ts';
import type { ProxyType, SectionOptions, StoredInlineSection, StoredProxySection } from './stored-specification.ts';

export type SpecSection = HtmlSection | ProxySection;

interface SectionBase {
  readonly service: SpecService;
  readonly id: string;
  title: string;
  /** Reads as a copy. */
  options: SectionOptions;
  readonly domContainers: readonly RichText[];
  readonly fields: readonly SpecField[];
}

/** Stored as one HTML file; its path is its id. */
export interface HtmlSection extends SectionBase {
  readonly proxyType?: undefined;
  readonly path: string;
  readonly featureConfigName: SectionFeatureConfigName;
  readonly domContainer: RichText;
  readonly editor: RichTextEditor;
  html: string;
  readonly isDirty: boolean;
  withoutDirty<Result>(action: () => Result): Result;
  toJson(): StoredInlineSection;
  destroy(): void;
}

/** Shows what other services hold. */
export interface ProxySection extends SectionBase {
  readonly proxyType: ProxyType;
  toJson(): StoredProxySection;
}

/** One editable text of a section, in reading order. */
export interface SpecField {
  /** Entry path. */
  readonly path: string;
  readonly text: SleepingText;
  /** The content of `text`, where it lives now. */
  readonly domContainer: RichText;
  readonly featureConfig: EditorFeatures;
  /** One of these tells whose text it is. */
  readonly section?: HtmlSection;
  readonly claim?: Claim;
  readonly figure?: Figure;
}

export type ClaimField = SpecField & { readonly claim: Claim };
export type FigureDescriptionField = SpecField & { readonly figure: Figure };
