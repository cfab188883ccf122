/** The document's R-groups, shown in natural order of their names (R2 before R10). */
import { htmlToPlainText } from '../../common/text/html-text.ts';
import type { RichTextEditor } from '../../editor/create-editor.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { Taggable } from '../../editor/taggable.ts';
import type { ReloadOptions } from '../base/document-service.ts';
import type { FlagKey } from '../base/flag-set.ts';
import type { MergeTagMap } from '../base/merge-tag-map.ts';
import { entryFolders } from '../storage/entry-paths.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import { RGroup } from './r-group.ts';
import { readRGroups } from './read-reference-texts.ts';
import { nameKey } from './reference-text.ts';
import { ReferenceTextService, type OffscreenEditors, type OnReferenceTextsMerged } from './reference-text-service.ts';
import type { RGroupData } from './stored-reference-texts.ts';
import type { TermsService } from './terms-service.ts';

export class RGroupsService extends ReferenceTextService<RGroup, RGroupData> {
  /**
   * Set by initialize and read by every RGroupDescription as it is built, so groups with
   * descriptions have to wait for it.
   */
  declare descriptionsEditor: RichTextEditor;
  private readonly terms: Pick<TermsService, 'getTaggables'>;

  constructor(tagging: RGroupsService['tagging'], onReferenceTextsMerged: OnReferenceTextsMerged, terms: RGroupsService['terms']) {
    super(tagging, onReferenceTextsMerged, {
      directoryPath: entryFolders.rGroups,
      sortReferences: inNaturalOrder,
      referencesEditorConfig: 'rGroup',
      allowedTagTypes: ['r-group'],
      markTagsDeleted: false,
    });
    this.terms = terms;
  }

  override async initialize(editorsManager: OffscreenEditors): Promise<void> {
    await super.initialize(editorsManager);
    this.descriptionsEditor = await this.shareEditor(editorsManager, 'rGroupDescription');
  }

  get rGroups(): readonly RGroup[] {
    return this.references;
  }
  get sortedRGroups(): readonly RGroup[] {
    return this.sortedReferences;
  }
  get rGroupsNamesEditor(): RichTextEditor {
    return this.referencesEditor;
  }
  /** What names and descriptions may mention. */
  get taggablesInTexts(): readonly Taggable[] {
    return [...this.terms.getTaggables(), ...this.getTaggables()];
  }

  getRGroup(html: string): RGroup | undefined {
    const name = nameKey(html);
    // The key from nameKey is in lower case, so the name is lowered too: "r2" finds R2.
    return this.rGroups.find(({ nameRichText }) => nameRichText.toLowerCase() === name);
  }

  /** Without descriptions. */
  addRGroup(html: string, flagKeys?: readonly FlagKey[]): RGroup {
    // Checked before the group is built, so a refused name leaves no container behind.
    if (this.getRGroup(html)) throw new Error('R Group already exists');
    const group = new RGroup(this, { html, flagKeys });
    this.append(group);
    return group;
  }

  /** The kept group gets the descriptions and flags that only the other one has. */
  override mergeObjects(from: RGroup, into: RGroup, newIds: Readonly<Record<string, string>> = {}): void {
    // The kept group's own keys are listed again because replace puts the given keys in place of
    // the old ones.
    into.flags.replace([...into.flags.keys, ...from.flags.keys]);
    // Pairs each old id with the id that now stands for it, such as m with m2. A description added
    // for one entry is found by the next equal one, so duplicates in the other group end up as
    // one.
    const counterparts = from.descriptions.map(({ id, html, flags }) => {
      const known = into.getDescriptionByHtml(html);
      known?.flags.replace([...known.flags.keys, ...flags.keys]);
      return [id, (known ?? into.addDescription(html, flags.keys)).id];
    });
    // Comes last because the map must be complete when the base class gets it. For an id in both,
    // the counterpart wins over newIds.
    super.mergeObjects(from, into, { ...newIds, ...Object.fromEntries(counterparts) });
  }

  override prepareLoadFromFilesystem(filesystem: Filesystem): Promise<readonly RGroupData[]> {
    return readRGroups(filesystem);
  }
  override loadFromFilesystem(records: readonly RGroupData[]): void {
    this.takeOver(records);
  }
  /** The files have no order of their own. */
  override reloadFromFilesystem(records: readonly RGroupData[], options: ReloadOptions): void {
    // Known groups keep their present places. New ones all get places.size and, as the sort is
    // stable, follow in file order: with b known at 0, the files a and b come out as b, a.
    const places = new Map(this.rGroups.map(({ id }, index) => [id, index]));
    const placeOf = ({ id }: RGroupData) => places.get(id) ?? places.size;
    this.takeOver(
      records.toSorted((one, other) => placeOf(one) - placeOf(other)),
      options,
    );
  }

  /** Copies of descriptions follow, too: their ids are mapped beside those of the groups. */
  override mergeFromFilesystem(records: readonly RGroupData[], tagMap: MergeTagMap): readonly RichText[] {
    // Returns only the texts that are new to the document. Those of descriptions that were already
    // there are left out.
    return this.changeTogether(() =>
      records.flatMap((data) => {
        const known = this.getRGroup(data.html);
        if (!known) return this.appendCopies([data], tagMap);
        tagMap.onTaggableMerged(data.id, known.id);
        // The merged record's flags take the place of the group's, while mergeObjects joins both
        // sets. A description that is already known keeps its own.
        known.flags.replace(data.flagKeys);
        return data.descriptions.flatMap(({ id, html, flagKeys }) => {
          const same = known.getDescriptionByHtml(html);
          const description = same ?? known.addDescription(html, flagKeys);
          // Mapped for known and added descriptions alike, since an added one gets a new id and
          // copies still name the old.
          tagMap.onTaggableMerged(id, description.id);
          return same ? [] : description.domContainer;
        });
      }),
    );
  }

  override async countInFilesystem(filesystem: Filesystem): Promise<number> {
    // Reads the files in full rather than counting names, so damaged files and groups without a
    // name are left out, as they are on loading.
    return (await readRGroups(filesystem)).length;
  }

  protected create(data: RGroupData): RGroup {
    return new RGroup(this, data);
  }
  /**
   * Updates the group in place, so references to it and to its remaining descriptions stay valid.
   */
  protected renew(group: RGroup, data: RGroupData): void {
    group.reload(data);
  }
}

function inNaturalOrder(groups: readonly RGroup[]): readonly RGroup[] {
  // Worked out once for each group and not at each comparison. Tags are gone by then, so
  // R<sub>2</sub> sorts as r2.
  const names = new Map(groups.map((group) => [group, htmlToPlainText(group.nameRichText).toLowerCase()]));
  return groups.toSorted((one, other) => compareNaturally(names.get(one)!, names.get(other)!));
}

function compareNaturally(one: string, other: string): number {
  // Splits at the first stretch of non-digits: "r10" gives r, 10 and nothing, "r1a" gives r, 1 and
  // a.
  const [mine, theirs] = [one, other].map((name) => /(\D+)(\d*)(\D*)/.exec(name));
  // A name of digits alone has no such stretch, and then the whole names are compared as text.
  if (!mine || !theirs) return one.localeCompare(other);
  // The numbers count only if both names have one, since Number('') would pass for 0.
  const byNumber = mine[2] && theirs[2] ? Number(mine[2]) - Number(theirs[2]) : 0;
  // Each 0 hands over to the next part: r2 and r10 share the r, then 2 - 10 is -8, so r2 comes
  // first.
  return mine[1]!.localeCompare(theirs[1]!) || byNumber || mine[3]!.localeCompare(theirs[3]!);
}
