/** The document's claims in claim order, with the wordings and the status style that hold for all of them. */
import { trackedArray } from '@ember/reactive/collections';
import { cached, tracked } from '@glimmer/tracking';
import { EventEmitter } from '../../common/event-emitter.ts';
import { moveItems } from '../../common/move-items.ts';
import { captureException } from '../../common/report.ts';
import type { ChangeFlags } from '../../editor/fields/change-flags.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { Taggable } from '../../editor/taggable.ts';
import type { DocumentService, DocumentServiceEvents, LoadOptions, ReloadOptions, WriteOptions } from '../base/document-service.ts';
import type { EditorsManager } from '../base/editors-manager.ts';
import type { MergeTagMap } from '../base/merge-tag-map.ts';
import { ObjectFiles } from '../base/object-files.ts';
import type { TaggingService, TagProvider } from '../base/tagging-service.ts';
import { claimPath, entryFolders } from '../storage/entry-paths.ts';
import type { Filesystem } from '../storage/filesystem.ts';
import type { StatusCapitalization } from './amending-state.ts';
import { ClaimIndex } from './claim-index.ts';
import { readClaimFiles, writeClaimFiles, type ClaimsToLoad } from './claim-files.ts';
import { dropReferences, newReferences, renewNumberless, useOwnWordings } from './claim-references.ts';
import {
  ClaimTagTemplates,
  type ClaimPhrase,
  type ClaimToSummaryTemplate,
  type CustomTemplates,
  type TransformationTemplate,
} from './claim-templates.ts';
import { ClaimTexts } from './claim-texts.ts';
import { Claim, type NewClaimData } from './claim.ts';
import { copyClaims, duplicateClaims, transformClaimFamily, transformToDependentClaim } from './copy-claims.ts';
import { defaultApparatusTemplate, defaultClaimPhrases, defaultClaimToSummaryTemplate, defaultCrmTemplate } from './default-templates.ts';
import { readClaimsIndex } from './read-claims.ts';
import { summarizeStatuses } from './status-summary.ts';
import { tagTypedReferences } from './typed-references.ts';

export interface ClaimsServiceEvents extends DocumentServiceEvents {
  /** After every change of order or membership. */
  claimNumbersUpdated: [];
}

/** `index` is its place in the list, by default the end. */
type PlacedClaimData = NewClaimData & { readonly index?: number };

const plainStyle = { capitalization: 'lower' as StatusCapitalization, bold: false, italic: false };

/** Operations that make texts are asynchronous. */
export class ClaimsService extends EventEmitter<ClaimsServiceEvents> implements DocumentService<ClaimsServiceEvents>, TagProvider {
  readonly tagging: TaggingService;
  readonly claimTagTemplateData = new ClaimTagTemplates(() => this.setAllDirty());
  private readonly list = trackedArray<Claim>([]);
  readonly index = new ClaimIndex(this.list);
  private readonly files = new ObjectFiles<Claim>({
    pathOf: ({ contentFilePath }) => contentFilePath,
    isOwn: ({ directory, extension }) => directory === entryFolders.claims && extension === 'html',
    write: (file, { html }) => file.setHtml(html),
  });
  /** Changed since their references were last looked at. */
  private readonly typedIn = new Set<Claim>();
  private texts!: ClaimTexts;
  private isFilling = false;
  @tracked private statusStyle = plainStyle;
  @tracked private custom: CustomTemplates = { crm: null, apparatus: null, claimToSummary: null, claimPhrases: null };

  constructor(tagging: TaggingService) {
    super();
    this.tagging = tagging;
  }

  initialize(editorsManager: EditorsManager): void {
    this.texts = new ClaimTexts(this, editorsManager);
    this.tagging.registerTagProvider(this);
  }

  destroy(): void {
    for (const claim of this.claims) claim.destroy();
  }

  // The list

