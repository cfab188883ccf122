/** A drawing page of an open document, with at least one figure. A sheet that loses its last figure is deleted. */
import { tracked } from '@glimmer/tracking';
import type { dia } from '@joint/core';
import { EventEmitter } from '../../common/event-emitter.ts';
import { htmlToPlainText, isEmptyHtml } from '../../common/text/html-text.ts';
import { captureException } from '../../common/report.ts';
import type { ReloadOptions } from '../../document-services/base/document-service.ts';
import type { MergeTagMap } from '../../document-services/base/merge-tag-map.ts';
import { tagHtml } from '../../document-services/base/tag-rendering.ts';
import { briefDescriptionPath, detailedDescriptionPath, entryFolders, sheetPath } from '../../document-services/storage/entry-paths.ts';
import type { Filesystem } from '../../document-services/storage/filesystem.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import { SheetCanvas } from '../canvas/sheet-canvas.ts';
import {
  needsBriefDescriptionMigration,
  needsDetailedDescriptionMigration,
  type LoadedSheet,
  type SheetReload,
} from '../canvas/sheet-loading.ts';
import type { SheetPaper } from '../canvas/sheet-paper.ts';
import type { Cell, ElementCell } from '../cells/cell.ts';
import type { CellModel, GraphChangeOptions } from '../cells/graph-models.ts';
import type { DescriptionMigrations, StoredGraph } from '../cells/stored-drawings.ts';
import { BaseSheet } from './base-sheet.ts';
import { SheetDomContainers } from './cell-dom-containers.ts';
import type { DrawingsService } from './drawings-service.ts';
import { Figure } from './figure.ts';
import type { FiguresList, SheetGroup } from './figures-list.ts';
import { figureSvg } from './figure-svg.ts';
import type { TaggedObjectsCollector } from './sheet-copies.ts';

export type { BaseSheet } from './base-sheet.ts';

export interface SheetEvents {
  /** By the user, with the number it had. */
  delete: [number: number];
  /** Gone in another window; it is destroyed right after. */
  syncDestroy: [];
  /** The picture changed; thumbnails follow. Once for all changes of a turn. */
  changeSvg: [];
}

const DEFAULT_DESCRIPTION = ' illustrates an aspect of the subject matter in accordance with one embodiment.';

export class Sheet extends BaseSheet {
  readonly service: DrawingsService;
  readonly canvas: SheetCanvas;
  readonly events = new EventEmitter<SheetEvents>();
  isDirty = false;
  private readonly texts: SheetDomContainers;
  @tracked private isTurned: boolean;
  @tracked private ownFigures: readonly Figure[] = [];
  private willShow = false;
  private ownPaper: SheetPaper | undefined;

  constructor(service: DrawingsService, id: string, { isLandscape = false, drawingData, damagedFile }: LoadedSheet['sheetJson'] = {}) {
    super(id, service.caseData);
    this.service = service;
    this.damagedFile = damagedFile;
    this.isTurned = isLandscape;
    this.canvas = new SheetCanvas({
      pageMetrics: this.pageMetrics,
      drawingTextStyles: service.drawingTextStyles,
      getMediaUrl: (hash) => service.mediaService.getMediaUrl(hash),
    });
    if (drawingData) this.showGraph(drawingData);
    this.texts = new SheetDomContainers(this.canvas, service.cellLabelEditor);
    this.canvas.graph.on('all', this.onGraphEvent);
  }

  override get figuresList(): FiguresList {
    return this.service.figuresList;
  }
  override get isLandscape(): boolean {
    return this.isTurned;
  }
  override get figures(): readonly Figure[] {
    return this.ownFigures;
  }
  override get sheetGroup(): SheetGroup {
    return super.sheetGroup as SheetGroup;
  }
  override get cells(): readonly Cell[] {
    return this.canvas.cells;
  }
  override get graphJson(): StoredGraph {
    return this.canvas.toJSON();
  }
  /** Made when the sheet is shown, and gone when another one is. It has the selection; only the drawings window makes it interactive. */
  get paper(): SheetPaper {
    if (!this.ownPaper?.isInUse) this.ownPaper = this.canvas.createPaper();
    return this.ownPaper;
  }
  get figureElements(): readonly ElementCell[] {
    return this.canvas.figureElements;
  }
  get nonFigureCells(): readonly Cell[] {
    return this.canvas.nonFigureCells;
  }

  on<Name extends keyof SheetEvents>(name: Name, handler: (...args: SheetEvents[Name]) => void): void {
    this.events.on(name, handler);
  }
  off<Name extends keyof SheetEvents>(name: Name, handler: (...args: SheetEvents[Name]) => void): void {
    this.events.off(name, handler);
  }

  /** Nothing drawn and nothing described: imports and flowcharts use the document's only sheet then. */
  get isEmpty(): boolean {
    const [figure, second] = this.figures;
    if (second || this.nonFigureCells.length) return false;
    return !figure || (isEmptyHtml(figure.detailedDescription) && textOf(figure.briefDescription) === textOf(defaultDescription(figure)));
  }

  // Figures

