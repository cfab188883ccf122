/** The document's sheets and figures, and how the text refers to them. */
import type { FlowchartSpec, SequenceDiagram } from './diagram-text.ts';
import type { Cell } from '../cells/cell.ts';
import type { DrawingTextStyles } from '../cells/drawing-fonts.ts';
import type { Figure } from './figure.ts';
import type { FiguresList, SheetGroup } from './figures-list.ts';
import type { Sheet } from './sheet.ts';
import type { RichTextEditor } from '../../editor/create-editor.ts';
import type { FigureTagSettings } from '../../editor/figure-reference-text.ts';
import type { Taggable } from '../../editor/taggable.ts';
import type { CaseDataService } from '../../document-services/base/case-data-service.ts';
import type { DocumentService } from '../../document-services/base/document-service.ts';
import type { EditorsManager } from '../../document-services/base/editors-manager.ts';
import type { Filesystem } from '../../document-services/storage/filesystem.ts';
import type { LabelsManager } from '../../document-services/base/labels-manager.ts';
import type { MediaService } from '../../document-services/base/media-service.ts';
import type { PartAutomations } from './part-automations.ts';
import type { DocumentPart, PartsService } from './parts-service.ts';

/** Setting a property marks the document changed. */
export interface DrawingsService extends DocumentService {
  readonly caseData: CaseDataService;
  readonly editorsManager: EditorsManager;
  readonly labelsManager: LabelsManager;
  readonly mediaService: MediaService;
  readonly partsService: PartsService;
  readonly figuresList: FiguresList;
  readonly partAutomations: PartAutomations;
  /** Off-screen; holds the labels of all cells. */
  readonly cellLabelEditor: RichTextEditor;
  /** Imported figures wait for the user's review. */
  importedFiguresNeedReview: boolean;
  figureTagSettings: FigureTagSettings;
  drawingTextStyles: DrawingTextStyles;

  sheets: readonly Sheet[];
  readonly sheetGroups: readonly SheetGroup[];
  readonly figures: readonly Figure[];
  /** The first of every figure group. */
  readonly rootFigures: readonly Figure[];
  readonly cells: readonly Cell[];
  readonly cellMediaHashes: readonly string[];
  readonly cellsByPart: ReadonlyMap<string, readonly Cell[]>;
  readonly isPageSizeA4: boolean;
  readonly taggablesForFigureDescriptions: readonly Taggable[];

  cellsForPart(part: Pick<DocumentPart, 'id'>): readonly Cell[] | undefined;
  partForCell(cell: Cell): DocumentPart | undefined;
  /** With one figure; default: at the end. */
  addSheet(options?: { readonly index?: number; readonly landscape?: boolean }): Promise<Sheet>;
  /** Without figures. */
  insertSheet(index: number, landscape: boolean): Sheet;
  removeSheet(sheet: Sheet): void;
  reorderSheetGroups(groups: readonly SheetGroup[]): void;
  generateFlowchart(flowchart: FlowchartSpec): Promise<Sheet>;
  generateSequenceDiagram(diagram: SequenceDiagram): Promise<Sheet>;
  getTaggables(): readonly Taggable[];
  countInFilesystem(filesystem: Filesystem): Promise<{ readonly sheets: number; readonly figures: number }>;
  setDirty(): void;
  setTaggablesDirty(): void;
}