  get claims(): readonly Claim[] {
    return this.list;
  }
  set claims(claims: readonly Claim[]) {
    this.tagTypedReferences();
    this.list.splice(0, Infinity, ...claims);
    this.updateNumbers();
    if (!this.isFilling) renewNumberless(claims);
  }

  /** They name claims by the present numbers. */
  tagTypedReferences(): void {
    const typed = [...this.typedIn];
    this.typedIn.clear();
    for (const claim of typed) if (this.claims.includes(claim)) tagTypedReferences(claim);
    if (typed.length) this.setTaggablesDirty();
  }

  /** Ends the claims that are not in the new list. */
  replaceClaims(claims: readonly Claim[]): void {
    const old = this.claims.filter((claim) => !claims.includes(claim));
    this.claims = claims;
    for (const claim of old) claim.destroy();
  }

  updateNumbers(): void {
    for (const [index, claim] of this.claims.entries()) {
      if (claim.number === index + 1) continue;
      claim.number = index + 1;
      claim.showLabel();
    }
    this.fire('claimNumbersUpdated');
  }

  get domContainers(): readonly RichText[] {
    return this.claims.map(({ domContainer }) => domContainer);
  }

  @cached
  private get taggables(): readonly Taggable[] {
    return this.claims.flatMap(({ tagRenderings }) => tagRenderings);
  }
  getTaggables(): readonly Taggable[] {
    return this.taggables;
  }

  /** One sentence per group of claims with one status. */
  get statusSummary(): string {
    return summarizeStatuses(this.claims);
  }

  // How statuses, generated claims and summaries are written

  get statusCapitalization(): StatusCapitalization {
    return this.statusStyle.capitalization;
  }
  set statusCapitalization(capitalization: StatusCapitalization) {
    this.setStatusStyle({ capitalization });
  }
  get statusIsBold(): boolean {
    return this.statusStyle.bold;
  }
  set statusIsBold(bold: boolean) {
    this.setStatusStyle({ bold });
  }
  get statusIsItalic(): boolean {
    return this.statusStyle.italic;
  }
  set statusIsItalic(italic: boolean) {
    this.setStatusStyle({ italic });
  }
  private setStatusStyle(change: Partial<typeof plainStyle>): void {
    this.statusStyle = { ...this.statusStyle, ...change };
    this.setDirty();
  }

  /** The user's own template or the built-in one, as a copy that the caller may change. */
  get transformationTemplateCRM(): TransformationTemplate<'crm-short'> {
    return structuredClone(this.custom.crm ?? defaultCrmTemplate);
  }
  get transformationTemplateApparatus(): TransformationTemplate<'apparatus-short'> {
    return structuredClone(this.custom.apparatus ?? defaultApparatusTemplate);
  }
  get claimToSummaryTemplate(): ClaimToSummaryTemplate {
    return structuredClone(this.custom.claimToSummary ?? defaultClaimToSummaryTemplate);
  }
  get claimPhrases(): readonly ClaimPhrase[] {
    return structuredClone(this.custom.claimPhrases ?? defaultClaimPhrases);
  }

  /** Null while the built-in one counts. */
  get customTransformationTemplateCRM(): CustomTemplates['crm'] {
    return this.custom.crm;
  }
  set customTransformationTemplateCRM(crm: CustomTemplates['crm']) {
    this.customize({ crm });
  }
  get customTransformationTemplateApparatus(): CustomTemplates['apparatus'] {
    return this.custom.apparatus;
  }
  set customTransformationTemplateApparatus(apparatus: CustomTemplates['apparatus']) {
    this.customize({ apparatus });
  }
  get customClaimToSummaryTemplate(): CustomTemplates['claimToSummary'] {
    return this.custom.claimToSummary;
  }
  set customClaimToSummaryTemplate(claimToSummary: CustomTemplates['claimToSummary']) {
    this.customize({ claimToSummary });
  }
  get customClaimPhrases(): CustomTemplates['claimPhrases'] {
    return this.custom.claimPhrases;
  }
  set customClaimPhrases(claimPhrases: CustomTemplates['claimPhrases']) {
    this.customize({ claimPhrases });
  }
  setCustomClaimToSummaryTemplate(template: ClaimToSummaryTemplate, claimPhrases: readonly ClaimPhrase[]): void {
    const isCustom = JSON.stringify(template) !== JSON.stringify(defaultClaimToSummaryTemplate);
    this.customize({ claimToSummary: isCustom ? template : null, claimPhrases });
  }
  private customize(change: Partial<CustomTemplates>): void {
    this.custom = { ...this.custom, ...change };
    this.setDirty();
  }
  private takeWordings({ statusStyleData = {}, templates, wordings }: ClaimsToLoad): void {
    const { capitalization = 'lower', bold = false, italic = false } = statusStyleData;
    this.statusStyle = { capitalization, bold, italic };
    this.custom = templates as CustomTemplates;
    this.claimTagTemplateData.loadData(wordings);
  }

