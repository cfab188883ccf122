/** Drawings of a document that nobody has open, to look at and to copy from. Their cells are the stored records. */
import { captureException } from '../../common/report.ts';
import type { LoadedSheet } from '../canvas/sheet-loading.ts';
import { isElementJson, type StoredCell, type StoredElement, type StoredGraph } from '../cells/stored-drawings.ts';
import { BaseFigure } from './base-figure.ts';
import { BaseSheet } from './base-sheet.ts';
import { FiguresList } from './figures-list.ts';
import type { PlainPartsList } from './plain-parts-list.ts';

export class PlainFigure extends BaseFigure {
  readonly sheet: PlainSheet;
  readonly element: StoredElement;
  readonly detailedDescription: string;
  private readonly loadedBrief: string;

  constructor(sheet: PlainSheet, element: StoredElement, briefDescription: string, detailedDescription: string) {
    super();
    this.sheet = sheet;
    this.element = element;
    this.loadedBrief = briefDescription;
    this.detailedDescription = detailedDescription;
  }

  /** Older descriptions got their figure when the sheet was read, with a number that knows nothing of other sheets and of groups. */
  get briefDescription(): string {
    if (this.sheet.migrations.briefDescriptionFigureTag) return this.loadedBrief;
    return this.loadedBrief.replace(/(data-type="figure"[^>]*>)FIG\. \d+/, `$1${this.label}`);
  }
}

export class PlainSheet extends BaseSheet {
  readonly figuresList: FiguresList<PlainSheet>;
  readonly isLandscape: boolean;
  readonly graphJson: StoredGraph;
  readonly migrations: LoadedSheet['migrations'];
  readonly figures: readonly PlainFigure[];

  constructor(
    figuresList: FiguresList<PlainSheet>,
    caseData: BaseSheet['caseData'],
    { loadedId, sheetJson: { isLandscape = false, drawingData = { cells: [] } }, migrations, figures }: LoadedSheet,
  ) {
    super(loadedId, caseData);
    this.figuresList = figuresList;
    this.isLandscape = isLandscape;
    this.graphJson = drawingData;
    this.migrations = migrations;
    this.figures = figures.flatMap(({ loadedId: id, briefDescription, detailedDescription }) => {
      const element = this.cells.filter(isElementJson).find((cell) => cell.id === id);
      if (!element) captureException('no figure element for figure', { figure: id });
      return element ? new PlainFigure(this, element, briefDescription, detailedDescription) : [];
    });
  }

  get cells(): readonly StoredCell[] {
    return this.graphJson.cells;
  }
}

export function makeFiguresList(
  sheets: readonly LoadedSheet[],
  partsList: PlainPartsList,
  caseData: BaseSheet['caseData'],
): FiguresList<PlainSheet> {
  const list = new FiguresList<PlainSheet>(partsList);
  list.loadSheets(sheets.map((sheet) => new PlainSheet(list, caseData, sheet)));
  return list;
}
