/** Parts of an open document: their names are rich text, and their mentions in all texts are tagged. */
import { automaticPlural } from '../../claim-language/plural-html.ts';
import { AutoValue } from '../../document-services/base/auto-value.ts';
import type { TaggableObject } from '../../document-services/base/tagging-service.ts';
import type { ChangeFlags } from '../../editor/fields/change-flags.ts';
import { RichTextContainer } from '../../editor/fields/rich-text-container.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import { stripDrawingObjectTags } from '../cells/label-text.ts';
import { PartSeries } from './part-series.ts';
import { PartTagRendering } from './part-tag-rendering.ts';
import { partWordings, type PartWording } from './part-wordings.ts';
import { Part } from './part.ts';
import type { PartsService } from './parts-service.ts';
import type { StoredPart } from './stored-parts.ts';

/**
 * The name lives in a rich text and the plural in an `AutoValue`. Changes of either, and of the
 * numbers, end in `setPropertiesDirty`, which drops the stored record and tells the service.
 */
export class DocumentPart extends Part implements TaggableObject {
  readonly tagType = 'drawingObject';
  readonly service: PartsService;
  /** Holds the name. */
  readonly domContainer: RichTextContainer;
  readonly pluralManager: AutoValue;
  readonly tagRenderings: readonly PartTagRendering[];
  isDestroyed = false;
  /** As read, while nothing has changed: other programs may have written it in other words. */
  private unchanged: StoredPart | undefined;

  constructor(id: string, series: DocumentPartSeries, record?: StoredPart) {
    super(id, series);
    this.service = series.service;
    const { partsEditor } = this.service;
    const { name = '', pluralName = '', isCustomPlural = false } = record ?? {};
    this.domContainer = new RichTextContainer(partsEditor, name);
    // A stored plural counts only when it is marked as custom; otherwise it is made anew from the
    // name, and the stored wording is used only by `toJSON`.
    this.pluralManager = new AutoValue({
      value: isCustomPlural ? pluralName : automaticPlural(name),
      isCustom: isCustomPlural,
      domContainerEditor: partsEditor,
      singularDomContainer: this.domContainer,
      setDirty: (flags) => this.setPropertiesDirty(flags),
    });
    // Added after the container was filled, so reading a stored name doesn't count as a change.
    this.domContainer.on('change', (flags) => this.setPropertiesDirty(flags));
    this.tagRenderings = (Object.keys(partWordings) as PartWording[]).map((wording) => new PartTagRendering(this, wording));
    if (record) this.loadNumbers(record);
    // Has to come last: whatever reaches `setPropertiesDirty` before this would clear the record
    // again.
    this.unchanged = record;
  }

  override get series(): DocumentPartSeries {
    return super.series as DocumentPartSeries;
  }
  get tagValue(): string {
    return this.id;
  }
  get defaultRendering(): PartTagRendering {
    // The first key of `partWordings` is the default, so the order of that object matters.
    return this.tagRenderings[0]!;
  }
  getRendering(name: string): PartTagRendering | undefined {
    return this.tagRenderings.find((rendering) => rendering.name === name);
  }

  override get name(): string {
    return this.domContainer.html;
  }
  override set name(html: string) {
    // A name can't hold mentions of parts, so their tags are taken out before it is stored.
    this.domContainer.html = stripDrawingObjectTags(html);
  }
  override get nameRichText(): string {
    return this.domContainer.richText;
  }
  override get pluralName(): string {
    return this.pluralManager.value;
  }
  get pluralNameRichText(): string {
    return this.pluralManager.richText;
  }
  override get isCustomPlural(): boolean {
    return this.pluralManager.isCustom;
  }
  override setAutoPlural(): void {
    this.pluralManager.setToAuto();
  }
  override setCustomPlural(html: string): void {
    this.pluralManager.setToCustom(html);
  }
  /** undefined: made from the name. */
  get customPlural(): string | undefined {
    return this.isCustomPlural ? this.pluralName : undefined;
  }
  set customPlural(html: string | undefined) {
    // Only undefined goes back to the automatic plural. An empty string is kept as a custom one.
    if (html === undefined) this.setAutoPlural();
    else this.setCustomPlural(html);
  }
  /** "levers 12"; empty without a plural. */
  get pluralReference(): string {
    return this.pluralNameRichText && `${this.pluralNameRichText} ${this.fullNumber}`;
  }
  get domContainers(): readonly RichText[] {
    // An automatic plural follows from the name, so only a custom one is listed as a text of its
    // own.
    return this.isCustomPlural ? [this.domContainer, this.pluralManager.domContainer] : [this.domContainer];
  }

