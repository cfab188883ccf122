/** A US response package: the office action with its data, the files it was built from and those it generated. */
import { trackedMap } from '@ember/reactive/collections';
import { tracked } from '@glimmer/tracking';
import dayjs from 'dayjs';
import { EventEmitter } from '../../common/event-emitter.ts';
import { exportBaseName } from '../../common/files/export-file-name.ts';
import { DOCX_MIME_TYPE, PDF_MIME_TYPE } from '../../common/files/mime-types.ts';
import { captureException } from '../../common/report.ts';
import type { CaseDataService } from '../../document-services/base/case-data-service.ts';
import type { USIssue } from '../../document-services/prosecution/office-action-issue.ts';
import type { OfficeActionService } from '../../document-services/prosecution/office-action-service.ts';
import type {
  AttorneyRecord,
  ProsecutionPackageService,
  ResponseTemplateFile,
} from '../../document-services/prosecution/prosecution-package-service.ts';
import type { ServicesManager } from '../../document-services/session/services-manager.ts';
import { entryPaths } from '../../document-services/storage/entry-paths.ts';
import type { Filesystem } from '../../document-services/storage/filesystem.ts';
import { appNumRegex } from '../../prosecution/office-action/application-number.ts';
import { readUsDate } from '../../prosecution/office-action/response-dates.ts';
import { usesAttorneyFields } from '../response/response-templates.ts';
import {
  emptyPackageData,
  readGeneratedFiles,
  readPackageData,
  readSourceFiles,
  writeGeneratedFiles,
  writeSourceFiles,
  type PackageData,
  type SourceFiles,
} from './package-data.ts';

/** A text in place of bytes says why there is no file. */
export interface GeneratedFile {
  readonly displayName: string;
  readonly file: Uint8Array | string;
}

export interface PackageFileEntry {
  readonly fileName: string;
  readonly path: string;
  readonly file: File | string;
  readonly didError: boolean;
  readonly displayName: string;
}

export interface PackageEvents {
  dirty: [];
  onTemplateParsed: [hasAttorneyFields: boolean];
}

export class Package extends EventEmitter<PackageEvents> {
  readonly services: ServicesManager;
  @tracked data: PackageData = emptyPackageData();
  readonly sourceFiles: SourceFiles = { pdf: null, docx: null, ocrXml: null, pairBulkDataJson: null, claimsPdf: null, claimsDocx: null };
  /** By path, in the order set. */
  readonly generatedFiles: Map<string, GeneratedFile> = trackedMap<string, GeneratedFile>();
  @tracked templateHasAttorneyFields = false;
  @tracked isParsingTemplate = false;
  /** The examiner works in this art unit, or the user has chosen the name. */
  @tracked examinerDataVerified = false;

  static isValidApplicationNumber(text: string): boolean {
    return appNumRegex.test(text);
  }

  /** The session owns the services. */
  constructor(services: ServicesManager) {
    super();
    this.services = services;
    services.on('dirty', this.onDirty);
    if (this.templateFile) this.findAttorneyFields().catch(captureException);
  }

  /** The services outlive the screens of a package. */
  destroy(): void {
    this.services.off('dirty', this.onDirty);
  }
  private readonly onDirty = (): void => this.fire('dirty');

  get caseData(): CaseDataService {
    return this.services.caseData;
  }
  get officeAction(): OfficeActionService {
    return this.services.officeAction;
  }
  get packageService(): ProsecutionPackageService {
    return this.services.prosecutionPackage;
  }
  get applicationNumber(): string {
    return this.officeAction.applicationNumber;
  }
  get flatApplicationNumber(): string {
    return this.officeAction.flatApplicationNumber;
  }
  get creationTime(): Date | null {
    return this.data.creationTime;
  }
  get issues(): readonly USIssue[] {
    return this.packageService.issues;
  }
  get attorneys(): readonly AttorneyRecord[] {
    return this.packageService.attorneyData;
  }
  get templateFile(): ResponseTemplateFile | null {
    return this.packageService.templateFile ?? null;
  }
  get officeActionHtml(): string {
    return this.packageService.officeActionHtml;
  }
  set officeActionHtml(html: string) {
    this.packageService.officeActionHtml = html;
  }

  get isOfficeActionLoaded(): boolean {
    return this.officeAction.isLoaded;
  }
  /** Amends claims and answers no office action. */
  get isClaimsOnly(): boolean {
    return this.caseData.contentMode === 'amending-claims';
  }
  get isGenerated(): boolean {
    return this.data.generated !== null;
  }
  get originalOfficeAction(): Uint8Array | null {
    return this.sourceFiles.pdf ?? this.sourceFiles.docx;
  }
  get originalOAExtName(): '.pdf' | '.docx' | '' {
    if (this.sourceFiles.pdf) return '.pdf';
    return this.sourceFiles.docx ? '.docx' : '';
  }

