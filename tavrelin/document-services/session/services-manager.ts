/** The open document in one window: one service per kind of content. It loads them in order and writes them in reverse. */
import type { Context, EditorConfig } from 'ckeditor5';
import type { Author, CurrentUser } from '../../common/author.ts';
import { EventEmitter } from '../../common/event-emitter.ts';
import { atOnce, pause } from '../../common/in-steps.ts';
import { captureException } from '../../common/report.ts';
import { DrawingsService } from '../../drawings/figures/drawings-service.ts';
import { PartsService } from '../../drawings/figures/parts-service.ts';
import { registerCollaborationUsers } from '../../editor/annotations/collaboration.ts';
import type { AutoSyncObjects } from '../../editor/auto-sync.ts';
import type { CollaborationData } from '../../editor/create-editor.ts';
import { RichText } from '../../editor/fields/rich-text.ts';
import type { Taggable } from '../../editor/taggable.ts';
import { parseAutoSyncMarkerName } from '../../editor/marker-names.ts';
import { renewBesideUndo } from '../../editor/undo-step.ts';
import { AutoSyncManager } from '../base/auto-sync-manager.ts';
import { CaseDataService } from '../base/case-data-service.ts';
import { CommentsService } from '../base/comments-service.ts';
import type { DocumentService, LoadFlags, LoadOptions, WriteOptions } from '../base/document-service.ts';
import { EditorsManager, NeverShown, RightTagsAfterUndo } from '../base/editors-manager.ts';
import { LabelsManager } from '../base/labels-manager.ts';
import { MediaService } from '../base/media-service.ts';
import { MergeTagMap, type MergeOptions } from '../base/merge-tag-map.ts';
import { contentServiceNames, mergeableServiceNames, metadataServiceNames, type ContentServiceName } from '../base/service-names.ts';
import { migrateImagesToMedia } from '../base/migrate-images-to-media.ts';
import { PageDimensions, PageDimensionsContext } from '../base/page-dimensions.ts';
import { SuggestionsService } from '../base/suggestions-service.ts';
import { TaggingService } from '../base/tagging-service.ts';
import type { Claim } from '../claims/claim.ts';
import { ClaimsService } from '../claims/claims-service.ts';
import { EPProsecutionService } from '../prosecution/ep-prosecution-service.ts';
import { OfficeActionService } from '../prosecution/office-action-service.ts';
import { ProsecutionPackageService } from '../prosecution/prosecution-package-service.ts';
import { ReviewService } from '../prosecution/review-service.ts';
import { CompoundsService } from '../references/compounds-service.ts';
import { RGroupsService } from '../references/r-groups-service.ts';
import type { ReferenceText } from '../references/reference-text.ts';
import { SequencesService } from '../references/sequences-service.ts';
import { migrateDefinitionTags } from '../references/migrate-definition-tags.ts';
import { TermsService } from '../references/terms-service.ts';
import { SpecService } from '../spec/spec-service.ts';
import { StylesService } from '../spec/styles-service.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import { autoSyncObjects } from './auto-sync-objects.ts';
import { DeferredOleObjectLoader } from './deferred-ole-objects.ts';
import { describeDrawnMedia, findMediaOfOthers, migrateDrawnPictures } from './document-media.ts';
import { DynamicTagRenderingProvider } from './dynamic-tag-renderings.ts';
import { createEditorContexts, documentEditorConfig, type EditorContexts } from './editor-contexts.ts';
import { entryOwner } from './entry-owners.ts';
import { renewMergedIds } from './renew-merged-ids.ts';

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
  /** For a document that is only read, changed and written. */
  readonly isNeverShown?: boolean;
  /** Objects that the document neither has nor gets. Their editors would take half the time of a short import. */
  readonly without?: readonly ContentServiceName[];
}

const anonymous: CurrentUser = { uuid: 'anonymous', fullName: 'Anonymous User' };

/** Made by `initializeServicesManager`, which waits until it is ready. */
export class ServicesManager extends EventEmitter<ServicesManagerEvents> {
  readonly currentUser: CurrentUser;
  private readonly ownEditorConfig: EditorConfig;
  private readonly isNeverShown: boolean;

  readonly editorsManager = new EditorsManager();
  readonly tagging = new TaggingService(
    () => this.editorsManager.editors,
    (change) => this.inTurn(change),
    () => this.writeOutTexts(),
  );
  readonly autoSyncManager = new AutoSyncManager(
    () => this.parts.parts,
    () => this.editorsManager.editors,
  );
  readonly labelsManager = new LabelsManager(this.tagging, () => this.spec.fields.flatMap(({ claim, text }) => (claim ? [] : text)));

