/** The document's sheets and figures, and how the text refers to them. */
import { cached, tracked } from '@glimmer/tracking';
import { EventEmitter } from '../../common/event-emitter.ts';
import { inSteps, nextTurn } from '../../common/in-steps.ts';
import { captureException } from '../../common/report.ts';
import type { CaseDataService } from '../../document-services/base/case-data-service.ts';
import type { DocumentService, DocumentServiceEvents, ReloadOptions, WriteOptions } from '../../document-services/base/document-service.ts';
import type { EditorsManager } from '../../document-services/base/editors-manager.ts';
import type { LabelsManager } from '../../document-services/base/labels-manager.ts';
import type { MediaService } from '../../document-services/base/media-service.ts';
import type { MergeTagMap } from '../../document-services/base/merge-tag-map.ts';
import type { TaggingService } from '../../document-services/base/tagging-service.ts';
import type { Filesystem } from '../../document-services/storage/filesystem.ts';
import type { RichTextEditor } from '../../editor/create-editor.ts';
import { tagProcessingFeatureConfigs } from '../../editor/feature-sets.ts';
import { RichTextContainer } from '../../editor/fields/rich-text-container.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { FigureTagSettings } from '../../editor/figure-reference-text.ts';
import { TaggableSet, type Taggable } from '../../editor/taggable.ts';
import { loadDrawingFonts } from '../canvas/load-fonts.ts';
import {
  loadSheetAsCopy,
  loadSheetFromFilesystem,
  prepareSheetsReload,
  type LoadedSheet,
  type SheetReload,
} from '../canvas/sheet-loading.ts';
import { fillTogether } from '../../editor/tagging/tag-processing.ts';
import type { Cell } from '../cells/cell.ts';
import type { DrawingTextStyles } from '../cells/drawing-fonts.ts';
import type { FlowchartSpec, SequenceDiagram } from './diagram-text.ts';
import { FigureDescriptions } from './figure-descriptions.ts';
import type { Figure } from './figure.ts';
import { FiguresList, type SheetGroup } from './figures-list.ts';
import { generateFlowchartOnFigure } from './flowchart.ts';
import { PartAutomations } from './part-automations.ts';
import { taggablesForDescriptions } from './part-wordings.ts';
import type { DocumentPart, PartsService } from './parts-service.ts';
import { drawSequenceDiagram } from './sequence-diagram.ts';
import { Sheet } from './sheet.ts';
import { defaultDrawingSettings, readDrawingsIndex, type DrawingSettings } from './stored-drawings-index.ts';

/**
 * What the asynchronous prepare methods read, for the synchronous methods that apply it. Loading
 * and merging take `LoadedSheet`, reloading takes `SheetReload`. Nothing in the open document
 * changes until the reading has succeeded.
 */
interface ReadDrawings<SheetData> {
  readonly sheets: readonly SheetData[];
  readonly settings: DrawingSettings;
}

export interface DrawingsServices {
  readonly tagging: TaggingService;
  readonly caseData: CaseDataService;
  readonly media: MediaService;
  readonly parts: PartsService;
  readonly labelsManager: LabelsManager;
}

/** Setting a property marks the document changed. */
export class DrawingsService extends EventEmitter<DocumentServiceEvents> implements DocumentService {
  readonly tagging: TaggingService;
  readonly caseData: CaseDataService;
  readonly mediaService: MediaService;
  readonly partsService: PartsService;
  readonly labelsManager: LabelsManager;
  readonly figuresList: FiguresList;
  readonly partAutomations: PartAutomations;
  readonly descriptions: FigureDescriptions;
  /** Off-screen; holds the labels of all cells. Sheets that are never shown have no such cells. */
  declare cellLabelEditor: RichTextEditor;
  /**
   * Replaced as a whole by each setter: tracking notices the assignment, not a change inside the
   * object.
   */
  @tracked private settings = defaultDrawingSettings;
  /**
   * While this is set, `setDirty` and `setTaggablesDirty` fire nothing, so that building sheets
   * from files doesn't count as an edit.
   */
  private isLoading = false;
  /** While cells are still to be snapped to a new paper size; another one for each change. */
  private resizing: object | undefined;

