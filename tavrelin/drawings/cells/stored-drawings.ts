/**
 * `drawings/index.json` and `drawings/sheets/<sheetId>.json`, at the current graph version.
 * They come from outside: the canvas brings older graphs up to date and cleans the HTML and SVG of every cell.
 */
import type { DrawingTextStyles } from './drawing-fonts.ts';
import type { FigureTagSettings } from '../../editor/figure-reference-text.ts';
import type { CellType, ElementAttributes, LinkAttributes } from './cell-attributes.ts';

/** The index lists exactly the sheets it is written with: an incremental write passes all of them too. */
export interface StoredDrawingsIndex {
  /** Entry paths of the sheets, in order. */
  readonly drawings: readonly string[];
  readonly importedFiguresNeedReview?: boolean;
  readonly figureTagSettings?: FigureTagSettings;
  readonly drawingTextStyles?: DrawingTextStyles;
}

/** Written in this order of fields. */
export interface StoredSheet {
  /** Missing: portrait. */
  readonly isLandscape?: boolean;
  readonly drawingData?: StoredGraph;
  /** Ids of the figure labels, in figure order. Missing in sheets from before sheets had several figures. */
  readonly figures?: readonly string[];
  readonly migrations?: DescriptionMigrations;
}

export interface StoredGraph {
  /** Later cells with the same `z` are drawn on top. */
  readonly cells: readonly StoredCell[];
  /** Missing: 0. */
  readonly qvVersion?: number;
}

export const currentGraphVersion = 14;

/** A missing flag: the sheet's descriptions still have to be converted. */
export interface DescriptionMigrations {
  readonly briefDescriptionFigureTag?: boolean;
  readonly paragraphNumbers?: boolean;
}

/** Every sheet is written with these. */
export const descriptionMigrations = { briefDescriptionFigureTag: true, paragraphNumbers: true } as const satisfies DescriptionMigrations;

interface StoredCellBase {
  readonly id: string;
  readonly type: CellType;
}

/** Also of figure labels, whose id is the figure's. */
export interface StoredElement extends StoredCellBase, Readonly<Partial<ElementAttributes>> {
  readonly type: 'qv.Element' | 'qv.FigureLabelElement';
}

export interface StoredLink extends StoredCellBase, Readonly<Partial<LinkAttributes>> {
  readonly type: 'qv.Link';
}

export type StoredCell = StoredElement | StoredLink;

/** Old records can lack the right `type`; their keys always tell. */
export const isLinkJson = (cell: object): cell is StoredLink => 'source' in cell || 'target' in cell || 'vertices' in cell;
export const isElementJson = (cell: object): cell is StoredElement => !isLinkJson(cell);
