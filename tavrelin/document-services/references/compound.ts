/** A chemical compound. Its place in the list is its number. */
import type { ModelDocumentFragment } from 'ckeditor5';
import { tracked } from '@glimmer/tracking';
import { RichTextContainer } from '../../editor/fields/rich-text-container.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import { watchReferenceSource } from '../base/watch-reference-source.ts';
import type { CompoundsService } from './compounds-service.ts';
import { NumberedText } from './numbered-text.ts';
import type { NewReferenceText, ReferenceRecord } from './reference-text.ts';
import type { CompoundData } from './stored-reference-texts.ts';

/** Stored as `compounds/<id>.json`. */
export interface CompoundRecord extends ReferenceRecord {
  readonly name: string;
  readonly internalReference: string;
  readonly weight: string;
  readonly structure: string;
}

/**
 * The name takes the place of html, and every field of its own may be left out.
 */
export interface NewCompound extends Omit<NewReferenceText, 'html'> {
  readonly name?: string;
  readonly internalReference?: string;
  readonly weight?: string;
  /** HTML or editor content. */
  readonly structure?: string | ModelDocumentFragment;
}

/** Setting a property marks it changed. */
export class Compound extends NumberedText {
  readonly tagType = 'compound';
  /**
   * Only narrows the type for the compiler. A real field would overwrite what the base constructor
   * has set.
   */
  declare readonly service: CompoundsService;
  readonly structureDomContainer: RichTextContainer;
  /**
   * Replaced as a whole on each change, because tracking notices the assignment and not a change
   * inside the object.
   */
  @tracked private properties: { readonly internalReference: string; readonly weight: string };

  constructor(service: CompoundsService, { name = '', internalReference = '', weight = '', structure, ...data }: NewCompound) {
    super(service, { ...data, html: name });
    this.properties = { internalReference, weight };
    // The service must have been initialized by now, as structuresEditor is undefined until then.
    this.structureDomContainer = new RichTextContainer(service.structuresEditor, structure);
    watchReferenceSource(this.structureDomContainer, this, 'structure');
  }

  /**
   * The number is 0 while the compound is not in the list, so before it is appended this reads
   * "compound 0".
   */
  get reference(): string {
    return `${this.service.prefix} ${this.number}`;
  }
  /**
   * The internal reference wins over the name. The number's tag rendering shows this as its hint.
   */
  override get knownAs(): string {
    return this.internalReference || super.knownAs;
  }
  /** "Compound 3". */
  get numberText(): string {
    return this.reference.replace(/^./u, (letter) => letter.toUpperCase());
  }

  /** HTML; may be empty. */
  get name(): string {
    return this.html;
  }
  set name(html: string) {
    this.html = html;
  }
  get nameRichText(): string {
    return this.domContainer.richText;
  }

  get internalReference(): string {
    return this.properties.internalReference;
  }
  set internalReference(internalReference: string) {
    this.change({ internalReference });
  }
  /** Molecular weight as typed. */
  get weight(): string {
    return this.properties.weight;
  }
  set weight(weight: string) {
    this.change({ weight });
  }
  /**
   * Reports a change even if the values are equal. Name and structure do not pass through here;
   * they live in their rich text containers.
   */
  private change(changes: Partial<Compound['properties']>): void {
    this.properties = { ...this.properties, ...changes };
    this.service.onObjectDirty(this, {});
  }

  get structure(): string {
    return this.structureDomContainer.html;
  }
  set structure(html: string) {
    this.structureDomContainer.html = html;
  }

  /**
   * Work done on all texts of a compound goes by this list, such as preparing tags and rich text
   * in appendInSteps, so a further container has to be added here.
   */
  override get domContainers(): readonly RichText[] {
    return [this.domContainer, this.structureDomContainer];
  }

  /**
   * The id is not part of the record, since it is in the file name. Flags are stored by their
   * keys.
   */
  getJson(): CompoundRecord {
    const { name, internalReference, weight, structure, dateCreated, flags } = this;
    return { name, internalReference, weight, structure, dateCreated: dateCreated.toJSON(), flagKeys: flags.keys };
  }

  /** What another window wrote. An emptied structure stays. */
  reload({ name, internalReference, weight, structure, flagKeys }: CompoundData): void {
    // Equal HTML is not set again, which leaves the text in the editor alone.
    if (name !== this.name) this.name = name;
    this.change({ internalReference, weight });
    // An empty string is falsy, so '' from the other window leaves '<p>x</p>' here, while an
    // emptied name or weight is taken over.
    if (structure && structure !== this.structure) this.structure = structure;
    this.flags.replace(flagKeys);
  }
}
