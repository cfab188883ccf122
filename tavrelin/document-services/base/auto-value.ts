/** A text that is generated from another one (a plural from its singular) until the user sets it by hand. */
import type { Editor } from 'ckeditor5';
import { tracked } from '@glimmer/tracking';
import { automaticPlural } from '../../claim-language/plural-html.ts';
import type { ChangeFlags } from '../../editor/fields/change-flags.ts';
import { RichTextContainer } from '../../editor/fields/rich-text-container.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';

export interface AutoValueOptions {
  /** HTML. A generated one is taken as it is: whoever creates many has made them from the same names. */
  readonly value: string;
  readonly isCustom: boolean;
  /** Off-screen; holds the value. */
  readonly domContainerEditor: Editor;
  /** What it is generated from. */
  readonly singularDomContainer: RichText;
  /** Cleans what the user sets. */
  validateValue?(html: string): string;
  /** The text changed. */
  setDirty(flags: ChangeFlags): void;
}

export class AutoValue {
  readonly domContainer: RichTextContainer;
  readonly singularDomContainer: RichText;
  @tracked private isSetByHand: boolean;
  private readonly validateValue: (html: string) => string;

  constructor({ value, isCustom, domContainerEditor, singularDomContainer, validateValue = (html) => html, setDirty }: AutoValueOptions) {
    this.isSetByHand = isCustom;
    this.validateValue = validateValue;
    this.singularDomContainer = singularDomContainer;
    this.domContainer = new RichTextContainer(domContainerEditor, isCustom ? validateValue(value) : value);
    this.domContainer.on('change', setDirty);
    singularDomContainer.on('change', this.followSingular);
  }

  get isCustom(): boolean {
    return this.isSetByHand;
  }
  /** HTML. */
  get value(): string {
    return this.domContainer.html;
  }
  get richText(): string {
    return this.domContainer.richText;
  }

  setToCustom(html: string): void {
    this.isSetByHand = true;
    this.domContainer.html = this.validateValue(html);
  }
  setToAuto(): void {
    this.isSetByHand = false;
    this.domContainer.html = automaticPlural(this.singularDomContainer.html);
  }
  /** Takes over a stored value without marking anything changed. */
  reload(isCustom: boolean, value: string): void {
    if (isCustom === this.isCustom && value === this.value) return;
    this.isSetByHand = isCustom;
    this.withoutDirty(() => (this.domContainer.html = isCustom ? this.validateValue(value) : value));
  }

  withoutDirty<Result>(action: () => Result): Result {
    return this.domContainer.withChangeFlags({ noDirty: true }, action);
  }

  destroy(): void {
    this.singularDomContainer.off('change', this.followSingular);
    this.domContainer.destroy();
  }

  private readonly followSingular = (): void => {
    if (this.isCustom) return;
    const plural = automaticPlural(this.singularDomContainer.html);
    if (plural !== this.richText) this.withoutDirty(() => (this.domContainer.html = plural));
  };
}
