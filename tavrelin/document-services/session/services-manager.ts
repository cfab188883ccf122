/** The open document in one window: one service per kind of content. It loads them in order and writes them in reverse. */
import type { Context, EditorConfig } from 'ckeditor5';
import type { Task } from 'ember-concurrency';
import type { AutoSyncObjects } from '../../editor/auto-sync.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { Emitter } from '../../common/emitter.ts';
import type { CurrentUser } from '../../common/author.ts';
import type { AutoSyncManager } from '../base/auto-sync-manager.ts';
import type { CaseDataService } from '../base/case-data-service.ts';
import type { ClaimsService } from '../claims/claims-service.ts';
import type { CollaborationData } from '../../editor/create-editor.ts';
import type { CommentsService } from '../base/comments-service.ts';
import type { CompoundsService } from '../references/compounds-service.ts';
import type { DocumentService, LoadFlags, LoadOptions, WriteOptions } from '../base/document-service.ts';
import type { MergeOptions } from '../base/merge-tag-map.ts';
import type { DrawingsService } from '../../drawings/figures/drawings-service.ts';
import type { EditorsManager } from '../base/editors-manager.ts';
import type { EPProsecutionService } from '../prosecution/ep-prosecution-service.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import type { LabelsManager } from '../base/labels-manager.ts';
import type { MediaService } from '../base/media-service.ts';
import type { OfficeActionService } from '../prosecution/office-action-service.ts';
import type { PartsService } from '../../drawings/figures/parts-service.ts';
import type { ProsecutionPackageService } from '../prosecution/prosecution-package-service.ts';
import type { ReferenceText } from '../references/reference-text.ts';
import type { ReviewService } from '../prosecution/review-service.ts';
import type { RGroupsService } from '../references/r-groups-service.ts';
import type { SequencesService } from '../references/sequences-service.ts';
import type { SpecService } from '../spec/spec-service.ts';
import type { StylesService } from '../spec/styles-service.ts';
import type { SuggestionsService } from '../base/suggestions-service.ts';
import type { TaggingService, TagProvider } from '../base/tagging-service.ts';
import type { TermsService } from '../references/terms-service.ts';

export interface MetadataServices {
  readonly media: MediaService;
  readonly comments: CommentsService;
  readonly suggestions: SuggestionsService;
}

export interface ContentServices {
  readonly caseData: CaseDataService;
  readonly terms: TermsService;
  readonly rGroups: RGroupsService;
  readonly sequences: SequencesService;
  readonly compounds: CompoundsService;
  readonly claims: ClaimsService;
  readonly parts: PartsService;
  readonly drawings: DrawingsService;
  readonly officeAction: OfficeActionService;
  readonly prosecutionPackage: ProsecutionPackageService;
  readonly epProsecution: EPProsecutionService;
  readonly styles: StylesService;
  readonly spec: SpecService;
  readonly review: ReviewService;
}

export interface ServicesManagerEvents {
  dirty: [];
  'reload-start': [];
  reloaded: [];
  /** Pasted or inserted chemistry whose R-groups may be wanted. */
  onCdxmlImage: [cdxml: string, importRGroups: boolean];
}

export interface ServicesManagerOptions {
  readonly currentUser?: CurrentUser;
  /** The window's part; the document adds its own keys. */
  readonly editorConfig?: EditorConfig;
}

/** Made by `initializeServicesManager`, which waits until it is ready. */
export interface ServicesManager extends Emitter<ServicesManagerEvents>, MetadataServices, ContentServices {
  readonly metadataServices: readonly DocumentService[];
  readonly contentServices: readonly DocumentService[];
  readonly services: readonly DocumentService[];

  readonly tagging: TaggingService;
  readonly editorsManager: EditorsManager;
  readonly labelsManager: LabelsManager;
  readonly autoSyncManager: AutoSyncManager;
  /** Renderings of references to several claims or figures. */
  readonly dynamicTagRenderingProvider: TagProvider;

  readonly currentUser: CurrentUser;
  readonly collaborationData: CollaborationData;
  readonly documentEditorContext: Context;
  readonly offscreenEditorContext: Context;
  /** A new record on each read; its functions read live state. */
  readonly editorConfig: EditorConfig;
  readonly autoSyncObjects: AutoSyncObjects;
  readonly isCommentsOnly: boolean;
  readonly domContainers: readonly RichText[];

  readonly readyPromise: Promise<void>;
  /** Milliseconds, by the filesystem's clock. */
  readonly lastDataLoad: number | undefined;
  readonly isDestroyed: boolean;

  load(filesystem: Filesystem, options?: LoadOptions): Promise<LoadFlags>;
  reload(filesystem: Filesystem): Promise<void>;
  merge(filesystem: Filesystem, options?: MergeOptions): Promise<LoadFlags>;
  /** Synchronous: nobody sees half a document. */
  write(filesystem: Filesystem, options?: WriteOptions): void;
  /** Shows claim statuses and label numbers in the editors. */
  syncViewContent(): void;
  /** One object was merged into another of its kind. */
  onReferenceTextsMerged(from: ReferenceText, into: ReferenceText, newIds?: Readonly<Record<string, string>>): void;
  /** Converts chemistry objects of an imported Word file in the background. */
  readonly loadDeferredOleObjects: LoadDeferredOleObjects;
  destroy(): Promise<void>;
}

export type InitializeServicesManager = (options?: ServicesManagerOptions) => Promise<ServicesManager>;

export type LoadDeferredOleObjects = Task<
  void,
  [
    isChemDrawEnabled: boolean,
    convertWithBiovia: NonNullable<EditorConfig['chemicalDataImport']>['convertWithBiovia'],
    messages: { onInfo(text: string): void; onSuccess(text: string): void } | undefined,
    trackEvent: (name: string, data?: Readonly<Record<string, unknown>>) => void,
  ]
>;