  /**
   * The two helpers that receive this service are created last, when its other services and the
   * figures list are in place. `initialize` must have finished before sheets are loaded, since the
   * descriptions have no texts to fill until then.
   */
  constructor({ tagging, caseData, media, parts, labelsManager }: DrawingsServices) {
    super();
    this.tagging = tagging;
    this.caseData = caseData;
    this.mediaService = media;
    this.partsService = parts;
    this.labelsManager = labelsManager;
    this.figuresList = new FiguresList(parts.partsList);
    this.partAutomations = new PartAutomations(parts, this);
    this.descriptions = new FigureDescriptions(this, parts);
  }

  async initialize(editorsManager: EditorsManager): Promise<void> {
    if (!editorsManager.isNeverShown)
      this.cellLabelEditor = await editorsManager.createOffscreenEditor(tagProcessingFeatureConfigs.cellLabel);
    await this.descriptions.initialize(editorsManager);
    this.tagging.registerTagProvider(this);
    // The handler is an arrow function kept in a field, so `destroy` can take off the very same
    // function.
    this.caseData.on('isPageSizeA4Changed', this.updatePageSize);
  }
  /** Where all the words and numbers of a sheet end is known only when it is drawn, which takes a while for many sheets. */
  private readonly updatePageSize = (isA4: boolean): void => {
    // Sheets whose metrics already agree with those of their canvas need neither resizing nor
    // snapping.
    const resized = this.sheets.filter(({ pageMetrics, canvas }) => pageMetrics !== canvas.pageMetrics);
    for (const sheet of resized) sheet.setPageSize(isA4);
    // A fresh object marks this change. If the size changes again while sheets are still waiting,
    // the field holds another object, and the remaining snaps of the first change do nothing. A
    // reload stops them the same way by clearing the field.
    const turn = (this.resizing = {});
    const snap = ({ canvas }: Sheet) => void (this.resizing === turn && canvas.snapToCanvas(canvas.cells));
    // The fonts come first because the extent of the words depends on them. Nobody awaits this
    // chain, so a failure is reported here.
    loadDrawingFonts()
      .then(nextTurn)
      .then(() => inSteps(resized, snap))
      .catch(captureException);
  };

  // Settings

  /** Imported figures wait for the user's review. */
  get importedFiguresNeedReview(): boolean {
    return this.settings.importedFiguresNeedReview;
  }
  set importedFiguresNeedReview(importedFiguresNeedReview: boolean) {
    this.settings = { ...this.settings, importedFiguresNeedReview };
    this.setDirty();
  }
  get figureTagSettings(): FigureTagSettings {
    return this.settings.figureTagSettings;
  }
  set figureTagSettings(figureTagSettings: FigureTagSettings) {
    this.settings = { ...this.settings, figureTagSettings };
    this.setDirty();
    // "FIG. 1" counts as the same as "Fig. 1", and would stay
    this.tagging.forceUpdateTags(({ tagData }) => tagData.type === 'figure');
  }
  get drawingTextStyles(): DrawingTextStyles {
    return this.settings.drawingTextStyles;
  }
  set drawingTextStyles(drawingTextStyles: DrawingTextStyles) {
    this.applySettings({ ...this.settings, drawingTextStyles });
    this.setDirty();
  }
  /**
   * Doesn't mark the document changed, because loading and reloading use it too; the setter for
   * the text styles does that itself. Canvases hold their own styles, so each present one is told.
   */
  private applySettings(settings: DrawingSettings): void {
    this.settings = settings;
    for (const { canvas } of this.sheets) canvas.drawingTextStyles = settings.drawingTextStyles;
  }
  get isPageSizeA4(): boolean {
    return this.caseData.isPageSizeA4;
  }

  // Sheets and figures

  get sheets(): readonly Sheet[] {
    return this.figuresList.sheets;
  }
  /**
   * Fires no event itself. Removing, reordering and merging fire theirs after it, when the new
   * list is in place.
   */
  set sheets(sheets: readonly Sheet[]) {
    this.figuresList.loadSheets(sheets);
  }
  get sheetGroups(): readonly SheetGroup[] {
    return this.figuresList.sheetGroups;
  }
  get figures(): readonly Figure[] {
    return this.figuresList.figures;
  }
  /** The first of every figure group. */
  get rootFigures(): readonly Figure[] {
    return this.figures.filter(({ groupIndex }) => groupIndex === 0);
  }
  /** With the figure labels. */
  @cached
  get cells(): readonly Cell[] {
    return this.figures.flatMap(({ cells }) => cells);
  }
  get cellMediaHashes(): readonly string[] {
    // An image used in several figures is listed once.
    return [...new Set(this.figures.flatMap(({ cellMediaHashes }) => cellMediaHashes))];
  }
  get domContainers(): readonly RichText[] {
    return this.sheets.flatMap(({ domContainers }) => domContainers);
  }

