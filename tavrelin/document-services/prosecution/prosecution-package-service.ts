/** The US response package of the document: office action, imported claims, attorneys and response template. */
import { cached } from '@glimmer/tracking';
import { mediaHashesIn } from '../../editor/media-url.ts';
import { entryFolders, entryPaths } from '../storage/entry-paths.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import { isRecord, readFileJson, readRecord, storedHtml, storedRecords, storedText, type StoredRecord } from '../storage/stored-record.ts';
import { USIssue } from './office-action-issue.ts';
import { stored } from './stored-property.ts';
import { WholeService } from './whole-service.ts';

/** Any field may be missing. */
export interface AttorneyRecord {
  readonly name?: string;
  readonly regNum?: string;
  readonly org?: string;
  readonly address1?: string;
  readonly address2?: string;
  readonly city?: string;
  readonly state?: string;
  readonly zip?: string;
  readonly country?: string;
  readonly phone?: string;
  readonly fax?: string;
  readonly email?: string;
}

const WORD_TYPE = 'application/vnd.openxmlformats-officedocument.wordprocessingml.document';

/** A Word template. Whoever makes it ends it. */
export class ResponseTemplateFile {
  readonly filename: string;
  readonly arrayBuffer: Uint8Array;
  readonly url: string;

  constructor(filename: string, arrayBuffer: Uint8Array) {
    this.filename = filename;
    this.arrayBuffer = arrayBuffer;
    this.url = URL.createObjectURL(new Blob([arrayBuffer as BlobPart], { type: WORD_TYPE }));
  }

  destroy(): void {
    URL.revokeObjectURL(this.url);
  }
}

interface Values {
  officeActionHtml: string;
  claimsHtml: string;
  claimsDocUrls: readonly string[];
  attorneyData: readonly AttorneyRecord[];
  templateFile: ResponseTemplateFile | undefined;
}

interface StoredPackage {
  readonly officeActionHtml: string;
  readonly claims: StoredRecord;
  readonly attorneys: unknown;
  readonly template: { readonly filename: string; readonly bytes: Uint8Array } | undefined;
}

/** Setting a property marks the document changed. */
export class ProsecutionPackageService extends WholeService<Values, StoredPackage> {
  /** With issue markers. */
  @stored declare officeActionHtml: string;
  @stored declare claimsHtml: string;
  @stored declare claimsDocUrls: readonly string[];
  /** The first one signs. */
  @stored declare attorneyData: readonly AttorneyRecord[];

  constructor() {
    super({ officeActionHtml: '', claimsHtml: '', claimsDocUrls: [], attorneyData: [], templateFile: undefined });
  }

  @cached
  get issues(): readonly USIssue[] {
    return USIssue.getIssuesFromHtml(this.officeActionHtml);
  }
  get artIssues(): readonly USIssue[] {
    return this.issues.filter(({ isArtRejection }) => isArtRejection);
  }

  get signingAttorney(): AttorneyRecord | undefined {
    return this.attorneyData[0];
  }
  setSigningAttorney(index: number): void {
    const attorney = this.attorneyData[index];
    if (attorney) this.attorneyData = [attorney, ...this.attorneyData.toSpliced(index, 1)];
  }
  /** Replaces the attorney at that place; without a place, adds one. */
  insertAttorneyData(attorney: AttorneyRecord, index = this.attorneyData.length): void {
    this.attorneyData = this.attorneyData.toSpliced(index, 1, attorney);
  }

  get templateFile(): ResponseTemplateFile | undefined {
    return this.values.templateFile;
  }
  set templateFile(file: ResponseTemplateFile | undefined) {
    const old = this.templateFile;
    this.takeTemplate(file);
    if (old || file) this.setDirty();
  }
  async addTemplateFile(file: File): Promise<void> {
    this.templateFile = new ResponseTemplateFile(file.name, new Uint8Array(await file.arrayBuffer()));
  }

  /** The pictures and structures in the imported texts. */
  @cached
  get mediaFilesInUse(): readonly string[] {
    return [this.officeActionHtml, this.claimsHtml].flatMap(mediaHashesIn);
  }

  claimsToJson(): { readonly claimsDocUrls: readonly string[]; readonly html: string } {
    return { claimsDocUrls: this.claimsDocUrls, html: this.claimsHtml };
  }

  writeToFilesystem(filesystem: Filesystem): void {
    const { officeActionHtml, claims, attorney } = entryPaths.prosecutionPackage;
    filesystem.createFile(officeActionHtml).setHtml(this.officeActionHtml);
    filesystem.createFile(claims).setJson(this.claimsToJson());
    filesystem.createFile(attorney).setJson(this.attorneyData);
    for (const file of filesystem.getFiles()) if (file.directory === entryFolders.templateFile) file.delete();
    if (this.templateFile) {
      const { filename, arrayBuffer } = this.templateFile;
      filesystem.createFile(`${entryFolders.templateFile}/${filename.replaceAll(/[\\/\0]/g, '_')}`).setArrayBuffer(arrayBuffer);
    }
  }

  destroy(): void {
    this.takeTemplate(undefined);
  }

  protected async read(filesystem: Filesystem): Promise<StoredPackage> {
    const { officeActionHtml, claims, attorney } = entryPaths.prosecutionPackage;
    const attorneys = filesystem.getFile(attorney);
    const template = filesystem.getFiles().find(({ directory }) => directory === entryFolders.templateFile);
    return {
      officeActionHtml: (await filesystem.getFile(officeActionHtml)?.getHtml()) ?? '',
      claims: await readRecord(filesystem, claims),
      attorneys: attorneys && (await readFileJson(attorneys)),
      template: template && { filename: template.filename, bytes: await template.getArrayBuffer() },
    };
  }

  /** Older documents have one address for the claims, and the attorneys in a record. */
  protected takeOver({ officeActionHtml, claims, attorneys, template }: StoredPackage): void {
    const { claimsDocUrls = [claims['claimsDocUrl']], html } = claims;
    Object.assign(this.values, {
      officeActionHtml,
      claimsHtml: storedHtml(html),
      claimsDocUrls: Array.isArray(claimsDocUrls) ? claimsDocUrls.map(storedText).filter(Boolean) : [],
      attorneyData: storedRecords<AttorneyRecord>(isRecord(attorneys) ? attorneys['attorneyData'] : attorneys),
    });
    this.takeTemplate(template && new ResponseTemplateFile(template.filename, template.bytes));
  }

  private takeTemplate(file: ResponseTemplateFile | undefined): void {
    if (file !== this.templateFile) this.templateFile?.destroy();
    this.values.templateFile = file;
  }
}
