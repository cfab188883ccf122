/** A named substituent of a formula (R1) with its alternative descriptions (methyl, ethyl). */
import { tracked } from '@glimmer/tracking';
import { captureException } from '../../common/report.ts';
import { trimHtmlWhitespace } from '../../common/text/trim-html-whitespace.ts';
import { RichTextContainer } from '../../editor/fields/rich-text-container.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import { TaggableSet, type Taggable } from '../../editor/taggable.ts';
import { ObservableFlagSet, type FlagKey } from '../base/flag-set.ts';
import { DomContainerTagRendering } from '../base/tag-rendering.ts';
import { watchReferenceSource } from '../base/watch-reference-source.ts';
import type { RGroupsService } from './r-groups-service.ts';
import { ReferenceText, type NewReferenceText, type ReferenceRecord } from './reference-text.ts';
import type { RGroupData } from './stored-reference-texts.ts';

interface StoredDescription {
  readonly id: string;
  readonly html: string;
  readonly flagKeys: readonly FlagKey[];
}

/** Stored as `r-group/<id>.json`. */
export interface RGroupRecord extends ReferenceRecord {
  readonly html: string;
  readonly descriptions: readonly StoredDescription[];
}

type NewRGroup = NewReferenceText & { readonly descriptions?: readonly StoredDescription[] };

export class RGroupDescription {
  readonly group: RGroup;
  readonly id: string;
  readonly flags: ObservableFlagSet;
  readonly domContainer: RichTextContainer;

  /** Without an id it gets a new one. */
  constructor(group: RGroup, { id = '', html = '', flagKeys }: Partial<StoredDescription> = {}) {
    this.group = group;
    // An empty id counts as none, so "||" and not "??" chooses the new one.
    this.id = id || crypto.randomUUID();
    // A description has no file of its own. A change of its flags therefore marks the group, whose
    // record holds them.
    this.flags = new ObservableFlagSet(flagKeys, (flags) => group.service.onObjectDirty(group, flags));
    // The editor for descriptions exists only once the service is initialized, so no description
    // may be built before that.
    this.domContainer = new RichTextContainer(group.service.descriptionsEditor, html);
    watchReferenceSource(this.domContainer, group, this.id);
  }

  get html(): string {
    return this.domContainer.html;
  }
  set html(html: string) {
    this.domContainer.html = html;
  }
  get richText(): string {
    return this.domContainer.richText;
  }
  toJSON(): StoredDescription {
    return { id: this.id, html: this.html, flagKeys: this.flags.keys };
  }
  delete(): void {
    this.group.deleteDescription(this);
  }
  /**
   * Leaves the group's list alone. Callers take the description off the list first, so that the
   * list holds no destroyed container.
   */
  destroy(): void {
    this.domContainer.destroy();
  }
}

/** An empty name is refused with "Cannot set html to empty". */
export class RGroup extends ReferenceText {
  readonly tagType = 'r-group';
  /**
   * With "declare" the field only narrows the type. A real field would be defined after super()
   * and could wipe the service set there.
   */
  declare readonly service: RGroupsService;
  /**
   * Field initializers run after super(), which is why domContainer can be used here.
   */
  readonly tagRenderings: readonly Taggable[] = [new DomContainerTagRendering(this, this.domContainer)];
  /**
   * Replaced as a whole and not changed in place, because tracking notices assignments and not a
   * push into the array.
   */
  @tracked private list: readonly RGroupDescription[];

  constructor(service: RGroupsService, data: NewRGroup) {
    super(service, data);
    // Assigned directly and not through setDescriptions, so that building a group from its record
    // does not mark it as changed.
    this.list = (data.descriptions ?? []).map((description) => new RGroupDescription(this, description));
  }

  protected override get needsName(): boolean {
    return true;
  }
  get name(): string {
    return this.html;
  }
  set name(html: string) {
    this.html = html;
  }
  get nameRichText(): string {
    return this.domContainer.richText;
  }