  /**
   * Cells without a part are left out, and a part that no cell shows has no entry. So
   * `cellsForPart` answers undefined for it, not an empty array.
   */
  @cached
  get cellsByPart(): ReadonlyMap<string, readonly Cell[]> {
    const shown = this.cells.filter((cell) => cell.partId);
    return Map.groupBy(shown, (cell) => cell.partId!);
  }
  cellsForPart({ id }: Pick<DocumentPart, 'id'>): readonly Cell[] | undefined {
    return this.cellsByPart.get(id);
  }
  partForCell({ partId }: Cell): DocumentPart | undefined {
    return partId ? this.partsService.findPartById(partId) : undefined;
  }

  @cached
  private get taggables(): readonly Taggable[] {
    return this.figures.flatMap(({ tagRenderings }) => tagRenderings);
  }
  getTaggables(): readonly Taggable[] {
    return this.taggables;
  }
  get taggablesForFigureDescriptions(): readonly Taggable[] {
    return taggablesForDescriptions(this.tagging.tagRenderings);
  }

  /** With one figure; default: at the end. */
  addSheet({ index = this.sheets.length, landscape = false }: { readonly index?: number; readonly landscape?: boolean } = {}): Sheet {
    // The sheet is in the list before it gets its figure.
    const sheet = this.insertSheet(index, landscape);
    sheet.addFigure();
    return sheet;
  }
  /** Without figures. */
  insertSheet(index: number, isLandscape: boolean): Sheet {
    const sheet = new Sheet(this, crypto.randomUUID(), { isLandscape });
    this.sheets = this.sheets.toSpliced(index, 0, sheet);
    return sheet;
  }
  removeSheet(sheet: Sheet): void {
    this.sheets = this.sheets.filter((other) => other !== sheet);
    this.setDirty();
    this.setTaggablesDirty();
  }
  /** Each group exactly once. */
  reorderSheetGroups(groups: readonly SheetGroup[]): void {
    // Equal length and every present group included together prove a permutation: for groups A and
    // B, the list A, A has the right length but lacks B and is refused. Groups are compared by
    // identity, so pass the ones from `sheetGroups`.
    const { sheetGroups } = this;
    if (groups.length !== sheetGroups.length || sheetGroups.some((group) => !groups.includes(group)))
      throw new Error('When reordering, must specify each existing sheet group exactly once');
    this.sheets = groups.flat();
    // After the new order is set, and before listeners hear of the change.
    this.partAutomations.syncOrder();
    this.setDirty();
    this.setTaggablesDirty();
  }

  /** For imports: hundreds of cells with their parts in a tenth of the time. Texts that are written here can't be read back before the end. */
  drawTogether(run: () => void): void {
    // The three kinds of text are nested, so `run` may write part texts, cell labels and
    // descriptions in any order, and all of them are filled together.
    fillTogether(this.partsService.partsEditor, () => fillTogether(this.cellLabelEditor, () => this.descriptions.fillTogether(run)));
  }

  /** The document's only sheet while nothing is on it. What is imported or generated uses it before it adds others. */
  get emptySheet(): Sheet | undefined {
    // Undefined also when the document has no sheets at all, or has several, even if they are all
    // empty.
    const [only, second] = this.sheets;
    return !second && only?.isEmpty ? only : undefined;
  }

  // Generated drawings

