/** How often the text uses terms, sequences, compounds and R-groups, and where they are missing. Counted at each read. */
import type { Compound } from '../../../document-services/references/compound.ts';
import type { RGroup, RGroupDescription } from '../../../document-services/references/r-group.ts';
import type { ReferenceText } from '../../../document-services/references/reference-text.ts';
import type { Sequence } from '../../../document-services/references/sequence.ts';
import type { Term } from '../../../document-services/references/term.ts';
import type { DocumentPart } from '../../../drawings/figures/document-part.ts';
import { htmlToPlainText } from '../../../common/text/html-text.ts';
import type { RichText } from '../../../editor/fields/rich-text.ts';
import { isAutoSyncMarkerName, parseAutoSyncMarkerName, type AutoSyncMarker } from '../../../editor/marker-names.ts';
import type { TagData } from '../../../editor/tag-data.ts';

/** Made from one text. */
export interface EditorTagSummary {
  readonly tags: readonly Pick<TagData, 'type' | 'value' | 'rendering'>[];
  /** Both lists leave out what stands inside other copied content. */
  readonly definitionMarkers: readonly AutoSyncMarker[];
  readonly rGroupDescriptionMarkers: readonly AutoSyncMarker[];
}

export function summarizeTags(text: RichText): EditorTagSummary {
  const copies = text.markers.filter(({ name }) => isAutoSyncMarkerName(name)).map((marker) => ({ marker, range: marker.getRange() }));
  const outer = copies.filter(
    ({ marker, range }) => !copies.some((other) => other.marker !== marker && other.range.containsRange(range, true)),
  );
  const markers = outer.map(({ marker }) => parseAutoSyncMarkerName(marker.name));
  return {
    tags: text.tags.map(({ tagData }) => tagData),
    definitionMarkers: markers.filter(({ contentType, extra }) => contentType === 'term' && extra === 'definition'),
    rGroupDescriptionMarkers: markers.filter(({ contentType }) => contentType === 'r-group'),
  };
}

type Summaries = readonly EditorTagSummary[];

/** How often something is used in the description and in the claims. */
abstract class UsageCounts {
  protected readonly specInfo: Summaries;
  protected readonly claimsInfo: Summaries;

  constructor(specInfo: Summaries, claimsInfo: Summaries) {
    this.specInfo = specInfo;
    this.claimsInfo = claimsInfo;
  }

  get specCount(): number {
    return this.countIn(this.specInfo);
  }
  get claimsCount(): number {
    return this.countIn(this.claimsInfo);
  }
  /** Places where it is missing. */
  get numWarnings(): number {
    return [this.specCount, this.claimsCount].filter((count) => !count).length;
  }
  protected abstract countIn(summaries: Summaries): number;
}

export class TagUsageInfo<Item extends ReferenceText = ReferenceText> extends UsageCounts {
  readonly object: Item;

  constructor(object: Item, specInfo: Summaries, claimsInfo: Summaries) {
    super(specInfo, claimsInfo);
    this.object = object;
  }

  get tagValue(): string {
    return this.object.tagValue;
  }
  get flags(): Item['flags'] {
    return this.object.flags;
  }
  protected override countIn(summaries: Summaries): number {
    return countTags(summaries, ({ value }) => value === this.tagValue);
  }
}

/** @public */
export class SequenceUsageInfo extends TagUsageInfo<Sequence> {
  get nickname(): string {
    return this.object.nickname;
  }
  get number(): number {
    return this.object.number;
  }
  get numberText(): string {
    return this.object.numberText;
  }
  get isSkipped(): boolean {
    return this.object.isSkipped;
  }
}

export class TermUsageInfo extends TagUsageInfo<Term> {
  private readonly parts: readonly DocumentPart[];

  constructor(term: Term, specInfo: Summaries, claimsInfo: Summaries, parts: readonly DocumentPart[]) {
    super(term, specInfo, claimsInfo);
    this.parts = parts;
  }

  /** "The lever 12" uses the term "lever" when the part has it as its name. */
  override get specCount(): number {
    const name = htmlToPlainText(this.object.richText);
    const named = this.parts.filter((part) => htmlToPlainText(part.nameRichText) === name && this.isNameOf(part)).map(({ id }) => id);
    return super.specCount + countTags(this.specInfo, ({ type, value }) => type === 'drawingObject' && named.includes(value));
  }
  get defsCount(): number {
    if (!this.object.hasDefinition) return 0;
    return this.specInfo.flatMap(({ definitionMarkers }) => definitionMarkers).filter(({ targetId }) => targetId === this.object.id).length;
  }
  get partsCount(): number {
    return this.parts.flatMap(({ domContainer }) => domContainer.tags).filter(this.isOwn).length;
  }
  override get numWarnings(): number {
    const isUnmarked = this.object.hasDefinition && !this.defsCount;
    return super.numWarnings + (this.partsCount ? 0 : 1) + (isUnmarked ? 1 : 0);
  }

  private isOwn = ({ tagData }: { readonly tagData: TagData }): boolean => tagData.type === 'term' && tagData.value === this.tagValue;
  private isNameOf = ({ domContainer }: DocumentPart): boolean => domContainer.tags.some(this.isOwn);
}

/** Another rendering of a compound does not count. */
export class CompoundUsageInfo extends TagUsageInfo<Compound> {
  get number(): number {
    return this.object.number;
  }
  get numberText(): string {
    return this.object.numberText;
  }
  get internalReference(): string {
    return this.object.internalReference;
  }
  protected override countIn(summaries: Summaries): number {
    return countTags(summaries, ({ value, rendering = 'default' }) => value === this.tagValue && rendering === 'default');
  }
}

export class RGroupUsageInfo extends TagUsageInfo<RGroup> {
  /** HTML. */
  get label(): string {
    return this.object.name;
  }
  get descriptions(): readonly RGroupDescriptionUsageInfo[] {
    return this.object.descriptions.map((each) => new RGroupDescriptionUsageInfo(each, this.specInfo, this.claimsInfo));
  }
}

export class RGroupDescriptionUsageInfo extends UsageCounts {
  private readonly description: RGroupDescription;

  constructor(description: RGroupDescription, specInfo: Summaries, claimsInfo: Summaries) {
    super(specInfo, claimsInfo);
    this.description = description;
  }

  get html(): string {
    return this.description.html;
  }
  get flags(): RGroupDescription['flags'] {
    return this.description.flags;
  }
  protected override countIn(summaries: Summaries): number {
    const { group, id } = this.description;
    const markers = summaries.flatMap(({ rGroupDescriptionMarkers }) => rGroupDescriptionMarkers);
    return markers.filter(({ targetId, extra }) => targetId === group.id && extra === id).length;
  }
}

const countTags = (summaries: Summaries, isCounted: (tag: EditorTagSummary['tags'][number]) => boolean): number =>
  summaries.reduce((sum, { tags }) => sum + tags.filter(isCounted).length, 0);
