/** The document's parts, in one series per figure group. */
import { cached } from '@glimmer/tracking';
import { EventEmitter } from '../../common/event-emitter.ts';
import { captureException } from '../../common/report.ts';
import type { CaseDataService } from '../../document-services/base/case-data-service.ts';
import type { DocumentService, DocumentServiceEvents, ReloadOptions, WriteOptions } from '../../document-services/base/document-service.ts';
import type { EditorsManager } from '../../document-services/base/editors-manager.ts';
import type { MergeTagMap } from '../../document-services/base/merge-tag-map.ts';
import type { TaggingService } from '../../document-services/base/tagging-service.ts';
import type { Filesystem } from '../../document-services/storage/filesystem.ts';
import { readPartSeries } from '../canvas/read-part-series.ts';
import type { RichTextEditor } from '../../editor/create-editor.ts';
import { tagProcessingFeatureConfigs } from '../../editor/feature-sets.ts';
import type { ChangeFlags } from '../../editor/fields/change-flags.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { Taggable } from '../../editor/taggable.ts';
import { fillTogether } from '../../editor/tagging/tag-processing.ts';
import { DocumentPart, DocumentPartSeries } from './document-part.ts';
import { PartsList } from './part-series.ts';
import type { PartSeriesData } from './stored-parts.ts';

export type { DocumentPart, DocumentPartSeries } from './document-part.ts';

export class PartsService extends EventEmitter<DocumentServiceEvents> implements DocumentService {
  readonly caseData: Pick<CaseDataService, 'partNumberRenderingStyle'>;
  readonly partsList: PartsList<DocumentPartSeries> = new PartsList(() => new DocumentPartSeries(this, crypto.randomUUID()));
  /** Off-screen; holds the names. */
  declare partsEditor: RichTextEditor;
  /** Ids, since the last incremental write. */
  private readonly dirtyParts = new Set<string>();
  private readonly tagging: Pick<TaggingService, 'registerTagProvider'>;
  private silentCalls = 0;

  constructor(tagging: PartsService['tagging'], caseData: PartsService['caseData']) {
    super();
    this.tagging = tagging;
    this.caseData = caseData;
  }

  async initialize(editorsManager: Pick<EditorsManager, 'createOffscreenEditor'>): Promise<void> {
    const canTag = (containerId: string, { tagType }: Taggable) => tagType !== 'drawingObject' && !this.generatedTexts.has(containerId);
    this.partsEditor = await editorsManager.createOffscreenEditor(tagProcessingFeatureConfigs.partName, { tagProcessing: { canTag } });
    this.tagging.registerTagProvider(this);
  }

  get seriesList(): readonly DocumentPartSeries[] {
    return this.partsList.seriesList;
  }
  /** Series by series. */
  get parts(): readonly DocumentPart[] {
    return this.partsList.parts;
  }
  get partGroupRoots(): readonly DocumentPart[] {
    return this.partsList.partGroupRoots;
  }
  findPartById(id: string): DocumentPart | undefined {
    return this.partsList.findPartById(id);
  }

  @cached
  private get taggables(): readonly Taggable[] {
    return this.parts.flatMap(({ tagRenderings }) => tagRenderings);
  }
  getTaggables(): readonly Taggable[] {
    return this.taggables;
  }
  get domContainers(): readonly RichText[] {
    return this.parts.flatMap(({ domContainers }) => domContainers);
  }
  /** They follow the names: tags in them would be made again and again. */
  @cached
  private get generatedTexts(): ReadonlySet<string> {
    return new Set(this.parts.flatMap(({ isCustomPlural, pluralManager }) => (isCustomPlural ? [] : pluralManager.domContainer.id)));
  }

  /** Parts that share their full number with another. */
  @cached
  get duplicateNumberParts(): readonly DocumentPart[] {
    return this.partsByNumber.flat();
  }
  /** Those that share number and name. */
  @cached
  get duplicateReferenceParts(): readonly DocumentPart[] {
    return this.partsByNumber.flatMap((parts) => sharing(parts, ({ nameRichText }) => nameRichText).flat());
  }
  private get partsByNumber(): readonly (readonly DocumentPart[])[] {
    return sharing(this.parts, ({ fullNumber }) => fullNumber);
  }

