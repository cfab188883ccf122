/** What the document keeps of a European prosecution: register documents, office action, cited art, imported claims. */
import { trackedObject } from '@ember/reactive/collections';
import { cached } from '@glimmer/tracking';
import type { EPRegisterDocument } from '../../../lib/service-interfaces/ep-register.ts';
import { getLocalStorageValue, setLocalStorageValue } from '../../common/local-storage.ts';
import { mediaHashesIn } from '../../editor/media-url.ts';
import type { Taggable } from '../../editor/taggable.ts';
import type { TaggingService } from '../base/tagging-service.ts';
import { entryPaths } from '../storage/entry-paths.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import { isRecord, readRecord, storedHtml, storedRecords, storedText, type StoredRecord } from '../storage/stored-record.ts';
import type { EPCitation, EPCitationPdf } from './citation-record.ts';
import { citedArtRenderings } from './cited-art-rendering.ts';
import { stored } from './stored-property.ts';
import { WholeService } from './whole-service.ts';

/** The user's own, for all documents. */
const SIGNATURE_STORAGE = 'ep-prosecution/attorneySignature';
const SIGNATURE = 'attorney-signature';

export interface ImportedClaim {
  readonly id: string;
  readonly html: string;
}

/** PDFs in the document's media. */
export interface EPMediaDocuments {
  readonly officeAction: EPMediaDocument;
  readonly claims?: EPMediaDocument;
  readonly originalDescription?: EPMediaDocument;
  readonly otherDocuments: readonly EPMediaDocument[];
}

export interface EPMediaDocument {
  readonly docType: string;
  readonly hash: string;
}

/** Empty when unknown. In stored order. */
export interface EPBibliographicFields {
  readonly title: string;
  readonly filingDate: string;
  readonly firstApplicant: string;
  readonly docketNumber: string;
  readonly examinerName: string;
}

/** Setting a field marks the document changed. */
export class EPBibliographicData implements EPBibliographicFields {
  @stored declare title: string;
  @stored declare filingDate: string;
  @stored declare firstApplicant: string;
  @stored declare docketNumber: string;
  @stored declare examinerName: string;
  private readonly values: EPBibliographicFields;
  readonly setDirty: () => void;

  constructor(data: StoredRecord | Partial<EPBibliographicFields>, setDirty: () => void) {
    const { title, filingDate, firstApplicant, docketNumber, examinerName } = data as StoredRecord;
    this.values = trackedObject({
      title: storedText(title),
      filingDate: storedText(filingDate),
      firstApplicant: storedText(firstApplicant),
      docketNumber: storedText(docketNumber),
      examinerName: storedText(examinerName),
    });
    this.setDirty = setDirty;
  }

  get(key: keyof EPBibliographicFields): string {
    return this[key];
  }
  set(key: keyof EPBibliographicFields, value: string): void {
    this[key] = value;
  }
  toJSON(): EPBibliographicFields {
    return { ...this.values };
  }
}

export interface EPStoredEvent {
  readonly applicationNumber: string;
  /** YYYY-MM-DD; empty when the letter bears none. */
  readonly date: string;
  /** Among the register's office actions of that day; the first when absent. */
  readonly place?: number;
}

interface Values {
  /** The event that the response answers; absent in a new document. */
  prosecutionEvent: EPStoredEvent | undefined;
  officeActionHtml: string | undefined;
  claimsHtml: string | undefined;
  originalDescriptionHtml: string | undefined;
  bibliographicData: EPBibliographicData | undefined;
  epRegisterDocuments: EPMediaDocuments | undefined;
  uploadedOA: EPRegisterDocument | undefined;
  citedArt: readonly EPCitation[] | undefined;
  citationPdfs: readonly EPCitationPdf[] | undefined;
  importedClaimList: readonly ImportedClaim[] | undefined;
  isPackageBuilt: boolean;
  rejectionNavigatorError: string | undefined;
  rejectionNavigatorData: string | undefined;
}

interface StoredProsecution {
  readonly index: StoredRecord;
  readonly rejectionNavigatorHtml: string | undefined;
}

/** Setting a property marks the document changed, except the signature. */
export class EPProsecutionService extends WholeService<Values, StoredProsecution> {
  @stored declare prosecutionEvent: Values['prosecutionEvent'];
  /** With issue markers. */
  @stored declare officeActionHtml: string | undefined;
  @stored declare claimsHtml: string | undefined;
  @stored declare originalDescriptionHtml: string | undefined;
  @stored declare epRegisterDocuments: EPMediaDocuments | undefined;
  @stored declare uploadedOA: EPRegisterDocument | undefined;
  @stored declare citedArt: readonly EPCitation[] | undefined;
  @stored declare citationPdfs: readonly EPCitationPdf[] | undefined;
  /** The claims as imported, in their original order. */
  @stored declare importedClaimList: readonly ImportedClaim[] | undefined;
  /** HTML page. */
  @stored declare rejectionNavigatorData: string | undefined;
  @stored declare rejectionNavigatorError: string | undefined;
  @stored declare isPackageBuilt: boolean;
  private readonly tagging: Pick<TaggingService, 'registerTagProvider'>;

