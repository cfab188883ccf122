/**
 * One figure: a label cell whose id is the figure's, and all cells of the sheet that name it in `figureId`.
 * Figures that share a root are a group (2A, 2B). A group's figures stand next to each other; the k-th group has the k-th part series.
 */
import type { DocumentPart, DocumentPartSeries } from './parts-service.ts';
import type { DrawingsService } from './drawings-service.ts';
import type { TaggableObject } from '../../document-services/base/tagging-service.ts';
import type { RichTextEditor } from '../../editor/create-editor.ts';
import type { RichText } from '../../editor/fields/rich-text.ts';
import type { SleepingText } from '../../editor/fields/sleeping-text.ts';
import type { ElementAttributes, LinkAttributes } from '../cells/cell-attributes.ts';
import type { Cell, ElementCell, LinkCell } from '../cells/cell.ts';
import type { DescriptionOptions } from './description-template.ts';
import type { CellModel } from '../cells/graph-models.ts';
import type { Part } from './part.ts';
import type { PartSeries, PartsList } from './part-series.ts';
import type { SheetCanvas } from '../canvas/sheet-canvas.ts';
import type { BaseSheet, Sheet } from './sheet.ts';
import type { TaggedObjectsCollector } from './sheet-copies.ts';
import type { StoredElement, StoredLink } from '../cells/stored-drawings.ts';

/** What live figures and read-only copies have in common. */
export interface BaseFigure {
  readonly id: string;
  readonly sheet: BaseSheet;
  readonly element: ElementCell | StoredElement;
  /** Among all figures, from 0. */
  readonly index: number;
  /** Its own id when it heads its group. */
  readonly rootFigureId: string;
  /** In document order. */
  readonly figureGroup: readonly BaseFigure[];
  readonly groupIndex: number;
  readonly indexOfFigureGroup: number;
  /** From 1. */
  readonly number: number;
  /** A letter; empty when alone in its group. */
  readonly subNumber: string;
  readonly fullNumber: string;
  /** "FIG. 2A". In text, `figureTagSettings` decide the wording instead. */
  readonly label: string;
  /** "FIGS. 2A-2C". */
  readonly groupLabel: string;
  /** HTML. */
  readonly briefDescription: string;
  readonly detailedDescription: string;
  readonly partSeries: PartSeries | undefined;
  getPartSeries(partsList: PartsList): PartSeries | undefined;
  /** The part that numbers the figure itself. */
  readonly figurePart: Part | undefined;
  /** The label first. */
  readonly cells: readonly (Cell | StoredElement | StoredLink)[];
  readonly briefDescriptionPath: string;
  readonly detailedDescriptionPath: string;
  /** Of cells and descriptions, each once. */
  readonly mediaHashes: readonly string[];
}

export interface AddCellOptions {
  /** Default true: a new part at the end of the figure's series. */
  readonly addToPart?: boolean;
  /** HTML. Default: that of the shape. */
  readonly partName?: string;
  /** A custom plural. */
  readonly pluralName?: string;
}

/** In an open document. */
export interface Figure extends BaseFigure, TaggableObject {
  readonly tagType: 'figure';
  readonly service: DrawingsService;
  readonly sheet: Sheet;
  readonly canvas: SheetCanvas;
  readonly element: ElementCell;
  readonly figureGroup: readonly Figure[];
  readonly previousFigure: Figure | undefined;
  readonly nextFigure: Figure | undefined;
  readonly partSeries: DocumentPartSeries | undefined;
  readonly figurePart: DocumentPart | undefined;
  /** Holds for the whole group. */
  isFlowchartAutoNumberingDisabled: boolean;

  readonly cells: readonly Cell[];
  /** Without the label. */
  readonly nonFigureCells: readonly Cell[];
  readonly elements: readonly ElementCell[];
  readonly links: readonly LinkCell[];
  readonly cellMediaHashes: readonly string[];
  addElement(attributes?: Readonly<Partial<ElementAttributes>>, options?: AddCellOptions): ElementCell;
  addLink(attributes?: Readonly<Partial<LinkAttributes>>, options?: AddCellOptions): LinkCell;
  addCell(model: CellModel, options?: AddCellOptions): Cell;
  /** Links on deleted elements go too. Never deletes the label. */
  deleteCells(cells: readonly Cell[]): void;
  deleteCell(cell: Cell): void;

  /** With the last figure of a sheet, the sheet goes too. */
  delete(): void;
  groupWithPrevious(): void;
  ungroup(): void;
  /** Without a figure: to the start of the document. False when it would split a group. */
  canMoveAfterFigure(after?: Figure): boolean;
  /** Without a figure to follow: first on the sheet. */
  moveTo(sheet: Sheet, after?: Figure): void;
  /** The new sheet stands after the given one, or first. */
  moveToNewSheet(after?: Sheet): Sheet;

  briefDescription: string;
  detailedDescription: string;
  /** Where the descriptions are shown and edited. */
  readonly briefDescriptionText: SleepingText;
  readonly detailedDescriptionText: SleepingText;
  readonly briefDescriptionEditor: RichTextEditor;
  readonly detailedDescriptionEditor: RichTextEditor;
  readonly briefDescDomContainer: RichText;
  readonly detailedDescDomContainer: RichText;
  readonly domContainers: readonly RichText[];
  readonly isBriefDescriptionDirty: boolean;
  readonly isDetailedDescriptionDirty: boolean;
  withoutDirty<Result>(action: () => Result): Result;
  trackTags(collector: TaggedObjectsCollector): void;

  /** Drafts the detailed description at the editor's selection, in one undo step of that editor. */
  insertDescription(editor: RichTextEditor, options?: DescriptionOptions): void;
  /** False when the figure shows no parts. */
  insertPartDescription(editor: RichTextEditor): boolean;

  /** Only this figure, cropped to it. */
  getSvg(): SVGSVGElement;
  destroy(): void;
}