  /** With a label, its default description and, when it heads a group, a part series. Default: at the end. */
  addFigure({ index = this.figures.length }: { readonly index?: number } = {}): Figure {
    const isPlace = index >= 0 && index <= this.figures.length;
    if (!isPlace) captureException('Invalid index', { index, figures: this.figures.length });
    const place = isPlace ? index : this.figures.length;
    const before = this.figures[place - 1] ?? this.service.sheets[this.index - 1]?.figures.at(-1);
    const after = before ? before.nextFigure : this.service.figures[0];
    const isInGroup = before && after && before.rootFigureId === after.rootFigureId;
    const { rootFigureId, isFlowchartAutoNumberingDisabled } = isInGroup ? before : {};
    const figure = new Figure(this, this.canvas.addFigureElement({ rootFigureId, isFlowchartAutoNumberingDisabled }));
    this.insertFigure(place, figure);
    if (figure.groupIndex === 0) this.service.partAutomations.onNewRootFigure(figure);
    figure.briefDescription = defaultDescription(figure);
    this.setDirty();
    this.service.setTaggablesDirty();
    return figure;
  }

  /** Not for the only figure; `Figure.delete` takes care of that. */
  deleteFigure(figure: Figure): void {
    const { groupIndex, figureGroup } = figure;
    if (groupIndex === 0) {
      this.service.partAutomations.onDeleteRootFigure(figure);
      const [, heir, ...others] = figureGroup;
      for (const member of [heir, ...others]) member?.setRootFigureId(heir!.id);
    }
    this.removeFigure(figure);
    this.service.setTaggablesDirty();
  }

  /** Takes it off the sheet and keeps it alive. */
  removeFigure(figure: Figure): void {
    this.canvas.graph.removeCells(figure.cells.map(({ model }) => model));
    this.ownFigures = this.figures.filter((other) => other !== figure);
  }
  insertFigure(index: number, figure: Figure): void {
    this.ownFigures = this.figures.toSpliced(index, 0, figure);
  }

  // Page

  setLandscape(isLandscape: boolean): void {
    if (isLandscape === this.isLandscape) return;
    this.isTurned = isLandscape;
    this.updatePageMetrics();
    this.setDirty();
  }
  /** Its cells are still to be snapped to the page. */
  setPageSize(_isA4: boolean): void {
    this.canvas.showPage(this.pageMetrics);
    this.showChange();
  }
  private updatePageMetrics(): void {
    if (this.pageMetrics === this.canvas.pageMetrics) return;
    this.canvas.setPageMetrics(this.pageMetrics);
    this.showChange();
  }

  /** A new one on each call, with marker ids of its own. Of one figure, it is cropped to it. */
  getSvg(figure?: Figure): SVGSVGElement {
    return figureSvg(this.canvas, figure?.id);
  }

  // Texts

  get domContainers(): readonly RichText[] {
    return [...this.texts.domContainers, ...this.figures.flatMap(({ domContainers }) => domContainers)];
  }
  domContainersForCell(cell: Cell): readonly RichText[] {
    return this.texts.domContainersForCell(cell);
  }
  domContainerForCell(cell: Cell, id: string): RichText | undefined {
    return this.texts.domContainerForCell(cell, id);
  }
  trackTags(collector: TaggedObjectsCollector): void {
    for (const figure of this.figures) figure.trackTags(collector);
  }

  // Files

  loadExisting({ filesystemId, figures }: LoadedSheet, merge?: MergeTagMap): void {
    this.ownFigures = figures.flatMap(({ filesystemId: from, loadedId, briefDescription, detailedDescription }) => {
      merge?.onTaggableMerged(from, loadedId);
      merge?.onAnnotationsTargetMerged(briefDescriptionPath(from), briefDescriptionPath(loadedId));
      merge?.onAnnotationsTargetMerged(detailedDescriptionPath(from), detailedDescriptionPath(loadedId));
      const element = this.labelOf(loadedId);
      return element ? new Figure(this, element, briefDescription, detailedDescription) : [];
    });
    merge?.onAnnotationsTargetMerged(sheetPath(filesystemId), this.indexPath);
  }

  /** Descriptions that were brought up to date are written together with the mark that they are. */
  setMigrated(migrations: DescriptionMigrations): void {
    for (const { brief, detailed } of this.figures) {
      brief.isDirty = needsBriefDescriptionMigration(migrations);
      detailed.isDirty = needsDetailedDescriptionMigration(migrations);
      this.isDirty ||= brief.isDirty;
    }
  }

  /** Another window wrote. What did not change there stays as it is here. */
  reloadFromFilesystem(reload: SheetReload, { since }: ReloadOptions, knownFigures: readonly Figure[]): void {
    const { sheetJson, sheetFileLastModified } = reload;
    if (since === undefined || sheetFileLastModified >= since) {
      const { drawingData = { cells: [] }, isLandscape = false, damagedFile } = sheetJson;
      this.damagedFile = damagedFile;
      if (JSON.stringify(drawingData) !== JSON.stringify(this.graphJson)) {
        this.canvas.graph.off('all', this.onGraphEvent);
        if (this.canvas.updateCells(drawingData)) this.showParts();
        else this.texts.renewAround(() => this.showGraph(drawingData));
        this.canvas.graph.on('all', this.onGraphEvent);
        this.showChange();
      }
      this.isTurned = isLandscape;
      this.updatePageMetrics();
    }
    this.reloadFigures(reload, knownFigures);
  }