  readonly media = new MediaService(() => [
    ...this.editorsManager.mediaFilesInUse,
    ...this.drawings.cellMediaHashes,
    ...this.prosecutionPackage.mediaFilesInUse,
    ...this.epProsecution.mediaFilesInUse,
    ...this.mediaOfOthers,
  ]);
  readonly comments: CommentsService;
  readonly suggestions: SuggestionsService;
  readonly caseData = new CaseDataService();
  /** One object was merged into another of its kind. */
  readonly onReferenceTextsMerged = (from: ReferenceText, into: ReferenceText, newIds: Readonly<Record<string, string>> = {}): void => {
    this.tagging.replaceAllTags(from, into);
    for (const editor of new Set(this.domContainers.map((text) => text.editor)))
      if (editor.commands.get('replaceReferenceFields'))
        renewBesideUndo(editor, () => editor.execute('replaceReferenceFields', from.id, into.id, newIds));
  };
  readonly terms: TermsService = new TermsService(this.tagging, this.onReferenceTextsMerged);
  readonly rGroups: RGroupsService = new RGroupsService(this.tagging, this.onReferenceTextsMerged, this.terms);
  readonly sequences: SequencesService = new SequencesService(this.tagging, this.onReferenceTextsMerged);
  readonly compounds: CompoundsService = new CompoundsService(this.tagging, this.onReferenceTextsMerged);
  readonly parts = new PartsService(this.tagging, this.caseData);
  readonly drawings: DrawingsService = new DrawingsService(this);
  readonly claims = new ClaimsService(this.tagging);
  readonly officeAction = new OfficeActionService(this.tagging);
  readonly prosecutionPackage = new ProsecutionPackageService();
  readonly epProsecution = new EPProsecutionService(this.tagging);
  readonly styles = new StylesService();
  readonly spec = new SpecService(this.tagging, this.claims, this.drawings);
  readonly review = new ReviewService();
  readonly deferredOleObjectLoader = new DeferredOleObjectLoader(this);

  /** Renderings of references to several claims. */
  readonly dynamicTagRenderingProvider = new DynamicTagRenderingProvider(this);

  readonly metadataServices: readonly DocumentService[];
  readonly contentServices: readonly DocumentService[];
  readonly collaborationData: CollaborationData;
  private contexts: EditorContexts | undefined;
  private mediaOfOthers: readonly string[] = [];

  readonly readyPromise: Promise<void>;
  /** Milliseconds, by the filesystem's clock. */
  lastDataLoad: number | undefined;
  isDestroyed = false;
  private willSync = false;
  /** For changes that come after a wait: they are made when this window may write. Its session sets it. */
  inTurn = atOnce;

  static async initialize(options?: ServicesManagerOptions): Promise<ServicesManager> {
    const services = new ServicesManager(options);
    await services.readyPromise;
    return services;
  }

  constructor({ currentUser = anonymous, editorConfig = {}, isNeverShown = false, without = [] }: ServicesManagerOptions = {}) {
    super();
    this.currentUser = currentUser;
    this.ownEditorConfig = editorConfig;
    const author: Author = { uuid: currentUser.uuid || anonymous.uuid, name: currentUser.fullName || anonymous.fullName };
    this.comments = new CommentsService(author);
    this.suggestions = new SuggestionsService(author);
    this.collaborationData = { comments: this.comments, suggestions: this.suggestions, currentUser: author };

    this.tagging.registerTagProvider(this.dynamicTagRenderingProvider);
    this.metadataServices = metadataServiceNames.map((name) => this[name]);
    this.contentServices = contentServiceNames.map((name) => this[name]);
    this.caseData.on('partNumberRenderingStyleChanged', () =>
      this.tagging.forceUpdateTags(({ tagData }) => tagData.type === 'drawingObject'),
    );
    for (const service of this.services) {
      service.on('dirty', this.onDirty);
      service.on('referenceFieldSet', (object, extra) => this.autoSyncManager.onReferenceFieldSet(object, extra));
    }
    this.isNeverShown = isNeverShown;
    this.readyPromise = this.getReady(without.map((name) => this[name]));
  }

  get services(): readonly DocumentService[] {
    return [...this.metadataServices, ...this.contentServices];
  }
  get domContainers(): readonly RichText[] {
    return this.services.flatMap(({ domContainers = [] }) => domContainers);
  }