  // Changes of the list

  async addClaim(claim: PlacedClaimData = {}): Promise<Claim> {
    return (await this.addClaims([claim]))[0]!;
  }
  /** Many in one step, since all texts follow each change of the list. */
  async addClaims(added: readonly PlacedClaimData[]): Promise<Claim[]> {
    await this.texts.prepare(added.map(({ previousStatus }) => previousStatus));
    const claims = [...this.claims];
    const created = added.map(({ index, ...data }) => {
      const claim = this.createClaim(data);
      claims.splice(checkedPlace(claims, index), 0, claim);
      this.files.changed.add(claim); // one that comes back may still have its file, with older text
      return claim;
    });
    this.claims = claims;
    this.setAllDirty();
    return created;
  }

  deleteClaim(claim: Claim): void {
    this.deleteClaims([claim]);
  }
  deleteClaims(claims: readonly Claim[]): void {
    const deleted = new Set(this.known(claims));
    this.replaceClaims(this.claims.filter((claim) => !deleted.has(claim)));
    dropReferences(this.claims, new Set(Array.from(deleted, ({ id }) => id)));
    this.setAllDirty();
  }

  moveClaim(claim: Claim, after?: Claim | null): void {
    this.moveClaims([claim], after);
  }
  /** Without a claim to follow, they go to the front. */
  moveClaims(claims: readonly Claim[], after?: Claim | null): void {
    this.reorderClaims(moveItems(this.claims, claims, byNumber, after));
  }
  /** Every claim exactly once. */
  reorderClaims(claims: readonly Claim[]): void {
    this.claims = claims;
    this.setAllDirty();
  }

  /** Copies that are not in the list yet; fills the record from old to new ids. */
  async cloneClaims(claims: readonly Claim[], newIds: Record<string, string>): Promise<Claim[]> {
    return copyClaims(this, this.known(claims), newIds);
  }
  duplicateClaims(claims: readonly Claim[]): Promise<Claim[]> {
    return duplicateClaims(this, claims);
  }
  transformToDependentClaim(claim: Claim, kind: 'crm-short' | 'apparatus-short'): Promise<Claim | null> {
    return transformToDependentClaim(this, claim, kind);
  }
  transformClaimFamily(claims: readonly Claim[], kind: 'family-crm' | 'family-apparatus'): Promise<Claim[] | null> {
    return transformClaimFamily(this, claims, kind);
  }

  createClaim(data: NewClaimData = {}): Claim {
    const { tagValue = crypto.randomUUID(), html = '<p></p>', previousStatus, autoIndent } = data;
    const body = this.texts.create(tagValue, html, previousStatus);
    if (autoIndent) body.content.execute('autoIndentClaim', body.content.modelRoot);
    return new Claim(this, body, { ...data, tagValue });
  }

  private known(claims: readonly Claim[]): Claim[] {
    return [...new Set(claims)].filter((claim) => {
      const isKnown = this.claims.includes(claim);
      if (!isKnown) captureException('claim not found');
      return isKnown;
    });
  }

  // What is to be written

