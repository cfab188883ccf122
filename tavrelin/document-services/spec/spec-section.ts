/** The sections of the specification: own text, or a view of the claims or of the figures' descriptions. */
import { tracked } from '@glimmer/tracking';
import { onceForEach } from '../../common/once-for-each.ts';
import { captureException } from '../../common/report.ts';
import type { DrawingsService } from '../../drawings/figures/drawings-service.ts';
import type { Figure } from '../../drawings/figures/figure.ts';
import type { RichTextEditor } from '../../editor/create-editor.ts';
import type { EditorFeatures } from '../../editor/editor-features.ts';
import { editorFeatureConfigs, sectionFeatureConfigs, type SectionFeatureConfigName } from '../../editor/feature-sets.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { SleepingText } from '../../editor/fields/sleeping-text.ts';
import type { Claim } from '../claims/claim.ts';
import type { ClaimsService } from '../claims/claims-service.ts';
import type { SpecService } from './spec-service.ts';
import type { ProxyType, SectionOptions, StoredInlineSection, StoredProxySection } from './stored-specification.ts';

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
/** @public */
export type FigureDescriptionField = SpecField & { readonly figure: Figure };

export type SpecSection = HtmlSection | ProxySection;

/** What lists and messages call a section. */
export const sectionName = ({ title }: { readonly title: string }): string => title || 'Untitled Section';

type OwnerOfField = Pick<SpecField, 'section' | 'claim' | 'figure'>;

function fieldOf(path: string, text: SleepingText, featureConfig: EditorFeatures, owner: OwnerOfField): SpecField {
  return {
    path,
    text,
    featureConfig,
    ...owner,
    get domContainer() {
      return text.content;
    },
  };
}

abstract class SectionBase {
  readonly service: SpecService;
  @tracked private name: string;
  @tracked private settings: SectionOptions;
  abstract readonly fields: readonly SpecField[];

  constructor(service: SpecService, { title, options }: { readonly title: string; readonly options: SectionOptions }) {
    this.service = service;
    this.name = title;
    this.settings = options;
  }

  get title(): string {
    return this.name;
  }
  set title(title: string) {
    this.name = title;
    this.service.setDirty();
  }

  /** Reads as a copy. */
  get options(): SectionOptions {
    return { ...this.settings };
  }
  set options(options: SectionOptions) {
    this.settings = { ...options };
    this.onOptions();
    this.service.setDirty();
  }

  get domContainers(): readonly RichText[] {
    return this.fields.map(({ domContainer }) => domContainer);
  }

  /** Another window changed them: this is no edit. */
  takeOver({ title, options }: Pick<StoredInlineSection, 'title' | 'options'>): void {
    if (title !== this.name) this.name = title;
    if (JSON.stringify(options) === JSON.stringify(this.settings)) return;
    this.settings = { ...options };
    this.onOptions();
  }

  protected onOptions(): void {}
}

/** Stored as one HTML file; its path is its id. */
export class HtmlSection extends SectionBase {
  declare readonly proxyType?: undefined;
  readonly path: string;
  readonly featureConfigName: SectionFeatureConfigName;
  /** Where it is shown and edited. */
  readonly text: SleepingText;
  readonly fields: readonly [SpecField];

  constructor(service: SpecService, { path, featureConfigName, ...data }: StoredInlineSection, text: SleepingText) {
    super(service, data);
    this.path = path;
    this.featureConfigName = featureConfigName;
    this.text = text;
    this.fields = [fieldOf(path, text, sectionFeatureConfigs[featureConfigName], { section: this })];
    text.on('moved', () => this.onOptions());
    text.on('change', (flags) => service.onSectionDirty(this, flags));
  }

  get id(): string {
    return this.path;
  }
  /** Ask each time: it is another one when the text wakes or falls asleep. */
  get domContainer(): RichText {
    return this.text.content;
  }
  /** Wait for `text.wake()` to have one. */
  get editor(): RichTextEditor | undefined {
    return this.text.editor;
  }
  get html(): string {
    return this.domContainer.html;
  }
  set html(html: string) {
    this.domContainer.html = html;
  }
  /** Its file is written with the next write. */
  get isDirty(): boolean {
    return this.service.isSectionDirty(this);
  }

  withoutDirty<Result>(action: () => Result): Result {
    return this.domContainer.withChangeFlags({ noDirty: true }, action);
  }

  toJson(): StoredInlineSection {
    const { featureConfigName, path, title, options } = this;
    return { featureConfigName, path, title, options };
  }

  destroy(): void {
    this.text.destroy().catch(captureException);
  }

  protected override onOptions(): void {
    const plugins = this.editor?.plugins;
    if (plugins?.has('PageDimensions')) plugins.get('PageDimensions').isLandscape = !!this.options.isLandscape;
  }
}

/** Shows what other services hold. */
export class ProxySection extends SectionBase {
  readonly proxyType: ProxyType;
  readonly id: string;
  private readonly findFields: () => readonly SpecField[];

  constructor(service: SpecService, { proxyType, id, ...data }: StoredProxySection, findFields: () => readonly SpecField[]) {
    super(service, data);
    this.proxyType = proxyType;
    this.id = id;
    this.findFields = findFields;
  }

  get fields(): readonly SpecField[] {
    return this.findFields();
  }

  toJson(): StoredProxySection {
    const { proxyType, title, options, id } = this;
    return { proxyType, title, options, id };
  }
}

/** What each kind of proxy section shows. */
export function proxyFields(claims: ClaimsService, drawings: Pick<DrawingsService, 'figures'>): Record<ProxyType, () => SpecField[]> {
  const { claim, briefDescription, detailedDescription } = editorFeatureConfigs;
  // a claim or a figure keeps its field, so that its text stays on the page when the list changes
  const ofClaim = onceForEach((each: Claim) => fieldOf(each.contentFilePath, each.body, claim, { claim: each }));
  const brief = onceForEach((figure: Figure) =>
    fieldOf(figure.briefDescriptionPath, figure.briefDescriptionText, briefDescription, { figure }),
  );
  const detailed = onceForEach((figure: Figure) =>
    fieldOf(figure.detailedDescriptionPath, figure.detailedDescriptionText, detailedDescription, { figure }),
  );
  return {
    claims: () => claims.claims.map(ofClaim),
    briefDescription: () => drawings.figures.map(brief),
    detailedDescription: () => drawings.figures.map(detailed),
  };
}