  constructor(tagging: EPProsecutionService['tagging']) {
    super({ isPackageBuilt: false } as Values);
    this.tagging = tagging;
  }

  initialize(): void {
    this.tagging.registerTagProvider(this);
  }

  get bibliographicData(): EPBibliographicData | undefined {
    return this.values.bibliographicData;
  }
  initBibliographicData(data: Partial<EPBibliographicFields>): EPBibliographicData {
    this.values.bibliographicData = this.makeBibliographicData(data);
    this.setDirty();
    return this.values.bibliographicData;
  }

  /** HTML; never written into a document. */
  get attorneySignature(): string {
    return getLocalStorageValue<string>(SIGNATURE_STORAGE) ?? '';
  }
  set attorneySignature(html: string) {
    setLocalStorageValue(SIGNATURE_STORAGE, html);
    this.fire('referenceFieldSet', { id: SIGNATURE }, SIGNATURE);
  }

  @cached
  private get taggables(): readonly Taggable[] {
    return (this.citedArt ?? []).flatMap(({ id, formattedDocNumber, docNumber }) =>
      citedArtRenderings({ id, name: id, document: formattedDocNumber ?? docNumber }),
    );
  }
  getTaggables(): readonly Taggable[] {
    return this.taggables;
  }

  get mediaFilesInUse(): readonly string[] {
    const { officeAction, claims, originalDescription, otherDocuments = [] } = this.epRegisterDocuments ?? {};
    const documents = [officeAction, claims, originalDescription, ...otherDocuments].map((document) => document?.hash);
    const pdfs = (this.citationPdfs ?? []).flatMap(({ cleanHash, annotatedHash }) => [cleanHash, annotatedHash]);
    return [...documents, ...pdfs, ...this.claimsHtmlMediaHashes].filter((hash) => typeof hash === 'string' && hash !== '') as string[];
  }
  @cached
  get claimsHtmlMediaHashes(): readonly string[] {
    return mediaHashesIn(this.claimsHtml ?? '');
  }

  writeToFilesystem(filesystem: Filesystem): void {
    const { rejectionNavigatorError, rejectionNavigatorData, ...values } = this.values;
    const { index, rejectionNavigator } = entryPaths.epProsecution;
    if (rejectionNavigatorData) filesystem.createFile(rejectionNavigator).setText(rejectionNavigatorData);
    else filesystem.getFile(rejectionNavigator)?.delete();
    filesystem.createFile(index).setJson({
      prosecutionEvent: values.prosecutionEvent,
      officeActionHtml: values.officeActionHtml,
      claimsHtml: values.claimsHtml,
      originalDescriptionHtml: values.originalDescriptionHtml,
      bibliographicData: values.bibliographicData,
      epRegisterDocuments: values.epRegisterDocuments,
      uploadedOA: values.uploadedOA,
      citedArt: values.citedArt,
      citationPdfs: values.citationPdfs,
      importedClaimList: values.importedClaimList,
      isPackageBuilt: values.isPackageBuilt,
      rejectionNavigatorErrorMessage: rejectionNavigatorError || undefined,
    });
  }

  protected async read(filesystem: Filesystem): Promise<StoredProsecution> {
    const { index, rejectionNavigator } = entryPaths.epProsecution;
    return {
      index: await readRecord(filesystem, index),
      rejectionNavigatorHtml: await filesystem.getFile(rejectionNavigator)?.getText(),
    };
  }

  protected takeOver({ index, rejectionNavigatorHtml }: StoredProsecution): void {
    const html = (key: string) => (key in index ? storedHtml(index[key]) : undefined);
    const list = <Item>(key: string) => (key in index ? storedRecords<Item>(index[key]) : undefined);
    const record = (key: string) => (isRecord(index[key]) ? index[key] : undefined);
    const bibliographicData = record('bibliographicData');
    Object.assign(this.values, {
      prosecutionEvent: record('prosecutionEvent'),
      officeActionHtml: html('officeActionHtml'),
      claimsHtml: html('claimsHtml'),
      originalDescriptionHtml: html('originalDescriptionHtml'),
      ...(bibliographicData && { bibliographicData: this.makeBibliographicData(bibliographicData) }),
      epRegisterDocuments: record('epRegisterDocuments'),
      uploadedOA: record('uploadedOA'),
      citedArt: list('citedArt'),
      citationPdfs: list('citationPdfs'),
      importedClaimList: list<ImportedClaim>('importedClaimList')?.map((claim) => ({ ...claim, html: storedHtml(claim.html) })),
      isPackageBuilt: index['isPackageBuilt'] === true,
      rejectionNavigatorError: storedText(index['rejectionNavigatorErrorMessage']) || undefined,
      rejectionNavigatorData: rejectionNavigatorHtml || undefined,
    });
  }

  private makeBibliographicData(data: StoredRecord | Partial<EPBibliographicFields>): EPBibliographicData {
    return new EPBibliographicData(data, () => this.setDirty());
  }
}
