/** `prosecution-package/index.json` and the files of a US response package. Unknown keys are kept. */
import type { ExaminationStatistics } from '../../../lib/service-interfaces/examination-statistics.ts';
import type { ChartedCitation } from '../../../lib/service-interfaces/response-documents.ts';
import { entryFolders, entryPaths } from '../../document-services/storage/entry-paths.ts';
import { isEntryPath, type Filesystem } from '../../document-services/storage/filesystem.ts';
import { isRecord, readRecord, storedRecords, storedText } from '../../document-services/storage/stored-record.ts';
import type { BiblioData, PairBulkData, SuspiciousChars } from '../../prosecution/office-action/bibliographic-data.ts';
import type { GeneratedFile } from './package.ts';

/** Dates are stored as ISO 8601 texts. */
export interface PackageData {
  /** When loading the office action began. */
  creationTime: Date | null;
  readonly sourceData: {
    biblioData: BiblioData;
    suspiciousChars: SuspiciousChars;
    pairBulkData: PairBulkData;
  };
  /** Null until the package is generated. A package that only amends claims has an empty record. */
  generated: Partial<GeneratedData> | null;
  /** Tried in order. */
  pdfUrls: readonly string[];
  oaDocxUrls: readonly string[];
  officeActionDate?: Date;
  /** Office actions that the source lists. */
  oaCount?: number;
}

export interface GeneratedData {
  readonly examinationStatistics: Readonly<Record<'examiner' | 'classification' | 'artUnit', ExaminationStatistics | null>>;
  readonly artCitations: readonly ChartedCitation[];
  readonly claimChart: ClaimChartResult;
  readonly files: readonly StoredGeneratedFile[];
}

/** `url` is a data address with the whole chart; the blob is not stored. */
export type ClaimChartResult =
  { readonly url: string; readonly blob: Blob } | { readonly message: 'noCitedArt' | 'noClaims' | 'responseError' | 'unknown' };

export interface StoredGeneratedFile {
  readonly path: string;
  readonly displayName: string;
  /** The stored entry is then a text that says why. */
  readonly didError: boolean;
}

/** By the names of `entryPaths.sourceFiles`; null while there is none. */
export interface SourceFiles {
  pdf: Uint8Array | null;
  docx: Uint8Array | null;
  ocrXml: string | null;
  pairBulkDataJson: string | null;
  claimsPdf: Uint8Array | null;
  claimsDocx: Uint8Array | null;
}

export const emptyPackageData = (): PackageData => ({
  creationTime: null,
  sourceData: { biblioData: {}, suspiciousChars: {}, pairBulkData: {} },
  generated: null,
  pdfUrls: [],
  oaDocxUrls: [],
});

const dateOf = (value: unknown): Date | undefined => {
  const date = new Date(storedText(value));
  return Number.isNaN(date.getTime()) ? undefined : date;
};
const addressesOf = (value: unknown): readonly string[] => (Array.isArray(value) ? value.map(storedText).filter(Boolean) : []);

export async function readPackageData(filesystem: Filesystem): Promise<PackageData> {
  const { creationTime, officeActionDate, sourceData, generated, pdfUrls, oaDocxUrls, ...others } = await readRecord(
    filesystem,
    entryPaths.prosecutionPackage.index,
  );
  const empty = emptyPackageData();
  const day = dateOf(officeActionDate);
  return {
    ...others,
    creationTime: dateOf(creationTime) ?? null,
    sourceData: { ...empty.sourceData, ...(isRecord(sourceData) && sourceData) },
    generated: isRecord(generated) ? (generated as Partial<GeneratedData>) : null,
    pdfUrls: addressesOf(pdfUrls),
    oaDocxUrls: addressesOf(oaDocxUrls),
    ...(day && { officeActionDate: day }),
  };
}

const sourcePaths = {
  pdf: entryPaths.sourceFiles.officeActionPdf,
  docx: entryPaths.sourceFiles.officeActionDocx,
  claimsPdf: entryPaths.sourceFiles.claimsPdf,
  claimsDocx: entryPaths.sourceFiles.claimsDocx,
} as const;
const sourceTextPaths = { ocrXml: entryPaths.sourceFiles.officeActionOcr, pairBulkDataJson: entryPaths.sourceFiles.pairBulkData } as const;

/** Only those that are there. */
export async function readSourceFiles(filesystem: Filesystem): Promise<Partial<SourceFiles>> {
  const files: Record<string, Uint8Array | string> = {};
  for (const [name, path] of Object.entries(sourcePaths)) {
    const bytes = await filesystem.getFile(path)?.getArrayBuffer();
    if (bytes) files[name] = bytes;
  }
  for (const [name, path] of Object.entries(sourceTextPaths)) {
    const text = await filesystem.getFile(path)?.getText();
    if (text !== undefined) files[name] = text;
  }
  return files;
}

export function writeSourceFiles(filesystem: Filesystem, files: SourceFiles): void {
  for (const [name, path] of Object.entries({ ...sourcePaths, ...sourceTextPaths })) {
    const content = files[name as keyof SourceFiles];
    if (typeof content === 'string') filesystem.createFile(path).setText(content);
    else if (content) filesystem.createFile(path).setArrayBuffer(content);
    else filesystem.getFile(path)?.delete();
  }
}

const generatedPath = (path: string): string => `${entryFolders.generatedFiles}/${path}`;

/** In their order. A listed file that is gone is left out. */
export async function readGeneratedFiles(
  filesystem: Filesystem,
  generated: PackageData['generated'],
): Promise<readonly (readonly [path: string, file: GeneratedFile])[]> {
  const files: [string, GeneratedFile][] = [];
  for (const { path, displayName, didError } of storedRecords<StoredGeneratedFile>(generated?.files)) {
    const entry = isEntryPath(generatedPath(path)) ? filesystem.getFile(generatedPath(path)) : null;
    if (entry) files.push([path, { displayName, file: didError ? await entry.getText() : await entry.getArrayBuffer() }]);
  }
  return files;
}

export function writeGeneratedFiles(filesystem: Filesystem, files: ReadonlyMap<string, GeneratedFile>): readonly StoredGeneratedFile[] {
  return Array.from(files, ([path, { displayName, file }]) => {
    const entry = filesystem.createFile(generatedPath(path));
    const didError = typeof file === 'string';
    if (didError) entry.setText(file);
    else entry.setArrayBuffer(file);
    return { path, displayName, didError };
  });
}
