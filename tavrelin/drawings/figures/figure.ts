/**
 * One figure of an open document: a label cell whose id is the figure's, and all cells of the sheet that name it in `figureId`.
 * Figures that share a root are a group (2A, 2B). A group's figures stand next to each other; the k-th group has the k-th part series.
 */
import type { Editor, ModelElement } from 'ckeditor5';
import { tracked } from '@glimmer/tracking';
import { captureException } from '../../common/report.ts';
import { TextTagRendering } from '../../document-services/base/tag-rendering.ts';
import type { TaggableObject } from '../../document-services/base/tagging-service.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { SleepingText } from '../../editor/fields/sleeping-text.ts';
import { figureReferenceText } from '../../editor/figure-reference-text.ts';
import { regenerateTagIds } from '../../editor/tagging/tag.ts';
import type { SheetCanvas } from '../canvas/sheet-canvas.ts';
import type { ElementAttributes, LinkAttributes } from '../cells/cell-attributes.ts';
import { wrapCell, type Cell, type ElementCell, type LinkCell } from '../cells/cell.ts';
import { DrawingElement, DrawingLink, type CellModel } from '../cells/graph-models.ts';
import { BaseFigure } from './base-figure.ts';
import { draftFlowchartText, draftPartsSentence } from './draft-description.ts';
import type { DrawingsService } from './drawings-service.ts';
import type { DescriptionContainer } from './figure-descriptions.ts';
import type { DocumentPart, DocumentPartSeries } from './parts-service.ts';
import type { TaggedObjectsCollector } from './sheet-copies.ts';
import type { Sheet } from './sheet.ts';

export type { BaseFigure } from './base-figure.ts';

export interface AddCellOptions {
  /** Default true: a new part at the end of the figure's series. */
  readonly addToPart?: boolean;
  /** HTML. Default: that of the shape. */
  readonly partName?: string;
  /** A custom plural. */
  readonly pluralName?: string;
}

class FigureTagRendering extends TextTagRendering<Figure> {
  get tagText(): string {
    return figureReferenceText([this.taggableObject]);
  }
}

export class Figure extends BaseFigure implements TaggableObject {
  readonly tagType = 'figure';
  readonly tagRenderings = [new FigureTagRendering(this)] as const;
  @tracked sheet: Sheet;
  @tracked element: ElementCell;
  /** Their texts sleep until a screen shows them. */
  readonly brief: DescriptionContainer;
  readonly detailed: DescriptionContainer;

  constructor(sheet: Sheet, element: ElementCell, briefDescription = '', detailedDescription = '') {
    super();
    this.sheet = sheet;
    this.element = element;
    const { descriptions } = sheet.service;
    this.brief = descriptions.create(this.briefDescriptionPath, briefDescription);
    this.detailed = descriptions.create(this.detailedDescriptionPath, detailedDescription);
  }

  get tagValue(): string {
    return this.id;
  }
  get defaultRendering(): FigureTagRendering {
    return this.tagRenderings[0];
  }
  getRendering(name: string): FigureTagRendering | undefined {
    return this.tagRenderings.find((rendering) => rendering.name === name);
  }

  get service(): DrawingsService {
    return this.sheet.service;
  }
  get canvas(): SheetCanvas {
    return this.sheet.canvas;
  }
  override get figureGroup(): readonly Figure[] {
    return super.figureGroup as readonly Figure[];
  }
  get previousFigure(): Figure | undefined {
    return this.service.figures[this.index - 1];
  }
  get nextFigure(): Figure | undefined {
    return this.service.figures[this.index + 1];
  }
  override get partSeries(): DocumentPartSeries | undefined {
    return super.partSeries as DocumentPartSeries | undefined;
  }
  override get figurePart(): DocumentPart | undefined {
    return super.figurePart as DocumentPart | undefined;
  }

  /** Holds for the whole group. */
  get isFlowchartAutoNumberingDisabled(): boolean {
    return !!this.element.isFlowchartAutoNumberingDisabled;
  }
  set isFlowchartAutoNumberingDisabled(isDisabled: boolean) {
    for (const { element } of this.figureGroup) element.isFlowchartAutoNumberingDisabled = isDisabled;
  }

