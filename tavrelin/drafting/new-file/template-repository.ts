/** Templates are documents like any other. What the new-file window reads of them, and the nine that come with the program. */
import type { ZipArchive } from '../../../lib/zip-archive/zip-archive.ts';
import shellBridge from '../../common/shell-bridge.ts';
import { FileRepository } from '../../content-repository/file-repository.ts';
import type { RepositoryFile } from '../../content-repository/repository-file.ts';
import type { CaseData } from '../../document-services/base/stored-case-data.ts';
import type { ClaimsData } from '../../document-services/claims/stored-claims.ts';
import { readCaseData, readClaims, readSpecSections, readStyles } from '../../document-services/session/document-readers.ts';
import type { SectionEntry } from '../../document-services/spec/stored-specification.ts';
import type { PageStyles } from '../../document-services/spec/stored-styles.ts';
import { ZipFilesystem } from '../../document-services/storage/zip-filesystem.ts';
import { loadSheetFromFilesystem } from '../../drawings/canvas/sheet-loading.ts';
import { readDrawingsIndex } from '../../drawings/figures/stored-drawings-index.ts';

export interface TemplateContents {
  readonly caseData: CaseData;
  readonly spec: readonly SectionEntry[];
  readonly claims: ClaimsData;
  /** HTML, in the order of the figures. */
  readonly figureDescriptions: readonly { readonly brief: string; readonly detailed: string }[];
  readonly styles: PageStyles;
}

export type TemplateFile = RepositoryFile<TemplateContents, TemplateContents>;

export class TemplateFileRepository extends FileRepository<TemplateContents, TemplateContents> {
  override async loadFileContents(archive: ZipArchive): Promise<TemplateContents> {
    const filesystem = new ZipFilesystem(archive);
    const caseData = await readCaseData(filesystem);
    const { files } = await readDrawingsIndex(filesystem);
    const sheets = await Promise.all(files.map((file, index) => loadSheetFromFilesystem(filesystem, file, index, caseData.isPageSizeA4)));
    return {
      caseData,
      spec: (await readSpecSections(filesystem)).sections,
      claims: await readClaims(filesystem),
      figureDescriptions: sheets
        .flatMap(({ figures }) => figures)
        .map(({ briefDescription: brief, detailedDescription: detailed }) => ({ brief, detailed })),
      styles: await readStyles(filesystem),
    };
  }

  override hydrateFileContents(contents: TemplateContents): TemplateContents {
    return contents;
  }
}

const shippedTemplates = [
  '01 - Kelvo Default.kv',
  '02 - US Electrical and Computational.kv',
  '03 - US Mechanical.kv',
  '04 - US Small Molecule.kv',
  '05 - US Large Molecule.kv',
  '06 - PCT-EPO Electrical and Computational.kv',
  '07 - PCT-EPO Mechanical.kv',
  '08 - PCT-EPO Small Molecule.kv',
  '09 - PCT-EPO Large Molecule.kv',
];

/** Into the user's own folder, whose path it gives. What is there already, edited or not, stays. */
export async function copyShippedTemplates(): Promise<string> {
  const { files, path } = shellBridge.system;
  const folder = path.join(await shellBridge.invokeIpcCommand('getSystemPath', 'documents'), 'Kelvo Variraz Templates');
  const shipped = path.join(await shellBridge.invokeIpcCommand('getResourcesDir'), 'kv-templates');
  await files.promises.mkdir(folder, { recursive: true });
  for (const name of shippedTemplates) {
    const target = path.join(folder, name);
    const isThere = await files.promises.stat(target).then(
      () => true,
      () => false,
    );
    if (!isThere) await files.promises.copyFile(path.join(shipped, name), target);
  }
  return folder;
}
