/**
 * Attributes of drawing cells. Stored records, cells and the sticky settings all derive from these two lists.
 * An absent attribute takes the default given here or, where none is given, that of the cell's shape; setting undefined makes it absent.
 */
import type { DrawingTextStyle } from './drawing-fonts.ts';
import type {
  DisplayCase,
  ElementStrokeStyle,
  FillStyle,
  LabelHAlign,
  LabelPosition,
  LabelVAlign,
  LeadLineArrow,
  LeadLineCurve,
  LinkEndMarker,
  LinkRouting,
  LineStrokeStyle,
  NumberPosition,
} from './cell-styles.ts';

export interface Point {
  readonly x: number;
  readonly y: number;
}

export interface Size {
  readonly width: number;
  readonly height: number;
}

/** What elements and links have in common. */
export interface SharedAttributes {
  /** HTML. Absent: the name of the part is shown; the empty text shows nothing. */
  label: string;
  /** Part that the cell shows. */
  partId: string;
  /** Absent on figure labels, whose own id is the figure's. */
  figureId: string;
  /** Stacking order; absent counts as 0. */
  z: number;
  isLocked: boolean;
  /** Default "uppercase". */
  displayCase: DisplayCase;
  underlineNumber: boolean;
  strokeWidth: number;
  /** Absent: the document's style for its kind of cell. */
  textFontFamily: string;
  textFontSize: number;
  textBold: boolean;
  textItalic: boolean;
  textUnderline: boolean;
  textStrikethrough: boolean;
}

export interface ElementAttributes extends SharedAttributes {
  /** A name of the shape table; default "rectangle". */
  shape: string;
  /** Top left corner of the box before it is turned. */
  position: Point;
  size: Size;
  /** Clockwise, about the centre. */
  angle: number;
  flipH: boolean;
  flipV: boolean;
  lockAspectRatio: boolean;
  /** One for all elements that the user grouped. */
  groupID: string;

  /** A whole SVG document; only for "dynamicSvg" and "dynamicSvgBackground". */
  svg: string;
  /** Outline edited by the user, in place of the shape's own. */
  pathData: string;
  /** Only for "rasterImageNew" and "backgroundImage". */
  imageData: PictureData;
  /** The picture before it was first cropped. */
  originalImageData: PictureData;
  /** MathML behind a "dynamicSvg". */
  equationData: string;

  labelPosition: LabelPosition;
  /** Both default to "center". */
  labelVAlign: LabelVAlign;
  labelHAlign: LabelHAlign;
  /** A white box behind the label. */
  labelBackground: boolean;
  rotateLabel: boolean;
  strokeStyle: ElementStrokeStyle;
  fillStyle: FillStyle;

  /** The number stands outside, joined by a lead line. */
  outsideNumbers: boolean;
  numberPosition: NumberPosition;
  leadLineStrokeStyle: LineStrokeStyle;
  leadLineWidth: number;
  /** At the element's end of the lead line. */
  leadLineArrow: LeadLineArrow;
  leadLineCurve: LeadLineCurve;

  /** Only a flowchart step has them. */
  descriptiveClauses: readonly DescriptiveClause[];
  /** Part that carries out a flowchart step. */
  descriptivePartID: string;
  /** 0 to 100; only on elements that text recognition placed. */
  ocrConfidence: number;
  /** A number label with the figure's own number. */
  numbersFigure: boolean;

  /** On a figure label: first figure of its group; absent on that figure itself. */
  rootFigureId: string;
  /** On figure labels, the same for the whole group. */
  isFlowchartAutoNumberingDisabled: boolean;
}

export interface LinkAttributes extends SharedAttributes {
  source: LinkEnd;
  target: LinkEnd;
  vertices: readonly Point[];
  /** Default true. */
  showLabel: boolean;
  /** Defaults "none" and "arrow". */
  linkStart: LinkEndMarker;
  linkEnd: LinkEndMarker;
  /** Default "solid". */
  strokeStyle: LineStrokeStyle;
  /** Default "straight". */
  routing: LinkRouting;
  /** Default `defaultRouterPadding`. */
  routerArgs: { readonly padding: number };
  /** Crossings jump over other links. Without effect on curved links. */
  jumpLines: boolean;
}

/** `href` is the fallback when the document has no file with this hash. */
export interface PictureData {
  readonly hash?: string;
  readonly width?: number;
  readonly height?: number;
  readonly href?: string;
}

export interface DescriptiveClause {
  readonly id: string;
  readonly html: string;
  readonly type: 'wherein' | 'action';
}

/** Attached to the element `id`, or free at a point. */
export interface LinkEnd extends Partial<Point> {
  readonly id?: string;
  /** Absent: the centre. The offsets are per cent of the element's box, such as "37.5%". */
  readonly anchor?: { readonly name: string; readonly args?: { readonly dx?: string; readonly dy?: string; readonly rotate?: boolean } };
  /** Absent: the visible outline. "legacyBoundary" keeps links of older drawings as they were drawn. */
  readonly connectionPoint?: { readonly name: 'anchor' | 'legacyBoundary' };
  /** Where the end goes when an import drops its connection. */
  readonly fallbackPoint?: Point;
}

/** Copies for display, never stored: setting them changes no document. */
export interface RuntimeAttributes {
  /** HTML; empty without a part. */
  partName: string;
  /** The full number; empty without a part. */
  partNumber: string;
  /** The document's text style for this kind of cell. */
  textStylePrefs: DrawingTextStyle;
}

/** Attributes that a cell type leaves out of its stored record. Older records have measured texts in `layoutCache`. */
export const runtimeAttrs = {
  'qv.Element': ['attrs', 'markup', 'layoutCache', 'partName', 'partNumber', 'textStylePrefs'],
  'qv.Link': ['attrs', 'labels', 'defaultLabel', 'partName', 'partNumber', 'router', 'connector', 'textStylePrefs'],
  /** The label is the figure's and is computed. */
  'qv.FigureLabelElement': ['attrs', 'markup', 'label', 'textStylePrefs'],
} as const;

export type CellType = keyof typeof runtimeAttrs;