  // Cells

  override get nonFigureCells(): readonly Cell[] {
    return super.nonFigureCells as readonly Cell[];
  }
  override get cells(): readonly Cell[] {
    return [this.element, ...this.nonFigureCells];
  }
  get elements(): readonly ElementCell[] {
    return this.nonFigureCells.filter((cell) => cell.isElement);
  }
  get links(): readonly LinkCell[] {
    return this.nonFigureCells.filter((cell) => cell.isLink);
  }

  addElement(attributes: Readonly<Partial<ElementAttributes>> = {}, options?: AddCellOptions): ElementCell {
    return this.addCell(new DrawingElement(attributes as object), options) as ElementCell;
  }
  addLink(attributes: Readonly<Partial<LinkAttributes>> = {}, options?: AddCellOptions): LinkCell {
    return this.addCell(new DrawingLink(attributes as object), options) as LinkCell;
  }
  addCell(model: CellModel, { addToPart = true, partName, pluralName }: AddCellOptions = {}): Cell {
    const cell = wrapCell(model);
    const name = partName ?? (cell.isElement ? cell.shapeData.partName : undefined);
    cell.figureId = this.id;
    this.canvas.addCell(model);
    const part = addToPart && this.partSeries?.createPart();
    if (part) {
      if (name) part.name = name;
      if (pluralName !== undefined) part.setCustomPlural(pluralName);
      cell.partId = part.id;
    }
    return cell;
  }
  /** Links on deleted elements go too. Never deletes the label. */
  deleteCells(cells: readonly Cell[]): void {
    const own = new Set(this.nonFigureCells);
    this.canvas.graph.removeCells(cells.filter((cell) => own.has(cell)).map(({ model }) => model));
  }
  deleteCell(cell: Cell): void {
    this.deleteCells([cell]);
  }

  // Its place in the document

  /** With the last figure of a sheet, the sheet goes too. */
  delete(): void {
    if (this.sheet.figures.length === 1) this.sheet.delete();
    else this.sheet.deleteFigure(this);
  }

  /** Undefined, or its own id, for a figure that heads its group. */
  setRootFigureId(rootFigureId: string | undefined): void {
    this.element.rootFigureId = rootFigureId === this.id ? undefined : rootFigureId;
    this.service.setTaggablesDirty();
  }

  groupWithPrevious(): void {
    const { previousFigure, figureGroup, service } = this;
    if (figureGroup.length > 1) return captureException('Cannot group already-grouped figure', { figure: this.id });
    if (!previousFigure) return captureException('No previous figure to group with', { figure: this.id });
    const isDisabled = this.isFlowchartAutoNumberingDisabled || previousFigure.isFlowchartAutoNumberingDisabled;
    service.partAutomations.onGroupFigureWith(this, previousFigure);
    this.setRootFigureId(previousFigure.rootFigureId);
    this.isFlowchartAutoNumberingDisabled = isDisabled;
  }

  ungroup(): void {
    const { figureGroup, previousFigure, service } = this;
    if (figureGroup.length === 1) return captureException('cannot ungroup singleton figure', { figure: this.id });
    if (figureGroup.at(-1) !== this) return captureException('can only ungroup the last figure in a group', { figure: this.id });
    this.setRootFigureId(undefined);
    service.partAutomations.onUngroupFigure(this, previousFigure!);
  }

  /** Without a figure: to the start of the document. False when it would split a group. */
  canMoveAfterFigure(after?: Figure): boolean {
    const next = after ? after.nextFigure : this.service.figures[0];
    if (after === this || next === this) return true;
    if (this.figureGroup.length === 1) return !after || !next || after.rootFigureId !== next.rootFigureId;
    return [after, next].some((figure) => figure?.rootFigureId === this.rootFigureId);
  }

