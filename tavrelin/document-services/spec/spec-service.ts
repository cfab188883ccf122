/** The specification: dynamic sections that users arrange, and static ones (title page, header, footer). */
import { trackedArray } from '@ember/reactive/collections';
import { tracked } from '@glimmer/tracking';
import type { EditorConfig } from 'ckeditor5';
import { EventEmitter } from '../../common/event-emitter.ts';
import { captureException } from '../../common/report.ts';
import type { DrawingsService } from '../../drawings/figures/drawings-service.ts';
import type { SectionFeatureConfigName } from '../../editor/feature-sets.ts';
import type { ChangeFlags } from '../../editor/fields/change-flags.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { Taggable } from '../../editor/taggable.ts';
import type { DocumentService, DocumentServiceEvents, ReloadOptions, WriteOptions } from '../base/document-service.ts';
import type { EditorsManager } from '../base/editors-manager.ts';
import type { MergeTagMap } from '../base/merge-tag-map.ts';
import { ObjectFiles } from '../base/object-files.ts';
import type { TaggingService } from '../base/tagging-service.ts';
import type { ClaimsService } from '../claims/claims-service.ts';
import { entryPaths, specSectionPath } from '../storage/entry-paths.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import { readRecord } from '../storage/stored-record.ts';
import { beginsWithSameHeading, findPlace, mergeName, ownHtml, withoutBeginning } from './merge-sections.ts';
import { readSpecSectionEntries, readSpecSections } from './read-specification.ts';
import { doneSpecMigrations } from './section-migrations.ts';
import { SectionTexts } from './section-texts.ts';
import { HtmlSection, ProxySection, proxyFields, type SpecField, type SpecSection } from './spec-section.ts';
import { readStaticSections } from './static-sections.ts';
import { readStyles } from './stored-styles.ts';
import {
  isProxySectionEntry,
  type ProxyType,
  type ReadHtml,
  type SectionEntry,
  type SectionOptions,
  type SpecSectionsData,
  type StaticSectionsData,
  type StoredInlineSection,
  type StoredProxySection,
  type StoredSpecIndex,
} from './stored-specification.ts';

/** Without `before`, at the end. */
export interface SectionPosition {
  /**
   * Should be in the list. If it isn't, the section is still added, at the end, and the mismatch
   * is reported.
   */
  readonly before?: SpecSection;
}

export interface NewSection {
  readonly title: string;
  readonly options: SectionOptions;
  readonly featureConfigName: SectionFeatureConfigName;
}

export type SectionTemplate =
  | { readonly proxyType: ProxyType; readonly title: string; readonly options: SectionOptions }
  /** `content` is HTML. */
  | (NewSection & { readonly proxyType?: undefined; readonly content: string });

/**
 * What the asynchronous prepare step hands to the synchronous load or reload, which can then
 * change the sections without waiting in between.
 */
interface SpecData extends SpecSectionsData {
  readonly statics: StaticSectionsData;
  /** No window has written it yet, so there is nothing to take over. */
  isUnwritten(path: string): boolean;
}

interface MergedSection {
  readonly entry: SectionEntry;
  /**
   * Sections of both documents are paired by this name. While merging it may be replaced by the
   * name of a section here that begins with the same heading.
   */
  readonly name: string;
  /** What is to be merged. Empty for claims and figures, which come by themselves, and for a section without text. */
  readonly html: string;
}

interface BannerSections {
  readonly header: HtmlSection;
  readonly footer: HtmlSection;
}

const { spec: paths } = entryPaths;
/**
 * What the first page banners contain when they are switched on and nothing has been remembered
 * from an earlier time.
 */
const EMPTY_BANNERS = { header: '<p class="header-paragraph"></p>', footer: '<p class="footer-paragraph"></p>' };

/**
 * Owns the list of dynamic sections, the static pages and the files of both. `initialize` has to
 * finish before anything is loaded or created, because it makes `texts`. Loading, reloading and
 * merging run in two steps: an async one that reads the files and prepares the editor features,
 * and a synchronous one that changes the sections.
 */
