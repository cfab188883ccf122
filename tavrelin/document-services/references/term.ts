/** A defined term: singular name, plural, definition. Renderings: "default" and "plural". */
import { cached } from '@glimmer/tracking';
import { automaticPlural } from '../../claim-language/plural-html.ts';
import { isEmptyHtml } from '../../common/text/html-text.ts';
import { RichTextContainer } from '../../editor/fields/rich-text-container.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import { TaggableSet, type Taggable } from '../../editor/taggable.ts';
import { AutoValue } from '../base/auto-value.ts';
import { DomContainerTagRendering, renderingNames } from '../base/tag-rendering.ts';
import { watchReferenceSource } from '../base/watch-reference-source.ts';
import { ReferenceText, withoutParagraph, type NewReferenceText, type ReferenceRecord } from './reference-text.ts';
import type { TermData } from './stored-reference-texts.ts';
import type { TermsService } from './terms-service.ts';

/** Stored as `term/<id>.json`; all texts are HTML. */
export interface TermRecord extends ReferenceRecord {
  readonly html: string;
  readonly definition: string;
  readonly plural: string;
  readonly isCustomPlural: boolean;
}

type NewTerm = NewReferenceText & Partial<Pick<TermRecord, 'definition' | 'plural' | 'isCustomPlural'>>;

/** An empty name is refused with "Cannot set html to empty". */
export class Term extends ReferenceText {
  readonly tagType = 'term';
  declare readonly service: TermsService;
  readonly pluralManager: AutoValue;
  readonly definitionDomContainer: RichTextContainer;
  readonly tagRenderings: readonly Taggable[];

  constructor(service: TermsService, data: NewTerm) {
    super(service, data);
    const { definition = '', plural = '', isCustomPlural = false } = data;
    this.pluralManager = new AutoValue({
      value: isCustomPlural ? plural : plural || automaticPlural(this.html),
      isCustom: isCustomPlural,
      domContainerEditor: service.pluralsEditor,
      singularDomContainer: this.domContainer,
      validateValue: (html) => service.validateHtml(this.id, renderingNames.termPlural, html),
      setDirty: (flags) => service.onObjectDirty(this, flags),
    });
    this.definitionDomContainer = new RichTextContainer(service.definitionsEditor, definition);
    watchReferenceSource(this.definitionDomContainer, this, 'definition');
    this.tagRenderings = [
      new DomContainerTagRendering(this, this.domContainer),
      new DomContainerTagRendering(this, this.pluralManager.domContainer, renderingNames.termPlural),
    ];
  }

  protected override get needsName(): boolean {
    return true;
  }
  /** The name with subscript and superscript only. */
  get richText(): string {
    return this.domContainer.richText;
  }

  get plural(): string {
    return withoutParagraph(this.pluralManager.value);
  }
  get pluralRichText(): string {
    return this.pluralManager.richText;
  }
  get hasPlural(): boolean {
    return !isEmptyHtml(this.plural);
  }
  get isCustomPlural(): boolean {
    return this.pluralManager.isCustom;
  }
  /** Only for a plural set by hand. */
  get pluralDomContainer(): RichTextContainer | undefined {
    return this.isCustomPlural ? this.pluralManager.domContainer : undefined;
  }
  setAutoPlural(): void {
    this.pluralManager.setToAuto();
  }
  setCustomPlural(html: string): void {
    this.pluralManager.setToCustom(html);
  }

  get definition(): string {
    return this.definitionDomContainer.html;
  }
  set definition(html: string) {
    this.definitionDomContainer.html = html;
  }
  @cached
  get hasDefinition(): boolean {
    return !isEmptyHtml(this.definition);
  }

  override get domContainers(): readonly RichText[] {
    const { pluralDomContainer } = this;
    return [this.domContainer, this.definitionDomContainer, ...(pluralDomContainer ? [pluralDomContainer] : [])];
  }

  getJson(): TermRecord {
    const { html, definition, plural, isCustomPlural, flags, dateCreated } = this;
    return { html, definition, plural, isCustomPlural, flagKeys: flags.keys, dateCreated: dateCreated.toJSON() };
  }

  /** What another window wrote. */
  reload({ html, definition, plural, isCustomPlural, flagKeys }: TermData): void {
    if (html !== this.html) this.html = html;
    if (definition !== this.definition) this.definition = definition;
    this.pluralManager.reload(isCustomPlural, plural);
    this.flags.replace(flagKeys);
  }

  /** Other terms are tagged in its texts again. */
  override cleanTags(): void {
    super.cleanTags();
    const terms = TaggableSet.fromTaggables(this.service.getTaggables());
    const [singular, plural] = this.tagRenderings;
    const tag = (text: RichText, own?: Taggable) =>
      text.editor.execute(
        'findAndTag',
        text.modelRange,
        terms.filter((taggable) => taggable !== own),
      );
    tag(this.domContainer, singular);
    tag(this.definitionDomContainer);
    if (this.pluralDomContainer) tag(this.pluralDomContainer, plural);
  }

  override destroy(): void {
    this.definitionDomContainer.destroy();
    this.pluralManager.destroy();
    this.domContainer.destroy();
  }
}