  /** Without a figure to follow: first on the sheet. */
  moveTo(sheet: Sheet, after?: Figure): void {
    if (after && after.sheet !== sheet) throw new Error('afterFigure is not on sheet');
    if (!this.canMoveAfterFigure(after ?? this.service.sheets[sheet.index - 1]?.figures.at(-1)))
      throw new Error('Invalid position to move figure');
    if (after !== this) this.move(sheet, after);
  }

  /** The new sheet stands after the given one, or first. */
  moveToNewSheet(after?: Sheet): Sheet {
    if (!this.canMoveAfterFigure(after?.figures.at(-1))) throw new Error('Invalid position for new sheet to move figure');
    const sheet = this.service.insertSheet(after ? after.index + 1 : 0, this.sheet.isLandscape);
    this.move(sheet);
    return sheet;
  }

  private move(sheet: Sheet, after?: Figure): void {
    const { sheet: source, cells, service } = this;
    const models = cells.map(({ model }) => model);
    source.removeFigure(this);
    this.sheet = sheet;
    sheet.canvas.graph.addCells(models);
    sheet.insertFigure(after ? sheet.figures.indexOf(after) + 1 : 0, this);
    if (!source.figures.length) source.delete();
    service.partAutomations.syncOrder();
    service.setTaggablesDirty();
  }

  // Descriptions

  override get briefDescription(): string {
    return this.brief.html;
  }
  override set briefDescription(html: string) {
    this.brief.html = html;
  }
  override get detailedDescription(): string {
    return this.detailed.html;
  }
  override set detailedDescription(html: string) {
    this.detailed.html = html;
  }
  /** Where they are shown and edited. */
  get briefDescriptionText(): SleepingText {
    return this.brief.text;
  }
  get detailedDescriptionText(): SleepingText {
    return this.detailed.text;
  }
  get briefDescDomContainer(): RichText {
    return this.brief.domContainer;
  }
  get detailedDescDomContainer(): RichText {
    return this.detailed.domContainer;
  }
  get domContainers(): readonly RichText[] {
    return [this.briefDescDomContainer, this.detailedDescDomContainer];
  }
  override get descriptionMediaHashes(): readonly string[] {
    return [...new Set(this.domContainers.flatMap(({ mediaFilesInUse }) => mediaFilesInUse))];
  }
  withoutDirty<Result>(action: () => Result): Result {
    return this.brief.withoutDirty(() => this.detailed.withoutDirty(action));
  }
  /** Also the texts of its cells. */
  trackTags(collector: TaggedObjectsCollector): void {
    const texts = this.nonFigureCells.flatMap((cell) => this.sheet.domContainersForCell(cell));
    for (const text of [...this.domContainers, ...texts]) collector.trackTags(text);
  }

  /** Drafts the detailed description at the editor's selection, in one undo step of that editor. False when there is nothing to say. */
  insertDescription(editor: Editor): boolean {
    const [...paragraphs] = draftFlowchartText(this);
    const parts = draftPartsSentence(this);
    if (parts) paragraphs.push([paragraphs.pop(), parts].filter(Boolean).join(' '));
    return insertParagraphs(editor, paragraphs);
  }
  /** False when the figure shows no parts. */
  insertPartDescription(editor: Editor): boolean {
    return insertParagraphs(editor, [draftPartsSentence(this)].filter(Boolean));
  }

  /** Only this figure, cropped to it. */
  getSvg(): SVGSVGElement {
    return this.sheet.getSvg(this);
  }

  destroy(): void {
    for (const description of [this.brief, this.detailed]) description.destroy().catch(captureException);
  }
}

function insertParagraphs({ data, model }: Editor, paragraphs: readonly string[]): boolean {
  if (!paragraphs.length) return false;
  model.change((writer) => {
    const content = data.toModel(data.processor.toView(paragraphs.map((html) => `<p>${html}</p>`).join('')));
    regenerateTagIds(writer, content); // those of labels have their own already
    // within a text it would cut a word or a tag in two
    const { focus } = model.document.selection;
    const isWithin = focus && !focus.isAtStart && !focus.isAtEnd;
    const range = model.insertContent(content, isWithin ? writer.createPositionAfter(focus.parent as ModelElement) : undefined);
    writer.setSelection(range.end);
  });
  return true;
}