export class SpecService extends EventEmitter<DocumentServiceEvents> implements DocumentService {
  private readonly tagging: TaggingService;
  private readonly fieldsOf: Record<ProxyType, () => readonly SpecField[]>;
  /**
   * Changed in place and never replaced. The getters hand out copies, so a caller can keep one
   * while sections are added or deleted.
   */
  private readonly list = trackedArray<SpecSection>([]);
  private readonly files = new ObjectFiles<HtmlSection>({
    pathOf: ({ path }) => path,
    // Files under `spec` count as belonging to sections, so one that no section has any more is
    // removed on writing. The index is left out since it is written separately.
    isOwn: ({ directory, path }) => directory === 'spec' && path !== paths.index,
    write: (file, { html }) => file.setHtml(html),
  });
  private texts!: SectionTexts;
  /**
   * True while stored text is being put into the sections, so that reading a file isn't taken for
   * an edit.
   */
  private isFilling = false;

  /**
   * Like the header and footer, stays undefined when the document is never shown, whatever the
   * type says. `staticSections` leaves out what is undefined.
   */
  titleSection!: HtmlSection;
  headerSection!: HtmlSection;
  footerSection!: HtmlSection;
  /** Null while the first page has the header and footer of the others. */
  @tracked firstPageBannerSections: BannerSections | null = null;
  /** Comes back when the user switches them on again. */
  private lastFirstPageHtml = EMPTY_BANNERS;

  constructor(tagging: TaggingService, claims: ClaimsService, drawings: Pick<DrawingsService, 'figures'>) {
    super();
    this.tagging = tagging;
    this.fieldsOf = proxyFields(claims, drawings);
  }

  async initialize(editorsManager: EditorsManager): Promise<void> {
    // Comes before the early return because inline sections need their texts even in a document
    // that is never shown.
    this.texts = new SectionTexts(this.tagging, editorsManager);
    if (editorsManager.isNeverShown) return; // whoever makes the document writes `newStaticPages`
    // Creating a section is synchronous, so the features of both configurations have to be ready
    // first.
    await this.texts.prepare([{ featureConfigName: 'titlePage' }, { featureConfigName: 'headerFooter' }]);
    const titlePage = { updateWidth: true, updateHeight: true, heightAdjustment: -40 } as const;
    this.titleSection = this.createStaticSection('Title Page', paths.titlePage, 'titlePage', { pageDimensions: titlePage });
    this.headerSection = this.createBanner('Header', paths.header, 'header');
    this.footerSection = this.createBanner('Footer', paths.footer, 'footer');
  }

  destroy(): void {
    // Proxy sections are left out: the texts they show belong to claims and drawings.
    for (const section of [...this.inlineSections, ...this.staticSections]) section.destroy();
  }

  // The lists

  /** Static, then dynamic. */
  get sections(): readonly SpecSection[] {
    return [...this.staticSections, ...this.list];
  }
  get dynamicSections(): readonly SpecSection[] {
    return [...this.list];
  }
  get inlineSections(): readonly HtmlSection[] {
    return this.list.filter((section) => section instanceof HtmlSection);
  }
  get staticSections(): readonly HtmlSection[] {
    // The empty object makes both names undefined when the first page has no banners of its own.
    const { header, footer } = this.firstPageBannerSections ?? {};
    return [this.titleSection, this.headerSection, this.footerSection, ...(header && footer ? [header, footer] : [])].filter(Boolean);
  }
  /** The texts of the dynamic sections, in reading order. */
  get fields(): readonly SpecField[] {
    // An inline section gives its own text, a proxy those of its service. With the sections `a`
    // and claims, and one claim `k`, the paths are `spec/a.html` and `claims/k.html`.
    return this.list.flatMap(({ fields }) => fields);
  }
  get documentMap(): readonly { readonly path: string }[] {
    return this.fields.map(({ path }) => ({ path }));
  }
  /** Paths of the sections that are the abstract. */
  get abstractSections(): readonly string[] {
    return this.inlineSections.filter(({ options }) => options.isAbstract).map(({ path }) => path);
  }
  get domContainers(): readonly RichText[] {
    return this.inlineSections.map(({ domContainer }) => domContainer);
  }