  /** On the document's only sheet while that is empty, else on a new one. Its texts are tagged. */
  generateFlowchart(flowchart: FlowchartSpec): Sheet {
    const sheet = this.drawOnEmptySheet({}, (figure) => generateFlowchartOnFigure(figure, flowchart));
    // Collected after the drawing, so that tag renderings which the drawing has added are found as
    // well.
    const taggables = TaggableSet.fromTaggables(this.tagging.tagRenderings);
    // The whole group is searched, not just the returned sheet. A `RichTextContainer` is tagged
    // within its own root; other texts are tagged over their full range.
    for (const text of sheet.sheetGroup.flatMap(({ domContainers }) => domContainers))
      if (text instanceof RichTextContainer) text.execute('findAndTagInContainer', text.modelRoot, taggables);
      else text.execute('findAndTag', text.modelRange, taggables);
    return sheet;
  }
  generateSequenceDiagram(diagram: SequenceDiagram): Sheet {
    return this.drawOnEmptySheet({ landscape: true }, (figure) => drawSequenceDiagram(figure, diagram));
  }

  /** What fails leaves no sheet behind, and no sheet turned. */
  private drawOnEmptySheet({ landscape }: { readonly landscape?: boolean }, draw: (figure: Figure) => void): Sheet {
    // Taken before a sheet is added: the catch block treats each sheet missing from this list as
    // added by the failed drawing.
    const { emptySheet, sheets } = this;
    const sheet = emptySheet ?? this.addSheet(landscape ? { landscape } : {});
    const { isLandscape } = sheet;
    try {
      // A new sheet was created in landscape already; this turns the reused empty one.
      if (landscape) sheet.setLandscape(true);
      draw(sheet.figures[0]!);
    } catch (error) {
      // Only a reused sheet is turned back. A new one isn't in the earlier list, so the next line
      // deletes it with any others that the drawing added.
      if (emptySheet) sheet.setLandscape(isLandscape);
      for (const added of this.sheets) if (!sheets.includes(added)) added.delete();
      throw error;
    }
    return sheet;
  }

  // Files

  async prepareLoadFromFilesystem(filesystem: Filesystem): Promise<ReadDrawings<LoadedSheet>> {
    return this.readSheets(filesystem, loadSheetFromFilesystem);
  }
  loadFromFilesystem({ sheets, settings }: ReadDrawings<LoadedSheet>): void {
    // Settings go first, so that they are already in force when the new sheets are built. The
    // automations start last, on the complete list.
    this.applySettings(settings);
    this.sheets = this.takeOver(sheets);
    this.partAutomations.initialize();
  }

  async prepareReloadFromFilesystem(filesystem: Filesystem, options: ReloadOptions): Promise<ReadDrawings<SheetReload>> {
    const { files, settings } = await readDrawingsIndex(filesystem);
    return { sheets: await prepareSheetsReload(filesystem, files, this.figures, options), settings };
  }
  /** Sheets and figures that are still there stay the same objects. */
  reloadFromFilesystem({ sheets, settings }: ReadDrawings<SheetReload>, options: ReloadOptions): void {
    // Both lists are kept from before the exchange, to find out afterwards what has gone.
    const { sheets: oldSheets, figures: oldFigures } = this;
    this.resizing = undefined; // what another window wrote lies on its page
    const reloaded = this.whileLoading(() =>
      sheets.map((reload) => {
        // Sheets are matched by id. Each gets the figures of all old sheets, not just its own, so
        // a figure that moved to another sheet can remain the same object.
        const known = oldSheets.find(({ id }) => id === reload.sheetId);
        const sheet = known ?? new Sheet(this, reload.sheetId, reload.sheetJson);
        if (known) known.reloadFromFilesystem(reload, options, oldFigures);
        else sheet.reloadFigures(reload, oldFigures);
        return sheet;
      }),
    );
    // Must come before the clean-up below, which compares the old figures with the new list.
    this.sheets = reloaded;
    for (const sheet of oldSheets) {
      if (reloaded.includes(sheet)) continue;
      // Fired while the sheet is still whole, ahead of its destruction.
      sheet.events.fire('syncDestroy');
      sheet.destroy();
    }
    // Checked figure by figure and not along with their sheets: a figure from a removed sheet may
    // live on in another one.
    for (const figure of oldFigures) if (!this.figures.includes(figure)) figure.destroy();
    this.applySettings(settings);
    this.partAutomations.initialize();
  }