  /** Changes marked as a migration are written with the next write, but start none. */
  onClaimDirty(claim: Claim, { noDirty, dataMigration }: ChangeFlags): void {
    if (noDirty || this.isFilling) return;
    this.files.changed.add(claim);
    this.typedIn.add(claim);
    if (!dataMigration) this.setDirty();
  }
  setDirty(): void {
    this.fire('dirty');
  }
  setTaggablesDirty(): void {
    this.fire('taggablesDirty');
  }
  private setAllDirty(): void {
    this.setDirty();
    this.setTaggablesDirty();
  }

  // Files

  async countInFilesystem(filesystem: Filesystem): Promise<number> {
    return (await readClaimsIndex(filesystem)).claims.length;
  }

  async prepareLoadFromFilesystem(filesystem: Filesystem, options?: LoadOptions): Promise<ClaimsToLoad> {
    const data = await readClaimFiles(filesystem, options);
    await this.texts.prepare(data.claims.map(({ previousStatus }) => previousStatus));
    return data;
  }
  loadFromFilesystem(data: ClaimsToLoad): void {
    this.takeWordings(data);
    this.fill(() => this.replaceClaims(data.claims.map((claim) => this.createClaim(claim))));
  }

  prepareReloadFromFilesystem(filesystem: Filesystem): Promise<ClaimsToLoad> {
    return this.prepareLoadFromFilesystem(filesystem);
  }
  /** Claims that another window has changed stay the same objects, so that the caret and the undo steps stay too. */
  reloadFromFilesystem(data: ClaimsToLoad, { since = 0 }: ReloadOptions): void {
    this.takeWordings(data);
    this.fill(() => {
      const claims = data.claims.map((stored) => {
        const claim = this.index.get(stored.tagValue);
        if (!claim) return this.createClaim(stored);
        if (stored.lastModified >= since && stored.html !== claim.html) claim.html = stored.html;
        claim.amendingState.reload(stored.previousStatus, stored.statusAction);
        return claim;
      });
      if (claims.length !== this.claims.length || claims.some((claim, index) => claim !== this.claims[index])) this.replaceClaims(claims);
    });
  }

  prepareMergeFromFilesystem(filesystem: Filesystem): Promise<ClaimsToLoad> {
    return this.prepareLoadFromFilesystem(filesystem, {});
  }
  mergeFromFilesystem({ claims }: ClaimsToLoad, tagMap: MergeTagMap): readonly RichText[] {
    const ids = new Map(claims.map(({ tagValue }) => [tagValue, crypto.randomUUID()]));
    for (const [old, id] of ids) {
      tagMap.onAnnotationsTargetMerged(claimPath(old), claimPath(id));
      tagMap.onTaggableMerged(old, id);
    }
    const merged: Claim[] = [];
    this.fill(() => merged.push(...claims.map((claim) => this.createClaim({ ...claim, tagValue: ids.get(claim.tagValue)! }))));
    this.claims = [...this.claims, ...merged];
    for (const claim of merged) useOwnWordings(claim);
    for (const claim of merged)
      for (const [list, newList] of Object.entries(newReferences(claim, Object.fromEntries(ids)))) tagMap.onTaggableMerged(list, newList);
    this.setAllDirty();
    return merged.map(({ domContainer }) => domContainer);
  }

  writeToFilesystem(filesystem: Filesystem, options: WriteOptions = {}): void {
    this.files.write(filesystem, this.claims, options);
    writeClaimFiles(filesystem, this);
  }

  /** Many texts at once, none of which counts as an edit. */
  private fill(run: () => void): void {
    this.isFilling = true;
    try {
      this.texts.fillTogether(run);
    } finally {
      this.isFilling = false;
    }
  }
}

/** `index`, or the end. */
function checkedPlace(claims: readonly Claim[], index = claims.length): number {
  if (index < 0) captureException("index can't be negative");
  else if (index > claims.length) captureException("index can't be off the end of the list");
  else return index;
  return claims.length;
}

const byNumber = (one: Claim, other: Claim): number => one.number - other.number;