  get taggablesForSpec(): readonly Taggable[] {
    return this.texts.forSpec();
  }
  get taggablesForAbstract(): readonly Taggable[] {
    return this.texts.forAbstract();
  }

  // New sections

  createStaticSection(title: string, path: string, featureConfigName: SectionFeatureConfigName, config: EditorConfig): HtmlSection {
    return this.createHtmlSection({ title, path, featureConfigName, options: {} }, config);
  }
  async createInlineSection(section: StoredInlineSection): Promise<HtmlSection> {
    await this.texts.prepare([section]);
    return this.createHtmlSection(section);
  }
  createProxySection(section: StoredProxySection): ProxySection {
    // The type comes from a stored file. `hasOwn` keeps a name such as `constructor` from finding
    // an inherited member, so it ends in the error below.
    const fields = Object.hasOwn(this.fieldsOf, section.proxyType) && this.fieldsOf[section.proxyType];
    if (!fields) throw new Error(`Unrecognized proxy section type: ${section.proxyType}`);
    return new ProxySection(this, section, fields);
  }
  private createHtmlSection(section: StoredInlineSection, config?: EditorConfig, html?: string): HtmlSection {
    // Expects the features of this section to be prepared already; `createInlineSection` does so
    // itself, while loading and merging do it for all sections at once.
    return new HtmlSection(this, section, this.texts.create(section, config, html));
  }
  private createBanner(title: string, path: string, height: 'header' | 'footer'): HtmlSection {
    return this.createStaticSection(title, path, 'headerFooter', { pageDimensions: { updateWidth: true, updateHeight: height } });
  }
  private createFirstPageBanners(): BannerSections {
    return {
      header: this.createBanner('First Page Header', paths.firstPageHeader, 'header'),
      footer: this.createBanner('First Page Footer', paths.firstPageFooter, 'footer'),
    };
  }

  // Changes by the user

  async addSectionFromTemplate(template: SectionTemplate, position?: SectionPosition): Promise<SpecSection> {
    const { title, options } = template;
    // A proxy section has this as its id. An inline section gets a file path made from it, and
    // that path serves as its id.
    const id = crypto.randomUUID();
    let section: SpecSection;
    if (template.proxyType) section = this.createProxySection({ proxyType: template.proxyType, title, options, id });
    else {
      const { featureConfigName, content } = template;
      section = await this.createInlineSection({ title, options, featureConfigName, path: specSectionPath(id) });
      if (content) section.html = content;
    }
    this.insertSection(section, position);
    return section;
  }

  insertSection(section: SpecSection, { before }: SectionPosition = {}): void {
    const place = before ? this.list.indexOf(before) : this.list.length;
    // Without the check, a place of -1 would make `splice` count from the end: in a list of three
    // the section would land before the last one.
    if (place < 0) captureException('`before` section not found');
    this.list.splice(place < 0 ? this.list.length : place, 0, section);
    this.setDirty();
  }

  deleteSection(section: SpecSection): void {
    const place = this.list.indexOf(section);
    if (place < 0) return captureException('Section to delete not found');
    // Taken off the list before it is destroyed, so that nothing reading the list comes upon a
    // destroyed section.
    this.list.splice(place, 1);
    if (section instanceof HtmlSection) section.destroy();
    this.setDirty();
  }