  async prepareMergeFromFilesystem(filesystem: Filesystem): Promise<ReadDrawings<LoadedSheet>> {
    return this.readSheets(filesystem, loadSheetAsCopy);
  }
  /** Behind the sheets that are here. */
  mergeFromFilesystem({ sheets }: ReadDrawings<LoadedSheet>, tagMap: MergeTagMap): readonly RichText[] {
    const merged = this.takeOver(sheets, tagMap);
    // Taken after `takeOver`, which hands the map to each merged sheet.
    const newIds = tagMap.tagMap;
    for (const cell of merged.flatMap(({ nonFigureCells }) => nonFigureCells)) {
      // A part without an entry in the map keeps its id.
      if (cell.partId && newIds[cell.partId]) cell.partId = newIds[cell.partId];
      if (cell.isElement && cell.descriptivePartID && newIds[cell.descriptivePartID])
        cell.descriptivePartID = newIds[cell.descriptivePartID];
    }
    // A continued figure must point to the copy of its root. Unlike part ids, an id without an
    // entry isn't kept, and the reference becomes undefined.
    for (const { element } of merged.flatMap(({ figures }) => figures))
      if (element.rootFigureId) element.rootFigureId = newIds[element.rootFigureId];
    // Only now, with the ids replaced, do the merged sheets join the others.
    this.sheets = [...this.sheets, ...merged];
    this.partAutomations.initialize();
    this.setDirty();
    this.setTaggablesDirty();
    return merged.flatMap(({ domContainers }) => domContainers);
  }

  writeToFilesystem(filesystem: Filesystem, { incremental = false }: WriteOptions = {}): void {
    // Undefined leaves the way of writing each sheet to the figures list.
    const writeSheet = incremental ? (sheet: Sheet) => sheet.writeToFilesystemIncremental(filesystem) : undefined;
    this.figuresList.writeToFilesystem(filesystem, undefined, this.settings, writeSheet);
  }

  /** Reads a document that is not open. */
  async countInFilesystem(filesystem: Filesystem): Promise<{ readonly sheets: number; readonly figures: number }> {
    // Counts what was read without creating a `Sheet`, so the open document stays as it is. Files
    // with two, one and one figures give 3 sheets and 4 figures.
    const { sheets } = await this.readSheets(filesystem, loadSheetFromFilesystem);
    return { sheets: sheets.length, figures: sheets.reduce((count, { figures }) => count + figures.length, 0) };
  }

  setDirty(): void {
    if (!this.isLoading) this.fire('dirty');
  }
  setTaggablesDirty(): void {
    if (!this.isLoading) this.fire('taggablesDirty');
  }

  destroy(): void {
    this.caseData.off('isPageSizeA4Changed', this.updatePageSize);
    for (const figure of this.figures) figure.destroy();
    for (const sheet of this.sheets) sheet.destroy();
  }

  private async readSheets(filesystem: Filesystem, read: typeof loadSheetFromFilesystem): Promise<ReadDrawings<LoadedSheet>> {
    const { files, settings } = await readDrawingsIndex(filesystem);
    // `Promise.all` keeps the order of the index, whichever file is read first. One file that
    // fails makes the whole read fail.
    return { sheets: await Promise.all(files.map((file, index) => read(filesystem, file, index, this.isPageSizeA4))), settings };
  }

  /**
   * Creates all sheets first and then fills them, the descriptions together. Both lists run in
   * parallel, so the same index belongs to the same sheet.
   */
  private takeOver(loaded: readonly LoadedSheet[], merge?: MergeTagMap): Sheet[] {
    const sheets = this.whileLoading(() => loaded.map(({ loadedId, sheetJson }) => new Sheet(this, loadedId, sheetJson)));
    this.whileLoading(() =>
      this.descriptions.fillTogether(() => sheets.forEach((sheet, index) => sheet.loadExisting(loaded[index]!, merge))),
    );
    // Outside `whileLoading`, so that events raised here are not held back.
    sheets.forEach((sheet, index) => sheet.setMigrated(loaded[index]!.migrations));
    return sheets;
  }

  /**
   * A flag and not a counter: an inner call would end the silence for the outer one, so calls must
   * follow each other and not nest. `finally` lifts it after a failure too, or later edits would
   * go unnoticed.
   */
  private whileLoading<Result>(run: () => Result): Result {
    this.isLoading = true;
    try {
      return run();
    } finally {
      this.isLoading = false;
    }
  }
}
