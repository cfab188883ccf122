/** A stored document with a list of sections, as all are today. Its parts are a model of their own, which `updateZipObj` writes. */
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import type { SectionTag } from '../claim-language/section-tag.ts';
import type { ProxyType, StoredInlineSection, StoredSection } from '../document-services/spec/stored-specification.ts';
import { entryPaths, specSectionPath } from '../document-services/storage/entry-paths.ts';
import { ZipFilesystem } from '../document-services/storage/zip-filesystem.ts';
import { PlainPartsList } from '../drawings/figures/plain-parts-list.ts';
import type { PlacedAnnotation } from './docx-annotation-importer.ts';
import { placeProxySections, readSectionTags } from './proxy-sections.ts';
import { QvZip, sharedDefaults } from './qv-zip.ts';
import { countMergeableRevisions, isCopyOf, mergeRevisions, type MergedRevisions, type RevisionCounts } from './revision-merge.ts';

interface SpecIndex {
  sections: StoredSection[];
}

/** Definitions found in a text are whole sentences, as the mark says. */
const minimalDefaults = {
  [entryPaths.title]: '',
  [entryPaths.parts]: { series: [] },
  [entryPaths.termMetadata]: { definitionTemplate: true },
};

export class QvZipFlex extends QvZip {
  readonly partsService = new PlainPartsList();
  filesystem: ZipFilesystem;
  /** Parts that were never read must not be written: that would delete them. */
  #hasParts = false;

  readonly defaults = {
    ...minimalDefaults,
    ...sharedDefaults,
    [entryPaths.spec.index]: { sections: [] },
  };

  constructor(zip: ZipArchive) {
    super(zip);
    this.filesystem = new ZipFilesystem(zip);
  }

  /** Over an empty zip. Without defaults, it holds parts and terms only. */
  static async new(withDefaults = false): Promise<QvZipFlex> {
    const zip = new QvZipFlex(new ZipArchive());
    zip.ensureDefaults(withDefaults ? zip.defaults : minimalDefaults);
    await zip.loadParts();
    return zip;
  }

  async loadParts(): Promise<PlainPartsList> {
    if (!this.#hasParts) await this.partsService.loadFromFilesystem(this.filesystem);
    this.#hasParts = true;
    return this.partsService;
  }

  async getSpecIndex(): Promise<SpecIndex> {
    const index = await this.readJson<SpecIndex | null>(entryPaths.spec.index);
    if (!index?.sections) throw new Error('Invalid spec index data');
    return index;
  }
  async getSections(): Promise<StoredSection[]> {
    return (await this.getSpecIndex()).sections;
  }
  async getInlineSections(): Promise<readonly StoredInlineSection[]> {
    return (await this.getSections()).filter((section): section is StoredInlineSection => !('proxyType' in section));
  }
  async getDocumentMap(): Promise<readonly { readonly path: string }[]> {
    const paths = await Promise.all((await this.getSections()).map((section) => this.getSectionPaths(section)));
    return paths.flatMap((ofSection) => (ofSection ?? []).map((path) => ({ path })));
  }

  /** Gives the new section's path. */
  async addSpecSection({ content = '', ...template }: Omit<StoredInlineSection, 'path'> & { readonly content?: string }): Promise<string> {
    const path = specSectionPath(this.makeSectionGUID());
    (await this.getSections()).push({ ...template, path });
    this.setFile(path, content);
    return path;
  }
  makeSectionGUID(): string {
    return crypto.randomUUID();
  }
  async removeSpecSection(section: StoredInlineSection): Promise<void> {
    const sections = await this.getSections();
    const place = sections.indexOf(section);
    if (place < 0) return;
    sections.splice(place, 1);
    this.removeFile(section.path);
  }

  async hasProxySection({ proxyType }: { readonly proxyType: ProxyType }): Promise<boolean> {
    return (await this.getSections()).some((section) => 'proxyType' in section && section.proxyType === proxyType);
  }
  ensureProxySection({ proxyType }: { readonly proxyType: ProxyType }): Promise<void> {
    return this.ensureProxySections([proxyType]);
  }
  /** All kinds when absent. `tags` tells by path what the other sections are; otherwise their text does. */
  async ensureProxySections(types?: readonly ProxyType[], tags?: ReadonlyMap<string, SectionTag>): Promise<void> {
    placeProxySections(await this.getSections(), tags ?? (await readSectionTags(this)), types);
  }

  /** Takes over what is new in a Word file that others have reviewed. */
  mergeRevisions(reviewed: QvZip, annotations: readonly PlacedAnnotation[]): Promise<MergedRevisions> {
    return mergeRevisions(this, reviewed, annotations);
  }
  isCopiedIn(other: QvZip): Promise<boolean> {
    return isCopyOf(this, other);
  }
  countMergeableRevisions(reviewed: QvZip, annotations: readonly PlacedAnnotation[]): Promise<RevisionCounts> {
    return countMergeableRevisions(new QvZipFlex(new ZipArchive().add(this.zipObj)), reviewed, annotations);
  }

  override async updateZipObj(): Promise<void> {
    await this.updateClaims();
    await this.ensureProxySections();
    await super.updateZipObj();
    if (this.#hasParts) this.partsService.writeToFilesystem(this.filesystem);
  }
}
