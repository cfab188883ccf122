/** One of a part's six wordings in text, such as "lever 12" or "(12)". */
import { ModelDocumentFragment, ModelText } from 'ckeditor5';
import { cached } from '@glimmer/tracking';
import {
  inlineContentOf,
  matchesNameAndText,
  matchesTagText,
  plainTextOf,
  structureOf,
  TagRendering,
} from '../../document-services/base/tag-rendering.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { MatchingAlternative, TextFragment } from '../../editor/taggable.ts';
import type { DocumentPart } from './document-part.ts';
import { partWordings, type PartWording } from './part-wordings.ts';

export class PartTagRendering extends TagRendering<DocumentPart> {
  declare readonly name: PartWording;

  constructor(part: DocumentPart, name: PartWording) {
    super(part, name);
  }

  /** As this wording writes it: "12" or "(12)". */
  get number(): string {
    // An empty number is written as 0, here and in decoratedNumber, so that text and search agree.
    return this.write(this.taggableObject.fullNumber || '0');
  }

  /** The number with the formats that the document gives to part numbers. */
  get decoratedNumber(): readonly ModelText[] {
    const { fullNumber, service } = this.taggableObject;
    // Formats that are switched off are left out. The brackets are texts of their own without
    // formats: if numbers are bold, only the 12 in "(12)" is.
    const formats = Object.entries(service.caseData.partNumberRenderingStyle).filter(([, value]) => value);
    const number = new ModelText(fullNumber || '0', formats);
    return partWordings[this.name].hasBrackets ? [new ModelText('('), number, new ModelText(')')] : [number];
  }

  /**
   * Without a name the trim takes off the blank, which leaves "12" or "(12)".
   */
  @cached
  override get matchingText(): string {
    const { nameText, number } = this;
    return `${nameText ? plainTextOf(nameText) : ''} ${number}`.trim();
  }

  /** A number alone is also found by the name. */
  @cached
  override get matchingAlternatives(): readonly MatchingAlternative[] {
    const { domContainer, pluralManager, fullNumber } = this.taggableObject;
    const number = { text: fullNumber, displayHtml: fullNumber };
    // A wording with a name is also found by its bare number. One without gives "lever 12" and
    // "levers 12", in its own brackets if it has them, and "(12)" gives the bare 12 as well. An
    // empty name gives an empty entry, not a lone number.
    if (this.nameText) return [number];
    const references = [domContainer, pluralManager.domContainer].map((name) => {
      const text = plainTextOf(name);
      return text ? { text: `${text} ${this.number}`, displayHtml: `${name.richText} ${this.number}` } : { text: '', displayHtml: '' };
    });
    return partWordings[this.name].hasBrackets ? [...references, number] : references;
  }

  override getContent(): ModelDocumentFragment {
    const name = this.nameText ? inlineContentOf(this.nameText) : new ModelDocumentFragment();
    // The blank stands only between a name and a number. matches keeps to the same rule, and
    // compares the number alone when the name is empty.
    const blank = name.isEmpty ? [] : [new ModelText(' ')];
    return new ModelDocumentFragment([...name.getChildren(), ...blank, ...this.decoratedNumber]);
  }

  override matches(fragment: TextFragment): boolean {
    const { nameText, number } = this;
    const hasName = !!nameText && structureOf(nameText).length > 0;
    return hasName ? matchesNameAndText(fragment, nameText, ` ${number}`) : matchesTagText(fragment, number);
  }

  /**
   * undefined means that the wording has no name. A part with an empty name still gives its
   * RichText, so the two cases stay apart in matchingAlternatives.
   */
  private get nameText(): RichText | undefined {
    const { domContainer, pluralManager } = this.taggableObject;
    const { name } = partWordings[this.name];
    return name === 'singular' ? domContainer : name === 'plural' ? pluralManager.domContainer : undefined;
  }
  private write(number: string): string {
    return partWordings[this.name].hasBrackets ? `(${number})` : number;
  }
}