  override moveTo(series: DocumentPartSeries): void {
    super.moveTo(series);
    this.service.setDirty();
  }
  override delete(): void {
    super.delete();
    // The part leaves its series first, and only then are its texts destroyed. The service is
    // marked dirty rather than the part, which no longer exists.
    this.destroy();
    this.service.setDirty();
  }

  override toJSON(): StoredPart {
    // An untouched part is saved as the very record it was read from, so saving doesn't reword
    // what another program wrote. After the first change the record is built from the current
    // values.
    return this.unchanged ?? super.toJSON();
  }
  override loadFromJSON(record: StoredPart): void {
    this.loadNumbers(record);
    // Goes through the setters, so unlike in `reload` the part counts as changed unless the
    // service is silent. The name comes before the plural, which may be made from it.
    this.name = record.name;
    if (record.isCustomPlural) this.setCustomPlural(record.pluralName);
    else this.setAutoPlural();
  }
  /** What another window wrote. Its texts may change together with others: nothing is read back from them here. */
  reload(record: StoredPart): void {
    this.withoutDirty(() => {
      this.loadNumbers(record);
      const { name, pluralName, isCustomPlural } = record;
      // An equal name isn't set again, so its text is left alone.
      if (name !== this.name) this.name = name;
      this.pluralManager.reload(isCustomPlural, isCustomPlural ? pluralName : automaticPlural(name));
      // Set after the values, so that the part again counts as unchanged and is saved just as the
      // other window wrote it.
      this.unchanged = record;
    });
  }

  withoutDirty<Result>(action: () => Result): Result {
    return this.service.withoutDirty(action);
  }
  setPropertiesDirty(flags: ChangeFlags = {}): void {
    // While the service is silent, the stored record is kept too, not just the message held back.
    if (this.service.isSilent) return;
    // Dropped before the service is told, so that a `toJSON` call made from there already gives
    // the new values.
    this.unchanged = undefined;
    this.service.onPartDirty(this, flags);
  }
  protected override onSetProperty(): void {
    this.setPropertiesDirty();
  }

  destroy(): void {
    this.isDestroyed = true;
    this.pluralManager.destroy();
    this.domContainer.destroy();
  }
}

/**
 * Adds to the plain series that changes of its parts and their order reach the service.
 */
export class DocumentPartSeries extends PartSeries<DocumentPart> {
  readonly service: PartsService;

  constructor(service: PartsService, id: string) {
    super(service.partsList, id);
    this.service = service;
  }

  protected newPart(id: string): DocumentPart {
    return new DocumentPart(id, this);
  }

  override createPart(index?: number, id?: string): DocumentPart {
    const part = super.createPart(index, id);
    this.service.setDirty();
    return part;
  }
  /** Under its old id. Default: at the end. */
  restorePart(id: string, record: StoredPart, index = this.parts.length): DocumentPart {
    const place = this.clampNewPartIndex(index);
    // Made silently, so that the part keeps `record` as its unchanged state.
    const part = this.withoutDirty(() => new DocumentPart(id, this, record));
    this.setParts(this.parts.toSpliced(place, 0, part));
    // The service is told directly and not through `setPropertiesDirty`, which would drop the
    // record: the part is due for saving, yet is saved exactly as it was before.
    this.service.onPartDirty(part, {});
    return part;
  }
  override reorderParts(parts: readonly DocumentPart[]): void {
    super.reorderParts(parts);
    this.service.setDirty();
  }
  delete(): void {
    this.service.deleteSeries(this);
  }

  withoutDirty<Result>(action: () => Result): Result {
    return this.service.withoutDirty(action);
  }
  /** The scheme decides how the numbers of its parts are stored. */
  protected override onSetProperty(): void {
    // Parts that nobody edited would otherwise still be saved from their old records, with numbers
    // stored in the way of the former scheme.
    for (const part of this.parts) part.setPropertiesDirty();
    this.service.setDirty();
  }
}