  /** Gives what brings it back: another section object with the same file, in the same place. */
  deleteRevocably(section: SpecSection): () => Promise<void> {
    // Remembers the neighbour rather than an index, which would be off once other sections are
    // added or removed. Undefined if the section is the last.
    const next = this.list[this.list.indexOf(section) + 1];
    // Has to be read before the deletion destroys the section.
    const html = section instanceof HtmlSection ? section.html : '';
    this.deleteSection(section);
    return async () => {
      let restored = section;
      if (section instanceof HtmlSection) {
        restored = await this.createInlineSection(section.toJson());
        restored.html = html;
        // The file may have been removed by a write since the deletion, so the section is marked
        // as changed to have it written again. A proxy section has no file and was not destroyed,
        // so the same object goes back.
        this.files.changed.add(restored);
      }
      // The neighbour may be gone by now as well; then the section goes to the end.
      this.insertSection(restored, next && this.list.includes(next) ? { before: next } : {});
    };
  }

  /** Every section exactly once. */
  reorderSections(sections: readonly SpecSection[]): void {
    // With equal lengths and no existing section missing, there is no room left for a duplicate or
    // a stranger.
    const isWhole = sections.length === this.list.length && this.list.every((section) => sections.includes(section));
    if (!isWhole) throw new Error('When reordering, must specify each existing section exactly once');
    this.setList(sections);
    this.setDirty();
  }

  async setDifferentFirstPageBanners(isOn: boolean): Promise<void> {
    const { header, footer } = this.firstPageBannerSections ?? {};
    // Returns without a dirty event if the banners are in the wanted state already.
    if (isOn === !!header) return;
    // Must come before the switch, which destroys the sections that hold this text.
    if (header && footer) this.lastFirstPageHtml = { header: header.html, footer: footer.html };
    this.setFirstPageBanners(isOn);
    if (isOn) this.fillBanners(this.lastFirstPageHtml);
    this.setDirty();
  }

  private setFirstPageBanners(isOn: boolean): void {
    const old = this.firstPageBannerSections;
    if (isOn === !!old) return;
    // The field changes before the old sections are destroyed, so what is shown moves away from
    // them first.
    this.firstPageBannerSections = isOn ? this.createFirstPageBanners() : null;
    old?.header.destroy();
    old?.footer.destroy();
  }
  private fillBanners(html: Readonly<Record<keyof BannerSections, string>>): void {
    // The banners must be switched on before this is called.
    for (const banner of ['header', 'footer'] as const) this.firstPageBannerSections![banner].html = html[banner];
  }

  private setList(sections: readonly SpecSection[]): void {
    // Replaces the contents but keeps the tracked array itself; `Infinity` removes all that was
    // there.
    this.list.splice(0, Infinity, ...sections);
  }

  // What is to be written

  /** Changes marked as a migration are written with the next write, but start none. */
  onSectionDirty(section: HtmlSection, { noDirty, dataMigration }: ChangeFlags): void {
    if (noDirty || this.isFilling) return;
    // Comes before the migration check, so that a migrated text gets into the next write even
    // though no event asks for one.
    this.files.changed.add(section);
    if (!dataMigration) this.setDirty();
  }
  isSectionDirty(section: HtmlSection): boolean {
    return this.files.changed.has(section);
  }
  setDirty(): void {
    // Names no section. A change to the list needs no mark of its own, since the index is part of
    // every write.
    this.fire('dirty');
  }

  // Files

  async prepareLoadFromFilesystem(filesystem: Filesystem): Promise<SpecData> {
    return this.prepare(await readSpecSections(filesystem), await readStatics(filesystem));
  }
  loadFromFilesystem(data: SpecData): void {
    // Zero lets all files through, however old they are.
    this.takeOver(data, 0);
    // Runs after the sections exist. The marks bring defaults and converted texts into the next
    // write, and as no dirty event is fired, opening a document does not cause a write by itself.
    if (data.statics.didMigrate) for (const section of this.staticSections) this.files.changed.add(section);
    if (data.didMigrate) for (const section of this.inlineSections) this.files.changed.add(section);
  }