  get descriptions(): readonly RGroupDescription[] {
    return this.list;
  }
  get descriptionsHtml(): readonly string[] {
    return this.descriptions.map(({ html }) => html);
  }
  /** HTML of the descriptions with any flag. */
  get flaggedDescriptions(): readonly string[] {
    return this.descriptions.filter(({ flags }) => flags.hasAnySet).map(({ html }) => html);
  }
  getDescription(id: string): RGroupDescription | undefined {
    return this.descriptions.find((description) => description.id === id);
  }
  /**
   * The first match wins. Upper and lower case differ here, unlike in the names of groups.
   */
  getDescriptionByHtml(html: string): RGroupDescription | undefined {
    const wanted = comparable(html);
    return this.descriptions.find((description) => comparable(description.html) === wanted);
  }

  /**
   * Goes to the end of the list and marks the group as changed. An equal text is not refused, so
   * callers that want no duplicates ask getDescriptionByHtml first.
   */
  addDescription(html = '', flagKeys: readonly FlagKey[] = []): RGroupDescription {
    const description = new RGroupDescription(this, { html, flagKeys });
    this.setDescriptions([...this.descriptions, description]);
    return description;
  }
  deleteDescription(description: RGroupDescription): void {
    // Deleting twice is reported and changes nothing, whereas reorderDescription throws for a
    // stranger.
    if (!this.descriptions.includes(description)) return captureException('Cannot find R Group description', { id: description.id });
    this.setDescriptions(this.descriptions.filter((other) => other !== description));
    description.destroy();
  }
  /** Without a description to follow, it becomes the first. */
  reorderDescription(description: RGroupDescription, after?: RGroupDescription | null): void {
    // Both checks come before any change, so a refused call leaves the order as it was.
    if (!this.descriptions.includes(description)) throw new Error('Description to reorder does not belong to this R-Group.');
    if (after && !this.descriptions.includes(after)) throw new Error('Description to reorder after does not belong to this R-Group.');
    // Without this return, the description would be missing from the others, indexOf would give
    // -1, and it would jump to the first place.
    if (after === description) return;
    const others = this.descriptions.filter((other) => other !== description);
    // The place is counted without the moved one: to put a after c in [a, b, c], the others are
    // [b, c], c has index 1, and a goes in at 2, which gives [b, c, a].
    this.setDescriptions(others.toSpliced(after ? others.indexOf(after) + 1 : 0, 0, description));
  }
  private setDescriptions(descriptions: readonly RGroupDescription[]): void {
    this.list = descriptions;
    this.service.onObjectDirty(this, {});
  }

  override get domContainers(): readonly RichText[] {
    return [this.domContainer, ...this.descriptions.map(({ domContainer }) => domContainer)];
  }

  /**
   * The id is not in the record, since the name of the file carries it.
   */
  getJson(): RGroupRecord {
    const { html, descriptions, dateCreated, flags } = this;
    const stored = descriptions.map((description) => description.toJSON());
    return { html, descriptions: stored, dateCreated: dateCreated.toJSON(), flagKeys: flags.keys };
  }

  /** What another window wrote. Descriptions that are still there stay the same objects. */
  reload({ html, descriptions, flagKeys }: RGroupData): void {
    if (html !== this.html) this.html = html;
    const old = this.descriptions;
    // The list is assigned only after the whole map is done, so getDescription still searches the
    // old one. Order comes from the new data: [m, e] reloaded with [e, p] keeps e, creates p and
    // drops m.
    this.list = descriptions.map((data) => {
      const known = this.getDescription(data.id);
      if (!known) return new RGroupDescription(this, data);
      if (data.html !== known.html) known.html = data.html;
      known.flags.replace(data.flagKeys);
      return known;
    });
    // Runs after the new list stands, so what is destroyed can no longer be reached through the
    // group.
    for (const description of old) if (!this.list.includes(description)) description.destroy();
    this.flags.replace(flagKeys);
  }

  /** Terms and R-groups are tagged in its texts again. */
  override cleanTags(): void {
    super.cleanTags();
    const taggables = TaggableSet.fromTaggables(this.service.taggablesInTexts);
    // Names and descriptions live in different editors, so the command goes to the one that owns
    // the text.
    for (const text of this.domContainers) text.editor.execute('findAndTagInContainer', text.modelRoot, taggables);
  }
}

/** Blanks around a text and the ids of its tags make no other description. */
const comparable = (html: string): string =>
  trimHtmlWhitespace(html)
    .replaceAll(/ id="[^"]*"/g, '')
    .replaceAll(/\s|&nbsp;/g, ' ');