  reloadFigures({ figures }: SheetReload, knownFigures: readonly Figure[]): void {
    const known = new Map(knownFigures.map((figure) => [figure.id, figure]));
    this.ownFigures = figures.flatMap(({ id, briefDescription, detailedDescription }) => {
      const element = this.labelOf(id);
      if (!element) return [];
      const figure = known.get(id);
      if (!figure) return new Figure(this, element, briefDescription, detailedDescription);
      figure.sheet = this;
      figure.element = element;
      figure.withoutDirty(() => {
        if (briefDescription !== undefined) figure.briefDescription = briefDescription;
        if (detailedDescription !== undefined) figure.detailedDescription = detailedDescription;
      });
      return figure;
    });
  }

  private labelOf(figureId: string): ElementCell | undefined {
    const element = this.figureElements.find(({ id }) => id === figureId);
    if (!element) captureException('no element for figure', { figure: figureId, sheet: this.id });
    return element;
  }

  /** A damaged file is replaced only when something was drawn, and then kept beside the new one. */
  override writeSheetToFilesystem(filesystem: Filesystem): void {
    const { damagedFile, isDrawnOn, indexPath } = this;
    if (!damagedFile || isDrawnOn) super.writeSheetToFilesystem(filesystem);
    if (damagedFile)
      filesystem.createFile(isDrawnOn ? `${entryFolders.damagedSheets}/${this.id}.json` : indexPath).setArrayBuffer(damagedFile);
  }
  private get isDrawnOn(): boolean {
    return this.nonFigureCells.length > 0;
  }

  /** Only what is dirty or missing. */
  writeToFilesystemIncremental(filesystem: Filesystem): void {
    const isMissing = (path: string) => !filesystem.getFile(path);
    if (this.isDirty || isMissing(this.indexPath)) this.writeSheetToFilesystem(filesystem);
    if (this.isDrawnOn) this.damagedFile = undefined;
    for (const figure of this.figures) {
      if (figure.brief.isDirty || isMissing(figure.briefDescriptionPath)) this.writeBriefDescriptionToFilesystem(filesystem, figure);
      if (figure.detailed.isDirty || isMissing(figure.detailedDescriptionPath))
        this.writeDetailedDescriptionToFilesystem(filesystem, figure);
      figure.brief.isDirty = figure.detailed.isDirty = false;
    }
    this.isDirty = false;
  }

  setDirty(): void {
    this.isDirty = true;
    this.service.setDirty();
  }
  /** Written with the next write, but does not start one. */
  setDirtyByMigration(): void {
    this.isDirty = true;
  }

  // Its end

  delete(): void {
    const { number, figures } = this;
    for (const figure of figures) this.deleteFigure(figure);
    this.events.fire('delete', number);
    for (const figure of figures) figure.destroy();
    this.service.removeSheet(this);
    this.destroy();
  }

  destroy(): void {
    this.canvas.graph.off('all', this.onGraphEvent);
    this.texts.destroy();
    this.ownFigures = [];
    this.canvas.destroy();
  }

  // Graph

  private showGraph(graph: StoredGraph): void {
    this.canvas.fromJSON(graph);
    if (this.canvas.runMigrations()) this.setDirtyByMigration();
    this.showParts();
  }
  private showParts(): void {
    for (const { model } of this.nonFigureCells) this.showPart(model);
  }

  /** Straight on the model: thousands of cells are read at once, and nobody follows their attributes yet. */
  private showPart(model: CellModel): void {
    const { partId } = model.drawn;
    const part = partId ? this.service.partsService.findPartById(partId) : undefined;
    (model as dia.Cell).set({ partName: part?.name ?? '', partNumber: part?.fullNumber ?? '' });
  }

  private readonly onGraphEvent = (event: string, model: dia.Cell, _value: unknown, options: GraphChangeOptions = {}): void => {
    this.showChange();
    if (event === 'add' || event === 'remove') return this.setDirty();
    const [, attribute] = /^change:(.+)/.exec(event) ?? [];
    if (!attribute || !model.isElement?.() === !model.isLink?.()) return;
    const cellModel = model as CellModel;
    if (attribute === 'partId') this.showPart(cellModel);
    if (cellModel.runtimeAttrs.includes(attribute)) return;
    if (options.dataMigration) this.setDirtyByMigration();
    else this.setDirty();
  };

  private showChange(): void {
    if (this.willShow) return;
    this.willShow = true;
    queueMicrotask(() => {
      this.willShow = false;
      this.events.fire('changeSvg');
    });
  }
}

const defaultDescription = (figure: Figure): string => `<p>${tagHtml(figure).outerHTML}${DEFAULT_DESCRIPTION}</p>`;

/** Paragraphs in a row read as one text. */
const textOf = (html: string): string => htmlToPlainText(html).trim();