  async prepareReloadFromFilesystem(filesystem: Filesystem): Promise<SpecData> {
    const sections = await readSpecSectionEntries(filesystem);
    // A reload converts nothing, so no section is marked as changed afterwards.
    const data = await this.prepare({ sections, didMigrate: false }, await readStatics(filesystem));
    const { sections: list } = await readRecord(filesystem, paths.index);
    // The defaults that stand in for missing static pages must not replace what is open here, so a
    // path without a file counts as unwritten. The index counts as unwritten while it has no list
    // of sections.
    return { ...data, isUnwritten: (path) => (path === paths.index ? !list : !filesystem.getFile(path)) };
  }
  reloadFromFilesystem(data: SpecData, { since = 0 }: ReloadOptions): void {
    this.takeOver(data, since);
  }

  private async prepare(data: SpecSectionsData, statics: StaticSectionsData): Promise<SpecData> {
    // Awaited here because `takeOver` creates sections synchronously. Proxy sections need no
    // features of their own.
    await this.texts.prepare(data.sections.flatMap((entry) => (isProxySectionEntry(entry) ? [] : entry.inlineData)));
    // On the first load there is nothing open to protect, so defaults are taken like stored text.
    // A reload replaces this function.
    return { ...data, statics, isUnwritten: () => false };
  }

  /** Sections that are there already stay the same objects, so that the caret and the undo steps stay too. */
  private takeOver({ sections: entries, statics, isUnwritten }: SpecData, since: number): void {
    // Keyed by id, which is the path for inline sections and the stored id for proxies.
    const old = new Map(this.list.map((section) => [section.id, section]));
    const fill = (section: HtmlSection, { html, lastModified }: ReadHtml) => {
      // Text is replaced only if its file is recent enough, was really written and differs. With
      // `since` at 10, a file last modified at 5 leaves the section as it is. Setting equal text
      // would disturb the editor for nothing.
      if (lastModified >= since && !isUnwritten(section.path) && html !== section.html) section.withoutDirty(() => (section.html = html));
    };
    this.isFilling = true;
    try {
      this.texts.fillTogether(() => {
        if (this.staticSections.length) {
          fill(this.titleSection, statics.titlePage);
          fill(this.headerSection, statics.header);
          fill(this.footerSection, statics.footer);
        }
        if (isUnwritten(paths.index)) return; // sections of an older document, converted here
        // The banner sections have to exist before they can be filled below.
        this.setFirstPageBanners(!!statics.firstPageBanners);
        if (statics.firstPageBanners) {
          fill(this.firstPageBannerSections!.header, statics.firstPageBanners.header);
          fill(this.firstPageBannerSections!.footer, statics.firstPageBanners.footer);
        }
        const sections = entries.map((entry): SpecSection => {
          if (isProxySectionEntry(entry)) {
            const { proxyData } = entry;
            const known = old.get(proxyData.id);
            // Also true when nothing is known under this id, as `known?.proxyType` is then
            // undefined.
            if (known?.proxyType !== proxyData.proxyType) return this.createProxySection(proxyData);
            known.takeOver(proxyData);
            return known;
          }
          const { inlineData } = entry;
          const known = old.get(entry.path);
          // A section whose features differ, say because it became the abstract, is not reused; a
          // new one is made under the same path, and the old one is destroyed below.
          if (known instanceof HtmlSection && hasSameFeatures(known, inlineData)) {
            known.takeOver(inlineData);
            fill(known, entry);
            return known;
          }
          return this.createHtmlSection(inlineData, undefined, entry.html);
        });
        // The list is left alone when it holds the same objects in the same order, so that nothing
        // depending on it is updated needlessly.
        if (sections.length !== this.list.length || sections.some((section, index) => section !== this.list[index])) this.setList(sections);
        // Comes after the list was set, so the sections destroyed here are no longer in it. That
        // includes those replaced by a new section with the same path.
        for (const section of old.values()) if (section instanceof HtmlSection && !sections.includes(section)) section.destroy();
      });
    } finally {
      // Reset even when filling fails; otherwise later edits would go unrecorded.
      this.isFilling = false;
    }
  }

