/** Sequences and compounds have numbers, their places in the list. Texts refer to them by these, so tags of deleted ones stay as they are. */
import { ModelDocumentFragment, ModelText } from 'ckeditor5';
import { cached } from '@glimmer/tracking';
import { inSteps, nextTurn } from '../../common/in-steps.ts';
import { captureException } from '../../common/report.ts';
import type { MatchingAlternative, Taggable, TextFragment } from '../../editor/taggable.ts';
import { DomContainerTagRendering, matchesNameAndText, plainTextOf, renderingNames, TextTagRendering } from '../base/tag-rendering.ts';
import { ReferenceText, type NewReferenceText } from './reference-text.ts';
import { ReferenceTextService, type StoredReferenceText } from './reference-text-service.ts';

export abstract class NumberedText extends ReferenceText {
  declare readonly service: NumberedTextService<any, any>;
  readonly tagRenderings: readonly Taggable[];

  constructor(service: NumberedTextService<any, any>, data: NewReferenceText) {
    super(service, data);
    this.tagRenderings = [new NumberRendering(this), new NamedRendering(this, this.domContainer, renderingNames.named)];
  }

  /** 1-based. */
  get number(): number {
    return this.service.numberOf(this);
  }
  /** A name, or what the applicant calls it. */
  get knownAs(): string {
    return plainTextOf(this.domContainer);
  }
  /** As texts write it: "SEQ ID NO: 3", "compound 3". */
  abstract readonly reference: string;
}

class NumberRendering extends TextTagRendering<NumberedText> {
  get hint(): string {
    return this.taggableObject.knownAs;
  }
  get tagText(): string {
    return this.taggableObject.reference;
  }
  /** "SEQ ID NO:3" is written as often, and offers the same. */
  override get matchingAlternatives(): readonly MatchingAlternative[] {
    const text = this.tagText.replace(': ', ':');
    return text === this.tagText ? [] : [{ text, displayHtml: text }];
  }
}

/** "IL-2 (SEQ ID NO: 3)". Not offered while there is no name. */
class NamedRendering extends DomContainerTagRendering<NumberedText> {
  private get ending(): string {
    return ` (${this.taggableObject.reference})`;
  }
  @cached
  override get matchingText(): string {
    const name = super.matchingText;
    return name && name + this.ending;
  }
  override getContent(): ModelDocumentFragment {
    const name = super.getContent();
    return new ModelDocumentFragment([...name.getChildren(), new ModelText(name.isEmpty ? this.taggableObject.reference : this.ending)]);
  }
  override matches(fragment: TextFragment): boolean {
    return matchesNameAndText(fragment, this.domContainer, this.ending);
  }
}

/** So many new objects take some five milliseconds. */
const STEP = 10;

export abstract class NumberedTextService<Reference extends NumberedText, Data extends StoredReferenceText> extends ReferenceTextService<
  Reference,
  Data
> {
  @cached
  private get numbers(): ReadonlyMap<NumberedText, number> {
    return new Map(this.references.map((reference, index) => [reference, index + 1]));
  }
  numberOf(reference: NumberedText): number {
    return this.numbers.get(reference) ?? 0;
  }

  /** For thousands: the page goes on answering, and gets them all at once in the end. */
  protected async appendInSteps<New>(list: readonly New[], make: (data: New) => Reference): Promise<readonly Reference[]> {
    const steps = Array.from({ length: Math.ceil(list.length / STEP) }, (_, index) => list.slice(index * STEP, (index + 1) * STEP));
    const added: Reference[] = [];
    try {
      await inSteps(steps, (step) => {
        const made = this.changeTogether(() => step.map(make));
        added.push(...made);
        // in the end all are asked for these at once
        for (const text of made.flatMap(({ domContainers }) => domContainers)) void [text.tags, text.richText];
      });
    } catch (error) {
      for (const reference of added) reference.destroy();
      throw error;
    }
    await nextTurn(); // the page draws them all now
    this.append(...added);
    return added;
  }

  /** Behind the other one, or to the top. */
  protected reorder(moved: Reference, after: Reference | null | undefined): void {
    const { references } = this;
    if (!references.includes(moved)) return captureException(`${moved.tagType} not found`);
    if (after && !references.includes(after)) return captureException(`${moved.tagType} to order after not found`);
    if (after === moved) return;
    const others = references.filter((reference) => reference !== moved);
    this.referenceTextList.references = others.toSpliced(after ? others.indexOf(after) + 1 : 0, 0, moved);
    this.setDirty();
  }
}