  createSeries(index?: number): DocumentPartSeries {
    const series = this.partsList.createSeries(index);
    this.setDirty();
    return series;
  }
  /** With its parts. */
  deleteSeries(series: DocumentPartSeries): void {
    this.partsList.deleteSeries(series);
    for (const part of series.parts) part.destroy();
    this.setDirty();
  }
  reorderSeriesList(seriesList: readonly DocumentPartSeries[]): void {
    this.partsList.reorderSeriesList(seriesList);
    this.setDirty();
  }

  prepareLoadFromFilesystem(filesystem: Filesystem): Promise<PartSeriesData[]> {
    return readPartSeries(filesystem);
  }
  loadFromFilesystem(stored: readonly PartSeriesData[]): void {
    this.fill(() => (this.partsList.seriesList = this.takeOver(stored)));
  }

  prepareReloadFromFilesystem(filesystem: Filesystem, { since }: ReloadOptions): Promise<PartSeriesData[]> {
    return readPartSeries(filesystem, since);
  }
  /** Series and parts that are still there stay the same objects. */
  reloadFromFilesystem(stored: readonly PartSeriesData[]): void {
    const old = this.parts;
    this.fill(() => {
      this.partsList.seriesList = this.takeOver(stored, 'No part data found for reloading part creation');
      for (const part of old) if (!this.findPartById(part.id)) part.destroy();
    });
  }

  prepareMergeFromFilesystem(filesystem: Filesystem): Promise<PartSeriesData[]> {
    return readPartSeries(filesystem);
  }
  mergeFromFilesystem(stored: readonly PartSeriesData[], tagMap: Pick<MergeTagMap, 'onTaggableMerged'>): readonly RichText[] {
    const renewed = stored.map((series) => ({
      ...series,
      id: crypto.randomUUID(),
      parts: series.parts.map((part) => {
        const id = crypto.randomUUID();
        tagMap.onTaggableMerged(part.id, id);
        return { ...part, id };
      }),
    }));
    let merged: readonly DocumentPartSeries[] = [];
    this.fill(() => {
      merged = this.takeOver(renewed);
      this.partsList.seriesList = [...this.seriesList, ...merged];
    });
    this.setDirty();
    return merged.flatMap(({ parts }) => parts.flatMap(({ domContainers }) => domContainers));
  }

  writeToFilesystem(filesystem: Filesystem, { incremental = false }: WriteOptions = {}): void {
    this.partsList.writeToFilesystem(filesystem, undefined, incremental ? (id) => this.dirtyParts.has(id) : undefined);
    if (incremental) this.dirtyParts.clear();
  }

  onPartDirty({ id }: DocumentPart, { noDirty, dataMigration }: ChangeFlags): void {
    if (noDirty || this.isSilent) return;
    this.dirtyParts.add(id);
    if (!dataMigration) this.setDirty();
  }
  setDirty(): void {
    if (this.isSilent) return;
    this.fire('dirty');
    this.fire('taggablesDirty');
  }

  get isSilent(): boolean {
    return this.silentCalls > 0;
  }
  withoutDirty<Result>(action: () => Result): Result {
    this.silentCalls++;
    try {
      return action();
    } finally {
      this.silentCalls--;
    }
  }

  destroy(): void {
    for (const part of this.parts) part.destroy();
  }

  private fill(run: () => void): void {
    this.withoutDirty(() => fillTogether(this.partsEditor, run));
  }

  /** `missing` is the report of a part that comes without data: it is left out until its file arrives. */
  private takeOver(stored: readonly PartSeriesData[], missing = 'Part file not found'): DocumentPartSeries[] {
    const knownParts = new Map(this.parts.map((part) => [part.id, part]));
    return stored.map(({ id, numberingScheme, hasFigurePart, parts }) => {
      const series = this.seriesList.find((known) => known.id === id) ?? new DocumentPartSeries(this, id);
      series.setProps(numberingScheme, hasFigurePart);
      const renewals: (() => void)[] = [];
      series.setParts(
        parts.flatMap(({ id, data }) => {
          const known = knownParts.get(id);
          if (known && data) renewals.push(() => known.reload(data));
          if (!known && !data) captureException(missing, { id });
          return known ?? (data ? new DocumentPart(id, series, data) : []);
        }),
      );
      for (const renew of renewals) renew();
      return series;
    });
  }
}

/** Groups of two and more. */
const sharing = (parts: readonly DocumentPart[], keyOf: (part: DocumentPart) => string): (readonly DocumentPart[])[] =>
  [...Map.groupBy(parts, keyOf).values()].filter(({ length }) => length > 1);