  get documentEditorContext(): Context {
    return this.contexts!.document;
  }
  get offscreenEditorContext(): Context {
    return this.contexts!.offscreen;
  }
  /** A new record on each read; its functions read live state. */
  get editorConfig(): EditorConfig {
    return documentEditorConfig(this, this.ownEditorConfig);
  }
  get autoSyncObjects(): AutoSyncObjects {
    return autoSyncObjects(this);
  }
  get isCommentsOnly(): boolean {
    return !!this.ownEditorConfig.commentsOnly;
  }

  async load(filesystem: Filesystem, options: LoadOptions = {}): Promise<LoadFlags> {
    if (options.readsTextsLate) this.editorsManager.putOffTexts();
    const data = await readAll(this.services, (service) => service.prepareLoadFromFilesystem(filesystem, options));
    this.mediaOfOthers = await findMediaOfOthers(filesystem, this.isRead);
    const flags: LoadFlags = {};
    this.lastDataLoad = filesystem.now();
    for (const service of this.servicesToLoad()) {
      service.loadFromFilesystem(data.get(service), flags, options);
      if (this.isNeverShown) await pause(); // nobody sees half a document
    }
    await this.migrate(this.domContainers, flags);
    this.startSyncing();
    return flags;
  }

  /** Those that `load` has put off. */
  readTexts(): void {
    if (!this.isDestroyed) this.editorsManager.readTexts();
  }

  /** Another window wrote. Objects that did not change keep their identity and their editors. */
  async reload(filesystem: Filesystem): Promise<void> {
    this.fire('reload-start');
    this.readTexts();
    const options = this.lastDataLoad === undefined ? {} : { since: this.lastDataLoad };
    const data = await readAll(this.services, (service) => service.prepareReloadFromFilesystem(filesystem, options));
    this.mediaOfOthers = await findMediaOfOthers(filesystem, this.isRead);
    this.lastDataLoad = filesystem.now();
    for (const service of this.servicesToLoad()) {
      if (service === this.claims && !this.isMarkingUp) {
        const steps = this.tagging.updateTagsInSteps(this.asWritten);
        if (steps) await steps;
      }
      if (service === this.spec && !this.caseData.isInReviewMode) this.asWritten(() => this.tagging.updateTags());
      service.reloadFromFilesystem(data.get(service), options);
    }
    this.startSyncing();
    this.media.onReload(filesystem, () => describeDrawnMedia(this.drawings));
    this.fire('reloaded');
  }

  /** The next write and the next comparison with the files ask for the HTML of all that have changed: hundreds at once stop the page. */
  private async writeOutTexts(): Promise<void> {
    for (const text of this.domContainers) {
      if (this.isDestroyed) return;
      if (text.tags.length) void text.html;
      await pause();
    }
  }

  /** Renewed tags become tracked changes, and the other window has its own. */
  private get isMarkingUp(): boolean {
    return this.caseData.isInReviewMode || this.claims.claims.some(({ isAmending }) => isAmending);
  }

  /** A section in which only names have changed reads as its file then, and keeps its content. The other window has written all this. */
  private readonly asWritten = (updateTags: () => void): void =>
    RichText.withChangeFlags(this.domContainers, { noDirty: true }, updateTags);

  async merge(filesystem: Filesystem, options: MergeOptions = {}): Promise<LoadFlags> {
    const names: readonly string[] = options.onlyServices ?? mergeableServiceNames;
    const merged = new Set(mergeableServiceNames.filter((name) => names.includes(name)).map((name): DocumentService => this[name]));
    await renewMergedIds(filesystem, this);
    const data = await readAll(merged, (service) => service.prepareMergeFromFilesystem(filesystem));
    const flags: LoadFlags = {};
    const tagMap = new MergeTagMap(options, flags, this);
    const texts: RichText[] = [];
    for (const service of this.servicesToLoad())
      if (merged.has(service)) texts.push(...(service.mergeFromFilesystem(data.get(service), tagMap) ?? []));
    tagMap.deleteStrays();
    remapTexts(texts, tagMap.tagMap, this.tagging.tagRenderings);
    await this.migrate(texts, flags);
    if (!options.skipTagging) await this.tagging.tagThings({ tagRenderings: this.terms.terms.flatMap((term) => term.tagRenderings) });
    return flags;
  }

  /** Synchronous: nobody sees half a document. */
  write(filesystem: Filesystem, options: WriteOptions = {}): void {
    for (const service of this.services.toReversed()) service.writeToFilesystem(filesystem, options);
  }

