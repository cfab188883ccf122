/** An older stored document, with a fixed list of sections and a list of its files in reading order. */
import { ZipArchive } from '../../lib/zip-archive/zip-archive.ts';
import { fixedLayout } from '../document-services/spec/fixed-layout.ts';
import { entryPaths } from '../document-services/storage/entry-paths.ts';
import { QvZip, sharedDefaults } from './qv-zip.ts';

interface FixedIndex {
  documentMap: readonly { readonly path: string }[];
  readonly sections?: undefined;
}

const isBriefDescription = (path: string) => /^drawings\/[^/]+\/brief-description\.html$/.test(path);
const isDetailedDescription = (path: string) => /^drawings\/[^/]+\/detailed-description\.html$/.test(path);
const isClaim = (path: string) => /^claims\/[^/]+\.html$/.test(path);

export class QvZipFixed extends QvZip {
  readonly defaults = {
    ...sharedDefaults,
    [entryPaths.spec.index]: { documentMap: fixedLayout.flatMap((section) => ('path' in section ? { path: section.path } : [])) },
  };

  /** Over an empty zip. */
  static async new(withDefaults = false): Promise<QvZipFixed> {
    const zip = new QvZipFixed(new ZipArchive());
    if (withDefaults) zip.ensureDefaults();
    return zip;
  }

  async getSpecIndex(): Promise<FixedIndex> {
    const index = await this.readJson<FixedIndex | null>(entryPaths.spec.index);
    if (!index || index.sections) throw new Error('Invalid spec index data');
    return index;
  }
  async getDocumentMap(): Promise<readonly { readonly path: string }[]> {
    return (await this.getSpecIndex()).documentMap;
  }

  /** Figures and claims may have come or gone. */
  async updateDocumentMap(): Promise<void> {
    const index = await this.getSpecIndex();
    const paths = index.documentMap.map(({ path }) => path);
    const { briefDescriptionFrontMatter, detailedDescriptionIntro, claimsFrontMatter } = entryPaths.fixedSpec;
    const replace = (before: string, isOfKind: (path: string) => boolean, present: readonly string[]) =>
      void paths.splice(paths.indexOf(before) + 1, paths.filter(isOfKind).length, ...present);
    replace(briefDescriptionFrontMatter, isBriefDescription, await this.getDrawingBriefDescPaths());
    replace(detailedDescriptionIntro, isDetailedDescription, await this.getDrawingDescPaths());
    replace(claimsFrontMatter, isClaim, (await this.getClaimPaths()).map(String));
    index.documentMap = paths.map((path) => ({ path }));
  }

  override async updateZipObj(): Promise<void> {
    await this.updateClaims();
    if (this.JSON_CACHE.has(entryPaths.spec.index)) await this.updateDocumentMap();
    await super.updateZipObj();
  }
}