  async prepareMergeFromFilesystem(filesystem: Filesystem): Promise<readonly MergedSection[]> {
    const { sections } = await readSpecSections(filesystem);
    const merged = sections.map((entry) =>
      isProxySectionEntry(entry)
        ? { entry, name: mergeName(entry.proxyData), html: '' }
        : { entry, name: mergeName(entry.inlineData), html: ownHtml(entry) },
    );
    // Sections with nothing to merge are never created, so their features aren't prepared.
    await this.texts.prepare(merged.flatMap(({ entry, html }) => (html && !isProxySectionEntry(entry) ? [entry.inlineData] : [])));
    return merged;
  }
  mergeFromFilesystem(merged: readonly MergedSection[], tagMap: MergeTagMap): readonly RichText[] {
    const sections = merged.map((section) => {
      const { entry, name } = section;
      // A section with a namesake here is paired by name, and its heading isn't looked at.
      const isHere = isProxySectionEntry(entry) || this.inlineSections.some((other) => mergeName(other) === name);
      const twin = isHere ? undefined : this.inlineSections.find((other) => beginsWithSameHeading(entry.html, other.html));
      // Taking over the name of the twin lets the steps below treat both as namesakes, and lets
      // the twin serve as a neighbour when places are found. In this way `DETAILED DESCRIPTION`
      // can join `Detailed Description, Introduction`.
      return twin ? { ...section, name: mergeName(twin) } : section;
    });
    // Holds the names of all incoming sections, also those that add nothing, since they still tell
    // what stood beside what.
    const names = sections.map(({ name }) => name);
    return sections.flatMap(({ entry, name, html }) => {
      if (!html || isProxySectionEntry(entry)) return [];
      // Looked up anew for each entry, so a second incoming section of the same name is added to
      // the one just inserted.
      let section = this.inlineSections.find((other) => mergeName(other) === name);
      // What both texts begin with is cut from the incoming one, so a shared heading stands there
      // once.
      if (section) section.html += withoutBeginning(html, section.html);
      else {
        // Undefined when the place found is past the end of the list; the section is then added at
        // the end.
        const before = this.list[findPlace(name, this.list.map(mergeName), names)];
        const isTaken = this.list.some(({ id }) => id === entry.path);
        // Two sections with one path would write to the same file and be taken for one another on
        // reload.
        const path = isTaken ? specSectionPath(crypto.randomUUID()) : entry.path;
        section = this.createHtmlSection({ ...entry.inlineData, path });
        section.html = entry.html;
        this.insertSection(section, before && { before });
      }
      // Tells where the text of the incoming file now lives, which may be a different path, so
      // that annotations can follow it.
      tagMap.onAnnotationsTargetMerged(entry.path, section.path);
      return section.domContainer;
    });
  }

  writeToFilesystem(filesystem: Filesystem, options: WriteOptions = {}): void {
    this.files.write(filesystem, [...this.inlineSections, ...this.staticSections], options);
    const index: StoredSpecIndex = {
      sections: this.list.map((section) => section.toJson()),
      useDifferentFirstPageBanners: !!this.firstPageBannerSections,
      documentMap: this.documentMap,
      migrations: doneSpecMigrations,
    };
    // Written whatever the options are, because changes to the list or the banners mark no
    // section.
    filesystem.createFile(paths.index).setJson(index);
  }
}

/** The styles service may not have loaded this document yet. */
async function readStatics(filesystem: Filesystem): Promise<StaticSectionsData> {
  // The Word styles matter only for defaults, so they are read only if the header or the footer is
  // missing.
  const hasBanners = [paths.header, paths.footer].every((path) => filesystem.getFile(path));
  return readStaticSections(filesystem, hasBanners ? {} : await readStyles(filesystem));
}

/** Abstracts offer other tags than the rest. */
const hasSameFeatures = (section: HtmlSection, { featureConfigName, options }: StoredInlineSection): boolean =>
  section.featureConfigName === featureConfigName && !!section.options.isAbstract === !!options.isAbstract;