  /** Shows claim statuses and label numbers in the editors. */
  syncViewContent(): void {
    for (const claim of this.claims.claims) if (claim.isAmending) showStatus(claim);
    this.labelsManager.updateNumbers();
  }

  async destroy(): Promise<void> {
    if (this.isDestroyed) return;
    this.isDestroyed = true;
    await this.readyPromise.catch(() => {}); // told to who made it
    await this.editorsManager.destroy(); // first: taking each text out of an editor that goes as well would take seconds
    for (const service of this.services) service.destroy?.();
    await Promise.all([this.contexts?.document.destroy(), this.contexts?.offscreen.destroy()]);
  }

  private async getReady(unused: readonly DocumentService[]): Promise<void> {
    this.contexts = await createEditorContexts(this);
    const { document: context, offscreen } = this.contexts;
    const documentConfig = { context, extraPlugins: this.isNeverShown ? [NeverShown] : [PageDimensions, RightTagsAfterUndo] };
    const offscreenConfig = { context: offscreen, extraPlugins: this.isNeverShown ? [NeverShown] : [] };
    this.editorsManager.configure(documentConfig, offscreenConfig, this.collaborationData, this.caseData, this.isNeverShown);
    for (const service of this.services) {
      if (!unused.includes(service)) await service.initialize?.(this.editorsManager);
      if (this.isNeverShown) await pause();
    }
    this.labelsManager.initialize();

    const page = context.plugins.get(PageDimensionsContext);
    const takeSize = () => (page.pageDimensions = this.caseData.pagePixelDimensions);
    const takeMargins = () => (page.margins = this.styles.margins.pixelData);
    this.caseData.on('isPageSizeA4Changed', takeSize);
    this.styles.on('marginsChanged', takeMargins);
    takeSize();
    takeMargins();
  }

  /** Texts find the authors of their comments and changes when they are loaded. */
  private *servicesToLoad(): Generator<DocumentService> {
    yield* this.metadataServices;
    registerCollaborationUsers(this.documentEditorContext, this.collaborationData);
    yield* this.contentServices;
  }

  /** Whether a service has taken over what the entry holds. */
  private readonly isRead = (path: string): boolean => {
    const owner = entryOwner(path);
    return !!owner && owner !== 'usPackage';
  };

  /** What older documents have written in another way. */
  private async migrate(texts: readonly RichText[], flags: LoadFlags): Promise<void> {
    for (const text of texts) {
      migrateDefinitionTags(text, this.terms.terms, flags);
      await migrateImagesToMedia(text, this.media);
    }
    await migrateDrawnPictures(this.drawings, this.media);
  }

  private startSyncing(): void {
    this.autoSyncManager.init();
    this.syncViewContent();
  }

  private readonly onDirty = (): void => {
    if (this.isDestroyed) return captureException('setting dirty when destroyed');
    this.fire('dirty');
    if (this.willSync) return;
    this.willSync = true;
    queueMicrotask(() => {
      this.willSync = false;
      if (this.isDestroyed) return;
      for (const sync of [() => this.autoSyncManager.checkResyncLists(), () => this.syncViewContent()])
        try {
          sync();
        } catch (error) {
          captureException(error);
        }
    });
  };
}

export const initializeServicesManager = ServicesManager.initialize;

async function readAll(services: Iterable<DocumentService>, read: (service: DocumentService) => Promise<unknown>) {
  const data = new Map<DocumentService, unknown>();
  for (const service of services) data.set(service, await read(service));
  return data;
}

/** Tags and copies of merged objects name them by their new ids. */
function remapTexts(texts: readonly RichText[], newIds: Readonly<Record<string, string>>, taggables: readonly Taggable[]): void {
  for (const text of texts) {
    text.remapTags(newIds, taggables);
    if (!text.editor.commands.get('remapReferenceFields')) continue;
    const copied = new Set(
      text.markers.map(({ name }) => parseAutoSyncMarkerName(name).targetId).filter((id) => Object.hasOwn(newIds, id)),
    );
    if (copied.size)
      renewBesideUndo(text.editor, () => {
        for (const id of copied)
          text.editor.execute('remapReferenceFields', id, newIds[id]!, { range: text.modelRange, newExtras: newIds });
      });
  }
}

function showStatus({ editor, amendingState: { displayStatus } }: Claim): void {
  if (editor?.commands.get('updateClaimUIData') && editor.execute('getClaimUIData', 'claim-status') !== displayStatus)
    editor.execute('updateClaimUIData', 'claim-status', displayStatus);
}