  /** "MO-1042-US_2024-03-14": docket number or title, and the day of the office action. */
  get fileNamePrefix(): string {
    const date = readUsDate(this.officeAction.notificationDate) ?? dayjs();
    return `${exportBaseName(this.caseData, '-') || 'OA'}_${date.format('YYYY-MM-DD')}`;
  }

  get packageFiles(): readonly PackageFileEntry[] {
    const { pdf, docx } = this.sourceFiles;
    return [
      ...(pdf ? [entryOf(`${this.fileNamePrefix}_OA_ocr.pdf`, 'Original Office Action (ocr-ed pdf)', pdf)] : []),
      ...(docx ? [entryOf(`${this.fileNamePrefix}_OA.docx`, 'Original Office Action (docx)', docx)] : []),
      ...Array.from(this.generatedFiles, ([path, { displayName, file }]) => entryOf(path, displayName, file)),
    ];
  }

  async load(filesystem: Filesystem): Promise<void> {
    this.data = await readPackageData(filesystem);
    Object.assign(this.sourceFiles, await readSourceFiles(filesystem));
    const files = await readGeneratedFiles(filesystem, this.data.generated);
    this.generatedFiles.clear();
    for (const [path, file] of files) this.generatedFiles.set(path, file);
  }
  /** With the whole document, which then is as new as the package. */
  save(filesystem: Filesystem): void {
    const { generated } = this.data;
    writeSourceFiles(filesystem, this.sourceFiles);
    if (generated?.files)
      this.data = { ...this.data, generated: { ...generated, files: writeGeneratedFiles(filesystem, this.generatedFiles) } };
    filesystem.createFile(entryPaths.prosecutionPackage.index).setJson(this.data);
    this.services.write(filesystem);
  }

  /** An application number, or the office action itself. An invalid number changes nothing. */
  async setOfficeAction(source: string | File): Promise<void> {
    if (typeof source === 'string') {
      if (Package.isValidApplicationNumber(source)) this.officeAction.applicationNumber = source.trim();
      return;
    }
    this.sourceFiles[source.type === DOCX_MIME_TYPE ? 'docx' : 'pdf'] = new Uint8Array(await source.arrayBuffer());
  }
  /** In place of one that could not be read, or not be had. */
  async replaceOfficeAction(file: File): Promise<void> {
    Object.assign(this.sourceFiles, { pdf: null, docx: null, ocrXml: null });
    this.data = { ...this.data, pdfUrls: [], oaDocxUrls: [] };
    await this.setOfficeAction(file);
  }

  /** Whether the template says who responds. */
  async setTemplateAndGetAttorneyFields(template: File): Promise<boolean> {
    await this.packageService.addTemplateFile(template);
    return this.findAttorneyFields();
  }

  private async findAttorneyFields(): Promise<boolean> {
    let hasAttorneyFields = false;
    this.isParsingTemplate = true;
    try {
      hasAttorneyFields = !!this.templateFile && (await usesAttorneyFields(this.templateFile.arrayBuffer));
    } finally {
      this.templateHasAttorneyFields = hasAttorneyFields;
      this.isParsingTemplate = false;
      this.fire('onTemplateParsed', hasAttorneyFields);
    }
    return hasAttorneyFields;
  }

  setGeneratedFile(path: string, displayName: string, file: GeneratedFile['file']): void {
    this.generatedFiles.set(path, { displayName, file });
  }
  /** Before the package is built anew. */
  clearGeneratedData(): void {
    this.data = { ...this.data, generated: null };
    this.generatedFiles.clear();
  }
}

function entryOf(path: string, displayName: string, content: GeneratedFile['file']): PackageFileEntry {
  const fileName = path.slice(path.lastIndexOf('/') + 1);
  const didError = typeof content === 'string';
  return { fileName, path, file: didError ? content : fileOf(content, fileName), didError, displayName: displayName || fileName };
}

const files = new WeakMap<Uint8Array, File>();

/** The same one each time: a PDF that is shown would begin anew. */
function fileOf(content: Uint8Array, name: string): File {
  const known = files.get(content);
  if (known?.name === name) return known;
  const file = new File([content as BlobPart], name, { type: /pdf$/i.test(name) ? PDF_MIME_TYPE : '' });
  files.set(content, file);
  return file;
}
